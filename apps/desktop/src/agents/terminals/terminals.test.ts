import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { createTestLog } from '../../log/testing';
import type { ForeignWindow } from '../../platform';
import { createFakePlatform } from '../../platform/testing';
import type { PetLease } from '../leases/lease-manager';
import { createMacTerminals } from './mac-terminals';
import { createProcesses } from './processes';
import { createTerminalTracking } from './terminal-tracking';
import { findTerminal, findTerminalPidInChain, isWindowOccluded } from './terminal-window';
import { createWindowTracker } from './window-tracker';

const windowOf = (pid: number, [x, y, width, height] = [0, 0, 100, 100], id = pid): ForeignWindow => ({
  id,
  pid,
  program: `program-${pid}`,
  title: '',
  bounds: { x, y, width, height } as ForeignWindow['bounds'],
  visible: true,
});

const chain = (parents: Record<number, number>) => async (pid: number) => parents[pid];

for (const [name, parents, owners, found] of [
  ['the nearest ancestor with a window', { 9: 8, 8: 7, 7: 6 }, [6, 7], 7],
  ['never the client itself', { 9: 8, 8: 9 }, [9], undefined],
  ['nobody at the end of the chain', { 9: 8, 8: 1 }, [1], undefined],
] as const)
  test(`an agent's terminal: ${name}`, async () => {
    const windows = owners.map(pid => windowOf(pid));
    assert.equal((await findTerminalPidInChain(9, windows, chain(parents)))?.terminalPid, found);
  });

test('ancestors are looked at ten deep', async () => {
  const parents = Object.fromEntries(Array.from({ length: 20 }, (_, at) => [at + 50, at + 51]));
  assert.ok(await findTerminalPidInChain(50, [windowOf(60)], chain(parents)));
  assert.equal(await findTerminalPidInChain(50, [windowOf(61)], chain(parents)), undefined);
});

for (const [name, windowId, lastWindowId, found] of [
  ['the one that it named to its shell', 3, 2, 3],
  ['the front one when it named none', undefined, undefined, 1],
  ["the front one when the name is another terminal's", 99, undefined, 1],
  ['the same as before, whatever is in front now', undefined, 2, 2],
  ['another one when that is gone', undefined, 4, 1],
] as const)
  test(`a terminal with several windows: ${name}`, async () => {
    const windows = [
      windowOf(7, [0, 0, 50, 50], 1),
      windowOf(7, [0, 0, 90, 90], 2),
      windowOf(7, [9, 9, 90, 90], 3),
    ];
    const getWindowId = async (pid: number) => (pid === 8 ? windowId : undefined);
    const processes = { getParentPid: chain({ 9: 8, 8: 7 }), getWindowId };
    const terminal = await findTerminal(9, windows, processes, lastWindowId);
    assert.equal(terminal?.window?.id, found);
  });

test('an agent stays in its window, whatever comes to the front', async () => {
  const windows = [1, 2].map(id => windowOf(7, undefined, id));
  const tracker = createWindowTracker({
    foreignWindows: async () => windows,
    processes: { getParentPid: chain({ 9: 7 }), getWindowId: async () => undefined },
    log: createTestLog().log,
  });
  for (const _ of ['started', 'covered']) {
    assert.equal((await tracker.findTerminalWindowForPid(9))?.window?.id, 1);
    windows.reverse();
  }
});

for (const [name, inFront, covered] of [
  ['one window over nine tenths', [[0, 0, 90, 100]], true],
  ['a little less', [[0, 0, 89, 100]], false],
  [
    'two halves',
    [
      [0, 0, 50, 100],
      [50, 0, 50, 100],
    ],
    false,
  ],
  ['a neighbour', [[100, 0, 100, 100]], false],
] as const)
  test(`covered by ${name}: ${covered}`, () => {
    const target = windowOf(7);
    const windows = inFront.map((bounds, at) => windowOf(1, [...bounds], 100 + at));
    assert.equal(isWindowOccluded(target, [...windows, target, windowOf(2)]), covered);
  });

test('each system tells the parent of a process in its own way', async () => {
  assert.equal(await createProcesses('linux').getParentPid(process.pid), process.ppid);
  assert.equal(await createProcesses('darwin').getParentPid(process.pid), process.ppid);
  let runs = 0;
  const { getParentPid } = createProcesses('win32', async () => {
    runs++;
    return '650,88,4\r\n';
  });
  assert.deepEqual(
    [await getParentPid(700), await getParentPid(650), await getParentPid(88), runs],
    [650, 88, 4, 1],
  );
  const failing = createProcesses('win32', async () => '');
  assert.equal(await failing.getParentPid(700), undefined);
});

/** The tracking of a lease of process 9 in terminal 7, with a clock that the test moves and a terminal that comes and goes. */
function trackOne(t: TestContext) {
  t.mock.timers.enable({ apis: ['setTimeout', 'setInterval', 'Date'] });
  const { log } = createTestLog();
  const looks: number[] = [];
  const seen: number[] = [];
  const terminal = { windows: [] as ForeignWindow[] };
  const told = { lease: '' };
  const lease = { targetKind: 'explicit', actualPetId: 'fern' } as PetLease;
  const tracking = createTerminalTracking({
    ...createWindowTracker({
      log,
      processes: { getParentPid: chain({ 9: 7, 19: 17 }), getWindowId: async () => undefined },
      foreignWindows: async () => {
        looks.push(Date.now());
        return terminal.windows;
      },
    }),
    getRawLease: () => lease,
    setTerminalIdentity() {},
    isToldOf: leaseId => leaseId === told.lease,
    terminalSeen: (_, { terminalOwnerPid }) => void seen.push(terminalOwnerPid),
    log,
  });
  tracking.trackLease('lease', 9);
  /** Lets everything that waits happen at its time. */
  async function pass(ms: number): Promise<void> {
    for (let step = 0; step < ms; step += 125) {
      for (let turn = 0; turn < 10; turn++) await Promise.resolve();
      t.mock.timers.tick(125);
    }
    for (let turn = 0; turn < 10; turn++) await Promise.resolve();
  }
  return { tracking, looks, seen, terminal, told, pass };
}

test('a terminal that cannot be found is looked for less and less often, until it is there', async t => {
  const { tracking, looks, seen, terminal, pass } = trackOne(t);
  await pass(20_000);
  const pauses = looks.slice(1).map((at, index) => at - (looks[index] as number));
  // The wait and the half second of the next regular look, in steps of the test's clock.
  assert.deepEqual(pauses.slice(0, 6), [500, 1625, 2250, 3125, 4375, 5500]);
  assert.deepEqual(seen, []);

  terminal.windows = [windowOf(7)];
  await pass(6000);
  const before = seen.length;
  await pass(5000);
  assert.equal(seen.length - before, 10, 'followed twice a second');
  tracking.stopLease('lease');
  await pass(2000);
  assert.equal(seen.length - before, 10);
});

test('a pet that sessions share stays in the newest terminal that can be found', async t => {
  const { tracking, seen, terminal, told, pass } = trackOne(t);
  terminal.windows = [windowOf(7), windowOf(17)];
  await pass(1000);
  tracking.trackLease('newer', 19);
  await pass(1000);
  const terminalsSeen = async () => {
    seen.length = 0;
    await pass(3000);
    return [...new Set(seen)];
  };
  assert.deepEqual(await terminalsSeen(), [17]);
  told.lease = 'lease';
  assert.deepEqual(await terminalsSeen(), [7], 'or in that of which it tells');
  told.lease = '';
  terminal.windows = [windowOf(7)];
  assert.deepEqual(await terminalsSeen(), [7]);
});

test('a session is looked for once, and no more after its end', async t => {
  const { tracking, looks, pass } = trackOne(t);
  tracking.trackLease('lease', 9);
  await pass(1000);
  assert.equal(looks.length, 2);
  await pass(250);
  tracking.stopLease('lease');
  const before = looks.length;
  await pass(20_000);
  assert.equal(looks.length, before);
});

test('a session that ends during the first look leaves no trace', async t => {
  const { tracking, looks, seen, terminal, pass } = trackOne(t);
  terminal.windows = [windowOf(7)];
  tracking.stopLease('lease');
  await pass(3000);
  assert.deepEqual([looks.length, seen], [1, []]);
});

test('macOS: each missing permission is explained once', async () => {
  const { platform, desktop } = createFakePlatform();
  const opened: string[] = [];
  let isTrusted = false;
  let screenAccess: 'denied' | 'not-determined' = 'not-determined';
  const mac = createMacTerminals({
    ...platform,
    log: createTestLog().log,
    permissions: {
      isAccessibilityTrusted: () => isTrusted,
      getScreenAccessStatus: () => screenAccess,
      openPrivacySettings: async section => void opened.push(section),
    },
    run: async () => '',
  });
  desktop.answerNext('Open System Settings');
  assert.equal(await mac.focusTerminalWindow(7), false);
  assert.equal(await mac.focusTerminalWindow(7), false);
  assert.equal(desktop.messageBoxes().length, 1);
  isTrusted = true;
  assert.equal(await mac.focusTerminalWindow(7), true);

  mac.explainScreenPermission('lease');
  assert.deepEqual(desktop.notices(), [], 'the system asks by itself');
  screenAccess = 'denied';
  mac.explainScreenPermission('lease');
  mac.explainScreenPermission('other');
  assert.deepEqual(
    desktop.notices().map(({ title }) => title),
    ['Screen Recording permission needed'],
  );
  desktop.notices()[0]?.click();
  assert.deepEqual(opened, ['accessibility', 'screen-recording']);
});

test('windows that can’t be listed for long hold nobody up for ever, and one look is under way at a time', async t => {
  t.mock.timers.enable({ apis: ['setInterval', 'Date'] });
  let looks = 0;
  const tracker = createWindowTracker({
    foreignWindows: () => {
      looks++;
      return new Promise(() => {});
    },
    processes: { getParentPid: chain({}), getWindowId: async () => undefined },
    log: createTestLog().log,
  });
  const pass = (ms: number) => {
    for (let step = 0; step < ms; step += 500) t.mock.timers.tick(500);
    return looks;
  };
  const stop = tracker.subscribeWindowTracking({ clientPid: 9, found() {}, missing() {} });
  assert.deepEqual([pass(500), pass(9500), pass(1000)], [1, 1, 2]);
  stop();
  assert.equal(pass(60_000), 2);
});
