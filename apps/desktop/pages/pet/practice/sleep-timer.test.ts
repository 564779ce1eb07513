/*
 * Passes milliseconds to the sleep timer by hand and draws the delays of a wave one by one, so
 * every value is exact and no test has to wait.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createDelays } from './mixer';
import { createSleepTimer } from './sleep-timer';

const minute = 60_000;

test('the time to sleep counts from the moment that it is chosen', () => {
  const timer = createSleepTimer(() => [15, 30]);
  assert.equal(timer.advance(4 * minute), false);
  timer.chooseNext();
  assert.deepEqual([timer.minutes(), timer.remainingSeconds()], [15, 900]);
  assert.equal(timer.advance(15 * minute - 1), false);
  assert.equal(timer.advance(1), true);
  // The 4 minutes before the choice count as played, though not towards the 15.
  assert.equal(timer.elapsedSeconds(), 19 * 60);
  // From 15 to 30, and from there back to no time at all.
  timer.chooseNext();
  timer.chooseNext();
  assert.equal(timer.minutes(), undefined);
  assert.equal(timer.advance(600 * minute), false);
});

test('without times to choose from, nothing ever ends', () => {
  const timer = createSleepTimer(() => []);
  // The only choice is to have none, so it comes round to itself.
  timer.chooseNext();
  assert.equal(timer.minutes(), undefined);
});

test('waves come slower, then faster, and turn at both ends', () => {
  const next = createDelays({ type: 'wave', min: 10, max: 30 });
  // Each end comes once per turn, not twice.
  assert.deepEqual(Array.from({ length: 10 }, next), [10, 15, 20, 25, 30, 25, 20, 15, 10, 15]);
  const even = createDelays({ type: 'wave', min: 8, max: 8 });
  assert.deepEqual([even(), even(), even()], [8, 8, 8]);
});
