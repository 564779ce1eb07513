/** Shows pet windows without taking the focus, and out of the taskbar. */
import type { Log } from '../log';
import type { DesktopWindow, Platform, Stop } from '../platform';
import { beginPetWindowX11MapLifecycle } from './x11-map-lifecycle';

export interface PetShowing {
  /** Now, or once its user wants to see anything again. */
  showPetWindowInactive(window: DesktopWindow): void;
  hidePetWindow(window: DesktopWindow): void;
  /** Takes all pets off the desktop, or brings them back, as `mayAppear` says now. */
  followMayAppear(): void;
}

/** One way from hidden to shown. Cancelled, it shows nothing any more. */
interface Show {
  cancelled: boolean;
  cancel(): void;
}

export function createPetShowing(
  { app }: Pick<Platform, 'app'>,
  log: Log,
  mayAppear = () => true,
  beginMapLifecycle = beginPetWindowX11MapLifecycle,
): PetShowing {
  const shows = new Map<DesktopWindow, Show>();
  /** All that their owners want on the desktop, each with what ends its watch. */
  const wanted = new Map<DesktopWindow, Stop>();

  /** Settles when the window may be shown. A pet in the taskbar is better than none, so it never fails. */
  async function excludeFromShell(window: DesktopWindow, show: Show): Promise<void> {
    const failed = (message: string, error: unknown) =>
      log.error('pet.window', message, error, { windowId: window.id });
    try {
      const windowId = await window.nativeId();
      if (windowId === undefined || show.cancelled) return;
      const lifecycle = beginMapLifecycle(windowId, process.env.DISPLAY, log);
      show.cancel = lifecycle.cancel;
      lifecycle.finished.then(() => forget(window, show));
      await lifecycle.ready.catch(error => failed('showing pet after X11 shell exclusion failure', error));
    } catch (error) {
      // The window process may have ended meanwhile: the next one shows the pet.
      forget(window, show);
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

  function show(window: DesktopWindow): void {
    if (app.displayBackend !== 'x11' || window.isVisible()) {
      window.showInactive();
      return;
    }
    if (shows.has(window)) return;
    const show: Show = { cancelled: false, cancel() {} };
    shows.set(window, show);
    excludeFromShell(window, show).then(() => {
      if (!show.cancelled) window.showInactive();
    });
  }

  function hide(window: DesktopWindow): void {
    cancel(window);
    window.hide();
  }

  function leave(window: DesktopWindow): void {
    wanted.get(window)?.();
    wanted.delete(window);
  }

  return {
    showPetWindowInactive(window) {
      if (window.isDestroyed()) return;
      if (!wanted.has(window))
        wanted.set(
          window,
          window.on('closed', () => {
            leave(window);
            cancel(window);
          }),
        );
      if (mayAppear()) show(window);
    },
    hidePetWindow(window) {
      leave(window);
      hide(window);
    },
    followMayAppear() {
      for (const window of wanted.keys())
        if (mayAppear()) show(window);
        else hide(window);
    },
  };
}
