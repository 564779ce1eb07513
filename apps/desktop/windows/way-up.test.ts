/*
 * Drives createWayUp with made-up times, so no clock is needed, to check that neither a hold nor a
 * new place makes a rising picture jump.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WireMovingPicture } from '../protocol/window-process';
import { createWayUp } from './way-up';

/**
 * The cast suffices because createWayUp reads nothing of a picture but its rise.
 */
const rising = (from: number, startsAt: number) =>
  ({ rise: { from, startsAt, lastsMs: 1000 } }) as WireMovingPicture;

// Held from 1200 to 5000, the way is 3800 ms late, so it ends at 5800 instead of 2000.
test('a picture that is held on its way up goes on from where it was', () => {
  const { leftOf, replace, hold, letGo } = createWayUp();
  const pet = rising(100, 1000);
  replace([], [pet], 1000);
  assert.equal(leftOf(pet, 1000), 100);
  const left = leftOf(pet, 1200);
  assert.ok(left > 0 && left < 100);
  hold(1200);
  assert.equal(leftOf(pet, 5000), left);
  letGo(5000);
  assert.equal(leftOf(pet, 5000), left);
  assert.deepEqual([leftOf(pet, 5100) < left, leftOf(pet, 5800)], [true, 0]);
});

// At 1200 the first has 100 * 0.8^5 = 32.768 left, so the next starts at 72.768.
test('a picture whose place moves on takes what is left of its way along', () => {
  const { leftOf, replace } = createWayUp();
  const [first, next] = [rising(100, 1000), rising(40, 1200)];
  replace([], [first], 1000);
  const left = leftOf(first, 1200);
  replace([first], [next], 1200);
  assert.equal(leftOf(next, 1200), 40 + left);
  // Drawn anew, it doesn't begin again.
  replace([next], [next], 1300);
  assert.ok(leftOf(next, 1300) < 40 + left);
});
