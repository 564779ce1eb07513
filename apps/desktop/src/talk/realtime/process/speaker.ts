/** Gives the speaker as much in hand as this machine needs, so that words neither break off nor come late. */
import { isQuiet, pieceMs } from './samples';

/** In pieces: what it has in hand at first, and the least that it may keep on a machine that never stalls. */
export const piecesAhead = 4;
const leastAhead = 2;
/** After a stall there is more, up to what the line keeps. */
const mostAhead = 30;
/** Between two sentences, nothing is left out. */
const longSilenceMs = 1000;

/** Takes a piece for each that is heard. In a long silence, it leaves out those that nobody needs. */
export function createSpeaker(
  say: (piece: Int16Array) => void,
  now = () => performance.now(),
): (piece: Int16Array) => void {
  let begun = Number.POSITIVE_INFINITY;
  let pieces = 0;
  let piecesLate = 0;
  let inHand = piecesAhead;
  let quietMs = 0;
  let surplus = 0;

  /** So long as it was late, it has needed what it has in hand. */
  function letGo(): void {
    const needed = Math.min(Math.max(piecesLate + 1, leastAhead), piecesAhead);
    surplus = inHand - needed;
    inHand = needed;
    piecesLate = 0;
    begun = Number.POSITIVE_INFINITY;
  }

  return piece => {
    const due = now() - pieces++ * pieceMs;
    begun = Math.min(begun, due);
    piecesLate = Math.max(piecesLate, Math.round((due - begun) / pieceMs));
    inHand = Math.min(Math.max(inHand, piecesLate), mostAhead);
    quietMs = isQuiet(piece) ? quietMs + pieceMs : 0;
    if (quietMs === 0) surplus = 0;
    if (quietMs > 0 && quietMs % longSilenceMs === 0) letGo();
    if (surplus > 0) surplus--;
    else say(piece);
  };
}
