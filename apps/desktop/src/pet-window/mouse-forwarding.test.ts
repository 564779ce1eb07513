/*
 * Drives the forwarding of clicks and pointer moves through a fake desktop with a mocked clock,
 * once as macOS and once as Windows. Each test gets its own window from `setUp`, calls the
 * handlers in the order a page or a drag would, and reads back two traces: the latest
 * click-through setting and the reasons of the probes that reached the page. Time moves only
 * through `wait`.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { petProbeHitTest } from '../../protocol/pet-page';
import { createTestLog } from '../log/testing';
import { createFakePlatform } from '../platform/testing';
import { createMouseForwarding } from './mouse-forwarding';

function setUp(t: TestContext, os: 'darwin' | 'win32') {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { platform, desktop } = createFakePlatform();
  const window = platform.windows.create({
    title: 'pet',
    kind: 'companion',
    bounds: { x: 100, y: 100, width: 340, height: 420 },
    page: { script: 'pet' },
  });
  // Inside the window, at 170, 300 from its corner. A probe is sent only for a pointer inside, so
  // elsewhere `probes` would stay empty.
  desktop.movePointer({ x: 270, y: 400 });
  const { displays } = platform;
  let isInHand = false;
  const forwarding = createMouseForwarding(window, {
    os,
    displays,
    log: createTestLog().log,
    isDragging: () => isInHand,
  });
  return {
    desktop,
    window,
    forwarding,
    take: () => (isInHand = true),
    wait(ms: number) {
      // A timer set inside a callback counts from the mocked clock as it then stands. In small
      // steps the 750 ms watch renews itself at 750 and fires again at 1500; one jump of 1500
      // would fire it once.
      for (let passed = 0; passed < ms; passed += 25) t.mock.timers.tick(25);
    },
    letsClicksThrough: () =>
      desktop.callsOf(window).findLast(({ name }) => name === 'setClickThrough')?.args[0],
    probes: () => desktop.sentTo(window.page, petProbeHitTest).map(([{ reason }]) => reason),
  };
}

test('macOS: a pet under the pointer becomes clickable again when the moves stopped coming', t => {
  const { forwarding, wait, letsClicksThrough, probes, desktop } = setUp(t, 'darwin');
  forwarding.pageReady();
  assert.equal(letsClicksThrough(), true);
  wait(1500);
  assert.deepEqual(probes(), ['idle-forwarding-watch', 'idle-forwarding-watch']);
  forwarding.hitTested(true);
  assert.equal(letsClicksThrough(), false);
  wait(10_000);
  assert.equal(probes().length, 2);
  // The watch runs again from here, but with the pointer at -100, -100 from the window's corner it
  // sends no probe.
  forwarding.hitTested(false);
  desktop.movePointer({ x: 0, y: 0 });
  wait(1500);
  assert.equal(probes().length, 2);
});

for (const os of ['darwin', 'win32'] as const)
  test(`${os}: a window lets clicks through, but for those on its pet, in the hand, or while a page comes`, t => {
    const { forwarding, letsClicksThrough, take, wait, probes, desktop, window } = setUp(t, os);
    const after = (act: () => void) => {
      act();
      return letsClicksThrough();
    };
    assert.equal(
      after(() => forwarding.loadStarted()),
      false,
    );
    for (const arrives of ['domReady', 'loaded'] as const) assert.equal(after(forwarding[arrives]), true);
    assert.equal(
      after(() => forwarding.hitTested(true)),
      false,
    );
    assert.equal(after(forwarding.loadFailed), true);
    // What the system has stopped sending comes again once the window has taken clicks for a moment.
    const calls = desktop.callsOf(window).length;
    // macOS lets clicks through again at once, so its calls are false, true. Windows waits for the
    // first rearm at 250 ms, which begins with another false: false, false, true.
    forwarding.recover('wake');
    wait(300);
    const asked = desktop.callsOf(window).slice(calls);
    assert.deepEqual(
      asked
        .filter(({ name }) => name === 'setClickThrough')
        .map(({ args }) => args[0])
        .slice(0, 2),
      [false, os === 'darwin'],
    );
    assert.equal(letsClicksThrough(), true);
    take();
    assert.equal(after(forwarding.dragStarted), false);
    // The page sees nothing under the pointer, yet the drag alone keeps the window taking clicks.
    assert.equal(
      after(() => forwarding.hitTested(false)),
      false,
    );
    forwarding.stop();
    const before = probes().length;
    wait(3000);
    assert.equal(probes().length, before);
  });

for (const [name, act, reasons] of [
  ['load', 'loaded', ['did-finish-load', 'did-finish-load+75ms', 'did-finish-load+175ms']],
  ['recovery', 'recover', ['wake', 'wake+250ms', 'wake+500ms', 'wake+1000ms', 'wake+1500ms']],
] as const)
  test(`Windows: after a ${name} the moves are asked for several times`, t => {
    const { forwarding, wait, probes } = setUp(t, 'win32');
    forwarding[act]('wake');
    wait(2000);
    assert.deepEqual(probes(), reasons);
  });

test('Windows: a window that has gone is asked nothing more, however lately it was woken', t => {
  const { forwarding, wait, probes } = setUp(t, 'win32');
  forwarding.recover('wake');
  const before = probes().length;
  forwarding.stop();
  wait(3000);
  assert.equal(probes().length, before);
});
