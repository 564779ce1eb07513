import assert from 'node:assert/strict';
import { test } from 'node:test';
import { until } from '../../../testing';
import { startTestPlugin } from '../testing';
import { createScheduleCalls } from '.';

const whenClockMoves = () => () => {};

test('a plugin hears first what is wrong with its times, then what it may not', () => {
  const { context } = startTestPlugin();
  const calls = createScheduleCalls(context, { whenClockMoves });
  for (const [route, time, message] of [
    ['schedule.once', 0.5, 'Invalid plugin schedule delay.'],
    ['schedule.every', 599_999, 'Invalid plugin schedule delay.'],
    ['schedule.cron', '* * * *', 'Cron expressions must have 5 fields (m h dom mon dow).'],
    ['schedule.every', '600000', 'Plugin permission is not approved: schedule'],
  ] as const)
    assert.throws(() => calls[route]('a', time, 'cb-1'), { message });
});

test('a plugin has 64 schedules at most, and may set each of them anew', t => {
  const { context, stop } = startTestPlugin({ permissions: ['schedule'] });
  t.after(stop);
  const calls = createScheduleCalls(context, { whenClockMoves });
  for (let id = 0; id < 64; id++) calls['schedule.once'](id, 1000, 'cb-1');
  assert.throws(() => calls['schedule.once']('more', 1000, 'cb-1'), {
    message: 'Plugin schedule quota exceeded.',
  });
  assert.throws(() => calls['schedule.once']('a b', 1000, 'cb-1'), {
    message: 'Invalid plugin schedule id.',
  });
  calls['schedule.at'](0, '2999-01-01', 'cb-1');
  const list = calls['schedule.list']() as object[];
  assert.equal(list.length, 64);
  assert.deepEqual(list[0], { id: '0', nextRunMs: Date.UTC(2999) });
  calls['schedule.cancelAll']();
  assert.deepEqual(calls['schedule.list'](), []);
});

test('a schedule whose function fails breaks its plugin', async () => {
  const { context, broken } = startTestPlugin({
    permissions: ['schedule'],
    functions: {
      'cb-1': () => {
        throw new Error('Oh');
      },
    },
  });
  const calls = createScheduleCalls(context, { whenClockMoves });
  calls['schedule.once']('a', 1, 'cb-1');
  await until(() => context.state.schedules.size === 0);
  assert.deepEqual(broken, ['Oh']);
});
