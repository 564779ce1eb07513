/**
 * Who may cover whom: pets, letters and toasts stand above every other window, in one order. A window manager may still put one
 * of its own over them; they come back.
 */
import type { Log } from '../log';
import type { DesktopWindow, Platform, Rect, Stop } from '../platform';

/** How one system is asked, and how long a pet gives way to a window that wants to be on top as well. */
const manners = {
  linux: { level: 'screen-saver', pauseMs: 2000, letGoFirst: false },
  darwin: { level: 'floating', pauseMs: 2000, letGoFirst: false },
  win32: { level: 'floating', pauseMs: 1000, letGoFirst: true },
} as const;

/**
 * From the back to the front. A letter waits until somebody has read it, so it lies behind what passes, but before those who
 * have nothing to say. Of equals the latest covers the others.
 */
const standings = ['silent', 'at work', 'letter', 'speaks', 'asks', 'panel', 'toast', 'in hand'] as const;
export type PetStanding = Exclude<(typeof standings)[number], NoticeStanding>;
export type NoticeStanding = 'letter' | 'toast';

export interface PetsOnTop {
  keepOnTop(pet: DesktopWindow): void;
  /** A window with something to read takes its place among the pets. `words` is where that is, unless the window is full of it. */
  keepAmongPets(notice: DesktopWindow, standing: NoticeStanding, words?: () => Rect | undefined): void;
  /** Before its equals, for a pet that has something new to say, or was pressed. */
  comeForward(pet: DesktopWindow): void;
  /** After a pet's standing has changed. */
  arrange(): void;
  /** What there is to read on them now. */
  notices(): Rect[];
}

export function createPetsOnTop(
  { os, windows }: Pick<Platform, 'os' | 'windows'>,
  log: Log,
  standingOf: (pet: DesktopWindow) => PetStanding,
): PetsOnTop {
  const { level, pauseMs, letGoFirst } = manners[os];
  /** From the back to the front. */
  let stack: DesktopWindow[] = [];
  const notices = new Map<DesktopWindow, { standing: NoticeStanding; words: () => Rect | undefined }>();
  let raise: NodeJS.Timeout | undefined;
  let raisedAt = Number.NEGATIVE_INFINITY;
  let stopWatching: Stop | undefined;

  const heightOf = (window: DesktopWindow) =>
    standings.indexOf(notices.get(window)?.standing ?? standingOf(window));

  function put(window: DesktopWindow): void {
    try {
      if (letGoFirst) window.setAlwaysOnTop(false);
      window.setAlwaysOnTop(true, level);
      if (os === 'linux') window.setVisibleOnAllWorkspaces(true);
    } catch (error) {
      log.error('pet.window', 'always-on-top could not be honored', error, {
        windowId: window.id,
        platform: os,
      });
    }
  }

  function putAll(): void {
    for (const window of stack) if (window.isVisible()) put(window);
  }

  /** Those at the back that stand in the right order stay, the others come before them. */
  function restack(windows: readonly DesktopWindow[], pressed?: DesktopWindow): void {
    const before = stack;
    stack = windows.toSorted((one, other) => heightOf(one) - heightOf(other));
    const stays = (window: DesktopWindow, at: number) =>
      at === 0 || before.indexOf(stack[at - 1] as DesktopWindow) < before.indexOf(window);
    const moved = stack.findIndex((window, at) => !stays(window, at));
    // Window managers put one that is pressed before everything.
    const abovePressed = pressed ? stack.indexOf(pressed) + 1 : stack.length;
    for (const window of stack.slice(moved < 0 ? abovePressed : Math.min(moved, abovePressed))) put(window);
  }

  /** At once, but two programs that both insist on the top would otherwise never rest. */
  function comeBack(): void {
    const pauseLeft = Math.max(0, raisedAt + pauseMs - performance.now());
    raise ??= setTimeout(() => {
      raise = undefined;
      raisedAt = performance.now();
      putAll();
    }, pauseLeft);
  }

  function keep(window: DesktopWindow): void {
    stopWatching ??= windows.onRestacked(comeBack);
    put(window);
    stack.push(window);
    restack(stack);
    window.on('closed', () => {
      stack = stack.filter(other => other !== window);
      notices.delete(window);
      if (stack.length > 0) return;
      stopWatching?.();
      stopWatching = undefined;
      clearTimeout(raise);
      raise = undefined;
    });
  }

  return {
    keepOnTop(pet) {
      keep(pet);
      for (const event of ['show', 'restore', 'focus', 'blur'] as const) pet.on(event, putAll);
    },
    keepAmongPets(notice, standing, words = notice.getBounds) {
      notices.set(notice, { standing, words });
      keep(notice);
      notice.on('show', putAll);
    },
    comeForward(pet) {
      if (stack.includes(pet)) restack([...stack.filter(other => other !== pet), pet], pet);
    },
    arrange: () => restack(stack),
    notices: () => [...notices].flatMap(([notice, { words }]) => (notice.isVisible() && words()) || []),
  };
}
