/*
 * Runs mayHoldWords over made-up loudness lists, one test for each row, named after its sound and
 * the expected answer.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { mayHoldWords } from './speech';

/**
 * Sways by 2 decibels: room(-60) peaks at -58, below its limit of -56, while all four soft pieces
 * pass it and three suffice.
 */
const room = (decibels: number) => Array.from({ length: 20 }, (_, at) => decibels + (at % 3));
const soft = [-52, -50, -51, -49];

for (const [what, loudness, isSent] of [
  ['a microphone that gives nothing', Array(20).fill(Number.NEGATIVE_INFINITY), false],
  ['a quiet room', room(-70), false],
  ['a fan', room(-50), false],
  ['keys that are pressed', [...room(-60), -25, -40, ...room(-60), -25, ...room(-60)], false],
  ['a short word, softly', [...room(-60), ...soft, ...room(-60)], true],
  ['a word from the first moment to the last', [-30, -28, -31, -30, -33, -29], true],
  ['nothing at all', [], false],
] as const)
  test(`${what} ${isSent ? 'may hold words' : 'holds no words'}`, () =>
    assert.equal(mayHoldWords(loudness), isSent));
