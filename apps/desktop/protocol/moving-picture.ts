/** Which frame of a moving picture is seen. Whoever shows one, and whoever asks what is shown, reckon alike. */

/** Frames that would change so soon change now: each change wakes every process on the way to the screen. */
export const soonMs = 20;

export interface Pace {
  /** The frames of a round. */
  count: number;
  frameMs: number;
  /** Endless when left out. */
  rounds?: number | undefined;
  /** Milliseconds since 1970, like every time here. */
  startsAt: number;
}

/** One that has ended rests on its first frame. */
export function frameAt({ count, frameMs, rounds, startsAt }: Pace, time: number): number {
  const passed = Math.floor((time - startsAt) / frameMs);
  // The clock may have been set back since.
  const isOver = rounds !== undefined && (passed < 0 || passed >= count * rounds);
  return isOver ? 0 : ((passed % count) + count) % count;
}

/** How much longer that frame is seen. */
export function frameLastsMs(
  { count, frameMs, rounds = Number.POSITIVE_INFINITY, startsAt }: Pace,
  time: number,
): number {
  const age = time - startsAt;
  if (count < 2 || age >= count * rounds * frameMs) return Number.POSITIVE_INFINITY;
  return frameMs - (((age % frameMs) + frameMs) % frameMs);
}
