/**
 * Opens the windows in which pets live. Where a program can't place its windows, the layer shell shows them, if the desktop has
 * one: there a pet has no keyboard and keeps its size. If not, the desktop places them, and moves them with the hand.
 */
import type { Log } from '../log';
import type { DesktopWindow, Platform, Rect, WindowOptions } from '../platform';
import type { LayerShell } from '../wayland';

export interface PetPlaces {
  openPetWindow(options: WindowOptions & { bounds: Rect }): DesktopWindow;
  /** Whether people can type into this window, or into the next one, and whether it can grow for what they read there. */
  hasKeyboardAndRoom(window?: DesktopWindow): boolean;
  /** The page tells of the hand, but the window follows it by itself. */
  isMovedByDesktop(): boolean;
}

export interface PetPlacesDeps {
  platform: Pick<Platform, 'app' | 'windows'>;
  log: Log;
  /** Where the user wants it. */
  layerShell: LayerShell | undefined;
  /** A pet has keyboard and room from now on. */
  cameToDesktop(): void;
}

export function createPetPlaces({ platform, log, layerShell, cameToDesktop }: PetPlacesDeps): PetPlaces {
  const usesLayerShell = () => layerShell?.isLayerShellHelperAvailable() ?? false;

  function openOnLayerShell(
    layerShell: LayerShell,
    options: WindowOptions & { bounds: Rect },
  ): DesktopWindow {
    const offscreen = platform.windows.createOffscreen(options);
    const { window } = offscreen;
    try {
      const surface = layerShell.adoptPetWindowForLayerShell(offscreen, options.bounds);
      surface.onFatal = () => {
        log.error('pet.window', 'layer-shell backend fatal; falling back to a normal window', {
          windowId: window.id,
          position: window.getBounds(),
          wasVisible: window.isVisible(),
        });
        offscreen.comeToDesktop();
        cameToDesktop();
      };
    } catch (error) {
      log.error('pet.window', 'layer-shell adoption failed; falling back to a normal window', error);
      offscreen.comeToDesktop();
    }
    return window;
  }

  return {
    openPetWindow: options =>
      layerShell && usesLayerShell()
        ? openOnLayerShell(layerShell, options)
        : platform.windows.create(options),
    hasKeyboardAndRoom: window => (window ? !window.isOffscreen() : !usesLayerShell()),
    isMovedByDesktop: () => platform.app.displayBackend === 'wayland' || usesLayerShell(),
  };
}
