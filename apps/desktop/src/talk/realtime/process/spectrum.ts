/** Sounds as frequencies. All of it happens in place, since a call needs thousands of them a second. */

export interface Spectrum {
  re: Float64Array;
  im: Float64Array;
}

export const createSpectrum = (length: number): Spectrum => ({
  re: new Float64Array(length),
  im: new Float64Array(length),
});

export interface Transform {
  toFrequencies(sound: Spectrum): void;
  toSound(spectrum: Spectrum): void;
}

/** The length is a power of two. */
export function createTransform(length: number): Transform {
  const turn = (at: number) => (2 * Math.PI * at) / length;
  // Half a turn is enough: the other half only has the opposite sign, which the subtraction in
  // `transform` supplies.
  const cosines = Float64Array.from({ length: length / 2 }, (_, at) => Math.cos(turn(at)));
  const sines = Float64Array.from({ length: length / 2 }, (_, at) => Math.sin(turn(at)));
  const places = new Uint32Array(length);
  // Each place is its index with the bits reversed, built from the one for half the index: with a
  // length of 8, place 1 is 4, place 3 is 6 and place 6 is 3.
  for (let at = 1; at < length; at++) places[at] = (places[at >> 1]! >> 1) | (at & 1 ? length >> 1 : 0);

  function reorder(values: Float64Array): void {
    for (let at = 0; at < length; at++) {
      const place = places[at]!;
      // Each pair is swapped once; swapping again at the higher index would undo it.
      if (place <= at) continue;
      const value = values[at]!;
      values[at] = values[place]!;
      values[place] = value;
    }
  }

  function transform(re: Float64Array, im: Float64Array): void {
    reorder(re);
    reorder(im);
    // Joins neighbouring transforms of `half` values into ones of twice that, which works only on
    // reordered values.
    for (let half = 1; half < length; half *= 2) {
      for (let offset = 0; offset < half; offset++) {
        // With 8 values and a `half` of 2, offset 1 takes entry 2, a quarter turn.
        const [cosine, sine] = [cosines[(offset * length) / 2 / half]!, sines[(offset * length) / 2 / half]!];
        for (let at = offset; at < length; at += 2 * half) {
          const other = at + half;
          const turnedRe = re[other]! * cosine + im[other]! * sine;
          const turnedIm = im[other]! * cosine - re[other]! * sine;
          re[other] = re[at]! - turnedRe;
          im[other] = im[at]! - turnedIm;
          re[at]! += turnedRe;
          im[at]! += turnedIm;
        }
      }
    }
  }

  return {
    toFrequencies: ({ re, im }) => transform(re, im),
    toSound({ re, im }) {
      // The way back is the way there, with the two swapped.
      transform(im, re);
      // There and back multiplies by the length, so it is divided out here.
      for (let at = 0; at < length; at++) {
        re[at]! /= length;
        im[at]! /= length;
      }
    },
  };
}
