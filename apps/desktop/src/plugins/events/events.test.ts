/*
 * Drives the plugins' events through a fake platform and compares what listeners heard, name and
 * payload, with what should have come. Each test builds its own events, so neither listeners nor
 * gathered activities pass from one to the next. Listeners write to one list, which is emptied
 * whenever it is read, so each check covers just what came since the last one. Where timers are
 * mocked, time moves only by ticks.
 */
import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { createTestLog } from '../../log/testing';
import { createFakePlatform } from '../../platform/testing';
import { createPluginFiles } from '../capabilities';
import { createPluginEvents } from '.';

function setUp() {
  const { platform, desktop } = createFakePlatform();
  const files = createPluginFiles({ log: createTestLog().log, dialogs: platform.dialogs });
  const events = createPluginEvents(platform, files);
  const heard: [name: string, payload: Record<string, unknown>][] = [];
  return {
    desktop,
    files,
    events,
    heard,
    // Gives back one stop for each name, in the order of the names, so tests can take them apart
    // by position.
    listen: (...names: string[]) =>
      names.map(name =>
        events.subscribe(name, payload => heard.push([name, payload as Record<string, unknown>])),
      ),
    /** What has come since it was asked last. */
    async news() {
      // More than the machine's answer takes.
      await new Promise(setImmediate);
      // Emptied in place, because the listeners hold this same array.
      return heard.splice(0);
    },
  };
}

test('files that are dropped on a pet can be read, and texts come as they are', async () => {
  const { events, files, listen, news } = setUp();
  const drop = (payload: object) => events.publishPetEvent('plugin-pet-1', 'pet:drop', { ...payload });
  const note = { name: 'note.txt', sizeBytes: 3, bytes: Buffer.from('abc') };
  const film = { name: 'film.mp4', sizeBytes: 8_000_000 };
  // Dropped before anybody listens: it must return before the files are stored, or the next one
  // would get drop-2.
  drop({ kind: 'files', droppedFiles: [note] });
  listen('pet:drop');
  drop({ kind: 'text', text: 'Hi' });
  drop({ kind: 'files', droppedFiles: [note, film] });
  // Nobody listened to the first one, so it has taken no number.
  const dropped = [
    { fileId: 'drop-1', name: 'note.txt', sizeBytes: 3 },
    { fileId: 'drop-2', name: 'film.mp4', sizeBytes: 8_000_000 },
  ];
  assert.deepEqual(await news(), [
    ['pet:drop', { kind: 'text', text: 'Hi', petId: 'plugin-pet-1' }],
    ['pet:drop', { kind: 'files', files: dropped, petId: 'plugin-pet-1' }],
  ]);
  // The id in the payload is the key to the bytes, which the payload itself leaves out.
  assert.equal(await files.read('drop-1', 'text'), 'abc');
});

test('agents’ activity names the pet that showed it', async () => {
  const { events, listen, news } = setUp();
  listen('agent:activity', 'pet:hover');
  // This one goes out at once and starts the gathering, so the next one has to wait. The hover
  // after it brings that one out without any tick.
  events.publishAgentActivity({ kind: 'react', reaction: 'success' });
  events.publishAgentActivity({ kind: 'say', petId: 'fern' });
  // Only the pet's id is handed on, so x must be missing below.
  events.publishPetEvent('default', 'pet:hover', { x: 1 });
  const activity = { kind: 'react', reaction: 'success', active: true, petId: 'default', surface: 'default' };
  assert.deepEqual(await news(), [
    ['agent:activity', activity],
    ['agent:activity', { kind: 'say', reaction: undefined, active: true, petId: 'fern', surface: 'agent' }],
    ['pet:hover', { petId: 'default' }],
  ]);
});

test('what agents do is told at once, then once a second, each of it and in its order', t => {
  // The second of gathering now ends only by a tick. These tests read the list directly, as
  // everything here is told synchronously.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { events, heard, listen } = setUp();
  listen('agent:activity', 'pet:hover');
  const work = (...pets: string[]) => {
    for (const petId of pets) events.publishAgentActivity({ kind: 'react', petId });
  };
  const told = () => heard.splice(0).map(([, { petId }]) => petId);
  work('a', 'b', 'c');
  assert.deepEqual(told(), ['a']);
  // Tells b and c, and starts another second because there was something to tell.
  t.mock.timers.tick(1_000);
  assert.deepEqual(told(), ['b', 'c']);
  work('d');
  // An event of a pet doesn't wait, and d came before it, so d is told early.
  events.publishPetEvent('hovered', 'pet:hover', {});
  assert.deepEqual(told(), ['d', 'hovered']);
  // Nothing was left to tell in this second, so gathering stops and e goes out at once.
  t.mock.timers.tick(1_000);
  work('e');
  assert.deepEqual(told(), ['e']);
});

test('the machine is watched only while a plugin listens', async () => {
  const { desktop, listen, news } = setUp();
  // Only the first stop, that of 'online', is kept apart; 'offline' comes from the same source.
  const [stop, ...others] = listen('online', 'offline', 'screen:locked', 'display:changed');
  // Lets the machine's first answer arrive. Changes are told only against an earlier answer.
  await news();
  // No change from the state before, so nothing is expected of it.
  desktop.setMachine({ isOnline: true });
  desktop.setMachine({ isOnline: false });
  desktop.emitSession('lock');
  desktop.changeDisplay('1', { scale: 2 });
  assert.deepEqual(await news(), [
    ['offline', {}],
    ['screen:locked', {}],
    ['display:changed', { displays: 1 }],
  ]);
  stop?.();
  // 'offline' is still heard, so their common source has to go on.
  assert.ok(desktop.isMachineWatched());
  for (const stopOther of others) stopOther();
  assert.equal(desktop.isMachineWatched(), false);

  // What was heard before is told once.
  listen('screen:locked', 'screen:unlocked');
  // The source was stopped and started again. Had its first handlers stayed, each event would come
  // twice.
  desktop.emitSession('lock');
  desktop.emitSession('unlock');
  assert.deepEqual(await news(), [
    ['screen:locked', {}],
    ['screen:unlocked', {}],
  ]);
});

test('a battery that runs low is told once, until it was charged', async () => {
  const { desktop, listen, news } = setUp();
  const [, stopLow] = listen('power:charging', 'power:battery-low');
  const battery = (percent: number, isPluggedIn = false) =>
    desktop.setMachine({ battery: { percent, isPluggedIn } });
  const low = (percent: number) => ['power:battery-low', { percent }];
  const charging = (charging: boolean) => ['power:charging', { charging }];
  // The rows build on each other: 16 after 15 doesn't reset the warning, as it takes 20 percent or
  // a plug. Plugged in at 14 it is reset, so unplugging at 14 warns again.
  for (const [percent, isPluggedIn, expected] of [
    [16, false, []],
    [15, false, [low(15)]],
    [16, false, []],
    [14, false, []],
    [14, true, [charging(true)]],
    [14, false, [charging(false), low(14)]],
    // Charged while the machine slept.
    [80, false, []],
    [9, false, [low(9)]],
  ] as const) {
    battery(percent, isPluggedIn);
    assert.deepEqual(await news(), expected, `${percent} %`);
  }
  // The source runs on for 'power:charging' and knows the battery as low, so the new listener
  // isn't warned again.
  stopLow?.();
  listen('power:battery-low');
  assert.deepEqual(await news(), []);
});

test('a user who goes away is told of, and so is the evening', async t => {
  // Half a minute before evening. The look at the day comes after 60 seconds, together with the
  // fourth look at idleness.
  mock.timers.enable({ apis: ['setInterval', 'Date'], now: new Date(2027, 0, 1, 17, 59, 30) });
  t.after(() => mock.timers.reset());
  const { desktop, listen, news } = setUp();
  listen('idle:enter', 'idle:exit', 'day:partChanged');
  const look = async (seconds: number, ms = 15_000) => {
    desktop.setIdleSeconds(seconds);
    mock.timers.tick(ms);
    return news();
  };
  // Seconds are rounded down: 119.9 counts as 119 and stays below 120, while 120.4 counts as 120.
  assert.deepEqual(await look(119.9), []);
  assert.deepEqual(await look(120.4), [['idle:enter', { idleSeconds: 120 }]]);
  assert.deepEqual(await look(135), []);
  // The part of day is told within the tick, but idleness first awaits its answer, hence this
  // order.
  assert.deepEqual(await look(2), [
    ['day:partChanged', { part: 'evening' }],
    ['idle:exit', { idleSeconds: 2 }],
  ]);
  desktop.emitSession('suspend');
  // Looks are skipped during sleep, so even 500 seconds make nobody idle.
  assert.deepEqual(await look(500), []);
  desktop.emitSession('resume');
  assert.deepEqual(await look(500), [['idle:enter', { idleSeconds: 500 }]]);
  // Whoever was away before, too, is back when they touch something.
  desktop.emitSession('suspend');
  // Sleep leaves the idle state as it was, so the next look with 3 seconds tells of the return.
  desktop.emitSession('resume');
  assert.deepEqual(await look(3), [['idle:exit', { idleSeconds: 3 }]]);
});
