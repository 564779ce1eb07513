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
  desktop.movePointer({ x: 270, y: 400 });
  const { displays } = platform;
  const forwarding = createMouseForwarding(window, {
    os,
    displays,
    log: createTestLog().log,
    isDragging: () => false,
  });
  return {
    desktop,
    forwarding,
    wait(ms: number) {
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
  forwarding.hitTested(false);
  desktop.movePointer({ x: 0, y: 0 });
  wait(1500);
  assert.equal(probes().length, 2);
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
