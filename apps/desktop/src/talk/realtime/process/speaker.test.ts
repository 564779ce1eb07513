import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pieceLength, pieceMs, silence } from './samples';
import { createSpeaker } from './speaker';

test('what a stall has left in the speaker’s hands is left out of the next long silence', () => {
  let [now, said] = [0, 0];
  const say = createSpeaker(
    () => said++,
    () => now,
  );
  /** How many pieces weren't said. */
  function leftOut(ms: number, piece: Int16Array): number {
    said = 0;
    for (let passed = 0; passed < ms; passed += pieceMs) {
      now += pieceMs;
      say(piece);
    }
    return ms / pieceMs - said;
  }
  const word = new Int16Array(pieceLength).fill(5000);
  assert.equal(leftOut(1000, word), 0);
  now += 100;
  assert.equal(leftOut(1000, word), 0);
  assert.equal(leftOut(900, silence), 0);
  assert.equal(leftOut(2000, silence), 6);
  assert.equal(leftOut(2000, silence), 0);
});
