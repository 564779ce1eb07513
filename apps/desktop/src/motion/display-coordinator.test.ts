/*
 * Sends display and session events to a started coordinator and compares the order and timing of
 * what it calls. Owners and the mouse recovery write into one shared list, `calls`, while `wait`
 * moves the clock past the delays.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { createTestPetOwner } from '../app/testing';
import { createPetDisplayCoordinator } from './display-coordinator';
import { createTestDesktop } from './testing';

function setUp(t: TestContext) {
  const { platform, desktop, wait } = createTestDesktop(t);
  const calls: string[] = [];
  const owner = (name: string) =>
    createTestPetOwner({ reclamp: (reason, { scale }) => calls.push(`${name} ${reason} ${scale}`) });
  const coordinator = createPetDisplayCoordinator({
    ...platform,
    owners: { pinned: owner('pinned'), agent: owner('agent'), default: owner('default') },
    recoverDefaultPetMouseInterop: reason => calls.push(`recover ${reason}`),
  });
  coordinator.start();
  return { desktop, wait, coordinator, calls };
}

test('a burst of changes moves the pets once, after its last', t => {
  const { desktop, wait, calls } = setUp(t);
  for (const scale of [1.25, 1.5, 2]) {
    desktop.changeDisplay('first', { scale });
    wait(50);
  }
  // The loop has already waited 50 ms after the last change, so this makes 199, one short of the
  // 200 that must pass.
  wait(149);
  assert.deepEqual(calls, []);
  wait(1);
  const reason = 'display-metrics-changed';
  // Only the last scale arrives, and the order isn't that in which `setUp` lists the owners.
  assert.deepEqual(calls, [`default ${reason} 2`, `agent ${reason} 2`, `pinned ${reason} 2`]);
});

test('after sleep the pet is told twice, unless the program ends meanwhile', t => {
  const { desktop, wait, coordinator, calls } = setUp(t);
  // Already started by `setUp`; a second subscription would double each recovery below.
  coordinator.start();
  desktop.emitSession('resume');
  wait(500);
  assert.deepEqual(calls.splice(0), ['recover power-resume', 'recover power-resume+500ms']);
  desktop.emitSession('resume');
  desktop.changeDisplay('first', { scale: 2 });
  coordinator.stop();
  desktop.emitSession('resume');
  desktop.changeDisplay('first', { scale: 1 });
  wait(1000);
  // The first call came at once, before `stop`; the follow-up, the waiting display change and both
  // later events leave no trace.
  assert.deepEqual(calls, ['recover power-resume']);
});
