/** Whether the user wants pets on the desktop's layer shell. It is never used unasked. */
export const isLayerShellBackendRequested = (platform: NodeJS.Platform, env: NodeJS.ProcessEnv): boolean =>
  platform === 'linux' && env.BURROWLY_NATIVE_WAYLAND === '1';
