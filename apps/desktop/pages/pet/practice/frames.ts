/**
 * The clock of a practice, in few steps: whatever changes on the card has the whole window drawn anew by three processes. What
 * shall move smoothly, the window moves.
 */
const stepMs = 200;
/** After a longer gap the machine has slept, and so has who practises. */
const longestGapMs = 1000;
const afterSleepMs = 120;

/** Answers what stops it. */
export function startFrames(step: (deltaMs: number, nowSeconds: number) => void): () => void {
  let last = performance.now();
  const timer = setInterval(() => {
    const now = performance.now();
    const passed = now - last;
    last = now;
    step(passed > longestGapMs ? afterSleepMs : passed, now / 1000);
  }, stepMs);
  return () => clearInterval(timer);
}
