/** Keeps pets above every other window. A window manager may still put one of its own over them; they come back. */
import type { Log } from '../log';
import type { DesktopWindow, Platform, Stop } from '../platform';

/** How one system is asked, and how long a pet gives way to a window that wants to be on top as well. */
const manners = {
  linux: { level: 'screen-saver', pauseMs: 2000, letGoFirst: false },
  darwin: { level: 'floating', pauseMs: 2000, letGoFirst: false },
  win32: { level: 'floating', pauseMs: 1000, letGoFirst: true },
} as const;

export interface PetsOnTop {
  keepOnTop(window: DesktopWindow): void;
  /** Before the other pets, for one that speaks or is in the user's hand. Behind those that `stay` where they are. */
  comeForward(window: DesktopWindow, stays?: (other: DesktopWindow) => boolean): void;
  /** Before all pets, for a window with something to read. */
  keepBeforePets(window: DesktopWindow): void;
}

export function createPetsOnTop({ os, windows }: Pick<Platform, 'os' | 'windows'>, log: Log): PetsOnTop {
  const { level, pauseMs, letGoFirst } = manners[os];
  /** From the back to the front. */
  const pets = new Set<DesktopWindow>();
  const beforePets = new Set<DesktopWindow>();
  let raise: NodeJS.Timeout | undefined;
  let raisedAt = Number.NEGATIVE_INFINITY;
  let stopWatching: Stop | undefined;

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
    for (const window of [...pets, ...beforePets]) if (window.isVisible()) put(window);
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

  function keep(group: Set<DesktopWindow>, window: DesktopWindow): void {
    group.add(window);
    stopWatching ??= windows.onRestacked(comeBack);
    put(window);
    window.on('closed', () => {
      group.delete(window);
      if (pets.size + beforePets.size > 0) return;
      stopWatching?.();
      stopWatching = undefined;
      clearTimeout(raise);
      raise = undefined;
    });
  }

  return {
    keepOnTop(window) {
      keep(pets, window);
      for (const event of ['show', 'restore', 'focus', 'blur'] as const) window.on(event, putAll);
    },
    comeForward(window, stays = () => false) {
      if (!pets.has(window)) return;
      const before = [...pets].slice([...pets].indexOf(window) + 1);
      const front = [window, ...[...pets].filter(pet => pet !== window && stays(pet))];
      for (const pet of front) {
        pets.delete(pet);
        pets.add(pet);
      }
      const stoodThere = before.every(pet => front.includes(pet));
      // Window managers put one that is pressed before everything, also if it was the first of the pets.
      for (const next of stoodThere ? beforePets : [...front, ...beforePets]) put(next);
    },
    keepBeforePets(window) {
      keep(beforePets, window);
      window.on('show', () => put(window));
    },
  };
}
