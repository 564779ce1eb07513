/** Pets as their owners move them, with everything behind it. */
import assert from 'node:assert/strict';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { newFolder } from '../files/testing';
import { createTestLog } from '../log/testing';
import type { DesktopWindow, Point, Rect } from '../platform';
import { comesBackFromLostDisplays, createMotion, type MotionDeps, samePoint } from './index';
import { createTestDesktop, testWorkArea } from './testing';

/**
 * `rig` and `motion` are spread into one object, and the fields after them win over any of the
 * same name. `options` likewise comes last among the deps, so a test can add an outline or a file
 * for places.
 */
function setUp(t: TestContext, options: Pick<MotionDeps, 'placesPath' | 'getPetOutline'> = {}) {
  const rig = createTestDesktop(t);
  // Motion gets this same object whenever it asks, so a test changes a preference by assigning to
  // it. At 0.75 a pet's body is 144 wide, and `petBody` centres it in the 340 of the window: (340
  // - 144) / 2 leaves 98 on either side, which is why -98 keeps coming up below.
  const preferences = { petScale: 0.75, petGravityEnabled: false, petBounciness: 0 };
  // Both are read through closures at the time of asking, so `confine` and `pause` still work once
  // motion has been created.
  let terminal: Rect | undefined;
  let arePaused = false;
  const motion = createMotion({
    displays: rig.platform.displays,
    log: createTestLog().log,
    preferences: () => preferences,
    getEffectiveConfinementBounds: () => terminal,
    mayPetsWalk: () => !arePaused,
    ...options,
  });
  // Leaves out width and height, which a strict comparison with a plain point would trip over.
  const at = (pet: DesktopWindow): Point => {
    const { x, y } = pet.getBounds();
    return { x, y };
  };
  return {
    ...rig,
    ...motion,
    preferences,
    at,
    pause() {
      arePaused = true;
    },
    confine(frame: Rect | undefined) {
      terminal = frame;
    },
    // Lets time pass before it looks, so it gives where a movement ends. `at` gives where the pet
    // is at this moment.
    rest(pet: DesktopWindow) {
      rig.wait(3000);
      return at(pet);
    },
    /** Another resolution for a while, as in a game. */
    playGame() {
      // The first change shrinks the screen, the second restores it. A place at x 1500 isn't on a
      // screen 1024 wide, so a pet can only be there again afterwards if its place was remembered
      // and not read from its window.
      const bounds = { x: 0, y: 0, width: 1024, height: 768 };
      for (const change of [
        { bounds, workArea: bounds },
        { bounds: { ...testWorkArea, height: 1080 }, workArea: testWorkArea },
      ]) {
        rig.desktop.changeDisplay('first', change);
        // No place is passed along, so motion has to know by itself where each pet belongs. Only
        // windows that the engine knows are put back.
        for (const pet of motion.engine.petWindows()) motion.company.putBack(pet);
        rig.wait(3000);
      }
    },
  };
}

test('pets have the weight that their user wants, from when they come until they go', t => {
  const { roaming, preferences, openPet, desktop, rest } = setUp(t);
  const [first, second] = [openPet({ x: 100, y: 100 }), openPet({ x: 900, y: 100 })];
  roaming.registerRoamingPet('default', () => first);
  assert.equal(rest(first).y, 100);
  // Changing the preference doesn't reach a pet that is already registered. The second pet is
  // registered after the change and falls, while the first hangs at 100 until the preferences are
  // applied to all.
  preferences.petGravityEnabled = true;
  roaming.registerRoamingPet('agent:fern', () => second);
  // On the ground a window's top is at 648: what stands above the ground is 420 - 28 = 392 high,
  // and 648 + 392 = 1040 is the lower edge of the work area.
  assert.deepEqual([rest(first).y, rest(second).y], [100, 648]);
  roaming.applyRoamingToAllPets();
  assert.equal(rest(first).y, 648);
  // Moves the windows behind the engine's back. A pet with weight falls to 648 again, and one
  // without stays at 200.
  const lift = () => {
    for (const pet of [first, second]) desktop.moveWindow(pet, { y: 200 });
    return [rest(first).y, rest(second).y];
  };
  assert.deepEqual(lift(), [648, 648]);
  // Applying the preferences afterwards must not give weight back to a pet that has been
  // unregistered.
  roaming.unregisterRoamingPet('agent:fern');
  roaming.applyRoamingToAllPets();
  assert.deepEqual(lift(), [648, 200]);
  roaming.stopRoamingForPet('default');
  assert.deepEqual(lift(), [200, 200]);
});

test('a hand that trembles clicks, and one that moves the pet puts it down where it is', t => {
  const { drags, engine, crossings, openPet, at, rest } = setUp(t);
  const pet = openPet({ x: 500, y: 300 });
  engine.registerPet('default', () => pet);
  const press = { x: 600, y: 600 };
  // Offsets count from the press and not from the last call, so successive calls don't add up.
  const dragBy = (x: number, y: number) => drags.dragTo(pet, { x: press.x + x, y: press.y + y });
  // With no weight and an empty stroke at release there is nothing to throw the pet with: it is
  // put down.
  const physics = { gravityEnabled: false, bounciness: 0, floorFriction: 0 };
  // Without a press before it, neither a move nor a release counts.
  assert.deepEqual([dragBy(50, 0), drags.endDrag(pet, physics, [])], [false, false]);

  drags.startDrag(pet, press);
  assert.ok(drags.isPetWindowDragging(pet));
  // Offsets this small are still a click. The pet hasn't moved for its user, so `released` doesn't
  // tell the crossings, and no edge is noted.
  assert.deepEqual([dragBy(4, 0), dragBy(-2, 3)], [false, false]);
  assert.equal(drags.endDrag(pet, physics, []), false);
  assert.ok(!drags.isPetWindowDragging(pet));
  assert.equal(crossings.takeEdgeOfHand(pet), null);

  drags.startDrag(pet, press);
  const { x } = at(pet);
  // Five pixels make it a drag. `dragTo` says true just for the call in which that happens, and
  // false for the moves after it. The last offset brings the window to x + (-x - 98) = -98, where
  // the body's left side is exactly at the screen's edge.
  assert.deepEqual([dragBy(5, 0), dragBy(40, 0), dragBy(-x - 98, 20)], [true, false, false]);
  const place = at(pet);
  assert.equal(drags.endDrag(pet, physics, []), true);
  assert.deepEqual([place.x, rest(pet)], [-98, place]);
  assert.equal(crossings.takeEdgeOfHand(pet), 'left');
  // The body still touches the edge here, so being there isn't enough: the hand must have moved
  // it.
  drags.startDrag(pet, press);
  drags.endDrag(pet, physics, []);
  assert.equal(crossings.takeEdgeOfHand(pet), null, 'a click at the edge sends it nowhere');
});

test('a pet that only the desktop moved has left its place as well', t => {
  const { drags, engine, openPet, desktop, at, playGame } = setUp(t);
  const pet = openPet({ x: 500, y: 300 });
  engine.registerPet('default', () => pet);
  drags.startDrag(pet, { x: 600, y: 600 });
  // No `dragTo` is called, so only the window itself can tell that the pet is now at 1500. After
  // the game it must not be back at 500, where the press found it.
  desktop.moveWindow(pet, { x: 1500 });
  drags.forgetDrag(pet);
  assert.ok(!drags.isPetWindowDragging(pet));
  playGame();
  assert.deepEqual(at(pet), { x: 1500, y: 300 });
});

test('a pet that is clicked while it speaks goes on to where it speaks, and one that is moved stays', t => {
  const { drags, engine, openPet, placeOf, rest } = setUp(t);
  // At home the body touches the left edge, and on stage the whole window is on the screen.
  // Stepping aside is for a while only, so `placeOf` must go on giving home.
  const [home, stage] = [
    { x: -98, y: 300 },
    { x: 0, y: 300 },
  ];
  const pet = openPet(home);
  engine.registerPet('default', () => pet);
  engine.motionStepAside(pet, stage);
  // With 0 it presses and releases without a move between. That reaches the engine as a return
  // with `hasMoved` false, upon which the pet resumes its way.
  const touch = (x: number) => {
    drags.startDrag(pet, { x: 100, y: 600 });
    if (x) drags.dragTo(pet, { x: 100 + x, y: 600 });
    drags.endDrag(pet, { gravityEnabled: false, bounciness: 0, floorFriction: 0 }, []);
  };
  touch(0);
  assert.deepEqual([rest(pet), placeOf(pet)], [stage, home]);
  // From the stage at 0 the hand takes it to 200, and this becomes its place. Ending the step
  // aside then has no old home to send it to.
  touch(200);
  engine.motionStepAside(pet, undefined);
  assert.deepEqual(
    [rest(pet), placeOf(pet)],
    [
      { x: 200, y: 300 },
      { x: 200, y: 300 },
    ],
  );
});

test('after a game, a pet stands where its user had it, not where it has walked', async t => {
  const { engine, keepPlace, restingPlaceOf, drags, openPet, at, wait, playGame } = setUp(t);
  const home = { x: 1500, y: 500 };
  const pet = openPet(home);
  engine.registerPet('default', () => pet);
  keepPlace(pet, home);
  const arrived = engine.motionMoveTo('default', () => pet, { x: 100, y: 100 }, { durationMs: 100 });
  // Forty turns of 5 ms make 200 ms, twice the duration of the walk. The awaits let promise
  // callbacks run between the steps, which a single long wait wouldn't.
  for (let turn = 0; turn < 40; turn++) {
    wait(5);
    await null;
    await null;
  }
  assert.equal(await arrived, true);
  // Reporting that the pet has come to rest must not turn the end of its walk into its place.
  restingPlaceOf(pet);
  playGame();
  assert.deepEqual(at(pet), home);

  // A hand does change the place: 1500 - 200 = 1300.
  drags.startDrag(pet, { x: 0, y: 0 });
  drags.dragTo(pet, { x: -200, y: 0 });
  drags.endDrag(pet, { gravityEnabled: false, bounciness: 0, floorFriction: 0 }, []);
  playGame();
  assert.deepEqual(at(pet), { x: 1300, y: 500 });
});

// Three ways to get away from home without the user's hand. None of them may replace the place
// that was kept. The cast at the end gives the callbacks their parameter types.
for (const [way, walk] of [
  [
    'followed the pointer',
    ({ engine, desktop, wait }, pet) => {
      desktop.movePointer({ x: 370, y: 494 });
      engine.motionSetFollowCursor('default', () => pet, { enabled: true });
      // Following goes on until it is stopped, so it ends before the game and can't lead the pet
      // away during it.
      wait(3000);
      engine.motionStop('default');
    },
  ],
  [
    'walked to an edge and grown there',
    ({ engine, wait }, pet) => {
      engine.motionSetPhysics('default', () => pet, { gravity: false });
      engine.motionSetFollowCursor('default', () => pet, { enabled: true, lag: 0 });
      wait(3000);
      engine.motionStop('default');
      engine.motionGrow(pet, 3);
      wait(3000);
      // The factors multiply to 1, so the pet has its old size again. What may be left is a shift
      // from growing at the edge, and that mustn't count as a new place.
      engine.motionGrow(pet, 1 / 3);
    },
  ],
  [
    'walked along the ground',
    ({ engine, wait, preferences }, pet) => {
      preferences.petGravityEnabled = true;
      engine.motionSetPhysics('default', () => pet, { gravity: true, bounce: 0 });
      // Not awaited, as this callback is synchronous. The wait below gives the walk its time.
      void engine.motionMoveTo('default', () => pet, { x: 100, y: 648 });
      wait(3000);
    },
  ],
] as [string, (rig: ReturnType<typeof setUp>, pet: DesktopWindow) => void][])
  test(`after a game, a pet that has ${way} is back where its user had it`, t => {
    const rig = setUp(t);
    const { engine, keepPlace, restingPlaceOf, openPet, rest, at, playGame } = rig;
    const home = { x: 1200, y: 648 };
    const pet = openPet(home);
    engine.registerPet('default', () => pet);
    keepPlace(pet, home);
    walk(rig, pet);
    // Without this, a walk that went nowhere would let the last assertion pass for nothing.
    assert.notEqual(at(pet).x, home.x);
    restingPlaceOf(pet);
    playGame();
    assert.deepEqual(rest(pet), home);
  });

test('a pet has a place of its own on each screen, wherever the desktop moves its window meanwhile', t => {
  const { engine, keepPlace, restingPlaceOf, company, openPet, desktop, rest } = setUp(t);
  const pet = openPet({ x: 1500, y: 300 });
  engine.registerPet('default', () => pet);
  keepPlace(pet, { x: 1500, y: 300 });
  const small = { x: 0, y: 0, width: 1024, height: 768 };
  // The order is that of a real change: the screen changes, the desktop shoves the window
  // somewhere, the pet is reported at rest there, and only then is it put back. The shove must not
  // be taken for the user's wish.
  const changeTo = (workArea: Rect, movedTo: number) => {
    desktop.changeDisplay('first', { bounds: workArea, workArea });
    desktop.moveWindow(pet, { x: movedTo });
    restingPlaceOf(pet);
    company.putBack(pet);
    return rest(pet).x;
  };
  changeTo(small, 400);
  // Sent there on the small screen, so 300 is its place on that screen alone. The large one still
  // has 1500, and the last change finds 300 again although the window was shoved to 500.
  engine.motionSend(pet, { x: 300, y: 200 });
  rest(pet);
  desktop.changeDisplay('first', { bounds: { ...testWorkArea, height: 1080 }, workArea: testWorkArea });
  company.putBack(pet);
  assert.equal(rest(pet).x, 1500);
  assert.equal(changeTo(small, 500), 300);
});

test('paused pets go nowhere by themselves', t => {
  const { engine, openPet, desktop, pause, rest } = setUp(t);
  const pet = openPet({ x: 500, y: 300 });
  // Following is switched on all the same, but `mayPetsWalk` now answers no, so the pointer draws
  // nobody.
  pause();
  desktop.movePointer({ x: 1500, y: 900 });
  engine.motionSetFollowCursor('default', () => pet, { enabled: true });
  assert.deepEqual(rest(pet), { x: 500, y: 300 });
});

test('a pet that is thrown from beyond an edge isn’t drawn back there once it has landed', t => {
  // Motion takes its time from `performance.now` at each call, so this puts the throw on the clock
  // of `Date.now`.
  t.mock.method(performance, 'now', () => Date.now());
  const rig = setUp(t);
  const { engine, openPet, at, rest, throws, wait } = rig;
  // The body reaches from -250 + 98 = -152 to -8, wholly beyond the left edge.
  const pet = openPet({ x: -250, y: 300 });
  engine.registerPet('default', () => pet);
  flick(rig, pet);
  // Stops waiting soon after the landing, so that a later pull back to the edge would show as a
  // difference between `landed` and `rest`.
  while (throws.isPetWindowThrown(pet)) wait(100);
  const landed = at(pet);
  assert.ok(landed.x > 0);
  assert.deepEqual(rest(pet), landed);
});

test('after a game, a pet with weight stands on the ground below its place', t => {
  const { engine, keepPlace, openPet, at, rest, playGame } = setUp(t);
  const pet = openPet({ x: 1500, y: 200 });
  keepPlace(pet, at(pet));
  engine.motionSetPhysics('default', () => pet, { gravity: true, bounce: 0 });
  rest(pet);
  const heights: number[] = [];
  pet.on('move', ({ y }) => heights.push(y));
  playGame();
  assert.deepEqual(at(pet), { x: 1500, y: 648 });
  // On the small screen the ground is at 768 - 392 = 376, so the pet goes from there down to 648.
  // A height near 200 would mean that it was first lifted to its kept place and then dropped.
  assert.ok(Math.min(...heights) > 300, 'it was lifted up');
});

test('a pet that is let go in a terminal stays inside, and all pets stop at once', t => {
  const { engine, confine, openPet, desktop, rest, at } = setUp(t);
  const pet = openPet({ x: 1500, y: 100 });
  const frame = { x: 200, y: 100, width: 600, height: 700 };
  engine.registerPet('agent:fern', () => pet);
  confine(frame);
  assert.deepEqual(engine.terminalOf(pet), frame);
  engine.motionReturn(pet);
  // In a terminal the whole window stays inside, not just the body: 200 + 600 - 340 = 460. The
  // height of 100 already fits.
  assert.deepEqual(rest(pet), { x: 460, y: 100 });
  engine.motionSetPhysics('agent:fern', () => pet, { gravity: true });
  engine.motionStopAll();
  // Weight was switched on just before, so a pet that hadn't been stopped would fall from here.
  desktop.moveWindow(pet, { y: 150 });
  assert.deepEqual(
    [rest(pet), at(pet)],
    [
      { x: 460, y: 150 },
      { x: 460, y: 150 },
    ],
  );
});

test('a window comes back from a display that goes, and no other one moves', t => {
  const { platform, desktop } = createTestDesktop(t);
  const beside = { x: 1920, y: 0, width: 1280, height: 1024 };
  desktop.addDisplay({ id: 'second', bounds: beside, workArea: beside, scale: 1 });
  const open = (x: number) => {
    const bounds = { x, y: 100, width: 400, height: 300 };
    const window = platform.windows.create({
      title: 'Notes',
      kind: 'ordinary',
      bounds,
      page: { script: 'pet' },
    });
    comesBackFromLostDisplays(window, platform.displays);
    return window;
  };
  const [here, there, closed] = [open(100), open(2500), open(2500)];
  // Closing has to end the listening, or the removal below would still ask a destroyed window for
  // its bounds.
  closed.destroy();
  desktop.removeDisplay('second');
  // The first window doesn't overlap the lost display and is left alone. The second is clamped
  // into the remaining one: 1920 - 400 = 1520.
  assert.deepEqual(
    [here, there].map(window => window.getBounds().x),
    [100, 1520],
  );
});

test('a pet that is sent somewhere belongs there, and one in a terminal grows where it stands', t => {
  const { engine, placeOf, company, confine, openPet, keepPlace, rest, playGame, at } = setUp(t);
  const pet = openPet({ x: 900, y: 300 });
  keepPlace(pet, at(pet));
  engine.registerPet('pinned:fern', () => pet);
  engine.motionSend(pet, { x: 200, y: 100 });
  assert.deepEqual(rest(pet), { x: 200, y: 100 });
  playGame();
  assert.deepEqual(rest(pet), { x: 200, y: 100 });
  assert.deepEqual(placeOf(pet), { x: 200, y: 100 });

  // The window sticks out to 2000 on a screen 1920 wide, but its body ends at 1660 + 98 + 144 =
  // 1902. The terminal below is exactly as large as the window, so a pet that grows has no room to
  // shift and must stay.
  const corner = { x: 1660, y: 640 };
  company.putBack(pet, corner);
  rest(pet);
  engine.motionPut(pet, corner);
  confine({ ...corner, width: 340, height: 420 });
  engine.motionGrow(pet, 2);
  assert.deepEqual(rest(pet), corner);
});

test('a pet on its way in a terminal that is moved goes along with it, and then on', t => {
  const { engine, confine, openPet, wait, rest, at } = setUp(t);
  const pet = openPet({ x: 300, y: 200 });
  engine.registerPet('agent:fern', () => pet);
  confine({ x: 100, y: 100, width: 900, height: 600 });
  let home = { x: 300, y: 200 };
  // The first turn sends the pet away from home, the second back. Both are interrupted after 160
  // ms, while it is still on its way.
  for (const aside of [{ x: 600, y: 200 }, undefined]) {
    engine.motionStepAside(pet, aside);
    wait(160);
    const { x, y } = at(pet);
    home = { x: home.x + 5, y: home.y + 3 };
    // The engine is told the new home and not where the pet is now. It has to shift the pet, and
    // the goal of its walk, by the same 5 and 3: 600 becomes 605.
    engine.motionPut(pet, home);
    assert.deepEqual(at(pet), { x: x + 5, y: y + 3 });
    assert.deepEqual(rest(pet), aside ? { x: 605, y: 203 } : home);
  }
});

const physics = { gravityEnabled: false, bounciness: 0.5, floorFriction: 0.3 };
type Rig = ReturnType<typeof setUp>;
/**
 * Moves the window by 50, then lets go with a stroke of 50 px within 10 ms, its last point 5 ms
 * before the release. Such speed makes it a throw rather than a put-down.
 */
const flick = ({ drags }: Rig, pet: DesktopWindow) => {
  drags.startDrag(pet, { x: 640, y: 600 });
  drags.dragTo(pet, { x: 690, y: 600 });
  const stroke = [
    { x: 640, y: 600, agoMs: 15 },
    { x: 690, y: 600, agoMs: 5 },
  ];
  drags.endDrag(pet, physics, stroke);
};

// The three states that `isHeld` joins in `createMotion`. In each of them another mover has the
// window, and the engine and the company must leave it alone.
for (const [what, begin] of [
  ['in the hand', ({ drags }, pet) => drags.startDrag(pet, { x: 640, y: 600 })],
  ['in flight', flick],
  ['on its way out', ({ crossings }, pet) => crossings.leave(pet, () => {})],
] as [string, (rig: Rig, pet: DesktopWindow) => void][])
  test(`a pet ${what} is taken from there by nobody else`, t => {
    const rig = setUp(t);
    const { engine, company, openPet, keepPlace, at } = rig;
    const pet = openPet({ x: 900, y: 300 });
    // Exactly on top of the first pet, so that making way for it would be a reason to move.
    const other = openPet({ x: 900, y: 300 });
    engine.registerPet('default', () => pet);
    engine.registerPet('agent:fern', () => other);
    keepPlace(pet, at(pet));
    begin(rig, pet);
    // Read after `begin`, because the flick has already taken the window 50 px along. No time
    // passes from here on, so any difference comes from the calls below.
    const place = at(pet);
    engine.motionStepAside(pet, { x: 100, y: 100 });
    engine.motionGrow(pet, 2);
    assert.equal(company.putBack(pet, { x: 100, y: 100 }), undefined);
    assert.equal(company.findRoomBeside({ x: 0, y: 0, width: 1920, height: 1080 }, pet), undefined);
    company.makeWayFor(other);
    // The destination is compared too: a refused move must not be waiting to start later.
    assert.deepEqual([at(pet), engine.destinationOf(pet)], [place, place]);
  });

test('a pet belongs where it lands, also for the next start', t => {
  const folder = newFolder('motion');
  t.after(() => rmSync(folder, { recursive: true }));
  const placesPath = join(folder, 'places.json');
  t.mock.method(performance, 'now', () => Date.now());
  const rig = setUp(t, { placesPath });
  const { engine, openPet, keepPlace, at, rest, playGame, placeOf } = rig;
  const pet = openPet({ x: 500, y: 300 });
  engine.registerPet('default', () => pet);
  // The name is what the next start asks by, since it has no window yet.
  keepPlace(pet, at(pet), 'default');
  flick(rig, pet);
  while (rig.throws.isPetWindowThrown(pet)) rig.wait(100);
  const landed = at(pet);
  // Neither where it was pressed nor where it was let go, so it did fly.
  assert.ok(!samePoint(landed, { x: 500, y: 300 }) && !samePoint(landed, { x: 550, y: 300 }));
  playGame();
  assert.deepEqual([rest(pet), placeOf(pet)], [landed, landed]);
  // A second motion on the same file and the same displays knows nothing but what was written
  // there.
  const next = createMotion({
    displays: rig.platform.displays,
    log: createTestLog().log,
    preferences: () => rig.preferences,
    getEffectiveConfinementBounds: () => undefined,
    mayPetsWalk: () => true,
    placesPath,
  });
  assert.deepEqual(next.findOnlyPlace('default'), landed);
});

test('a pet that nobody leads any more goes back to its own place', t => {
  const { engine, roaming, openPet, at, rest, keepPlace } = setUp(t);
  const pet = openPet({ x: 900, y: 300 });
  roaming.registerRoamingPet('default', () => pet);
  keepPlace(pet, at(pet));
  engine.motionStepAside(pet, { x: 200, y: 200 });
  assert.deepEqual(rest(pet), { x: 200, y: 200 });
  roaming.unregisterRoamingPet('default');
  // Read without a wait: the pet has to be home as soon as it is unregistered.
  assert.deepEqual(at(pet), { x: 900, y: 300 });
  assert.deepEqual(engine.petWindows(), []);
});

test('a pet may go as far over an edge as it has nothing drawn', t => {
  const outline = { x: 160, y: 200, width: 20, height: 100 };
  const { engine, openPet, rest } = setUp(t, { getPetOutline: () => outline });
  const pet = openPet({ x: -300, y: 300 });
  engine.registerPet('default', () => pet);
  engine.motionReturn(pet);
  // The outline begins at 160, so at -160 its left side is at the screen's edge. By the body alone
  // it would have stopped at -98.
  assert.deepEqual(rest(pet), { x: -160, y: 300 });
});

test('a terminal keeps its pet inside only while it is there', t => {
  const { engine, company, openPet, keepPlace, at, confine, rest, playGame } = setUp(t);
  const pet = openPet({ x: 900, y: 300 });
  engine.registerPet('agent:fern', () => pet);
  keepPlace(pet, at(pet));
  const frame = { x: 100, y: 100, width: 500, height: 600 };
  confine(frame);
  company.putBack(pet, { x: 200, y: 200 }, frame);
  assert.deepEqual(at(pet), { x: 200, y: 200 });
  // The place in the terminal was given together with its frame, so without the frame the pet's
  // own place at 900 counts again.
  confine(undefined);
  playGame();
  assert.deepEqual(rest(pet), { x: 900, y: 300 });
});

test('who stands beside a window that asks something stays, and who covers it finds room elsewhere', t => {
  const { engine, company, openPet } = setUp(t);
  const pet = openPet({ x: 900, y: 300 });
  engine.registerPet('pinned:fern', () => pet);
  // The pet's window begins where this one ends, and its body only at 998. Nothing is covered, and
  // undefined means that it needn't move.
  assert.equal(company.findRoomBeside({ x: 0, y: 0, width: 900, height: 1000 }, pet), undefined);
  // Now 800 to 1300 covers the body from 998 to 1142. Room is where x is at most 558 or at least
  // 1202.
  const room = company.findRoomBeside({ x: 800, y: 0, width: 500, height: 1040 }, pet);
  // Its body begins 98 px from the window's edge, and is 144 wide.
  assert.ok(room && (room.x + 98 + 144 <= 800 || room.x + 98 >= 1300), JSON.stringify(room));
});
