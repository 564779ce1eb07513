/*
 * Runs pets over the edges of simulated displays and checks where their windows stand before,
 * during and after the way. `setUp` joins the crossings to a test desktop whose clock moves on by
 * `wait`; tests then place pets, flip the flags of `hand` and let time pass. A hidden pet that
 * comes in also needs `show`, since it doesn't run before its page has answered or a time limit
 * has passed. The expected numbers follow from a first display 1920 px wide and pet windows of 340
 * by 420.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { DesktopWindow, Display, Point } from '../platform';
import { createCrossings } from './crossings';
import { petBody } from './geometry';
import { createScreens } from './screens';
import { createTestDesktop } from './testing';
import { createTicker } from './ticker';

function setUp(t: TestContext, { isDragging = false, haveWeight = false } = {}) {
  const { platform, desktop, openPet, wait, now } = createTestDesktop(t);
  // Read anew through the closures below, so a test can catch a pet or let it go in the middle of
  // a run.
  const hand = { isDragging, isThrown: false };
  const ticker = createTicker(now);
  let ticks = 0;
  const crossings = createCrossings({
    screens: createScreens(platform.displays, () => 0.75),
    ticker: {
      add: step =>
        ticker.add(() => {
          // Counted so that a test can tell whether the clock stops once no pet is under way.
          ticks++;
          step();
        }),
    },
    isDragging: () => hand.isDragging,
    isThrown: () => hand.isThrown,
    haveWeight: () => haveWeight,
    bodyOf: () => petBody(0.75),
  });
  const edgeOf = (place: Point) => crossings.detectEdge(openPet(place));
  async function show(pet: DesktopWindow): Promise<void> {
    pet.showInactive();
    // A tick has to find the window visible before the page is asked to draw.
    wait(16);
    // Its page says that it has drawn.
    await new Promise(setImmediate);
  }
  return { hand, desktop, crossings, edgeOf, openPet, show, wait, ticks: () => ticks };
}

// Here the whole window counts. At x 1580 it ends at 1920, so 1562 is 18 px from the right edge
// and still at it, while 1561 is 19 px away. In the corner at 0, 0 the left edge is found before
// the upper one. Weight rules out the lower edge only, so 1580, 620 is still at the right one.
for (const [x, y, edge, options] of [
  [18, 500, 'left'],
  [19, 500, null],
  [1562, 500, 'right'],
  [1561, 500, null],
  [500, 18, 'up'],
  [500, 602, 'down'],
  [500, 620, null, { haveWeight: true }],
  [1580, 620, 'right', { haveWeight: true }],
  [0, 0, 'left'],
  [0, 500, null, { isDragging: true }],
] as const)
  test(`a pet at ${x}, ${y} ${JSON.stringify(options ?? {})} is at ${edge ?? 'no edge'}`, t => {
    assert.equal(setUp(t, options).edgeOf({ x, y }), edge);
  });

// Here the drawn body counts. At scale 0.75 it begins 98 px inside its window and is 144 wide: -80
// + 98 = 18 is at the edge, -79 + 98 = 19 is not. On the right, 1678 + 98 + 144 = 1920.
for (const [x, edge] of [
  [-98, 'left'],
  [-80, 'left'],
  [-79, null],
  [0, null],
  [1678, 'right'],
] as const)
  test(`a pet that a hand puts at ${x} goes over ${edge ?? 'no edge'}, once`, t => {
    const { hand, crossings, openPet } = setUp(t);
    const pet = openPet({ x, y: 300 });
    assert.equal(crossings.takeEdgeOfHand(pet), null);
    crossings.letGo(pet);
    hand.isDragging = true;
    // Asking during a drag must not use up the mark that `letGo` has set, or the edge would be
    // lost.
    assert.equal(crossings.takeEdgeOfHand(pet), null);
    hand.isDragging = false;
    // The first answer takes the mark away, so the second is null.
    assert.deepEqual([crossings.takeEdgeOfHand(pet), crossings.takeEdgeOfHand(pet)], [edge, null]);
  });

test('a thrown pet goes on to the left and right, where somebody takes it in', t => {
  const { crossings, openPet } = setUp(t);
  const [side, ceiling] = [openPet({ x: 0, y: 300 }), openPet({ x: 500, y: 0 })];
  assert.equal(crossings.endsThrow(side), false);
  let told = 0;
  crossings.openEdges({ areOpenTo: pet => pet === side || pet === ceiling, reached: () => told++ });
  // The ceiling stays closed although `areOpenTo` accepts that pet: a throw goes on only to the
  // left or right.
  assert.deepEqual([crossings.endsThrow(side), crossings.endsThrow(ceiling), told], [true, false, 1]);
});

test('where another display begins there is no edge', t => {
  const { desktop, edgeOf } = setUp(t);
  const bounds = { x: 1920, y: 0, width: 1920, height: 1080 };
  desktop.addDisplay({ id: 'second', bounds, workArea: bounds, scale: 1 } satisfies Display);
  assert.equal(edgeOf({ x: 1580, y: 300 }), null);
  assert.equal(edgeOf({ x: 3500, y: 300 }), 'right');
});

test('a pet runs past the other displays too, never out of one and into the next', async t => {
  const { desktop, crossings, openPet, show, wait } = setUp(t);
  const bounds = { x: 1920, y: 0, width: 1920, height: 1080 };
  desktop.addDisplay({ id: 'second', bounds, workArea: bounds, scale: 1 } satisfies Display);
  const pet = openPet({ x: 2000, y: 300 });
  pet.hide();
  // The other pet left at x 1580, thus on the right, so this one comes from the left. Beside the
  // second display, 1920 - 340 = 1580 still lies on the first, so the search goes on to 0 - 340.
  crossings.comeIn(pet, { x: 1580, y: 300 });
  assert.equal(pet.getBounds().x, -340);
  await show(pet);
  wait(2000);
  const hiddenAt: number[] = [];
  // From 2000 it is 1840 px to 3840 but 2340 to -340, so the right side is nearer.
  crossings.leave(pet, () => hiddenAt.push(pet.getBounds().x));
  wait(2000);
  assert.deepEqual(hiddenAt, [3840]);
});

test('a pet runs out of sight before it hides, and comes in at the other side, away from the edge', async t => {
  const { desktop, crossings, openPet, show, wait, ticks } = setUp(t);
  const pet = openPet({ x: 1580, y: 300 });
  const hiddenAt: number[] = [];
  crossings.leave(pet, () => {
    hiddenAt.push(pet.getBounds().x);
    pet.hide();
  });
  wait(2000);
  assert.deepEqual(hiddenAt, [1920]);
  // `gone` runs while the window is still outside; only then is it put back, 24 px from the edge:
  // 1580 - 24.
  assert.equal(pet.getBounds().x, 1556);

  // These 1896 px would take some 2700 ms at 0.7 px per ms, but a run is cut to 1800, which fits
  // into the last wait.
  crossings.comeIn(pet, { x: 1580, y: 300 });
  let draw = () => {};
  desktop.answerScripts(
    () =>
      new Promise<void>(done => {
        draw = done;
      }),
  );
  await show(pet);
  // The window is visible, yet the pet must wait outside until its page has drawn.
  wait(1000);
  assert.equal(pet.getBounds().x, -340);
  draw();
  await new Promise(setImmediate);
  wait(2000);
  assert.deepEqual([pet.getBounds().x, crossings.detectEdge(pet)], [1556, null]);
  const before = ticks();
  wait(1000);
  assert.equal(ticks(), before, 'a clock runs on');
});

test('a pet that is called back while it leaves turns round', t => {
  const { crossings, openPet, wait } = setUp(t);
  const pet = openPet({ x: 1580, y: 300 });
  crossings.leave(pet, () => assert.fail('it is back'));
  wait(300);
  const { x } = pet.getBounds();
  crossings.comeIn(pet);
  // It turns from where it is, without a jump to the outside.
  assert.equal(pet.getBounds().x, x);
  wait(2000);
  assert.equal(pet.getBounds().x, 1556);
});

test('a pet that shall stay after all stands where it was before it ran out', t => {
  const { crossings, openPet, wait } = setUp(t);
  const pet = openPet({ x: 1556, y: 300 });
  // At 24 px it isn't at the edge, so the nearer side decides: 364 px to the right, 1896 to the
  // left.
  crossings.leave(pet, () => assert.fail('it is back'));
  wait(300);
  assert.ok(pet.getBounds().x > 1556);
  crossings.stop(pet);
  wait(2000);
  assert.equal(pet.getBounds().x, 1556);
});

for (const way of ['isDragging', 'isThrown'] as const)
  test(`a pet that is caught while it leaves goes on after that: ${way}`, t => {
    const { hand, crossings, openPet, wait } = setUp(t);
    const pet = openPet({ x: 1580, y: 300 });
    crossings.leave(pet, pet.hide);
    wait(100);
    hand[way] = true;
    pet.setPosition({ x: 900, y: 300 });
    wait(2000);
    // While it is held, each tick starts the run afresh from where the pet is, so it neither moves
    // nor hides.
    assert.deepEqual([pet.getBounds().x, pet.isVisible()], [900, true]);
    hand[way] = false;
    wait(2000);
    assert.equal(pet.isVisible(), false);
  });

test('a pet whose display goes while it leaves stands on another one when it comes back', t => {
  const { desktop, crossings, openPet, wait } = setUp(t);
  const bounds = { x: 1920, y: 0, width: 1920, height: 1080 };
  desktop.addDisplay({ id: 'second', bounds, workArea: bounds, scale: 1 } satisfies Display);
  const pet = openPet({ x: 3000, y: 300 });
  crossings.leave(pet, pet.hide);
  wait(100);
  desktop.removeDisplay('second');
  wait(2000);
  // Its old place at 3000 lies on no display now; at 1678 its body just fits on the first.
  assert.deepEqual([pet.isVisible(), pet.getBounds().x], [false, 1678]);
});

for (const [what, draw] of [
  ['hangs', () => new Promise(() => {})],
  ['fails', () => Promise.reject(new Error('no frame'))],
] as const)
  test(`a pet comes in all the same when its page ${what}`, async t => {
    const { desktop, crossings, openPet, show, wait } = setUp(t);
    const pet = openPet({ x: 0, y: 300 });
    pet.hide();
    desktop.answerScripts(draw);
    crossings.comeIn(pet);
    await show(pet);
    // Lets the time limit for an unseen page pass, which is what frees a pet whose page hangs.
    wait(10_000);
    await new Promise(setImmediate);
    wait(3000);
    assert.equal(pet.getBounds().x, 24);
  });

test('a pet with weight comes in along the ground', async t => {
  const { crossings, openPet, show, wait } = setUp(t, { haveWeight: true });
  const pet = openPet({ x: 0, y: 300 });
  pet.hide();
  crossings.comeIn(pet);
  await show(pet);
  wait(100);
  // Already on the ground in the middle of the run: start and end share one height.
  assert.equal(pet.getBounds().y, 648);
  wait(2000);
  assert.deepEqual([pet.getBounds().x, pet.getBounds().y], [24, 648]);
});

test('a pet leaves over the edge where it stands, and a hidden one is gone at once', t => {
  const { crossings, openPet, wait } = setUp(t);
  const pet = openPet({ x: 500, y: 0 });
  const goneAt: (number | string)[] = [];
  crossings.leave(pet, () => goneAt.push(pet.getBounds().y));
  // `placeOf` answers where it will stand on its return, not where its window is on the way.
  assert.deepEqual([crossings.isLeaving(pet), crossings.placeOf(pet)], [true, { x: 500, y: 24 }]);
  wait(2000);
  assert.deepEqual([goneAt, pet.getBounds().y], [[-420], 24]);
  pet.hide();
  crossings.leave(pet, () => goneAt.push('hidden'));
  // A hidden pet has no run to show, so `gone` is called within `leave` itself.
  assert.deepEqual([goneAt.at(-1), crossings.isCrossing(pet), pet.getBounds().y], ['hidden', false, 24]);
  const other = openPet({ x: 0, y: 300 });
  other.hide();
  crossings.leave(other, () => {});
  assert.equal(other.getBounds().x, 24, 'away from the edge');
});

test('whoever watches the edges hears of a pet that a hand has brought there', t => {
  const { hand, crossings, openPet } = setUp(t);
  let told = 0;
  crossings.openEdges({ areOpenTo: () => true, reached: () => told++ });
  crossings.letGo(openPet({ x: 500, y: 300 }));
  // A thrown pet is still moving when the hand lets go, so nobody is told yet.
  hand.isThrown = true;
  crossings.letGo(openPet({ x: -98, y: 300 }));
  hand.isThrown = false;
  assert.equal(told, 0);
  crossings.letGo(openPet({ x: -98, y: 300 }));
  assert.equal(told, 1);
});

for (const isCaught of [false, true])
  test(`whoever waits for a pet hears once that it is there${isCaught ? ', also in the hand that caught it' : ''}`, async t => {
    const { hand, crossings, openPet, show, wait } = setUp(t);
    const pet = openPet({ x: 0, y: 300 });
    pet.hide();
    let arrivals = 0;
    crossings.comeIn(pet, undefined, () => arrivals++);
    await show(pet);
    wait(100);
    assert.equal(arrivals, 0);
    // A second call during the run changes nothing; the first one's callback must survive it.
    crossings.comeIn(pet);
    hand.isDragging = isCaught;
    wait(3000);
    assert.equal(arrivals, 1);
  });
