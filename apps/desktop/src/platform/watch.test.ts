/*
 * Checks how presence at the computer is judged from session events, idle time and the clock, how
 * news reaches its listeners, and how the start time of a process is read. The presence cases run
 * on a fake platform with a mocked date, so a minute passes at once. The listener tests gather
 * what was heard in arrays, so that order and number count as well as content. The start time is
 * compared with the real process.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createEmitter } from './emitter';
import { createMachineWatch } from './machine-watch';
import { startTimeOf } from './process-alive';
import { createFakePlatform } from './testing';
import { createWatch } from './watch';

const minute = 60_000;

// Idle time has to stay below 120 seconds and below the time since the last resume. In the last
// row that was 60 seconds ago, and 90 idle seconds are more, so the waking wasn't somebody's
// doing. With 0 idle seconds the same events count as presence.
for (const [what, happens, idleMinutes, isThere] of [
  ['types', [], 0, true],
  ['has left', [], 3, false],
  ['has locked the screen', ['lock'], 0, false],
  ['has unlocked it', ['lock', 'unlock'], 0, true],
  ['has woken the machine', ['suspend', 'resume'], 0, true],
  ['sleeps, like the machine, which has woken by itself a minute ago', ['suspend', 'resume'], 1.5, false],
] as const)
  test(`somebody who ${what} would ${isThere ? '' : 'not '}see the pet`, async t => {
    t.mock.timers.enable({ apis: ['Date'] });
    const { platform, desktop } = createFakePlatform();
    const watch = createWatch(platform.session);
    watch.start();
    for (const event of happens) desktop.emitSession(event);
    // Has to follow the events, so that a resume lies 60 seconds back when the question is asked.
    t.mock.timers.tick(minute);
    desktop.setIdleSeconds(idleMinutes * 60);
    assert.equal(await watch.isSomebodyThere(), isThere);
    watch.stop();
  });

test('whoever watches the machine hears how it stands, then of changes, until nobody watches any more', () => {
  const calls: string[] = [];
  const machine = createMachineWatch(assert.fail, {
    look: () => calls.push('look'),
    lookAway: () => calls.push('look away'),
  });
  const heard: unknown[] = [];
  const listen = (name: string) =>
    machine.watch((now, before) => heard.push([name, now.isOnline, before?.isOnline]));
  const first = listen('first');
  machine.told({ isOnline: true });
  machine.told({ isOnline: true });
  const second = listen('second');
  machine.told({ isOnline: false });
  // The repeated report is heard by nobody. `before` is missing from the first news of each
  // listener, even for `second`, which joined when the machine was known to be online.
  assert.deepEqual(heard, [
    ['first', true, undefined],
    ['first', false, true],
    ['second', false, undefined],
  ]);
  first();
  // Stopping twice must not count for two, or `second` would lose its watch as well.
  first();
  assert.deepEqual([calls, machine.isWatched()], [['look', 'look'], true]);
  second();
  assert.deepEqual([calls.at(-1), machine.isWatched()], ['look away', false]);
  machine.told({ isOnline: true });
  assert.equal(heard.length, 3);
});

test('one that fails keeps nobody else from hearing, and whoever listens twice stops once', () => {
  const failures: string[] = [];
  const { on, emit } = createEmitter<{ ring: [number] }>(what => failures.push(what));
  const heard: number[] = [];
  const listen = (times: number) => void heard.push(times);
  on('ring', () => {
    throw new Error('deaf');
  });
  const stop = on('ring', listen);
  on('ring', listen);
  emit('ring', 1);
  stop();
  stop();
  emit('ring', 2);
  // The first ring reaches `listen` twice, the second once, as the repeated `stop` left the other
  // registration alone. The listener that throws accounts for one failure per ring.
  assert.deepEqual([heard, failures.length], [[1, 1, 2], 2]);
});

test('a process is as old as the system says', () => {
  const mine = startTimeOf(process.pid) as number;
  // A start time of undefined would give NaN here, which fails the comparison too.
  assert.ok(Math.abs(mine - (Date.now() - process.uptime() * 1000)) < 5000, String(mine - Date.now()));
  // Linux gives out no process id this high, so there is nothing to read.
  assert.equal(startTimeOf(2 ** 30), undefined);
});
