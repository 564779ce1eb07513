/** Shows pet windows without taking the focus, and out of the taskbar. */
import type { Log } from '../log';
import type { DesktopWindow, Platform } from '../platform';
import { beginPetWindowX11MapLifecycle } from './x11-map-lifecycle';

export interface PetShowing {
  showPetWindowInactive(window: DesktopWindow): void;
  hidePetWindow(window: DesktopWindow): void;
}

/** One way from hidden to shown. Cancelled, it shows nothing any more. */
interface Show {
  cancelled: boolean;
  cancel(): void;
}

export function createPetShowing(
  { app }: Pick<Platform, 'app'>,
  log: Log,
  beginMapLifecycle = beginPetWindowX11MapLifecycle,
): PetShowing {
  const shows = new Map<DesktopWindow, Show>();

  /** Settles when the window may be shown. A pet in the taskbar is better than none, so it never fails. */
  async function excludeFromShell(window: DesktopWindow, show: Show): Promise<void> {
    const windowId = await window.nativeId();
    if (windowId === undefined || show.cancelled) return;
    const failed = (message: string, error: unknown) =>
      log.error('pet.window', message, error, { windowId: window.id });
    try {
      const lifecycle = beginMapLifecycle(windowId, process.env.DISPLAY, log);
      show.cancel = lifecycle.cancel;
      lifecycle.finished.then(() => forget(window, show));
      await lifecycle.ready.catch(error => failed('showing pet after X11 shell exclusion failure', error));
    } catch (error) {
      failed('Linux X11 map watcher could not start; showing pet', error);
    }
  }

  function forget(window: DesktopWindow, show: Show): void {
    if (shows.get(window) === show) shows.delete(window);
  }

  function cancel(window: DesktopWindow): void {
    const show = shows.get(window);
    if (!show) return;
    shows.delete(window);
    show.cancelled = true;
    show.cancel();
  }

  return {
    showPetWindowInactive(window) {
      if (window.isDestroyed()) return;
      if (app.displayBackend !== 'x11' || window.isVisible()) return window.showInactive();
      if (shows.has(window)) return;
      const show: Show = { cancelled: false, cancel() {} };
      shows.set(window, show);
      const stopListening = window.on('closed', () => cancel(window));
      excludeFromShell(window, show).then(() => {
        if (!show.cancelled) window.showInactive();
        stopListening();
      });
    },
    hidePetWindow(window) {
      cancel(window);
      window.hide();
    },
  };
}
