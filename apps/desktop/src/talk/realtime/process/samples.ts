/** Sound in pieces of ten milliseconds, as the peer connection takes and gives it. */
import type { Readable } from 'node:stream';

export const sampleRate = 48_000;
export const pieceMs = 10;
export const pieceLength = (sampleRate * pieceMs) / 1000;
const pieceBytes = pieceLength * 2;

export const silence = new Int16Array(pieceLength);

export function inPieces(sound: Readable, hear: (piece: Int16Array) => void): void {
  let rest = Buffer.alloc(0);
  sound.on('data', (chunk: Buffer) => {
    rest = Buffer.concat([rest, chunk]);
    for (; rest.length >= pieceBytes; rest = rest.subarray(pieceBytes)) {
      const piece = new Int16Array(pieceLength);
      Buffer.from(piece.buffer).set(rest.subarray(0, pieceBytes));
      hear(piece);
    }
  });
}

/** What is softer is the line's own noise. */
const softestWord = 300;
export const isQuiet = (piece: Int16Array) => piece.every(sample => Math.abs(sample) <= softestWord);

/** Between two sentences it is as quiet as after the last one, but not for as long. */
const longestPauseMs = 700;

/** Tells at each piece whether somebody is speaking. */
export function createEar(): (piece: Int16Array) => boolean {
  let quietMs = longestPauseMs;
  return piece => {
    quietMs = isQuiet(piece) ? quietMs + pieceMs : 0;
    return quietMs < longestPauseMs;
  };
}
