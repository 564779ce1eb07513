/*
 * Checks how pinned pets open, close, find their places and are forgotten, on a simulated desktop
 * with one display of 1440 by 900. Most tests pin pets through `setUp`, create the manager with
 * `start` and let `syncPinnedPets` open the windows, whose corners `places` reads. The state
 * outlives `close`, so a second `start` within a test plays the next start of the program.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { createTestPetWindows } from '../pet-window/testing';
import type { DesktopWindow, Rect } from '../platform';
import { until } from '../testing';
import { createPinnedPets, planPinnedPets } from './pinned-pets';

const workArea = { x: 0, y: 25, width: 1440, height: 875 };

function setUp(t: TestContext, pinned: readonly string[]) {
  const test = createTestPetWindows(t, {
    displays: [{ id: '1', bounds: { x: 0, y: 0, width: 1440, height: 900 }, workArea, scale: 1 }],
  });
  const { state, addPetFiles, platform } = test;
  // A pin alone opens nothing: `syncPinnedPets` looks only among installed pets that are not
  // broken, so each one is installed as well.
  for (const id of pinned) {
    addPetFiles(id);
    state.installPetState({ id, displayName: id });
    state.setPetPinned(id, true);
  }
  let news = 0;
  const start = (workedIn?: Rect) =>
    createPinnedPets({ ...test, broadcastDashboardRefresh: () => void news++, workedIn: () => workedIn });
  const places = () =>
    platform.windows.all().map(window => {
      const { x, y } = window.getBounds();
      return [x, y];
    });
  return { ...test, start, places, news: () => news };
}

test('pinned, open and possible pets decide what opens and closes', () => {
  // Pinned and eligible are a and c. As c is open already, only a is spawned; b is passed over,
  // and d closes because nobody pinned it, though it is eligible.
  const plan = { pinnedPets: ['a', 'b', 'c'], openPinnedPets: ['c', 'd'], eligiblePetIds: ['a', 'c', 'd'] };
  assert.deepEqual(planPinnedPets(plan), { spawn: ['a'], close: ['d'] });
});

test('pinned pets stand in a row, and are found again where they were left', async t => {
  const { start, places, platform, desktop } = setUp(t, ['fern', 'moss']);
  const pets = start();
  pets.syncPinnedPets();
  // Both want the same spot beside the default pet's corner. The second finds it taken and moves
  // one body to the left: 932 - 144 = 788.
  assert.deepEqual(places(), [
    [932, 456],
    [788, 456],
  ]);
  await until(() => platform.windows.all().every(window => window.isVisible()));
  desktop.moveWindow(platform.windows.all()[0]!, { x: 40, y: 50 });
  // The program ends before the move would have been saved.
  pets.close();
  assert.deepEqual(places(), []);
  // Closing saved fern's pending move at once. Moss was never moved, so nothing is stored for it,
  // and it gets the first spot, which is now free.
  start().syncPinnedPets();
  assert.deepEqual(places(), [
    [40, 50],
    [932, 456],
  ]);
});

test('only who was never put anywhere leaves a terminal that asks something, and for good', async t => {
  const { start, places, platform, desktop, state } = setUp(t, ['fern', 'moss']);
  const pets = start();
  pets.syncPinnedPets();
  const [fern, moss] = platform.windows.all() as [DesktopWindow, DesktopWindow];
  await until(() => fern.isVisible() && moss.isVisible());
  const put = () => Object.keys(state.getAppStateSnapshot().preferences.pinnedPetPositions ?? {});
  desktop.moveWindow(moss, { x: 700 });
  // Until the move is saved, 150 ms later, moss still counts as one that came by itself, and
  // `leaveFree` would send it away too.
  await until(() => put().includes('moss'));
  pets.leaveFree({ x: 640, y: 300, width: 800, height: 600 });
  // Its body begins 98 px from the window's edge, and is 144 wide.
  await until(() => fern.getBounds().x + 98 + 144 <= 640);
  const stands = places();
  pets.leaveFree({ x: 640, y: 300, width: 800, height: 600 });
  pets.close();
  // Fern's own walk starts the save timer as well, but a place equal to `cameTo` is not stored, so
  // only moss has a position.
  assert.deepEqual([stands[1], put()], [[700, 456], ['moss']]);
});

test('a pet comes beside the window in which it was pinned', t => {
  const { start, places } = setUp(t, ['fern']);
  // The frame ends at 100 + 1050 = 1150, which leaves 290 px on its right, but only 100 on its
  // left, too few for a body of 144.
  start({ x: 100, y: 40, width: 1050, height: 720 }).syncPinnedPets();
  // Its body begins 98 px from the window's edge.
  const [[x = 0] = []] = places();
  assert.ok(x + 98 >= 1150, `${x}`);
});

test('a pet that becomes the default pet gives its own window up until another one is', t => {
  const { start, state } = setUp(t, ['fern', 'moss']);
  const pets = start();
  pets.syncPinnedPets();
  // The pin stays while moss is the default pet; it is merely not eligible. That is why the last
  // sync can open it again without another pin.
  state.setDefaultPet('moss');
  pets.syncPinnedPets();
  assert.deepEqual(pets.getPinnedPetWindowIds(), ['fern']);
  state.setDefaultPet('builtin');
  pets.syncPinnedPets();
  assert.deepEqual(pets.getPinnedPetWindowIds(), ['fern', 'moss']);
});

test('an unpinned pet is forgotten with its place', t => {
  const { start, state, platform, desktop, news } = setUp(t, ['fern']);
  const pets = start();
  pets.syncPinnedPets();
  // The clock has to be replaced before the moves, which start the save timer. The second move
  // restarts it, so 40 is stored.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  for (const x of [30, 40]) desktop.moveWindow(platform.windows.all()[0]!, { x });
  t.mock.timers.tick(10_000);
  assert.equal(state.getAppStateSnapshot().preferences.pinnedPetPositions?.fern?.x, 40);
  pets.unpinPinnedPet('fern');
  assert.equal(news(), 1);
  const { pinnedPets, pinnedPetPositions } = state.getAppStateSnapshot().preferences;
  assert.deepEqual([pinnedPets, pinnedPetPositions, platform.windows.all()], [undefined, undefined, []]);
});

test('pets of a lost screen come back side by side, at once or at the next start', t => {
  const { start, places, platform, desktop, state } = setUp(t, ['fern', 'moss', 'reed']);
  const sideBySide = [
    [1198, 300],
    [1054, 300],
    [910, 300],
  ];
  const pets = start();
  pets.syncPinnedPets();
  for (const window of platform.windows.all()) desktop.moveWindow(window, { x: 5000, y: 300 });
  pets.reclamp('display-removed', platform.displays.primary());
  assert.deepEqual(places(), sideBySide);
  // The next event moves nobody, so whoever was stood close to another stays there.
  desktop.moveWindow(platform.windows.all()[1]!, { x: 1090 });
  pets.reclamp('display-added', platform.displays.primary());
  // At 1090 it is 108 px from its neighbour at 1198, less than a body's 144, and still it is left
  // alone.
  assert.deepEqual(places()[1], [1090, 300]);
  pets.close();
  // Has to follow `close`, which may still save pending moves and would overwrite these places.
  for (const id of ['fern', 'moss', 'reed']) state.recordPinnedPetPosition(id, { x: 5000, y: 300 });
  start().syncPinnedPets();
  assert.deepEqual(places(), sideBySide);
});

test('neither the built-in pet nor one whose files are damaged gets a window of its own', t => {
  const { start, state } = setUp(t, ['fern', 'moss']);
  state.setPetPinned('builtin', true);
  state.markPetBroken('moss', 'damaged');
  const pets = start();
  pets.syncPinnedPets();
  assert.deepEqual(pets.getPinnedPetWindowIds(), ['fern']);
});

test('a pinned pet stands where its user had it on these displays, wherever it last stood', t => {
  const { start, state, places, motion } = setUp(t, ['fern']);
  state.recordPinnedPetPosition('fern', { x: 600, y: 300 });
  const find = t.mock.method(motion, 'findPlaceAgain', () => ({ x: 100, y: 200 }));
  start().syncPinnedPets();
  assert.deepEqual(places(), [[100, 200]]);
  // The stored place is only handed over as a hint under the pet's own handle; the answer, 100 and
  // 200, decides.
  assert.deepEqual(find.mock.calls[0]?.arguments, ['pinned:fern', { x: 600, y: 300 }]);
});
