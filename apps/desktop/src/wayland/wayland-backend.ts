/** What a pet's window has to know of a desktop on which Wayland, and not X11, shows the program's windows. */

/** Whether this process has its windows on Wayland: the command line decides, and where it doesn't, the session. */
export function computeEffectiveWaylandBackend(
  platform: NodeJS.Platform,
  ozoneSwitch: string,
  xdgSessionType: string | undefined,
  waylandDisplay: string | undefined,
): boolean {
  if (platform !== 'linux' || ozoneSwitch === 'x11') return false;
  return ozoneSwitch === 'wayland' || xdgSessionType === 'wayland' || !!waylandDisplay;
}

/**
 * A passive pet takes no focus on Wayland, where it would count as an application's window. On X11 it always may: some
 * window managers settle that when the window is first shown, and its fields would never get the keyboard.
 */
export function shouldPetWindowBeFocusable(
  platform: NodeJS.Platform,
  effectiveWaylandBackend: boolean,
  hasInteractiveInput = false,
): boolean {
  return hasInteractiveInput || platform !== 'linux' || !effectiveWaylandBackend;
}

export function isLayerShellBackendRequested(platform: NodeJS.Platform, env: NodeJS.ProcessEnv): boolean {
  return platform === 'linux' && env.BURROWLY_NATIVE_WAYLAND === '1';
}
