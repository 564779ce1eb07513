/**
 * Takes the pet's own words out of what the microphone hears: the vendor would take them for the user's, and fall silent.
 * While the pet speaks, nobody but a person gets through.
 */
import { findEcho, powerOf, searchedLength } from './echo-delay';
import { createEchoPath, wordsLength } from './echo-path';
import { isQuiet, pieceLength, pieceMs, silence } from './samples';

/** Answers what is left of one piece, where another is said for each that is heard. */
export type WithoutEcho = (heard: Int16Array, said: Int16Array) => Int16Array;

/** For the room, after the last words have come back. */
const fadingMs = 350;
/** Of the loudest that was heard lately, in power. An echo leaves less, and a person at a third of its loudness more. */
const leastOfPerson = 0.08;
/** Some rooms and speakers always leave more: a person stands out from that. */
const timesTheUsual = 3;
/** What is softer is the line's own noise. */
const softest = 0.01;
/** In pieces. By then it is clear that it isn't the echo, which may come at another time since a stall. */
const shortestSpeech = 20;
const longestPause = 30;
/** An echo is where it makes up so much of what is heard, and so much more than where it was so far. */
const leastShare = 0.3;
const clearlyMore = 0.15;
const nearlyAll = 0.8;
const [leastSearched, mostSearched] = [8, 20];
/** In pieces without anything else. */
const timeToTrust = 30;

export function createEchoCanceller(): WithoutEcho {
  const path = createEchoPath();
  const said = new Float64Array(searchedLength);
  const heard = new Float64Array(mostSearched * pieceLength);
  let quietMs = Number.POSITIVE_INFINITY;
  let delay: number | undefined;
  const [left, all] = [createMeter(), createMeter()];
  let loudest = 0;
  let usuallyLeft = 0.1;
  /** In pieces: how much seems to be a person's, since when, and how long nothing of the pet's words has. */
  let [signs, sinceFirstSign, sinceLastSign] = [0, 0, 0];
  let isElsewhere = false;
  let speech = 0;
  let isOpen = true;
  const waiting: Int16Array[] = [];

  const wordsBefore = (piecesAgo: number) => {
    const end = said.length - (delay ?? 0) - piecesAgo * pieceLength;
    return said.subarray(end - wordsLength, end);
  };

  /** Nothing of the pet's can be heard any more. */
  const isSilent = () => quietMs > fadingMs + (delay ?? 0) / samplesPerMs;

  function takeOut(samples: Float64Array): Float64Array {
    if (delay === undefined) return samples;
    const echo = path.echo();
    return samples.map((sample, at) => sample - echo[at]!);
  }

  function isSign(samples: Float64Array, rest: Float64Array): boolean {
    const power = all.read(samples);
    loudest = Math.max(power, loudest * 0.97);
    // Where taking out the echo makes it louder, there is none.
    const share = Math.min(left.read(rest), power) / (loudest + softest);
    const limit = Math.max(leastOfPerson, timesTheUsual * usuallyLeft);
    if (delay !== undefined && speech === 0) usuallyLeft += 0.005 * (Math.min(share, limit) - usuallyLeft);
    return power > softest && share > limit;
  }

  /** Whether the echo comes at another time, or somebody has turned the speaker up or down. */
  function search(): boolean {
    const since = heard.subarray(-Math.min(sinceFirstSign, mostSearched) * pieceLength);
    const found = findEcho(said, since, path.answer(), delay ?? 0);
    isElsewhere = found.share > found.shareSoFar + 0.05;
    const hasMoved = found.share > leastShare && found.share > found.shareSoFar + clearlyMore;
    const isOtherVolume = found.share > nearlyAll && Math.abs(Math.log(found.gain)) > 0.35;
    if (!hasMoved && !isOtherVolume) return false;
    path.forget();
    if (isOtherVolume || delay === undefined) {
      path.amplify(found.gain);
      path.remember();
    }
    if (hasMoved) delay = found.delay;
    path.recall(wordsBefore);
    for (const meter of [left, all]) meter.reset();
    loudest = signs = waiting.length = 0;
    isElsewhere = false;
    return true;
  }

  function judge(samples: Float64Array): Float64Array {
    let rest = takeOut(samples);
    sinceFirstSign = signs > 0 ? sinceFirstSign + 1 : 1;
    if (isSign(samples, rest)) {
      signs++;
      const isTime = sinceFirstSign % (sinceFirstSign > 2 * shortestSpeech ? 20 : 4) === 0;
      if (isTime && sinceFirstSign >= leastSearched && search()) rest = takeOut(samples);
    } else signs = Math.max(0, signs - 0.5);
    if (signs > 0) sinceLastSign = 0;
    else if (quietMs === 0) sinceLastSign++;
    if (delay !== undefined) path.learn(rest);
    if (delay !== undefined && sinceLastSign === timeToTrust) {
      sinceLastSign = 0;
      path.remember();
    }
    const enough = isElsewhere ? 2 * shortestSpeech : shortestSpeech;
    if (signs > enough) {
      signs = enough;
      speech = longestPause;
    } else if (speech > 0) speech--;
    return rest;
  }

  /** A person is heard from the first word on. What that makes them late is made good in their pauses. */
  function letThrough(piece: Int16Array): Int16Array {
    waiting.push(piece);
    while (waiting.length > (isOpen ? 1 : shortestSpeech) && (!isOpen || isQuiet(waiting[0]!)))
      waiting.shift();
    return isOpen ? waiting.shift()! : silence;
  }

  return (heardNow, saidNow) => {
    append(said, saidNow);
    const samples = append(heard, heardNow);
    const wasSilent = isSilent();
    quietMs = isQuiet(saidNow) ? quietMs + pieceMs : 0;
    if (isSilent()) {
      if (!isOpen) waiting.length = 0;
      isOpen = true;
      signs = speech = 0;
      return letThrough(heardNow);
    }
    if (wasSilent) path.recall(wordsBefore);
    else path.follow(wordsBefore(0));
    const rest = judge(samples);
    isOpen = speech > 0;
    return letThrough(Int16Array.from(rest, toSample));
  };
}

/** What has never run is slow, and the pet's first word would break off. */
export function rehearse(): void {
  const withoutEcho = createEchoCanceller();
  for (let piece = 0; piece < 60; piece++) {
    const noise = Int16Array.from({ length: pieceLength }, () => 20_000 * (Math.random() - 0.5));
    withoutEcho(noise, noise);
  }
}

/** Of the last few pieces, so that no single one counts for much. */
function createMeter() {
  let power = 0;
  return {
    read: (samples: Float64Array) => (power = 0.7 * power + powerOf(samples)),
    reset: () => void (power = 0),
  };
}

const samplesPerMs = pieceLength / pieceMs;
const loudestSample = 32_768;
const toSample = (fraction: number) => Math.max(-1, Math.min(1, fraction)) * (loudestSample - 1);

function append(sound: Float64Array, piece: Int16Array): Float64Array {
  sound.copyWithin(0, pieceLength);
  const end = sound.subarray(-pieceLength);
  for (let at = 0; at < pieceLength; at++) end[at] = piece[at]! / loudestSample;
  return end;
}
