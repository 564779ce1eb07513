/** Takes the pet's own words out of what the microphone hears: the vendor would take them for the user's, and fall silent. */
import loadCancellers from '@ennuicastr/webrtcaec3.js';
import { isQuiet, pieceLength, pieceMs, sampleRate, silence } from './samples';

/** Answers what is left of one piece, where another is said for each that is heard. */
export type WithoutEcho = (heard: Int16Array, said: Int16Array) => Int16Array;

/** So many pieces the speaker has in hand at first. After a stall there are more, up to what the line keeps. */
export const piecesAhead = 4;
const mostPiecesAhead = 30;
/** Of the pet's words. */
const searchMs = 1200;
/** For what is still on its way through speaker and room. */
const fadingMs = 500;
/** Of what was heard last. The canceller never takes out all of an echo, and for a while after each stall far less. */
const mostLeft = 0.2;
/** From one piece to the next. */
const fading = 0.985;
/** After that, all begins anew: where two clocks drift apart, the canceller would take the next words for the user's. */
const longSilenceMs = 1000;

/** Tells how many pieces of a silence may be left out, so that nobody is answered late after a stall. */
export async function createEchoCanceller(
  leaveOut: (pieces: number) => void,
  now = () => performance.now(),
): Promise<WithoutEcho> {
  const { AEC3 } = await loadCancellers();
  let canceller = new AEC3(sampleRate, 1, 1);
  const left = new Float32Array(pieceLength);
  let begun = Number.POSITIVE_INFINITY;
  let pieces = 0;
  let mostLateMs = piecesAhead * pieceMs;
  let searchedMs = searchMs;
  let sinceSaidMs = longSilenceMs;
  let isRested = true;
  let loudness = 0;

  /** One that knows an echo lets it through for a second when it moves, and a new one finds it sooner. */
  function beginAnew(): void {
    canceller.free();
    canceller = new AEC3(sampleRate, 1, 1);
  }

  function follow(said: Int16Array): void {
    const due = now() - pieces++ * pieceMs;
    begun = Math.min(begun, due);
    // After the longest stall so far, the speaker has run dry, and the echo comes back later than before.
    if (due - begun > mostLateMs) {
      mostLateMs = due - begun;
      searchedMs = 0;
      isRested = false;
      beginAnew();
    }
    sinceSaidMs += pieceMs;
    if (!isQuiet(said)) {
      sinceSaidMs = 0;
      searchedMs += pieceMs;
      isRested = false;
    } else if (sinceSaidMs > longSilenceMs && !isRested) rest();
  }

  /** What a stall has left in the speaker's hands isn't needed in a silence. */
  function rest(): void {
    isRested = true;
    beginAnew();
    searchedMs = searchMs;
    leaveOut(Math.min(Math.round(mostLateMs / pieceMs), mostPiecesAhead) - piecesAhead);
    mostLateMs = piecesAhead * pieceMs;
    begun = Number.POSITIVE_INFINITY;
  }

  function cancel(heard: Int16Array, said: Int16Array): void {
    canceller.analyze([Float32Array.from(said, toFraction)]);
    canceller.process([left], [Float32Array.from(heard, toFraction)]);
  }
  // The first time takes as long as a whole word.
  cancel(silence, silence);

  return (heard, said) => {
    follow(said);
    cancel(heard, said);
    const rest = Int16Array.from(left, toSample);
    loudness = Math.max(loudnessOf(heard), loudness * fading);
    // Until the echo is found where it is now, all of it is left.
    const isEcho = searchedMs < searchMs || loudnessOf(rest) < loudness * mostLeft;
    return isEcho && sinceSaidMs < fadingMs ? silence : rest;
  };
}

const loudnessOf = (piece: Int16Array) => piece.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);

const loudest = 32_767;
const toFraction = (sample: number) => sample / loudest;
const toSample = (fraction: number) => Math.max(-1, Math.min(1, fraction)) * loudest;
