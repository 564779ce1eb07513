/** What the host keeps for the window process, and hears from it, with one in memory. */
import assert from 'node:assert/strict';
import { rmSync } from 'node:fs';
import { type TestContext, test } from 'node:test';
import {
  answerScheme,
  askSecretKey,
  darkIs,
  displaysAre,
  notificationClicked,
  type Order,
  pointerStroke,
  type Report,
  schemeAsked,
  serveScheme,
  setTrayIcon,
  setTrayMenu,
  trayItemChosen,
} from '../../../protocol/window-process';
import { newFolder } from '../../files/testing';
import { createTestLog } from '../../log/testing';
import type { Display } from '../platform';
import { createApplication } from './application';
import { createDisplays } from './displays';
import type { Exchange } from './exchange';
import { cacheFolderFor, userDataFolder } from './folders';
import { numberedMenu } from './menu-numbers';
import { createNotifications } from './notifications';
import { repeatRound } from './round';
import { createSchemes } from './schemes';
import { createSecrets } from './secrets';
import { createSession } from './session';
import { createTray } from './tray';
import { nobodyChose, type WindowProcess } from './window-process';

/**
 * No test here expects a reported failure, so one that is reported fails the test.
 */
const report = (what: string, error: unknown) => assert.fail(`${what}: ${error}`);

/**
 * A window process in memory: orders are written down, and tell plays a report to whoever listens.
 * There is one listener for each report's name, so a second one for the same name would replace
 * the first.
 */
function createProcess() {
  const listeners = new Map<string, (...params: never[]) => void>();
  const orders: { name: string; params: readonly unknown[] }[] = [];
  let run = 1;
  const gtk = {
    backend: () => 'wayland',
    run: () => run,
    on: (report, listener) => void listeners.set(report.name, listener as () => void),
    order: ({ name }, ...params) => void orders.push({ name, params }),
  } as WindowProcess;
  const discarded: unknown[] = [];
  const exchange = {
    store: async () => 'file',
    keep: (picture: unknown) => picture,
    discard: (wire: { file?: string }) => void discarded.push(wire.file),
  } as unknown as Exchange;
  return {
    gtk,
    exchange,
    discarded,
    tell: <P extends readonly unknown[]>({ name }: Report<P>, ...params: P) =>
      listeners.get(name)?.(...(params as unknown as never[])),
    // Only the number of the run changes. Nobody is told, so a test that wants the state sent
    // again calls rebuild itself.
    restart: () => void run++,
    /** Since this was last asked. */
    heard<P extends readonly unknown[]>({ name }: Order<P>): P[] {
      // Orders of other names are dropped as well, so whoever wants to check two kinds has to
      // cause them separately.
      const told = orders.filter(order => order.name === name).map(({ params }) => params as P);
      orders.length = 0;
      return told;
    },
  };
}

test('a page gets what lies at an address, and an answer in any case', async () => {
  const { gtk, exchange, tell, heard, restart, discarded } = createProcess();
  const { log } = createTestLog();
  const { schemes, rebuild } = createSchemes({ gtk, exchange, log });
  const stop = schemes.serve('pet', () => ({ status: 200, body: Buffer.from('paws') }));
  schemes.serve('broken', () => assert.fail('no such luck'));
  async function ask(url: string) {
    // Clears what was ordered before, such as the serving of the schemes, so that only answers to
    // this question count.
    heard(answerScheme);
    tell(schemeAsked, 7, { method: 'GET', url, headers: {} });
    await new Promise(setImmediate);
    return heard(answerScheme).map(([number, { status, file, length }]) => [number, status, file, length]);
  }
  // The 4 is the length of "paws" in bytes. A handler that throws becomes 500 and an unknown
  // scheme 404, since a page without an answer would go on waiting.
  assert.deepEqual(await ask('pet://a'), [[7, 200, 'file', 4]]);
  assert.deepEqual(await ask('broken://a'), [[7, 500, undefined, 0]]);
  assert.deepEqual(await ask('other://a'), [[7, 404, undefined, 0]]);

  // Up to its first await, ask runs at once, so the question belongs to the first run and its
  // answer is ready only in the second. Sent then, number 7 could answer another question of the
  // new process. So nothing is sent, and the file already stored for it is discarded.
  const late = ask('pet://a');
  restart();
  assert.deepEqual([await late, discarded], [[], ['file']], 'the next process counts from 1 again');
  rebuild();
  assert.deepEqual(heard(serveScheme), [['pet'], ['broken']]);
  schemes.serve('pet', () => ({ status: 204 }));
  // This stop comes from the first handler for pet, which the line above has replaced. If it
  // removed the scheme by name alone, the answer would be 404.
  stop();
  assert.deepEqual(await ask('pet://a'), [[7, 204, undefined, 0]], 'an older owner ends only its own');
});

test('the tray is told what has changed, all of it after a restart, and does what people choose', () => {
  const { gtk, exchange, tell, heard } = createProcess();
  const { tray, rebuild } = createTray(gtk, exchange);
  const chosen: string[] = [];
  const menu = (label: string) => [
    { kind: 'separator' as const },
    { label: 'More', submenu: [{ label: 'Inner', click: () => chosen.push('inner') }] },
    { label, click: () => chosen.push(label) },
  ];
  tray.setMenu(menu('Hide'));
  assert.equal(heard(setTrayMenu).length, 1);
  // The functions are new each time but the items look the same, so nothing has to cross.
  tray.setMenu(menu('Hide'));
  assert.equal(heard(setTrayMenu).length, 0);
  tray.setMenu(menu('Show'));
  assert.equal(heard(setTrayMenu).length, 1);
  // Numbers are given from the top, with a submenu right after its parent: separator 0, More 1,
  // Inner 2, Show 3. The first two do nothing when chosen, and 99 belongs to no item.
  for (const number of [0, 1, 2, 3, 99]) tell(trayItemChosen, number);
  assert.deepEqual(chosen, ['inner', 'Show']);
  tray.setIcon({ path: 'icon.png' }, 'Burrowly');
  rebuild();
  // One order from setIcon and one from rebuild, which repeats the icon though it hasn't changed.
  assert.equal(heard(setTrayIcon).length, 2);
  const { items } = numberedMenu([{ label: 'Usual' }, { label: 'Away', enabled: false }]);
  assert.deepEqual(
    items.map(({ enabled }) => enabled),
    [true, false],
  );
});

test('displays are told apart by what they were before', async () => {
  const { gtk, tell } = createProcess();
  const { displays, pointerWasAt } = createDisplays(gtk, report);
  const told: string[] = [];
  for (const event of ['added', 'removed', 'changed'] as const)
    displays.on(event, ({ id, scale }) => told.push(`${event} ${id} ${scale}`));
  const display = (id: string, scale = 1): Display => {
    const bounds = { x: 0, y: 0, width: 1920, height: 1080 };
    return { id, bounds, workArea: bounds, scale };
  };
  const news = (now: Display[], textSize = 1) => {
    tell(displaysAre, now, textSize);
    // Takes the events out as it returns them, so each expectation sees only those of its own
    // report.
    return told.splice(0);
  };
  assert.deepEqual(news([display('a')]), [], 'the first report is no change');
  assert.deepEqual(news([display('a'), display('b')]), ['added b 1']);
  assert.deepEqual(news([display('a'), display('b', 2)]), ['changed b 2']);
  assert.deepEqual(news([display('b', 2)]), ['removed a 1']);
  // The second report differs in text size alone. That counts as a change too, while the scale
  // that is told stays 2.
  assert.deepEqual([news([display('b', 2)]), news([display('b', 2)], 1.5)], [[], ['changed b 2']]);

  let moves = 0;
  displays.whenPointerMoves(() => moves++);
  // The first position is only where the pointer starts, so it is no move. From 0 to 5 the waiting
  // listener is called and is then done: neither the repeated 5 nor the 9 calls it again.
  for (const x of [0, 5, 5, 9]) {
    pointerWasAt({ x, y: 0 });
    await new Promise(setImmediate);
    assert.equal(moves, x === 0 ? 0 : 1);
  }
  assert.equal(moves, 1, 'whoever waits hears of the next move alone');
  assert.deepEqual(displays.pointer(), { x: 9, y: 0 });
  const stroke = [{ x: 4, y: 5, agoMs: 6 }];
  tell(pointerStroke, stroke);
  assert.deepEqual(displays.lastStroke(), stroke, 'a flick throws a pet by this');
});

test('a desktop that turns dark says so, and not that it was dark all along', () => {
  const { gtk, tell } = createProcess();
  const session = createSession(gtk, report);
  let changes = 0;
  session.on('theme-changed', () => changes++);
  // The first report only tells how things are, and a repeated one changes nothing. Just the step
  // from true to false counts.
  const seen = [true, true, false].map(isDark => {
    tell(darkIs, isDark);
    return [session.isDark(), changes];
  });
  assert.deepEqual(seen, [
    [true, 0],
    [true, 0],
    [false, 1],
  ]);
});

test('a keyring that somebody unlocks later is found by itself', async t => {
  let now = 100_000;
  // A clock that the test moves by hand, so that the pause between two questions needs no waiting.
  t.mock.method(performance, 'now', () => now);
  let isLocked = true;
  let asked = 0;
  const ask = async ({ name }: { name: string }, fresh: string) => {
    assert.equal(name, askSecretKey.name);
    asked++;
    return isLocked ? null : fresh;
  };
  const secrets = createSecrets({ ask } as unknown as WindowProcess);
  // The first call may start a question, whose answer comes later. After a turn of the event loop
  // the second call sees it.
  const isThere = async () => {
    secrets.isAvailable();
    await new Promise(setImmediate);
    return secrets.isAvailable();
  };
  // Two looks at the same moment ask the keyring once; a minute later it is asked again, and the
  // key is found.
  assert.deepEqual([await isThere(), await isThere(), asked], [false, false, 1]);
  isLocked = false;
  now += 60_000;
  assert.deepEqual([await isThere(), asked], [true, 2]);
});

test('a notice can be clicked long after others have come, and does its own', async () => {
  const { gtk, tell } = createProcess();
  const { show } = createNotifications({ ...gtk, ask: async () => true } as unknown as WindowProcess);
  const clicked: string[] = [];
  for (const title of ['first', 'second', 'third'])
    await show({ title, body: '', ...(title !== 'second' && { clicked: () => clicked.push(title) }) });
  // Notices count from 1 in the order they were shown. The second has nothing to do on a click,
  // and the first does its own only once, though it is clicked twice.
  for (const number of [3, 1, 2, 1]) tell(notificationClicked, number);
  assert.deepEqual(clicked, ['third', 'first']);
});

test('frames are repeated only while somebody sees them', t => {
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'], now: 1_000_000 });
  const shown: number[] = [];
  let isSeen = true;
  repeatRound({ numbers: [4, 5, 6], frameMs: 100, startsAt: 1_000_000 }, number => {
    shown.push(number);
    return isSeen;
  });
  const pass = (ms: number) => {
    // Small steps let a timer that is set while another runs come due at its own time, with the
    // clock at the right place.
    for (let at = 0; at < ms; at += 10) t.mock.timers.tick(10);
    return shown.splice(0);
  };
  const round = pass(1000);
  // A second has room for about ten frames of 100 ms. More than five that show all three numbers
  // will do, so the test doesn't depend on the exact start.
  assert.ok(round.length > 5 && new Set(round).size === 3, String(round));
  isSeen = false;
  // One more frame may come before its callback can say that nobody looks. This pass lets it go
  // by, and the next must stay empty.
  pass(1000);
  assert.deepEqual(pass(1000), []);
});

test('what can be made anew lies where no backup holds it, but for a throwaway program', t => {
  // A copy, since the test writes into the real environment, which the tests after it read as
  // well.
  const environment = { ...process.env };
  t.after(() => {
    process.env = environment;
  });
  Object.assign(process.env, { XDG_CONFIG_HOME: '/config', XDG_CACHE_HOME: '/cache' });
  assert.equal(userDataFolder('Burrowly'), '/config/Burrowly');
  assert.equal(cacheFolderFor('/config/Burrowly', 'Burrowly'), '/cache/Burrowly');
  // Only the usual folder for user data leads to the shared cache. A program started with another
  // folder keeps its cache inside, so that both go when that folder is deleted.
  assert.equal(cacheFolderFor('/tmp/trial', 'Burrowly'), '/tmp/trial/cache');
});

function createProgram(t: TestContext, takesOver = false) {
  const userData = newFolder('application');
  t.after(() => rmSync(userData, { recursive: true }));
  const ends: (string | number)[] = [];
  const { application } = createApplication(
    {
      name: 'Burrowly',
      version: '1',
      packaged: true,
      application: userData,
      userData,
      log: createTestLog().log,
    },
    {
      gtk: createProcess().gtk,
      report,
      startedAgain: () => takesOver,
      giveWay: () => false,
      ready: async () => {},
      ending: () => ends.push('ending'),
      // Writes the code down instead of ending the process, so unlike a real exit it returns.
      exit: code => ends.push(code) as never,
    },
  );
  return { application, ends };
}

test('the program ends once nobody has anything to finish, with the code that was wanted', t => {
  const { application, ends } = createProgram(t);
  const stop = application.onBeforeQuit(({ hold }) => hold());
  // While somebody holds, the quit only waits, but its code is kept. The later quit gives none and
  // still ends with 3, after the ending step has run.
  application.quit(3);
  assert.deepEqual(ends, []);
  stop();
  application.quit();
  assert.deepEqual(ends, ['ending', 3]);
});

for (const takesOver of [false, true])
  test(`a second start ${takesOver ? 'of another version takes over' : 'is heard'}`, async t => {
    const { application } = createProgram(t, takesOver);
    const heard: string[][] = [];
    application.onSecondInstance(args => heard.push(args));
    assert.equal(await application.claimSingleInstance([]), undefined);
    // The same application claims twice and so plays both starts. The second gets an answer in
    // both cases, but its arguments reach the listener only where the first isn't to be replaced.
    assert.deepEqual(await application.claimSingleInstance(['--pets']), { answers: true });
    assert.deepEqual(heard, takesOver ? [] : [['--pets']]);
  });

test('only a window process that has gone leaves a question without an answer', () => {
  const failure = new Error('unfit');
  // Any other error has to come out as the same object, or a real failure would look as if nobody
  // had chosen.
  assert.throws(() => nobodyChose(failure), failure);
});
