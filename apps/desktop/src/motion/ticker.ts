/** One clock for all that moves together. It runs only while something does. */
import type { Stop } from '../platform';

export const tickMs = 16;

export interface Ticker {
  add(step: () => void): Stop;
}

export function createTicker(clock: () => number): Ticker {
  const steps = new Set<() => void>();
  let timer: NodeJS.Timeout | undefined;
  let due = 0;

  /** A tick that comes late doesn't put off the next ones, which a repeating timer would do. */
  function plan(): void {
    clearTimeout(timer);
    if (steps.size === 0) return;
    const now = clock();
    due = Math.min(Math.max(due + tickMs, now), now + tickMs);
    timer = setTimeout(tick, due - now);
  }

  function tick(): void {
    for (const step of [...steps]) step();
    plan();
  }

  return {
    add(step) {
      steps.add(step);
      if (steps.size === 1) plan();
      return () => {
        if (steps.delete(step) && steps.size === 0) plan();
      };
    },
  };
}
