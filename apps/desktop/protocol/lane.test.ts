/*
 * Two reads settle in the opposite order to the one they were sent in, and the lane still delivers
 * everything in the order of sending.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setImmediate as turn } from 'node:timers/promises';
import { createLane } from './lane';

test('a short message never overtakes a long one, and waits for nothing else', async () => {
  const lane = createLane();
  const arrived: string[] = [];
  const send = (text: string) => lane(() => void arrived.push(text));
  send('first');
  assert.deepEqual(arrived, ['first']);
  const arrivals = ['long', 'longer'].map(text => {
    let arrive = () => {};
    const read = new Promise<void>(resolve => (arrive = resolve));
    lane(() => read.then(() => void arrived.push(text)));
    send(`after ${text}`);
    return arrive;
  });
  // The second read is done first, yet nothing arrives: its task starts only once `long` and the
  // text after it are through.
  arrivals[1]?.();
  await turn();
  assert.deepEqual(arrived, ['first']);
  arrivals[0]?.();
  await turn();
  assert.deepEqual(arrived, ['first', 'long', 'after long', 'longer', 'after longer']);
  send('last');
  assert.equal(arrived.at(-1), 'last');
});
