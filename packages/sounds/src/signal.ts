/**
 * Sounds as numbers from -1 to 1. A loop is a ring: whatever runs over its end goes on at its beginning, so nobody hears where
 * it begins.
 */
export const sampleRate = 44_100;

export type Signal = Float32Array;
export type Stereo = [left: Signal, right: Signal];

export const silence = (seconds: number): Signal => new Float32Array(Math.round(seconds * sampleRate));

/** The same numbers each time, from 0 to 1. */
export function createRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

export function noise(seconds: number, random: () => number): Signal {
  return silence(seconds).map(() => random() * 2 - 1);
}

type Filter = (sample: number) => number;

/** Halves what lies an octave above `hertz`. */
export function lowPass(hertz: number): Filter {
  const share = 1 - Math.exp((-2 * Math.PI * hertz) / sampleRate);
  let last = 0;
  return sample => {
    last += share * (sample - last);
    return last;
  };
}

export function highPass(hertz: number): Filter {
  const low = lowPass(hertz);
  return sample => sample - low(sample);
}

/** Twice around the ring: the first round only brings the filters to where the second one begins. */
export function filterRing(ring: Signal, ...filters: Filter[]): Signal {
  const pass = (sample: number) => filters.reduce((value, filter) => filter(value), sample);
  for (const sample of ring) pass(sample);
  return ring.map(pass);
}

/** A swell at each place of the ring, from 0 to 1: it rises for a while and takes longer to ebb away. */
export function swell(atSeconds: number, riseSeconds: number, ebbSeconds: number, ringSeconds: number) {
  return (at: number): number => {
    const since = (((at / sampleRate - atSeconds) % ringSeconds) + ringSeconds) % ringSeconds;
    if (since < riseSeconds) return smooth(since / riseSeconds);
    return smooth(1 - (since - riseSeconds) / ebbSeconds);
  };
}

const smooth = (t: number): number => {
  const held = Math.min(Math.max(t, 0), 1);
  return held * held * (3 - 2 * held);
};

/** Adds a short sound to both sides of a ring. `pan` goes from 0, left, to 1. */
export function drop([left, right]: Stereo, at: number, sound: Signal, gain: number, pan: number): void {
  const [toLeft, toRight] = [gain * Math.cos((pan * Math.PI) / 2), gain * Math.sin((pan * Math.PI) / 2)];
  for (const [offset, sample] of sound.entries()) {
    const place = (at + offset) % left.length;
    left[place] = (left[place] as number) + sample * toLeft;
    right[place] = (right[place] as number) + sample * toRight;
  }
}

/** So loud on average, in decibels below full scale. */
export function level<Sides extends Signal[]>(sides: Sides, decibels: number): Sides {
  const power = sides.flatMap(side => side.reduce((sum, sample) => sum + sample ** 2, 0) / side.length);
  const mean = Math.sqrt(power.reduce((sum, one) => sum + one, 0) / sides.length);
  const gain = 10 ** (decibels / 20) / mean;
  return sides.map(side => side.map(sample => sample * gain)) as Sides;
}
