/*
 * Tests how seconds are written and how `startFrames` measures its steps, the latter with a clock
 * and an interval that the test moves by hand.
 */
import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { startFrames } from './frames';
import { formatClock, formatSeconds } from './time';

test('clocks show hours once there are any', () => {
  assert.deepEqual([0, 18.6, 59.4, 60, 3599, 3600, 7325].map(formatClock), [
    ...['0:00', '0:19', '0:59', '1:00', '59:59', '1:00:00', '2:02:05'],
  ]);
  assert.deepEqual([4, 4.5, 4.25].map(formatSeconds), ['4s', '4.5s', '4.25s']);
});

test('a run keeps time where steps come late, and rests while the machine sleeps', t => {
  t.after(() => mock.reset());
  let now = 1000;
  mock.timers.enable({ apis: ['setInterval'] });
  mock.method(performance, 'now', () => now);
  const steps: number[] = [];
  const stop = startFrames(deltaMs => steps.push(deltaMs));
  // The clock moves by each gap, the interval by a single tick: 650 comes through whole, but 5000
  // counts as 120.
  for (const passed of [200, 650, 5000, 200]) {
    now += passed;
    mock.timers.tick(200);
  }
  stop();
  mock.timers.tick(1000);
  assert.deepEqual(steps, [200, 650, 120, 200]);
});
