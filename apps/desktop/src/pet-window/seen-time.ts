/** Time for words. It runs only while people can read them: what a panel hides hasn't been said. */
import type { Stop } from '../platform';

/** What the pet itself says, the status above that, plugins' bubbles, the one that is pinned, and what can't wait. */
export type PetWords = 'own' | 'status' | 'bubble' | 'pinned' | 'urgent';

export interface SeenTime {
  isSeen(words: PetWords): boolean;
  /** `run` comes once the words were in sight for so long without a break; without a time as soon as they are, perhaps at once. */
  after(words: PetWords, ms: number, run: () => void): Stop;
  /** Other words are in sight than before. */
  changed(): void;
}

interface Wait {
  words: PetWords;
  ms: number;
  run(): void;
  timer?: NodeJS.Timeout | undefined;
}

/** After so long it is seen that somebody has come back. */
const lookEveryMs = 2000;

/**
 * Without `isSeen`, nothing hides any words. With `isSomebodyThere`, the pet's own wait for whoever is away, and then have all of
 * their time.
 */
export function createSeenTime(
  isSeen: SeenTime['isSeen'] = () => true,
  isSomebodyThere?: () => Promise<boolean>,
): SeenTime {
  const waits = new Set<Wait>();

  function end(wait: Wait): void {
    if (waits.delete(wait)) wait.run();
  }

  async function endIfSeen(wait: Wait, wasAway = false): Promise<void> {
    const { timer } = wait;
    const isThere = await isSomebodyThere?.();
    // It has begun anew meanwhile.
    if (wait.timer !== timer) return;
    if (isThere && !wasAway) end(wait);
    else wait.timer = setTimeout(endIfSeen, isThere ? wait.ms : lookEveryMs, wait, !isThere).unref();
  }

  function look(wait: Wait): void {
    if (!isSeen(wait.words)) {
      clearTimeout(wait.timer);
      wait.timer = undefined;
    } else if (wait.ms === 0) end(wait);
    // A rest of a second would be too short to find one's place again, so it begins anew.
    else
      wait.timer ??= setTimeout(
        isSomebodyThere && (wait.words === 'own' || wait.words === 'status') ? endIfSeen : end,
        wait.ms,
        wait,
      ).unref();
  }

  return {
    isSeen,
    after(words, ms, run) {
      const wait: Wait = { words, ms, run };
      waits.add(wait);
      look(wait);
      return () => {
        clearTimeout(wait.timer);
        wait.timer = undefined;
        waits.delete(wait);
      };
    },
    changed() {
      for (const wait of [...waits]) if (waits.has(wait)) look(wait);
    },
  };
}
