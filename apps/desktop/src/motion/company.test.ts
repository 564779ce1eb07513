/*
 * Checks how pets find room beside each other, first through `findRoom` alone, then through
 * `putBack` and `makeWayFor`, which move windows on a test desktop. Places are those of a window
 * at rest, read back with `restingPositionOf`. Most tests build only the company, where a move is
 * done at once; the last one runs the whole of motion, where moves take time and a change of
 * display can come in the middle of one.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { createTestLog } from '../log/testing';
import type { DesktopWindow, Point, Rect } from '../platform';
import { placePetWindow, restingPositionOf } from './carrier';
import { createCompany } from './company';
import { petBody } from './geometry';
import { createMotion } from './index';
import { createOwnPlaces } from './own-places';
import { createScreens } from './screens';
import { createTestDesktop, testWorkArea } from './testing';

/**
 * `put` and `sendTo` are both `placePetWindow`, so a pet that is sent somewhere stands there at
 * once and no test using this has to wait.
 */
function setUp(t: TestContext, places: readonly Point[], { haveWeight = false } = {}) {
  const { platform, desktop, openPet } = createTestDesktop(t);
  const ownPlaces = createOwnPlaces(platform.displays);
  const windows = places.map(openPet);
  const company = createCompany({
    screens: createScreens(platform.displays, () => 0.75),
    petWindows: () => windows,
    placeOf: window => restingPositionOf(window.getBounds()),
    put: placePetWindow,
    sendTo: placePetWindow,
    terminalOf: () => undefined,
    isBusy: () => false,
    petScale: () => 0.75,
    haveWeight: () => haveWeight,
    ownPlaces,
    bodyOf: () => petBody(0.75),
  });
  return { company, windows, desktop, ownPlaces };
}

const corner = { x: 1580, y: 620 };
const xterm = { x: 400, y: 600, width: 484, height: 316 };

// At this scale a whole pet is 144 px to the side and 156 px up: 1580 - 2 × 144 = 1292, and 500 -
// 156 = 344. The xterm's width of 484 is 340 + 144, just enough for the two pets in it, so the
// third goes between them at 544 - 72 = 472.
for (const [name, others, wanted, expected, terminal] of [
  ['a free place is taken as it is', [{ x: 1400, y: 620 }], corner, corner],
  ['beside the others along the ground', [corner, { x: 1436, y: 620 }], corner, { x: 1292, y: 620 }],
  ['to the other side where the screen ends', [{ x: 0, y: 0 }], { x: 0, y: 0 }, { x: 144, y: 0 }],
  [
    'above, where the ground is taken',
    [{ x: 400, y: 500 }],
    { x: 400, y: 500 },
    { x: 400, y: 344 },
    { x: 400, y: 100, width: 340, height: 820 },
  ],
  [
    'half a pet further where there is no room for a whole one',
    [
      { x: 400, y: 496 },
      { x: 544, y: 496 },
    ],
    { x: 544, y: 496 },
    { x: 472, y: 496 },
    xterm,
  ],
] as readonly (readonly [string, Point[], Point, Point, Rect?])[])
  test(`pets step aside: ${name}`, t => {
    const { company } = setUp(t, others);
    assert.deepEqual(company.findRoom(wanted, terminal), expected);
  });

test('a pet is not in its own way', t => {
  const { company, windows } = setUp(t, [corner]);
  assert.deepEqual(company.findRoom(corner, undefined, windows[0]), corner);
});

// Gaps of 240 px leave no spot between two neighbours that is 144 px from both. Even so the pet
// must not be put higher up: 376 + 420 = 796 is the terminal's lower edge.
test('a pet with weight finds its room on the ground, where it would fall', t => {
  const others = [0, 240, 480].map(x => ({ x, y: 376 }));
  const { company } = setUp(t, others, { haveWeight: true });
  const { y } = company.findRoom({ x: 480, y: 376 }, { x: 0, y: 0, width: 820, height: 796 });
  assert.equal(y, 376);
});

test('a pet that a smaller screen still pushes up finds room for the whole of it', t => {
  const { company } = setUp(t, [{ x: 480, y: 400 }], { haveWeight: true });
  const terminal = { x: 0, y: 0, width: 820, height: 796 };
  // A window of 420 px can stand no lower than 796 - 420 = 376 here, so the wanted 430 is raised
  // to that; one pet to the left is 480 - 144 = 336.
  assert.deepEqual(company.findRoom({ x: 480, y: 430 }, terminal), { x: 336, y: 376 });
});

test('a pet that had no room steps aside once there is some, unless its user has moved it', t => {
  const place = { x: 400, y: 500 };
  const { company, windows } = setUp(t, [place, corner, { x: 0, y: 0 }]);
  const [, second, third] = windows as [DesktopWindow, DesktopWindow, DesktopWindow];
  // Exactly the size of one window, so there is nowhere to step aside to and the pets end up on
  // top of the first one.
  const narrow = { ...place, width: 340, height: 420 };
  const wide = { ...narrow, width: 1000 };
  for (const pet of [second, third]) company.putBack(pet, place, narrow);
  assert.deepEqual(restingPositionOf(third.getBounds()), place);
  assert.equal(company.putBack(second, place, narrow), undefined);
  assert.deepEqual(company.putBack(second, place, wide)?.to, { x: 544, y: 500 });
  // Moves the pet 10 px from where the company left it, as its user would. The wide bounds now
  // have room, yet `putBack` must leave it alone.
  third.setBounds({ ...third.getBounds(), x: 410 });
  assert.equal(company.putBack(third, { x: 410, y: 500 }, wide), undefined);
});

test('a pet that comes back finds its place free, and its neighbours where they were', t => {
  const beside = { x: corner.x - 144, y: corner.y };
  const { company, windows } = setUp(t, [corner, { x: corner.x - 10, y: corner.y }, beside]);
  // Only the guest, 10 px from the corner, is in the way. The neighbour is already a whole 144 px
  // off and must not be moved along with it.
  company.makeWayFor(windows[0] as DesktopWindow);
  const [own, guest, neighbour] = windows.map(window => restingPositionOf(window.getBounds()));
  assert.deepEqual([own, neighbour], [corner, beside]);
  assert.ok(Math.abs((guest as Point).x - corner.x) >= 144, JSON.stringify(guest));
});

test('after a game with a lower resolution all pets return to where their user had them', t => {
  const places = [
    { x: 1678, y: -236 },
    { x: 1500, y: 648 },
    { x: 1400, y: 648 },
  ];
  const { company, windows, desktop, ownPlaces } = setUp(t, places);
  const stand = () => windows.map(window => restingPositionOf(window.getBounds()));
  const apart = () => {
    const [first = 0, second = 0, third = 0] = stand().map(({ x }) => x);
    return Math.min(Math.abs(first - second), Math.abs(second - third), Math.abs(third - first));
  };
  // Reads each place just before its own call, since an earlier turn of the loop may have moved
  // windows.
  const reclamp = () => {
    for (const [at, window] of windows.entries()) company.putBack(window, stand()[at] as Point);
  };
  // Has to come before the display changes: these kept places are what the pets return to at the
  // end.
  windows.forEach((window, at) => void ownPlaces.keepPlace(window, places[at] as Point));
  const small = { x: 0, y: 0, width: 1024, height: 768 };
  desktop.changeDisplay('first', { bounds: small, workArea: small });
  // Those with weight have slid there by themselves, into a heap.
  for (const window of windows) window.setPosition({ x: 684, y: 376 });
  reclamp();
  // Measures to 242 px right of and 392 px below the window's corner, not to its full 340 by 420,
  // so the window's empty margin may reach beyond the screen.
  assert.ok(stand().every(({ x, y }) => x + 242 <= 1024 && y + 392 <= 768));
  // Asks for 100 px rather than a whole 144, so pets may overlap a little on the small screen but
  // not lie in a heap.
  assert.ok(apart() >= 100, JSON.stringify(stand()));
  desktop.changeDisplay('first', { bounds: { ...testWorkArea, height: 1080 }, workArea: testWorkArea });
  reclamp();
  assert.deepEqual(stand(), places);
});

// 32 ms lets the display change while the pet is still moving aside, 2000 ms once it has had time
// to arrive. In each case the kept corner has to count, not where the pet happens to be.
for (const [name, speaksForMs] of [
  ['is silent', undefined],
  ['is on its way to speak', 32],
  ['speaks', 2000],
] as const)
  test(`a pet in the upper right corner that ${name} has that corner on a projector, too`, t => {
    const { platform, desktop, openPet, wait } = createTestDesktop(t);
    const motion = createMotion({
      displays: platform.displays,
      log: createTestLog().log,
      preferences: () => ({ petScale: 0.75, petGravityEnabled: false, petBounciness: 0.4 }),
      getEffectiveConfinementBounds: () => undefined,
      mayPetsWalk: () => true,
    });
    const pet = openPet({ x: 1678, y: -236 });
    motion.engine.registerPet('default', () => pet);
    motion.keepPlace(pet, restingPositionOf(pet.getBounds()));
    if (speaksForMs) {
      motion.engine.motionStepAside(pet, { x: 1576, y: 4 });
      wait(speaksForMs);
    }
    const bounds = { x: 0, y: 0, width: 1024, height: 768 };
    desktop.changeDisplay('first', { bounds, workArea: bounds });
    motion.company.putBack(pet);
    wait(2000);
    motion.engine.motionStepAside(pet, undefined);
    wait(2000);
    // 782 + 242 = 1024, so the pet touches the right edge of the smaller screen as it should in a
    // corner. Its height stays at -236, and the place that motion remembers has to agree with the
    // window.
    assert.deepEqual(restingPositionOf(pet.getBounds()), { x: 782, y: -236 });
    assert.deepEqual(motion.restingPlaceOf(pet), { x: 782, y: -236 });
  });
