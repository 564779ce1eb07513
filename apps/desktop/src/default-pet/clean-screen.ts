/**
 * Who pauses pets and hides their own wants a clean screen, in whichever order they do it, until they take back either. So
 * nothing comes onto the desktop by itself then.
 */
import { existsSync, rmSync, writeFileSync } from 'node:fs';
import type { Log } from '../log';
import type { Stop } from '../platform';

export interface CleanScreen {
  mayAnythingAppear(): boolean;
  /** Whoever wants one of the two may be showing the screen to others. Letters only say then who they are from. */
  areLettersSealed(): boolean;
  /** Hears each time one of these answers changes. */
  subscribe(listener: () => void): Stop;
  /** After either wish has changed. */
  judge(): void;
}

interface CleanScreenDeps {
  log: Log;
  /** A file that is there while the screen is clean. */
  mark: string | undefined;
  isHidden(): boolean;
  isPaused(): boolean;
  save(what: string, change: () => void): void;
}

/** What the last run of the program has left in this session. */
export const wasScreenClean = (mark: string | undefined): boolean => mark !== undefined && existsSync(mark);

export function createCleanScreen({ log, mark, isHidden, isPaused, save }: CleanScreenDeps): CleanScreen {
  const listeners = new Set<() => void>();
  let lastTold = '';
  const mayAnythingAppear = () => !(isHidden() && isPaused());
  const areLettersSealed = () => isHidden() || isPaused();

  return {
    mayAnythingAppear,
    areLettersSealed,
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    judge() {
      const now = !mayAnythingAppear() ? 'nothing' : areLettersSealed() ? 'no letters open' : 'anything';
      if (now === lastTold) return;
      lastTold = now;
      if (mark)
        save('clean screen', () =>
          now === 'nothing' ? writeFileSync(mark, '') : rmSync(mark, { force: true }),
        );
      log.info('pet.default', 'what may appear by itself changed', { now });
      for (const listener of [...listeners])
        try {
          listener();
        } catch (error) {
          log.error('pet.default', 'listener failed', error);
        }
    },
  };
}
