import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createAnswer } from './answer';
import { pieceLength, silence } from './samples';

test('an answer waits only where its words would break off else', () => {
  const answer = createAnswer();
  const word = (loudness: number) => new Int16Array(pieceLength).fill(loudness);
  /** How many pieces of a pause are kept. */
  function waiting(): number {
    for (let piece = 0; piece < 20; piece++) answer.hear(silence);
    answer.hear(word(7000));
    let pieces = 0;
    while (answer.next()[0] !== 7000) pieces++;
    return pieces;
  }
  assert.equal(waiting(), 2);
  // The next piece of the word comes late.
  assert.equal(answer.next(), silence);
  assert.equal(waiting(), 3);
});
