/**
 * An endless animation that swings softly from 0 to 1 and back, in a few steps. A smooth one has the whole window drawn
 * sixty times a second for as long as it runs. Play it with `step-end`.
 */
export function steppedKeyframes(name: string, steps: number, styleAt: (share: number) => string): string {
  const frames = swing(steps).map(
    (share, step) => `${((100 * step) / steps).toFixed(2)}% { ${styleAt(share)}; }`,
  );
  return `@keyframes ${name} { ${frames.join(' ')} }`;
}

/** From 0 to 1 and back. */
export const swing = (steps: number): number[] =>
  Array.from({ length: steps }, (_, step) => (1 - Math.cos((2 * Math.PI * step) / steps)) / 2);
