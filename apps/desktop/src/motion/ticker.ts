/** One clock for every pet that moves. It runs only while one does. */
import type { Stop } from '../platform';

export const tickMs = 16;

export interface Ticker {
  add(step: () => void): Stop;
}

export function createTicker(): Ticker {
  const steps = new Set<() => void>();
  let timer: NodeJS.Timeout | undefined;
  const tick = () => {
    for (const step of [...steps]) step();
  };
  return {
    add(step) {
      steps.add(step);
      timer ??= setInterval(tick, tickMs);
      return () => {
        steps.delete(step);
        if (steps.size > 0) return;
        clearInterval(timer);
        timer = undefined;
      };
    },
  };
}
