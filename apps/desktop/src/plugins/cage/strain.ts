/** Whether plugins that are tried out would sooner or later harm those with whom they will share a process. */
import type { ProcessUse } from '../../platform';

const megabyte = 1024 ** 2;
/** With the thirty of its process. Then not even those who share one later would have room for it. */
const mostHeld = 64 * megabyte;
/** By each of those who are tried out with it. */
const usuallyHeld = 3 * megabyte;
/** Each. Others stay within 0.3, and those who come a moment later bring 1.3 along. */
const mostGrowth = megabyte;
/** A second, of what is let go again, too. Quiet ones take next to nothing. */
const mostTaken = 2 * megabyte;
/** By each that starts meanwhile. */
const takenAtStart = 10 * megabyte;
/** Whoever works for that part of the time never rests. On a busy machine it waits for most of it. */
const mostWork = 0.8;

/** Takes what their process has used before these seconds, and after. */
export function findStrain(
  before: ProcessUse,
  after: ProcessUse,
  seconds: number,
  plugins: number,
): 'is full' | 'works' | 'fills' | undefined {
  if (after.heldBytes > mostHeld + (plugins - 1) * usuallyHeld) return 'is full';
  if (after.workMs - before.workMs > mostWork * seconds * 1_000) return 'works';
  const isGrowing = after.heldBytes - before.heldBytes > mostGrowth * plugins;
  const taken = after.takenBytes - before.takenBytes;
  return isGrowing || taken > mostTaken * seconds + takenAtStart * plugins ? 'fills' : undefined;
}
