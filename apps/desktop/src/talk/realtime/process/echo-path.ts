/** Learns what speaker, room and microphone make of the pet's words. */
import { pieceLength } from './samples';
import { createSpectrum, createTransform, type Spectrum } from './spectrum';

export interface EchoPath {
  /** Takes the words anew, as they were so many pieces ago. */
  recall(words: (piecesAgo: number) => Float64Array): void;
  /** Takes the next ones. */
  follow(words: Float64Array): void;
  /** Of the last piece of the words. */
  echo(): Float64Array;
  /** From what was heard besides the echo. */
  learn(rest: Float64Array): void;
  /** Trusts what it has learnt so far. */
  remember(): void;
  /** Goes back to what it trusts: the rest was learnt from words that weren't heard then. */
  forget(): void;
  /** What a single click would sound like, as far as it trusts that. */
  answer(): Float64Array;
  amplify(gain: number): void;
}

/** So many samples of the words it wants at a time. */
export const wordsLength = 1024;
/** A fifth of a second. What comes back still later is soft. */
const pieces = 20;
export const answerLength = pieces * pieceLength;
/** The strongest part of an echo needn't be its first. */
export const leadLength = 240;
/** How much of what it knows still holds a piece later: people move, and so do clocks. */
const constancy = 0.998 ** 2;

const frequencies = wordsLength / 2 + 1;
const newest = wordsLength - pieceLength;
const { toFrequencies, toSound } = createTransform(wordsLength);

/**
 * A filter for each frequency and each piece of the way, which weighs what it doesn't know yet against what else is heard
 * (a Kalman filter). So it learns from the pet's first words, and hardly from a person who speaks into them.
 */
export function createEchoPath(): EchoPath {
  const spectra = () => Array.from({ length: pieces }, () => createSpectrum(wordsLength));
  const said = spectra();
  const filters = spectra();
  const trusted = spectra();
  const doubts = filters.map(() => new Float64Array(frequencies).fill(1));
  const others = new Float64Array(frequencies);
  const sound = createSpectrum(wordsLength);
  let trimmed = 0;
  // As if nothing happened to the words on their way.
  filters[0]!.re[leadLength] = 1;
  toFrequencies(filters[0]!);
  copy(filters, trusted);

  function hear(spectrum: Spectrum, words: Float64Array): void {
    spectrum.re.set(words);
    spectrum.im.fill(0);
    toFrequencies(spectrum);
  }

  /** Only half of a real sound's frequencies are ever computed. */
  function soundOf({ re, im }: Spectrum): Float64Array {
    for (let at = 0; at < frequencies; at++) {
      const mirrored = (wordsLength - at) % wordsLength;
      sound.re[at] = sound.re[mirrored] = re[at]!;
      sound.im[mirrored] = -im[at]!;
      sound.im[at] = im[at]!;
    }
    toSound(sound);
    return sound.re;
  }

  /** A filter is as long as a piece, or it would begin with what it should end with. */
  function trim(filter: Spectrum): void {
    soundOf(filter).fill(0, pieceLength);
    sound.im.fill(0);
    toFrequencies(sound);
    filter.re.set(sound.re);
    filter.im.set(sound.im);
  }

  return {
    recall(words) {
      for (const [piecesAgo, spectrum] of said.entries()) hear(spectrum, words(piecesAgo));
    },
    follow(words) {
      said.unshift(said.pop()!);
      hear(said[0]!, words);
    },
    echo() {
      const sum = createSpectrum(wordsLength);
      for (const [piece, { re, im }] of said.entries()) {
        const filter = filters[piece]!;
        for (let at = 0; at < frequencies; at++) {
          sum.re[at]! += re[at]! * filter.re[at]! - im[at]! * filter.im[at]!;
          sum.im[at]! += re[at]! * filter.im[at]! + im[at]! * filter.re[at]!;
        }
      }
      return soundOf(sum).slice(newest);
    },
    learn(rest) {
      const { re, im } = createSpectrum(wordsLength);
      re.set(rest, newest);
      toFrequencies({ re, im });
      for (let at = 0; at < frequencies; at++) {
        const [restRe, restIm] = [re[at]!, im[at]!];
        others[at] = 0.9 * others[at]! + 0.1 * (restRe ** 2 + restIm ** 2);
        let all = 2 * others[at]! + 1e-9;
        for (let piece = 0; piece < pieces; piece++)
          all += doubts[piece]![at]! * (said[piece]!.re[at]! ** 2 + said[piece]!.im[at]! ** 2);
        for (let piece = 0; piece < pieces; piece++) {
          const [saidRe, saidIm] = [said[piece]!.re[at]!, said[piece]!.im[at]!];
          const [filter, doubt] = [filters[piece]!, doubts[piece]!];
          const step = doubt[at]! / all;
          filter.re[at]! += step * (saidRe * restRe + saidIm * restIm);
          filter.im[at]! += step * (saidRe * restIm - saidIm * restRe);
          const learnt = (pieceLength / wordsLength) * step * (saidRe ** 2 + saidIm ** 2);
          const size = filter.re[at]! ** 2 + filter.im[at]! ** 2;
          doubt[at] = constancy * (1 - learnt) * doubt[at]! + (1 - constancy) * size;
        }
      }
      // Two at a time are enough.
      for (const _ of [1, 2]) trim(filters[trimmed++ % pieces]!);
    },
    answer() {
      const whole = new Float64Array(answerLength);
      for (const [piece, filter] of trusted.entries())
        whole.set(soundOf(filter).subarray(0, pieceLength), piece * pieceLength);
      return whole;
    },
    remember: () => copy(filters, trusted),
    forget: () => copy(trusted, filters),
    amplify(gain) {
      for (const { re, im } of filters)
        for (let at = 0; at < frequencies; at++) {
          re[at]! *= gain;
          im[at]! *= gain;
        }
    },
  };
}

function copy(from: Spectrum[], to: Spectrum[]): void {
  for (const [at, { re, im }] of from.entries()) {
    to[at]!.re.set(re);
    to[at]!.im.set(im);
  }
}
