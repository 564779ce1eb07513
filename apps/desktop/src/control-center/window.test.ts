/*
 * Drives the real window code on a fake platform whose displays, pointer, focus and page process
 * the tests change by hand. `setUp` builds one window service and collects what it reports to its
 * surroundings: where letters are listed, and how often a page has gone. The tests with a window
 * open it through `open`, change the desktop and then look at bounds, recorded calls or those
 * reports. Two more functions, for the developer's page address and first screen, are checked on
 * plain values without a window.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { createTestLog } from '../log/testing';
import type { DesktopWindow, Rect } from '../platform';
import { createFakePlatform } from '../platform/testing';
import {
  createControlCenterWindow,
  getSafeControlCenterDevUrl,
  resolveDevControlCenterRoute,
} from './window';

function setUp(t: TestContext) {
  // Losing the page's process also writes to `console.error`, which would clutter the test output.
  t.mock.method(console, 'error', () => {});
  const { platform, desktop } = createFakePlatform();
  const listed: (number | undefined)[] = [];
  // The service is handed this very array at each placement, so a pet pushed later counts the next
  // time the window is placed.
  const pets: Rect[] = [];
  let pagesGone = 0;
  const controlCenter = createControlCenterWindow({
    platform,
    ...createTestLog(),
    environment: {},
    createAppIcon: () => ({ path: 'icon.png' }) as never,
    getPaperColor: () => '#fff',
    whatPetsNeed: () => pets,
    listsLetters: where => listed.push(where?.x),
    pageGone: () => pagesGone++,
  });
  return {
    ...controlCenter,
    desktop,
    pets,
    /** Where letters are listed since this was last asked. */
    listedNow() {
      // Being told undefined means that no letters are listed, which differs from not being told
      // at all. Emptying the array keeps old reports from passing for new ones.
      assert.ok(listed.length > 0, 'nobody was told');
      return listed.splice(0).at(-1);
    },
    pagesGone: () => pagesGone,
    async open(route?: string) {
      controlCenter.openControlCenterWindow(route);
      const window = controlCenter.getControlCenterWindow() as DesktopWindow;
      // Waits for the page only if it still loads, as the event would not come again for a loaded
      // one. The turn of the event loop after it lets callbacks already queued run first.
      if (window.page.isLoading()) await new Promise<void>(done => window.page.on('loaded', () => done()));
      await new Promise(setImmediate);
      return window;
    },
  };
}

test('the window shows itself once there is something to see, beside the pets that have come meanwhile', async t => {
  const { open, openControlCenterWindow, getControlCenterWindow, pets, desktop } = setUp(t);
  openControlCenterWindow();
  const window = getControlCenterWindow() as DesktopWindow;
  const { x } = window.getBounds();
  assert.equal(window.isVisible(), false);
  pets.push({ x: 1400, y: 800, width: 240, height: 200 });
  await open();
  assert.deepEqual([window.isVisible(), window.isFocused()], [true, true]);
  // The window is 1020 wide, so the middle of a 1920 wide screen puts it at (1920 - 1020) / 2 =
  // 450. The pet begins at 1400, and 380 + 1020 = 1400: the window moves left just until it
  // touches the pet.
  assert.equal(window.getBounds().x, 380);
  assert.equal(x, 450);
  assert.match(desktop.optionsOf(window).title, /^Burrowly — /);
});

test('a window comes back from a display that goes', async t => {
  const { open, desktop } = setUp(t);
  const bounds = { x: 1920, y: 0, width: 1920, height: 1080 };
  desktop.addDisplay({ id: 'second', bounds, workArea: bounds, scale: 1 });
  // A window opens on the display nearest to the pointer, and 2500 lies on the second one, which
  // spans 1920 to 3840.
  desktop.movePointer({ x: 2500, y: 500 });
  const window = await open();
  assert.ok(window.getBounds().x >= 1920);
  desktop.removeDisplay('second');
  assert.ok(window.getBounds().x + window.getBounds().width <= 1920);
});

test('letters keep out of the way of whoever works where they are listed, and only then', async t => {
  const { open, desktop, listedNow, showsScreen } = setUp(t);
  const window = await open('dashboard');
  const { x } = window.getBounds();
  assert.equal(listedNow(), x);
  // Each row starts from the state the row before has left, so their order matters: 'pets' is
  // shown while the window has the focus again, which proves that the screen alone decides there.
  for (const [change, where] of [
    [() => desktop.focusWindow(undefined), undefined],
    [() => desktop.focusWindow(window), x],
    [() => showsScreen('pets'), undefined],
    [() => showsScreen('dashboard'), x],
    [() => window.destroy(), undefined],
  ] as const) {
    change();
    assert.equal(listedNow(), where, String(change));
  }
});

test('a page that loads again has its size and its place back, and nobody waits for what it had asked', async t => {
  const { open, desktop, pagesGone } = setUp(t);
  const window = await open('plugins');
  const zooms = () => desktop.callsOf(window.page).filter(({ name }) => name === 'setZoom');
  const before = zooms().length;
  assert.ok(before > 0);
  window.setPosition({ x: 20, y: 30 });
  desktop.replaceWindowProcess();
  await new Promise<void>(done => window.page.on('loaded', () => done()));
  await new Promise(setImmediate);
  // Centring happens at the first 'ready-to-show' only, as its listener removes itself; a reload
  // therefore leaves the window where it was put.
  assert.equal(window.getBounds().x, 20);
  assert.deepEqual(zooms().slice(before), [{ name: 'setZoom', args: [0.9] }]);
  assert.equal(pagesGone(), 1);
  window.destroy();
  // Closing counts as well, since requests of a closed page have nobody waiting either.
  assert.equal(pagesGone(), 2);
});

// The host must equal a local name, not just begin with one, so 'localhost.evil.example' gets
// nothing. The bare word 'localhost' fails earlier, because it doesn't parse as a URL.
for (const [wanted, packaged, address] of [
  ['http://localhost:5173/', false, 'http://localhost:5173/'],
  ['https://127.0.0.1:1/a?b=c', false, 'https://127.0.0.1:1/a?b=c'],
  ['http://[::1]:5173/', false, 'http://[::1]:5173/'],
  ['http://localhost:5173/', true, undefined],
  ['http://localhost.evil.example/', false, undefined],
  ['http://192.168.1.5/', false, undefined],
  ['file:///etc/passwd', false, undefined],
  ['localhost', false, undefined],
  [undefined, false, undefined],
] as const)
  test(`${packaged ? 'an installed program' : 'a developer'} with the page ${wanted} gets ${address ?? 'its own'}`, () =>
    assert.equal(getSafeControlCenterDevUrl(packaged, { BURROWLY_RENDERER_URL: wanted }), address));

test('a developer may begin at a screen, and nobody else', () => {
  const at = (word: string | undefined, packaged = false) => resolveDevControlCenterRoute(word, packaged);
  assert.deepEqual(at('pets'), { kind: 'target', target: { route: 'pets' } });
  // This word is no route of its own but leads to a tab of the assistant.
  assert.deepEqual(at('providers'), {
    kind: 'target',
    target: { route: 'assistant', assistantTab: 'providers' },
  });
  // The word is cut to 80 characters before control characters are replaced: 5 for 'attic', 1 for
  // the line break and 74 of the 100 x.
  assert.deepEqual(at(`attic\n${'x'.repeat(100)}`), {
    kind: 'invalid',
    rawValue: `attic\ufffd${'x'.repeat(74)}`,
  });
  // Neither case counts as invalid, so `openDevControlCenterRoute` logs no warning for it.
  assert.deepEqual([at('pets', true), at(undefined)], [undefined, undefined]);
});
