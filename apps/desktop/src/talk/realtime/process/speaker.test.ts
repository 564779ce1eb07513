/*
 * Feeds pieces to the speaker on a clock set by hand and counts those it holds back.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pieceLength, pieceMs, silence } from './samples';
import { createSpeaker } from './speaker';

test('the speaker has no more in hand than the machine needs, but only silence is left out', () => {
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
  // The jump of 100 ms made it ten pieces late, so it has ten in hand; once a whole second is
  // quiet, it keeps four and drops six.
  assert.equal(leftOut(500, silence), 6);
  // From now on it never stalls.
  assert.equal(leftOut(1500, silence), 2);
  assert.equal(leftOut(3000, silence), 0);
});
