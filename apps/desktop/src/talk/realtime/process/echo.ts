/** Takes the pet's own words out of what the microphone hears: the vendor would take them for the user's, and fall silent. */
import loadCancellers from '@ennuicastr/webrtcaec3.js';
import { isQuiet, pieceLength, pieceMs, sampleRate, silence } from './samples';

/** Answers what is left of one piece, where another is said for each that is heard. */
export type WithoutEcho = (heard: Int16Array, said: Int16Array) => Int16Array;

/** So many pieces the speaker has in hand at first. */
export const piecesAhead = 4;
/** Of the pet's words. */
const searchMs = 1000;
/** For what is still on its way through speaker and room. */
const fadingMs = 500;
/** After such a silence, the canceller begins anew: where two clocks drift apart, it would take the next words for the user's. */
const longSilenceMs = 1000;

export async function createEchoCanceller(now = () => performance.now()): Promise<WithoutEcho> {
  const { AEC3 } = await loadCancellers();
  let canceller = new AEC3(sampleRate, 1, 1);
  const rest = new Float32Array(pieceLength);
  let begun = Number.POSITIVE_INFINITY;
  let pieces = 0;
  let mostLateMs = piecesAhead * pieceMs;
  let searchedMs = searchMs;
  let sinceSaidMs = fadingMs;

  /** After the longest stall so far, the speaker has run dry, and the echo comes back later than before. */
  function follow(said: Int16Array): void {
    const due = now() - pieces++ * pieceMs;
    begun = Math.min(begun, due);
    if (due - begun > mostLateMs) {
      mostLateMs = due - begun;
      searchedMs = 0;
    }
    sinceSaidMs += pieceMs;
    if (sinceSaidMs === longSilenceMs) {
      canceller.free();
      canceller = new AEC3(sampleRate, 1, 1);
      searchedMs = searchMs;
    }
    if (isQuiet(said)) return;
    sinceSaidMs = 0;
    searchedMs += pieceMs;
  }

  function cancel(heard: Int16Array, said: Int16Array): void {
    canceller.analyze([Float32Array.from(said, toFraction)]);
    canceller.process([rest], [Float32Array.from(heard, toFraction)]);
  }
  // The first time takes as long as a whole word.
  cancel(silence, silence);

  return (heard, said) => {
    follow(said);
    cancel(heard, said);
    // Until the canceller finds it there, too much of it is left.
    return searchedMs < searchMs && sinceSaidMs < fadingMs ? silence : Int16Array.from(rest, toSample);
  };
}

const loudest = 32_767;
const toFraction = (sample: number) => sample / loudest;
const toSample = (fraction: number) => Math.max(-1, Math.min(1, fraction)) * loudest;
