/*
 * Checks when schedules run, in two ways. Tables and single calls cover the next run after a
 * moment and what the parsers refuse. The other tests set schedules in a rig whose clock and
 * timers can part: `pass` moves both, `setClock` moves the clock alone, and `sleepUntil` moves the
 * clock and then tells of it, as on waking. Runs leave their name and clock time in `runs`, which
 * the tests compare with what was due.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { InterruptedSchedules } from '../../runtime/recovery';
import { parseCronExpression } from './cron';
import { createSchedules, type PluginSchedule } from './schedules';
import { findNextRun, parseDaily, parseTimestamp, type Timing } from './times';

// Its clocks go from 02:00 to 03:00 on 2025-03-30, and from 03:00 back to 02:00 on 2025-10-26.
process.env.TZ = 'Europe/Berlin';

const cron = (text: string): Timing => ({ type: 'cron', expression: parseCronExpression(text) });
const daily = (value: unknown): Timing => ({ type: 'daily', daily: parseDaily(value) });

// Times without a zone are local. Those with a Z lie in the hour that comes twice: 00:40Z is 02:40
// in its first pass, where 02:30 is over, so the daily run comes a day later. 01:15Z is 02:15 in
// its second pass, from which the cron search gets to 03:00. An empty list of days matches no
// weekday and falls back to 24 hours later.
for (const [what, timing, now, next] of [
  ['daily, later today', daily('08:00'), '2025-06-11T07:30', '2025-06-11T08:00'],
  ['daily, at that very moment', daily('08:00'), '2025-06-11T08:00', '2025-06-12T08:00'],
  ['on some weekdays', daily({ time: '08:00', days: [1, 5] }), '2025-06-11T09:00', '2025-06-13T08:00'],
  [
    'on one weekday, over by now',
    daily({ time: '08:00', days: [3] }),
    '2025-06-11T09:00',
    '2025-06-18T08:00',
  ],
  ['on no weekday', daily({ time: '08:00', days: [] }), '2025-06-11T09:00', '2025-06-12T09:00'],
  ['daily, skipped by the clock', daily('02:30'), '2025-03-30T01:00', '2025-03-30T03:30'],
  ['daily, after its first of two passes', daily('02:30'), '2025-10-26T00:40Z', '2025-10-27T02:30'],
  ['in office hours', cron('*/15 9-17 * * 1-5'), '2025-06-13T17:50:30', '2025-06-16T09:00'],
  ['on the 1st and on Mondays', cron('30 8 1 * 1'), '2025-06-11T09:00', '2025-06-16T08:30'],
  ['on day 7, a Sunday', cron('0 12 * * 7'), '2025-06-11T09:00', '2025-06-15T12:00'],
  ['on Sundays by a step', cron('0 12 * * */7'), '2025-06-11T09:00', '2025-06-15T12:00'],
  ['from a minute on', cron('5/15 * * * *'), '2025-06-11T09:50:10', '2025-06-11T10:05'],
  ['every tenth day', cron('0 0 */10 * *'), '2025-06-11T09:00', '2025-06-21T00:00'],
  ['in a moment', cron('* * * * *'), '2025-06-11T09:00:59.500', '2025-06-11T09:01:00.500'],
  ['in a leap year', cron('0 0 29 2 *'), '2025-06-11T09:00', '2028-02-29T00:00'],
  ['never', cron('0 0 31 2 *'), '2025-06-11T09:00', undefined],
  ['cron, skipped by the clock', cron('30 2 * * *'), '2025-03-30T01:00', '2025-03-31T02:30'],
  ['cron, in the second pass of an hour', cron('*/10 * * * *'), '2025-10-26T01:15Z', '2025-10-26T03:00'],
  ['at a time that is over', { type: 'at', timestamp: 0 }, '2025-06-11T09:00', '2025-06-11T09:00:01'],
] as const)
  test(`next run ${what}`, () => {
    const run = findNextRun(timing, Date.parse(now));
    assert.equal(run && new Date(run).toString(), next && new Date(next).toString());
  });

// The second text has a field of 65 characters, one more than allowed. In `1/2/3` only the last
// number is taken for the step, which leaves `1/2` as a value that is no number.
for (const [text, message] of [
  ['* * * *', 'Cron expressions must have 5 fields (m h dom mon dow).'],
  [`${'1,'.repeat(32)}1 * * * *`, 'Invalid cron field.'],
  ['*/60 * * * *', 'Invalid cron step.'],
  ['1/0 * * * *', 'Invalid cron step.'],
  ['MON * * * *', 'Invalid cron value.'],
  ['1,,2 * * * *', 'Invalid cron value.'],
  ['1/2/3 * * * *', 'Invalid cron value.'],
  ['60 * * * *', 'Cron value out of range.'],
  ['5-1 * * * *', 'Cron value out of range.'],
  ['0 0 0 * *', 'Cron value out of range.'],
  ['0 0 * * 8', 'Cron value out of range.'],
] as const)
  test(`cron "${text.slice(0, 20)}" is refused`, () => assert.throws(() => cron(text), { message }));

test('times of other forms are refused', () => {
  const message = 'Daily schedule time must be HH:mm between 00:00 and 23:59.';
  for (const time of ['8:00', '24:00', '07:60', 800, undefined]) {
    assert.throws(() => parseDaily(time), { message });
    assert.throws(() => parseDaily({ time }), { message });
  }
  for (const days of [[7], [1.5], 'Monday'])
    assert.throws(() => parseDaily({ time: '08:00', days }), {
      message: 'Daily schedule days must be weekdays 0-6.',
    });
  // `2025-13-01` has the right form and fails only in Date.parse. The others are refused by their
  // form, before the engine can make a guess at them.
  for (const time of ['tomorrow', 'June 1', '2025-13-01', '2025-06-11T09:00+1'])
    assert.throws(() => parseTimestamp(time), { message: 'Invalid schedule timestamp.' });
  assert.equal(parseTimestamp('2025-06-11T09:00:00.000+02:00'), Date.UTC(2025, 5, 11, 7));
  assert.equal(parseTimestamp('2025-06-11'), Date.UTC(2025, 5, 11));
});

/** Schedules on a clock that tests move. What runs is told with its time. */
function createRig(t: TestContext, now: string, interrupted: InterruptedSchedules = new Map()) {
  let clock = Date.parse(now);
  // Only setTimeout and its clearing are replaced. setImmediate stays real, as `settle` needs it,
  // and Date.now reads a separate clock, so that tests can move it without the timers.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  t.mock.method(Date, 'now', () => clock);
  const plugin = new AbortController();
  const runs: string[] = [];
  let wakeUp = () => {};
  let blocker: Promise<void> | undefined;
  const shown = new Map<string, PluginSchedule>();
  const schedules = createSchedules({
    schedules: shown,
    interrupted,
    signal: plugin.signal,
    whenClockMoves(listener) {
      wakeUp = listener;
      return () => {};
    },
  });
  // `minutes` counts steps, so `pass(1, 1000)` is a single second. The clock moves before the
  // timers, and a run therefore sees the time at the end of its step. Settling after each step
  // lets a run that has ended set its next timer before more time passes.
  async function pass(minutes: number, stepMs = 60_000): Promise<void> {
    for (let step = 0; step < minutes; step++) {
      clock += stepMs;
      t.mock.timers.tick(stepMs);
      await settle();
    }
  }
  const setClock = (time: string) => {
    clock = Date.parse(time);
  };
  return {
    shown,
    runs,
    plugin,
    set: (name: string, timing: Timing) =>
      schedules.set(name, timing, async () => {
        runs.push(`${name} ${new Date(clock).toTimeString().slice(0, 8)}`);
        await blocker;
      }),
    pass,
    /** Timers stand still meanwhile. */
    setClock,
    // No timer ticks during the jump. The second after it is needed because an overdue `at` runs
    // no sooner than a second after the schedule is set again, hence the :01 in what tests expect.
    async sleepUntil(time: string) {
      setClock(time);
      wakeUp();
      await pass(1, 1000);
    },
    /** Whatever runs from now on doesn't end before the answered function is called. */
    block() {
      let end = () => {};
      blocker = new Promise(resolve => {
        end = resolve;
      });
      return () => {
        end();
        blocker = undefined;
        return settle();
      };
    },
  };
}

/**
 * By the time an immediate runs, promises that were ready have been dealt with.
 */
const settle = () => new Promise(resolve => setImmediate(resolve));

test('what fell into sleep is skipped, and a single time is made up for', async t => {
  const { set, runs, sleepUntil, pass } = createRig(t, '2025-06-11T07:30');
  set('daily', daily('08:00'));
  set('cron', cron('0 8 * * *'));
  set('at', { type: 'at', timestamp: Date.parse('2025-06-11T08:00') });
  set('once', { type: 'once', delayMs: 3_600_000 });
  // On waking, `daily` and `cron` look for a time after 10:00 and find tomorrow's, while `at`
  // takes the later of 08:00 and 10:00:01. `once` counts ticks only, so of its 3600 seconds one is
  // over here and the rest pass below.
  await sleepUntil('2025-06-11T10:00');
  assert.deepEqual(runs, ['at 10:00:01']);
  await pass(61);
  assert.deepEqual(runs, ['at 10:00:01', 'once 11:00:01']);
  await pass(21 * 60);
  assert.deepEqual(runs.slice(2).sort(), ['cron 08:00:01', 'daily 08:00:01']);
});

test('what fell due while its plugin was down runs when it is back, and once', async t => {
  // At 08:30, `daily` and `every` are overdue and `later` is still to come. `other` was a daily
  // schedule, but is set as a single one below, so its old time doesn't count.
  const interrupted = new Map(
    [
      ['daily', 'daily', '08:00'],
      ['every', 'every', '08:10'],
      ['later', 'daily', '09:00'],
      ['other', 'daily', '08:00'],
    ].map(([id = '', type = '', time]) => [id, { id, type, nextRunMs: Date.parse(`2025-06-11T${time}`) }]),
  );
  const { set, runs, pass } = createRig(t, '2025-06-11T08:30', interrupted);
  set('daily', daily('08:00'));
  set('every', { type: 'every', delayMs: 3_600_000 });
  set('later', daily('09:00'));
  set('other', { type: 'once', delayMs: 7_200_000 });
  await pass(1, 1000);
  assert.deepEqual(runs.splice(0), ['daily 08:30:01', 'every 08:30:01']);
  // The first `set` of an id uses up its interrupted entry, so this one waits for tomorrow's
  // 08:00.
  set('daily', daily('08:00'));
  await pass(60);
  assert.deepEqual(runs, ['later 09:00:01', 'every 09:30:01']);
});

test('what comes every few hours, or in a week, is waited for in full', async t => {
  const { set, runs, pass } = createRig(t, '2025-06-11T08:00');
  set('every', { type: 'every', delayMs: 3 * 3_600_000 });
  set('once', { type: 'once', delayMs: 7 * 86_400_000 });
  await pass(7 * 60);
  assert.deepEqual(runs.splice(0), ['every 11:00:00', 'every 14:00:00']);
  await pass(7 * 24 * 60);
  assert.equal(runs.filter(run => run === 'once 08:00:00').length, 1);
});

test('sleep that nobody told of brings no late run either', async t => {
  const { set, runs, setClock, pass } = createRig(t, '2025-06-11T07:59');
  set('daily', daily('08:00'));
  // The timer was set for one minute ahead and fires with the clock at 10:01. That is 121 minutes
  // late where one is allowed, so the run is skipped and tomorrow's is set.
  setClock('2025-06-11T10:00');
  await pass(24 * 60);
  assert.deepEqual(runs, ['daily 08:00:00']);
});

test('a timer that is ahead of the clock brings no run twice', async t => {
  const { set, runs, setClock, pass } = createRig(t, '2025-06-11T07:59');
  set('daily', daily('08:00'));
  set('cron', cron('0 8 * * *'));
  // With the clock 10 ms behind, the timer fires at 07:59:59.990 and has to be set again. The next
  // step ends at 08:00:59.990, just within the minute that a run may be late.
  setClock('2025-06-11T07:58:59.990');
  await pass(3);
  assert.deepEqual(runs.sort(), ['cron 08:00:59', 'daily 08:00:59']);
});

test('a clock that is put back brings no run twice', async t => {
  const { set, runs, setClock, sleepUntil, pass } = createRig(t, '2025-06-11T07:59');
  set('daily', daily('08:00'));
  await pass(2);
  setClock('2025-06-11T07:30');
  // The last run was for 08:00, now 15 minutes ahead of the clock. The search therefore starts
  // after 08:00 and finds tomorrow's.
  await sleepUntil('2025-06-11T07:45');
  await pass(30);
  assert.equal(runs.length, 1);
  await pass(24 * 60);
  assert.equal(runs.length, 2);
});

test('a clock that was years ahead stops no schedule', async t => {
  const { set, runs, setClock, pass } = createRig(t, '2031-01-01T07:59');
  set('daily', daily('08:00'));
  await pass(2);
  // The last run is years ahead now, far beyond a day, and is ignored. The pending timer lasts an
  // hour at most, so it notices the change before 08:00.
  setClock('2025-06-11T06:30');
  await pass(120);
  assert.deepEqual(runs, ['daily 08:00:00', 'daily 08:00:00']);
});

test('a run that is under way neither starts again nor overlaps the next', async t => {
  const { set, runs, block, sleepUntil, pass, shown } = createRig(t, '2025-06-11T07:59');
  const end = block();
  set('at', { type: 'at', timestamp: Date.parse('2025-06-11T08:00') });
  set('every', { type: 'every', delayMs: 600_000 });
  await pass(15);
  // Waking leaves out schedules that are running. Otherwise `at` would be set again and start a
  // second time at 08:30:01.
  await sleepUntil('2025-06-11T08:30');
  assert.deepEqual(runs, ['at 08:00:00', 'every 08:09:00']);
  await end();
  assert.deepEqual([...shown.keys()], ['every']);
  assert.equal(shown.get('every')?.nextRunMs, Date.parse('2025-06-11T08:40:01'));
});

test('a run that is under way doesn’t bring back what has another schedule by now', async t => {
  const { set, runs, block, pass } = createRig(t, '2025-06-11T07:59');
  const end = block();
  set('a', { type: 'every', delayMs: 600_000 });
  await pass(10);
  // When the blocked run ends, it finds another schedule under its id and leaves that alone.
  set('a', { type: 'once', delayMs: 120_000 });
  await end();
  await pass(60);
  assert.deepEqual(runs, ['a 08:09:00', 'a 08:11:00']);
});

test('schedules end with their plugin, and one takes the place of another', async t => {
  const { set, runs, plugin, pass, shown } = createRig(t, '2025-06-11T07:59');
  set('a', { type: 'once', delayMs: 60_000 });
  set('b', { type: 'once', delayMs: 40 * 86_400_000 });
  set('a', { type: 'once', delayMs: 120_000 });
  assert.deepEqual([...shown.keys()], ['a', 'b']);
  await pass(2);
  assert.deepEqual(runs, ['a 08:01:00']);
  plugin.abort();
  assert.equal(shown.size, 0);
  await pass(41 * 24 * 60);
  assert.equal(runs.length, 1);
});
