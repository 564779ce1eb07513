import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { createTestLog } from '../log/testing';
import { boundsAtRestingPosition, restingPositionOf } from './carrier';
import { expandedPetWindowSize } from './carrier-geometry';
import { createPetDrags } from './drags';
import { defaultPetWindowSize, petBody, petWindowHitPadding } from './geometry';
import { createTestDesktop } from './testing';
import { createPetThrows } from './throws';
import { createTicker } from './ticker';

const body = petBody(0.75);

function setUp(t: TestContext, endsAtSide = () => false) {
  const test = createTestDesktop(t);
  const { log, lines } = createTestLog();
  const throws = createPetThrows({
    ...test.platform,
    ticker: createTicker(test.now),
    log,
    now: test.now,
    landed() {},
    endsAtSide,
    bodyOf: () => body,
  });
  return { ...test, throws, drags: createPetDrags({ throws, released() {} }), lines };
}

const floating = { gravityEnabled: false, bounciness: 0.5, floorFriction: 0.3 };
const heavy = { ...floating, gravityEnabled: true };

/** To the right by 50 px, within 10 ms. */
const flick = (agoMs: number) => [
  { x: 640, y: 600, agoMs: agoMs + 10 },
  { x: 690, y: 600, agoMs },
];

test('a pet follows the hand, and a flick throws it, however late the machine tells', t => {
  const { openPet, drags, throws, lines, wait } = setUp(t);
  const pet = openPet({ x: 500, y: 300 });
  drags.startDrag(pet, { x: 640, y: 600 });
  drags.dragTo(pet, { x: 690, y: 600 });
  assert.deepEqual(pet.getBounds(), { x: 550, y: 300, width: 340, height: 420 });
  wait(2000);
  assert.equal(drags.endDrag(pet, floating, flick(5)), true);
  assert.ok(throws.isPetWindowThrown(pet));
  assert.deepEqual(lines[0]?.fields?.velocity, { x: 5000, y: 0 });
  wait(20);
  assert.ok(pet.getBounds().x > 600);
});

test('a pet held still for a moment is only put down', t => {
  const { openPet, drags, throws } = setUp(t);
  const pet = openPet({ x: 500, y: 300 });
  drags.startDrag(pet, { x: 640, y: 600 });
  drags.dragTo(pet, { x: 690, y: 600 });
  drags.endDrag(pet, floating, flick(100));
  assert.equal(throws.isPetWindowThrown(pet), false);
});

test('a pet is caught out of the air', t => {
  const { openPet, drags, throws, wait } = setUp(t);
  const pet = openPet({ x: 500, y: 300 });
  throws.startPetThrow(pet, { x: 900, y: 0 }, floating);
  wait(100);
  drags.startDrag(pet, { x: 0, y: 0 });
  const caughtAt = pet.getBounds();
  wait(500);
  assert.deepEqual(pet.getBounds(), caughtAt);
});

test('a thrown pet with weight ends on the floor, and no clock runs on', t => {
  const { openPet, throws, wait } = setUp(t);
  const pet = openPet({ x: 500, y: 300 });
  const places = new Set<number>();
  throws.startPetThrow(pet, { x: 0, y: -400 }, heavy);
  pet.on('move', ({ y }) => places.add(y));
  for (let ms = 0; throws.isPetWindowThrown(pet); ms += 16) {
    assert.ok(ms < 10_000, 'it never settles');
    wait(16);
  }
  assert.equal(pet.getBounds().y, 1040 - 420 + petWindowHitPadding);
  assert.ok(Math.max(...places) <= 648);
  const steps = places.size;
  wait(1000);
  assert.equal(places.size, steps);
});

test('a panel that opens and closes in flight changes nothing about the way', t => {
  const { openPet, throws, wait } = setUp(t);
  const [pet, other] = [openPet({ x: 500, y: 300 }), openPet({ x: 500, y: 300 })];
  for (const thrown of [pet, other]) throws.startPetThrow(thrown, { x: 3000, y: -2000 }, heavy);
  for (const size of [expandedPetWindowSize, defaultPetWindowSize]) {
    pet.setBounds(boundsAtRestingPosition(restingPositionOf(pet.getBounds()), size));
    wait(200);
    const { width, height } = pet.getBounds();
    assert.deepEqual({ width, height }, size);
    assert.deepEqual(restingPositionOf(pet.getBounds()), restingPositionOf(other.getBounds()));
  }
});

test('a pet ends its flight at a side where it goes on to another machine', t => {
  const asked: number[] = [];
  const { openPet, throws, wait } = setUp(t, () => asked.push(pet.getBounds().x) === 2);
  const pet = openPet({ x: 500, y: 300 });
  throws.startPetThrow(pet, { x: 6000, y: 0 }, floating);
  wait(2000);
  assert.deepEqual([asked, throws.isPetWindowThrown(pet), pet.getBounds().x], [[1678, -98], false, -98]);
});

test('a pet that is hidden in flight stays where it was', t => {
  const { openPet, throws, wait } = setUp(t);
  const pet = openPet({ x: 500, y: 300 });
  throws.startPetThrow(pet, { x: 3000, y: 0 }, floating);
  wait(48);
  pet.hide();
  const saved = pet.getBounds();
  wait(500);
  assert.deepEqual([pet.getBounds(), throws.isPetWindowThrown(pet)], [saved, false]);
});

test('a screen that changes in flight is still a screen with edges', t => {
  const { openPet, throws, desktop, wait } = setUp(t);
  const pet = openPet({ x: 1200, y: 300 });
  throws.startPetThrow(pet, { x: 4000, y: 0 }, floating);
  wait(32);
  desktop.changeDisplay('first', { workArea: { x: 0, y: 0, width: 1280, height: 700 } });
  wait(5000);
  const { x, y } = pet.getBounds();
  assert.ok(x <= 1280 - body.x - body.width && y <= 700 - body.y - body.height, `${x}, ${y}`);
});

for (const [name, at, velocity, physics] of [
  ['at the right edge', { x: 1778, y: 300 }, { x: -900, y: 0 }, floating],
  ['outwards', { x: 1778, y: 300 }, { x: 900, y: 0 }, floating],
  ['below the floor', { x: 700, y: 760 }, { x: 500, y: 0 }, heavy],
] as const)
  test(`a pet that is let go ${name} slides back in without a jump`, t => {
    const { openPet, throws, wait } = setUp(t);
    const pet = openPet(at);
    const steps: number[] = [];
    let last = pet.getBounds();
    pet.on('move', now => {
      steps.push(Math.hypot(now.x - last.x, now.y - last.y));
      last = now;
    });
    throws.startPetThrow(pet, velocity, physics);
    wait(6000);
    assert.equal(throws.isPetWindowThrown(pet), false);
    assert.ok(Math.max(...steps) < 50, `it jumped by ${Math.max(...steps)} px`);
    const { x, y } = pet.getBounds();
    assert.ok(x >= -98 && x <= 1678 && y >= -236 && y <= 648, `${x}, ${y}`);
  });

test('a thrown pet flies as far as it could be put', t => {
  const { openPet, throws, wait } = setUp(t);
  const pet = openPet({ x: 1400, y: 0 });
  const places: { x: number; y: number }[] = [];
  pet.on('move', ({ x, y }) => places.push({ x, y }));
  throws.startPetThrow(pet, { x: 3000, y: -3000 }, floating);
  wait(6000);
  assert.ok(Math.max(...places.map(({ x }) => x)) > 1640, 'it turned back at its window’s edge');
  assert.ok(Math.min(...places.map(({ y }) => y)) < -200, 'it turned back at its window’s top');
});

test('a thrown pet stays on its display, until that has gone', t => {
  const { openPet, throws, desktop, wait } = setUp(t);
  const beside = { x: 1920, y: 0, width: 1920, height: 1080 };
  desktop.addDisplay({ id: 'second', bounds: beside, workArea: beside, scale: 1 });
  const pet = openPet({ x: 2300, y: 300 });
  const places: number[] = [];
  pet.on('move', ({ x }) => places.push(x));
  throws.startPetThrow(pet, { x: -6000, y: 0 }, floating);
  wait(500);
  assert.equal(Math.min(...places), 1920 - body.x);
  desktop.removeDisplay('second');
  wait(5000);
  assert.ok(pet.getBounds().x <= 1920 - body.x - body.width);
  throws.startPetThrow(pet, { x: -6000, y: 0 }, floating);
  pet.destroy();
  wait(100);
  assert.equal(throws.isPetWindowThrown(pet), false);
});

test('a pet without weight keeps its height, and the floor holds one with weight as its user wants', t => {
  const { openPet, throws, wait } = setUp(t);
  const land = (physics: typeof floating, y: number) => {
    const pet = openPet({ x: 100, y });
    throws.startPetThrow(pet, { x: 2500, y: 0 }, physics);
    wait(8000);
    return pet.getBounds();
  };
  assert.equal(land(floating, 300).y, 300);
  const [smooth, rough] = [0, 1].map(floorFriction => land({ ...heavy, floorFriction }, 300).x);
  assert.ok((smooth as number) > (rough as number) + 50, `${smooth}, ${rough}`);
});

test('a machine that stands still for a moment makes no pet jump', t => {
  const { openPet, throws } = setUp(t);
  const pet = openPet({ x: 100, y: 300 });
  throws.startPetThrow(pet, { x: 3000, y: 0 }, floating);
  t.mock.timers.tick(1000);
  assert.ok(pet.getBounds().x <= 100 + 3000 * 0.05, `${pet.getBounds().x}`);
});
