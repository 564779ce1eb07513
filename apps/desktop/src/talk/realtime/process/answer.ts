/** Keeps the vendor's words until they are said: they come as evenly as pieces are heard, but not at the same moments. */
import { isQuiet, silence } from './samples';

export interface Answer {
  hear(piece: Int16Array): void;
  next(): Int16Array;
}

/** In pieces. Whatever waits makes people wait, too, so it takes a busy machine to keep more. */
const leastWaiting = 2;
const mostWaiting = 5;

export function createAnswer(): Answer {
  const words: Int16Array[] = [];
  let waiting = leastWaiting;
  let isInWord = false;
  return {
    hear(piece) {
      // Pauses make good for whatever came late.
      if (words.length < waiting || !isQuiet(piece)) words.push(piece);
    },
    next() {
      const piece = words.shift();
      // A word that breaks off.
      if (!piece && isInWord) waiting = Math.min(waiting + 1, mostWaiting);
      isInWord = piece !== undefined && !isQuiet(piece);
      return piece ?? silence;
    },
  };
}
