/*
 * Drives the pacing function with a mocked clock: the first call tells at once, 600 calls over 60
 * seconds tell about once every three (21 in all), and a burst of two tells now and once more
 * later.
 */
import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { tellInPace } from './pace';

test('a page hears at once of a change, now and then of endless ones, and always of the last', () => {
  mock.timers.enable({ apis: ['setTimeout'] });
  let told = 0;
  const changed = tellInPace(() => told++);
  changed();
  assert.equal(told, 1);
  for (let passed = 0; passed < 600; passed++) {
    changed();
    mock.timers.tick(100);
  }
  assert.ok(told > 10 && told < 25, `${told}`);
  mock.timers.tick(10_000);
  const before = told;
  for (const _ of ['first', 'last']) changed();
  assert.equal(told, before + 1);
  mock.timers.tick(10_000);
  assert.equal(told, before + 2);
});
