/** Finds out how late the pet's words come back. Any stall of the machine may change that. */
import { answerLength } from './echo-path';
import { createSpectrum, createTransform, type Spectrum } from './spectrum';

/** A sixth of the samples is enough. */
const step = 6;
const length = 16_384;
/** Of what was said last. */
export const searchedLength = length * step;
const { toFrequencies, toSound } = createTransform(length);

export interface FoundEcho {
  /** In samples. */
  delay: number;
  /** How much of what was heard is the echo, if it comes then. */
  share: number;
  /** The same for the delay that was taken for right. */
  shareSoFar: number;
  /** How much louder it is than expected. */
  gain: number;
}

/** The answer is what a single click would sound like: so the echo is known by the room's sound, too. */
export function findEcho(
  said: Float64Array,
  heard: Float64Array,
  answer: Float64Array,
  delaySoFar: number,
): FoundEcho {
  const [echo, sound] = [coarse(said), coarse(heard)];
  for (const { re } of [echo, sound]) sharpen(re);
  const room = coarse(answer);
  const heardPower = powerOf(sound.re);
  for (const spectrum of [echo, room, sound]) toFrequencies(spectrum);
  multiply(echo, room);
  const matches = { re: echo.re.slice(), im: echo.im.slice() };
  sound.im.forEach((value, at) => void (sound.im[at] = -value));
  multiply(matches, sound);
  toSound(echo);
  toSound(matches);

  const window = heard.length / step;
  const powers = new Float64Array(length + 1);
  for (let at = 0; at < length; at++) powers[at + 1] = powers[at]! + echo.re[at]! ** 2;
  const powerAt = (at: number) => powers[at + window]! - powers[at]!;
  function shareAt(at: number): number {
    const [match, power] = [matches.re[at] ?? 0, powerAt(at)];
    return match > 0 && power > window * softest ? match ** 2 / power / heardPower : 0;
  }

  const last = length - window;
  let best = last;
  for (let at = answerLength / step; at <= last; at++) if (shareAt(at) > shareAt(best)) best = at;
  const soFar = Math.round(last - delaySoFar / step);
  const [before, peak, after] = [best - 1, best, best + 1].map(at => matches.re[at] ?? 0) as [
    number,
    number,
    number,
  ];
  const bend = before - 2 * peak + after;
  // Between two of the few samples.
  const exact = best + (bend < 0 && best < last ? (before - after) / 2 / bend : 0);
  return {
    delay: Math.max(0, Math.round((last - exact) * step)),
    share: shareAt(best),
    shareSoFar: Math.max(...[soFar - 1, soFar, soFar + 1].map(at => (at <= last ? shareAt(at) : 0))),
    gain: peak / (powerAt(best) || 1),
  };
}

/** Nothing can be found in what is softer. */
const softest = 1e-5;

function coarse(samples: Float64Array): Spectrum {
  const few = createSpectrum(length);
  for (let at = 0; at < samples.length; at++) few.re[Math.floor(at / step)]! += samples[at]!;
  return few;
}

/** A voice repeats itself a hundred times a second, most of all in its low tones. */
function sharpen(samples: Float64Array): void {
  for (let at = samples.length - 1; at > 0; at--) samples[at]! -= 0.7 * samples[at - 1]!;
}

function multiply(spectrum: Spectrum, { re, im }: Spectrum): void {
  for (let at = 0; at < length; at++) {
    const [first, second] = [spectrum.re[at]!, spectrum.im[at]!];
    spectrum.re[at] = first * re[at]! - second * im[at]!;
    spectrum.im[at] = first * im[at]! + second * re[at]!;
  }
}

export function powerOf(samples: Float64Array): number {
  let power = 0;
  for (let at = 0; at < samples.length; at++) power += samples[at]! ** 2;
  return power;
}
