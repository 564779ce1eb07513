/** Which frame of a moving picture is seen. Whoever shows one, and whoever asks what is shown, reckon alike. */

export interface Pace {
  /** The frames of a round. */
  count: number;
  frameMs: number;
  /** Endless when left out. */
  rounds?: number | undefined;
}

/**
 * An endless picture goes by the time of day alone, so that all of one pace change together. One that ends goes by its own
 * age, and rests on its first frame.
 */
export function frameAt({ count, frameMs, rounds }: Pace, timeMs: number, ageMs: number): number {
  if (rounds === undefined) return Math.floor(timeMs / frameMs) % count;
  const frame = Math.floor(ageMs / frameMs);
  return frame < count * rounds ? frame % count : 0;
}

/** How much longer that frame is seen. */
export function frameLastsMs({ count, frameMs, rounds }: Pace, timeMs: number, ageMs: number): number {
  if (count < 2 || (rounds !== undefined && ageMs >= count * rounds * frameMs))
    return Number.POSITIVE_INFINITY;
  return frameMs - ((rounds === undefined ? timeMs : ageMs) % frameMs);
}
