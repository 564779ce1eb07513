import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { createTestAppState } from '../src/app/testing';
import { createTestLog } from '../src/log/testing';
import { createMotion } from '../src/motion';
import { createPetWindows } from '../src/pet-window';
import type { DesktopWindow } from '../src/platform';
import type { Rig } from '../src/platform/contract';
import { startRig, until, xdotool } from '../src/platform/gtk/test-rig';

/** The middle of the pet's window at its lower edge, from where it looks. */
const feet = { x: 770, y: 720 };

const { state } = createTestAppState();
let rig: Rig;
let window: DesktopWindow;

before(async () => {
  xdotool('mousemove', '10', '10');
  rig = await startRig();
  const { platform } = rig;
  const { log } = createTestLog();
  const preferences = () => state.getAppStateSnapshot().preferences;
  const getEffectiveConfinementBounds = () => undefined;
  const { displays } = platform;
  const petWindows = createPetWindows({
    platform,
    log,
    state,
    motion: createMotion({
      displays,
      log,
      preferences,
      getEffectiveConfinementBounds,
      mayPetsWalk: () => true,
    }),
    owners: {},
    openControlCenter: async () => {},
    isFocusActionAvailable: () => false,
  });
  window = petWindows.createAgentPetWindow({
    petId: 'builtin',
    displayName: 'Quillby',
    position: { x: feet.x - 170, y: feet.y - 420 },
    content: {},
    onCloseRequested() {},
  });
  petWindows.showPetWindowInactive(window);
  await new Promise<void>(resolve => window.page.on('loaded', resolve));
});
after(() => rig.stop());

const glance = () => window.page.runScript('return document.documentElement.dataset.codexGazeIndex');

/** Every glance that the pet casts while the pointer trembles for a second, so many pixels right of its feet. */
async function glancesAt(...distances: number[]): Promise<unknown[]> {
  const seen = new Set<unknown>();
  for (const end = Date.now() + 1000; Date.now() < end; ) {
    for (const right of distances) xdotool('mousemove', `${feet.x + right}`, `${feet.y}`);
    seen.add(await glance());
  }
  return [...seen];
}

test('the pet looks at a pointer that moves, not at one between its feet or at rest', async () => {
  xdotool('mousemove', `${feet.x}`, `${feet.y}`);
  assert.deepEqual(await glancesAt(23, 24), ['neutral']);
  await until(async () => (await glancesAt(25, 26)).includes('4'));
  await until(async () => (await glance()) === 'neutral');
  // A glance at a single move may be over before anybody asks.
  let moved = 0;
  await until(async () => {
    xdotool('mousemove', `${feet.x - 400 - (++moved % 2)}`, `${feet.y - 400}`);
    return (await glance()) === '14';
  });
});
