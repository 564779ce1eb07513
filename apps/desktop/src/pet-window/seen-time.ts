/** Time for words. It runs only while people can read them: what a panel hides hasn't been said. */
import type { Stop } from '../platform';

/** What the pet itself says, plugins' bubbles, the one that is pinned, and what can't wait. */
export type PetWords = 'own' | 'bubble' | 'pinned' | 'urgent';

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
  end(): void;
  timer?: NodeJS.Timeout | undefined;
}

/** Without `isSeen`, nothing hides any words. */
export function createSeenTime(isSeen: SeenTime['isSeen'] = () => true): SeenTime {
  const waits = new Set<Wait>();

  function look(wait: Wait): void {
    if (!isSeen(wait.words)) {
      clearTimeout(wait.timer);
      wait.timer = undefined;
    } else if (wait.ms === 0) wait.end();
    // A rest of a second would be too short to find one's place again, so it begins anew.
    else wait.timer ??= setTimeout(wait.end, wait.ms).unref();
  }

  return {
    isSeen,
    after(words, ms, run) {
      const wait: Wait = {
        words,
        ms,
        end() {
          if (waits.delete(wait)) run();
        },
      };
      waits.add(wait);
      look(wait);
      return () => {
        clearTimeout(wait.timer);
        waits.delete(wait);
      };
    },
    changed() {
      for (const wait of [...waits]) if (waits.has(wait)) look(wait);
    },
  };
}
