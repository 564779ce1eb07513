/** Leaves out of a silence what a stall of the machine has left in the speaker's hands, so that nobody is answered late. */
import { isQuiet, pieceMs } from './samples';

/** So many pieces the speaker has in hand at first. After a stall there are more, up to what the line keeps. */
export const piecesAhead = 4;
const mostPiecesAhead = 30;
/** Between two sentences, nothing is left out. */
const longSilenceMs = 1000;

/** Takes a piece for each that is heard. */
export function createSpeaker(
  say: (piece: Int16Array) => void,
  now = () => performance.now(),
): (piece: Int16Array) => void {
  let begun = Number.POSITIVE_INFINITY;
  let pieces = 0;
  let piecesLate = 0;
  let quietMs = 0;
  let surplus = 0;
  return piece => {
    const due = now() - pieces++ * pieceMs;
    begun = Math.min(begun, due);
    piecesLate = Math.max(piecesLate, Math.round((due - begun) / pieceMs));
    quietMs = isQuiet(piece) ? quietMs + pieceMs : 0;
    if (quietMs === 0) surplus = 0;
    if (quietMs > longSilenceMs && piecesLate > piecesAhead) {
      surplus = Math.min(piecesLate, mostPiecesAhead) - piecesAhead;
      piecesLate = 0;
      begun = Number.POSITIVE_INFINITY;
    }
    if (surplus > 0) surplus--;
    else say(piece);
  };
}
