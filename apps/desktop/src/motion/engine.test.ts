/*
 * Runs the motion engine on a test desktop whose time is moved on by hand, and checks where each
 * pet's window ends and what its moves answer. setUp() builds the engine around switches that the
 * tests flip while it runs: which windows are held, whether pets may walk, and which frame
 * confines them. It also counts the steps of the shared clock, so that a test can prove that
 * resting pets need none. What the clock drives (falling, following, gliding, blended moves)
 * advances within a plain wait(). A move without such motion takes its own steps between promises
 * and needs waitSlowly().
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { DesktopWindow, Rect } from '../platform';
import type { FakeOptions } from '../platform/testing';
import { createMotionEngine } from './engine';
import { petBody } from './geometry';
import { createOwnPlaces } from './own-places';
import { createScreens } from './screens';
import { createTestDesktop } from './testing';
import { createTicker } from './ticker';

function setUp(
  t: TestContext,
  { seesPointer = true, ...options }: FakeOptions & { seesPointer?: boolean } = {},
) {
  const test = createTestDesktop(t, undefined, options);
  const displays = { ...test.platform.displays, seesPointer };
  const held = new Set<DesktopWindow>();
  let confinement: Rect | undefined;
  let arePaused = false;
  let ticks = 0;
  const ticker = createTicker(test.now);
  const engine = createMotionEngine({
    displays,
    screens: createScreens(displays, () => 0.75),
    ticker: {
      // Counts on the way to the engine's own step, so ticks grows just while the engine has its
      // tick registered. Zero from ticksIn() thus means that the engine has let go of the clock,
      // not merely that no window moved.
      add: step =>
        ticker.add(() => {
          ticks++;
          step();
        }),
    },
    // Read anew at each call, so confine() and pause() take effect on a running engine. Neither
    // wakes a sleeping pet: after confine() a test has to call motionWake().
    getEffectiveConfinementBounds: () => confinement,
    mayPetsWalk: () => !arePaused,
    isHeld: window => held.has(window),
    ownPlaces: createOwnPlaces(displays),
    bodyOf: () => petBody(0.75),
  });
  return {
    ...test,
    engine,
    held,
    pause: () => {
      arePaused = true;
    },
    confine: (frame: Rect | undefined) => {
      confinement = frame;
    },
    /** Steps of the clock in this time; none while all pets rest. */
    ticksIn(ms: number) {
      const before = ticks;
      test.wait(ms);
      return ticks - before;
    },
  };
}

/** Lets promises and the timers behind them take turns. */
async function waitSlowly(wait: (ms: number) => void, ms: number): Promise<void> {
  // After each step, walk() awaits a timer and sets the next one when that promise has resolved. A
  // single long wait would fire one timer and leave the move hanging, so time goes on by 5 ms with
  // turns for the promises in between.
  for (let passed = 0; passed < ms; passed += 5) {
    wait(5);
    await null;
    await null;
  }
}

test('a pet with gravity falls, bounces, and rests on the floor without a clock', t => {
  const { openPet, engine, wait, ticksIn } = setUp(t);
  const pet = openPet({ x: 700, y: 48 });
  const heights: number[] = [];
  pet.on('move', ({ y }) => heights.push(y));
  engine.motionSetPhysics('default', () => pet, { gravity: true, bounce: 0.4 });
  // The fall of 600 px takes 23 ticks of 16 ms: speed grows by 2.2 px per tick up to 48, and with
  // whole pixels 22 ticks make 556 px. The next 48 would pass the floor, so the pet is set on it
  // at 648.
  wait(23 * 16);
  assert.equal(pet.getBounds().y, 648);
  wait(5000);
  // A smaller y than the one before means that the pet went up. The first two entries can't count,
  // since they have no height two places earlier.
  const bounces = heights.filter((y, at) => y < (heights[at - 1] ?? 0) && heights[at - 2] !== undefined);
  assert.ok(bounces.length > 0, 'it never bounced');
  assert.deepEqual(pet.getBounds(), { x: 700, y: 648, width: 340, height: 420 });
  assert.equal(ticksIn(60_000), 0);
});

test('what is pinned under a pet with weight stands on the ground, not on the panel', t => {
  const { openPet, engine, wait, ticksIn } = setUp(t);
  const pet = openPet({ x: 700, y: 648 });
  engine.motionSetPhysics('default', () => pet, { gravity: true });
  const rest = () => {
    wait(3000);
    return [pet.getBounds().y, engine.belongingPlaceOf(pet).y, ticksIn(1000)];
  };
  assert.deepEqual(rest(), [648, 648, 0]);
  // 26 px higher than the place where it belongs. liftOf() raises the floor by this difference,
  // from 648 to 622, and the pet slides up to it: 26 px below the new floor become 22 after one
  // tick, then 18.
  engine.motionStepAside(pet, { x: 700, y: 622 });
  assert.deepEqual(rest(), [622, 648, 0]);
  engine.motionStepAside(pet, undefined);
  assert.deepEqual(rest(), [648, 648, 0]);
});

test('a resting pet falls again when something takes its floor away', t => {
  const { openPet, engine, desktop, confine, wait } = setUp(t);
  const pet = openPet({ x: 700, y: 648 });
  engine.motionSetPhysics('default', () => pet, { gravity: true });
  const rest = () => {
    wait(5000);
    return pet.getBounds().y;
  };
  assert.equal(rest(), 648);
  // Nobody calls the engine here: a sleeping pet listens for moves of its window, for its being
  // shown and for changes of the displays.
  desktop.moveWindow(pet, { y: 100 });
  assert.equal(rest(), 648);
  // The floor is the work area's bottom less the standing height of 392: 1040 gives 648, and 1080
  // gives 688.
  desktop.changeDisplay('first', { workArea: { x: 0, y: 0, width: 1920, height: 1080 } });
  assert.equal(rest(), 688);
  // In a terminal the whole window height of 420 counts, not the standing 392, so the floor is 500
  // - 420 = 80. No event tells of a new frame, hence the motionWake() that follows.
  confine({ x: 600, y: 0, width: 800, height: 500 });
  engine.motionWake('default');
  assert.equal(rest(), 80);
  // A hidden pet can't move. Waking it costs one tick, after which it sleeps again at 80, until
  // the window's show event rouses it and it falls to 688.
  pet.hide();
  confine(undefined);
  engine.motionWake('default');
  assert.equal(rest(), 80);
  pet.showInactive();
  assert.equal(rest(), 688);
  // Its bottom is at 700, so the floor there is 700 - 392 = 308, and the pet slides up from 688.
  const lower = { x: 1920, y: 0, width: 1920, height: 700 };
  desktop.addDisplay({ id: 'second', bounds: lower, workArea: lower, scale: 1 });
  desktop.moveWindow(pet, { x: 2500 });
  assert.equal(rest(), 308);
  desktop.removeDisplay('second');
  // Back on the first screen, x ends at 1920 - 340 = 1580, the last place where the whole window
  // fits.
  assert.deepEqual([rest(), pet.getBounds().x], [688, 1580]);
});

test('a pet in the hand is left alone, and starts its fall anew when it is let go', t => {
  const { openPet, engine, held, wait } = setUp(t);
  const pet = openPet({ x: 700, y: 0 });
  engine.motionSetPhysics('default', () => pet, { gravity: true });
  wait(160);
  held.add(pet);
  const { y } = pet.getBounds();
  wait(500);
  assert.equal(pet.getBounds().y, y);
  held.delete(pet);
  wait(16);
  // After ten ticks of falling its speed was 22. Had it been kept in the hand, the pet would now
  // drop by 24 px; tickPet() sets it to 0 while the window is held, so the first tick gives 2.2.
  assert.equal(pet.getBounds().y, Math.round(y + 2.2));
});

test('a paused pet stays where it is, but for its weight', async t => {
  const { openPet, engine, pause, desktop, wait } = setUp(t);
  const [walking, following, falling] = [
    openPet({ x: 0, y: 0 }),
    openPet({ x: 0, y: 0 }),
    openPet({ x: 0, y: 0 }),
  ];
  // The first of its 21 steps is made before motionMoveTo() returns, so before the pause, and
  // takes the pet about 3 px along. That is why the check below allows x up to 10.
  const moved = engine.motionMoveTo('walking', () => walking, { x: 700, y: 0 });
  engine.motionSetFollowCursor('following', () => following, { enabled: true });
  engine.motionSetPhysics('falling', () => falling, { gravity: true });
  pause();
  desktop.movePointer({ x: 900, y: 900 });
  await waitSlowly(wait, 2000);
  assert.equal(await moved, false);
  assert.deepEqual(
    [walking, following, falling].map(pet => pet.getBounds().y > 0 || pet.getBounds().x > 10),
    [false, false, true],
  );
});

test('a pet that only the desktop can place stays, and needs no clock', async t => {
  const { openPet, engine, ticksIn } = setUp(t, { displayBackend: 'wayland' });
  const pet = openPet({ x: 700, y: 20 });
  engine.motionSetPhysics('default', () => pet, { gravity: true });
  // Can be awaited without moving time on, because walk() breaks off before its first step when
  // the window can't be placed.
  await engine.motionMoveTo('other', () => pet, { x: 0, y: 0 });
  engine.motionReturn(pet);
  // Gives the clock time for the tick in which the engine finds that the pet can't move and puts
  // it to sleep. The count after it must then be zero.
  ticksIn(100);
  assert.deepEqual([pet.getBounds().x, pet.getBounds().y, ticksIn(60_000)], [700, 20, 0]);
});

test('the liveliest bounce ends, too', t => {
  const { openPet, engine, wait, ticksIn } = setUp(t);
  const pet = openPet({ x: 700, y: 0 });
  // Limited to 0.95 by the engine: a landing at 48 px per tick throws the pet up at 45.6. Each
  // bounce is lower, until it lands at 6 or less and stays.
  engine.motionSetPhysics('default', () => pet, { gravity: true, bounce: 1 });
  wait(60_000);
  assert.deepEqual([pet.getBounds().y, ticksIn(1000)], [648, 0]);
});

// The pet starts 110 px too far right and 80 px too high for its drawn body. Without weight it
// glides back by just that much; with weight x glides while y falls to the floor.
for (const [name, gravity, rest] of [
  ['with weight', true, [1678, 648]],
  ['that floats', false, [1678, -236]],
] as const)
  test(`a pet ${name} that is let go beyond an edge slides back in without a jump`, t => {
    const { openPet, engine, wait, ticksIn } = setUp(t);
    const pet = openPet({ x: 1788, y: -316 });
    let last = pet.getBounds();
    let largest = 0;
    pet.on('move', now => {
      largest = Math.max(largest, Math.hypot(now.x - last.x, now.y - last.y));
      last = now;
    });
    engine.motionSetPhysics('default', () => pet, { gravity });
    engine.motionReturn(pet);
    wait(2000);
    assert.deepEqual([last.x, last.y], rest);
    // Just above the greatest falling speed of 48 px per tick, which leaves a little for the
    // sideways glide.
    assert.ok(largest < 49, `it jumped by ${largest} px`);
    assert.equal(ticksIn(1000), 0);
    // The window still reaches beyond the screen at 1678, where 1580 would hold all of it.
    // motionReturn() has kept 1678 as the pet's own place, and clampPosition() allows that far;
    // otherwise waking it would pull it inwards.
    engine.motionWake('default');
    wait(1000);
    assert.deepEqual([pet.getBounds().x, pet.getBounds().y], rest);
  });

test('a pet stays in the corner where it is put down, comes out to speak, and goes back', t => {
  const { openPet, engine, desktop, wait, ticksIn } = setUp(t);
  // The window hangs over the screen's top left, but the body drawn in it, 98 px from the window's
  // left and 236 from its top, just touches both edges.
  const corner = { x: -98, y: -236 };
  const pet = openPet(corner);
  engine.registerPet('default', () => pet);
  const place = () => {
    wait(2000);
    const { x, y } = pet.getBounds();
    return { x, y };
  };
  engine.motionReturn(pet);
  assert.deepEqual(place(), corner);
  engine.motionStepAside(pet, { x: -60, y: -100 });
  assert.deepEqual([place(), engine.belongingPlaceOf(pet)], [{ x: -60, y: -100 }, corner]);
  engine.motionStepAside(pet, undefined);
  assert.deepEqual([place(), ticksIn(1000)], [corner, 0]);
  // Somebody else has moved it meanwhile.
  engine.motionStepAside(pet, { x: -60, y: -100 });
  place();
  // It no longer stands at the x where it stepped aside to, so belongingPlaceOf() answers where it
  // stands instead of the old corner. Stepping back then has nowhere to go.
  desktop.moveWindow(pet, { x: 700 });
  engine.motionStepAside(pet, undefined);
  assert.deepEqual(place(), { x: 700, y: -100 });
});

test('a move arrives, wherever the screen lets it', async t => {
  const { openPet, engine, wait } = setUp(t);
  const pet = openPet({ x: 100, y: 100 });
  const steps: number[] = [];
  pet.on('move', ({ x }) => steps.push(x));
  const arrived = engine.motionMoveTo('default', () => pet, { x: 400, y: 5000 }, { durationMs: 700 });
  await waitSlowly(wait, 800);
  assert.equal(await arrived, true);
  // The wanted y of 5000 is limited when the move begins. A pet without weight must fit with its
  // whole window, so it ends at 1040 - 420 = 620, not at the 648 of one that stands.
  assert.deepEqual(pet.getBounds(), { x: 400, y: 620, width: 340, height: 420 });
  // 700 ms in steps of about 33 ms, rounded to 21.
  assert.equal(steps.length, 21);
});

test('a move takes the time that it is given, within reason', async t => {
  const { openPet, engine, wait } = setUp(t);
  const pet = openPet({ x: 100, y: 100 });
  // Each pair is a duration and half of what the engine makes of it: 8000 stays, 60 000 is cut to
  // 10 000, and NaN becomes the shortest, 100.
  for (const [durationMs, there] of [
    [8000, 4000],
    [60_000, 5000],
    [Number.NaN, 50],
  ] as const) {
    const target = pet.getBounds().x === 100 ? 500 : 100;
    void engine.motionMoveTo('default', () => pet, { x: target, y: 100 }, { durationMs });
    await waitSlowly(wait, there);
    // Halfway between 100 and 500, with enough tolerance for easing and coarse steps: anything
    // from 111 to 489 shows that the pet has left and not yet arrived.
    assert.ok(Math.abs(pet.getBounds().x - 300) < 190, `${durationMs}: ${pet.getBounds().x}`);
    await waitSlowly(wait, there + 1000);
    assert.equal(pet.getBounds().x, target, String(durationMs));
  }
});

test('a second move takes over, and both answer', async t => {
  const { openPet, engine, wait } = setUp(t);
  const pet = openPet({ x: 100, y: 100 });
  const first = engine.motionMoveTo('default', () => pet, { x: 900, y: 100 });
  await waitSlowly(wait, 200);
  const second = engine.motionMoveTo('default', () => pet, { x: 100, y: 300 });
  // No time has to pass: the second call ends the first move, with false, before it sets its own.
  // The old walk() then finds another move in the pet and stops.
  assert.equal(await first, false);
  await waitSlowly(wait, 1000);
  assert.equal(await second, true);
  assert.deepEqual([pet.getBounds().x, pet.getBounds().y], [100, 300]);

  const stopped = engine.motionMoveTo('default', () => pet, { x: 900, y: 300 });
  await waitSlowly(wait, 200);
  engine.motionStop('default');
  const { x } = pet.getBounds();
  await waitSlowly(wait, 1000);
  await stopped;
  assert.equal(pet.getBounds().x, x);
});

test('a falling pet moves only sideways, and still arrives when gravity is switched off on the way', async t => {
  const { openPet, engine, wait } = setUp(t);
  const pet = openPet({ x: 100, y: 648 });
  engine.motionSetPhysics('default', () => pet, { gravity: true });
  // Gravity came first, so this move is blended: the clock drives it, and a plain wait() will do.
  const arrived = engine.motionMoveTo('default', () => pet, { x: 500, y: 100 }, { easing: 'linear' });
  wait(350);
  const halfway = pet.getBounds();
  // 21 ticks make 336 of 700 ms, so x is near 100 + 400 × 0.48 = 292. The move's y is ignored
  // while the pet has weight.
  assert.ok(Math.abs(halfway.x - 300) < 20 && halfway.y === 648, JSON.stringify(halfway));
  // The move keeps its target y and keeps the clock running by itself, so from the next tick on
  // the pet takes its height from the move, too.
  engine.motionSetPhysics('default', () => pet, { gravity: false });
  wait(400);
  assert.equal(await arrived, true);
  assert.deepEqual([pet.getBounds().x, pet.getBounds().y], [500, 100]);
});

test('gravity that begins during a move carries it on', async t => {
  const { openPet, engine, wait } = setUp(t);
  const pet = openPet({ x: 100, y: 400 });
  const arrived = engine.motionMoveTo('default', () => pet, { x: 500, y: 400 });
  await waitSlowly(wait, 200);
  // Two writers would now fight over the window. At its next step walk() turns the move into a
  // blended one, with the elapsed time of the steps already made, so the pet goes on from there.
  engine.motionSetPhysics('default', () => pet, { gravity: true });
  await waitSlowly(wait, 3000);
  await arrived;
  assert.deepEqual([pet.getBounds().x, pet.getBounds().y], [500, 648]);
});

test('an open panel keeps its size while its pet falls and walks', async t => {
  const { openPet, engine, wait } = setUp(t);
  const pet = openPet({ x: 700, y: 300 });
  // The same resting place as before in a larger window: 40 px more on either side, and 220 more
  // on top. At rest on (900, 648) its corner is therefore 900 - 40 = 860 and 648 - 220 = 428.
  pet.setBounds({ x: 660, y: 80, width: 420, height: 640 });
  engine.motionSetPhysics('default', () => pet, { gravity: true });
  const arrived = engine.motionMoveTo('default', () => pet, { x: 900, y: 0 });
  wait(5000);
  await arrived;
  assert.deepEqual(pet.getBounds(), { x: 860, y: 428, width: 420, height: 640 });
});

test('a following pet brings its body to the pointer and stops when told', t => {
  const { openPet, engine, desktop, wait, ticksIn } = setUp(t);
  const pet = openPet({ x: 0, y: 0 });
  desktop.movePointer({ x: 970, y: 694 });
  engine.motionSetFollowCursor('plugin-pet-1', () => pet, { enabled: true, lag: 0 });
  wait(1000);
  // The pointer less the anchor at which a pet holds it: 970 - 170 and 694 - 294.
  assert.deepEqual([pet.getBounds().x, pet.getBounds().y], [800, 400]);
  engine.motionStop('plugin-pet-1');
  // The clock is let go in the tick after the stop, once no pet needs it.
  wait(16);
  assert.equal(ticksIn(1000), 0);
});

test('a pet with weight goes on following along the ground, and one that isn’t hurried takes its time', t => {
  const { openPet, engine, desktop, wait } = setUp(t);
  const [eager, calm] = [openPet({ x: 0, y: 648 }), openPet({ x: 0, y: 648 })];
  engine.motionSetPhysics('eager', () => eager, { gravity: true });
  engine.motionSetFollowCursor('eager', () => eager, { enabled: true, lag: 0 });
  engine.motionSetFollowCursor('calm', () => calm, { enabled: true });
  // The second round needs no wake: a pet that follows isn't put to sleep on its floor.
  for (const x of [1170, 370]) {
    desktop.movePointer({ x, y: 500 });
    const before = eager.getBounds().x;
    wait(80);
    // In five ticks, lag 0 covers 35 % of the remaining way each time, about 884 of 1000 px; the
    // default lag of 0.85 covers about 5 %, some 236 px. Comparable just in the first round, when
    // both start from 0.
    if (before === 0) assert.ok(calm.getBounds().x < eager.getBounds().x / 2, `${calm.getBounds().x}`);
    wait(2000);
    assert.deepEqual([eager.getBounds().x, eager.getBounds().y], [x - 170, 648]);
  }
});

// Both ways to drive a move have to obey: walk() without weight, the clock's advance() with it.
for (const hasWeight of [false, true])
  test(`a move ${hasWeight ? 'along the ground ' : ''}ends where its asker has had enough, or the pet can’t go`, async t => {
    const { openPet, engine, held, wait } = setUp(t);
    const pet = openPet({ x: 100, y: 648 });
    if (hasWeight) engine.motionSetPhysics('default', () => pet, { gravity: true });
    const move = (goesOn = () => true) =>
      engine.motionMoveTo('default', () => pet, { x: 900, y: 620 }, { goesOn });
    const stopped = move(() => pet.getBounds().x < 300);
    await waitSlowly(wait, 1000);
    assert.equal(await stopped, false);
    assert.ok(pet.getBounds().x >= 300 && pet.getBounds().x < 500);
    const taken = move();
    held.add(pet);
    // Read after the call, since a move without weight has already made its first step by then.
    const { x } = pet.getBounds();
    await waitSlowly(wait, 1000);
    assert.deepEqual([await taken, pet.getBounds().x], [false, x]);
  });

test('a pet stays where it is when nobody can say where the pointer went', t => {
  const { openPet, engine, ticksIn } = setUp(t, { seesPointer: false });
  const pet = openPet({ x: 500, y: 100 });
  engine.motionSetFollowCursor('plugin-pet-1', () => pet, { enabled: true, lag: 0 });
  // Following isn't even begun without a visible pointer, so the clock never starts.
  assert.equal(ticksIn(1000), 0);
  assert.equal(pet.getBounds().x, 500);
});

test('a pet whose window has gone is forgotten', t => {
  const { openPet, engine, wait, ticksIn } = setUp(t);
  const pet = openPet({ x: 0, y: 0 });
  engine.motionSetPhysics('default', () => pet, { gravity: true });
  pet.destroy();
  // The next tick finds the window destroyed and unregisters the pet, which leaves the clock
  // nothing to do.
  wait(32);
  assert.equal(ticksIn(1000), 0);
});

test('a pet at the edges that grows stays whole on the screen, also after it has spoken, and goes back when it shrinks', t => {
  const { openPet, engine, wait } = setUp(t);
  const { x, y, width, height } = petBody(0.75);
  // The drawn body, not the window, touches the right and bottom edges.
  const corner = { x: 1920 - x - width, y: 1040 - y - height };
  const pet = openPet(corner);
  engine.registerPet('pinned:fern', () => pet);
  engine.motionStepAside(pet, { x: 1500, y: 600 });
  wait(3000);
  // From 0.75 to 1. The pet is aside now, so nothing moves yet: its place to return to shifts
  // inwards, and the step back below leads there.
  engine.motionGrow(pet, 4 / 3);
  engine.motionStepAside(pet, undefined);
  wait(3000);
  const larger = petBody(1);
  assert.equal(pet.getBounds().x, 1920 - larger.x - larger.width);
  assert.equal(pet.getBounds().y, corner.y);
  // motionGrow() remembers the corner from which it had to shift the pet. As the pet still belongs
  // where that put it, shrinking starts from the corner again, which has room for the smaller
  // body.
  engine.motionGrow(pet, 3 / 4);
  wait(3000);
  assert.deepEqual([pet.getBounds().x, pet.getBounds().y], [corner.x, corner.y]);
});
