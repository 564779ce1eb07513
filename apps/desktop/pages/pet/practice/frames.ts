/** The clock of a practice: it runs evenly, but draws only as often as the machine bears. */

export interface Frames {
  stop(): void;
}

/** So much a run goes on at most from one tick to the next, however long the page has slept. */
const longestStepMs = 120;
const tickMs = 50;
/** Without a graphics card each change of the page has the whole window drawn anew by three processes. */
const ticksForDrawing = 4;

/** `draws` tells whether anything may change on the card this time. */
export function startFrames(tick: (deltaMs: number, nowSeconds: number, draws: boolean) => void): Frames {
  let last = performance.now();
  let ticks = 0;
  const timer = setInterval(() => {
    const now = performance.now();
    const deltaMs = Math.min(longestStepMs, now - last);
    last = now;
    tick(deltaMs, now / 1000, ++ticks % ticksForDrawing === 0);
  }, tickMs);
  return { stop: () => clearInterval(timer) };
}
