import assert from 'node:assert/strict';
import { test } from 'node:test';
import { rovingFocusIndex } from './roving-focus';

test('arrow keys go round, and Home and End to either end', () => {
  const from = { ArrowLeft: 0, ArrowDown: 3, End: 1, Home: 2, a: 2 };
  const to = Object.entries(from).map(([key, index]) => rovingFocusIndex(key, index, 4));
  assert.deepEqual(to, [3, 0, 3, 0, 2]);
});
