/*
 * Checks how pet windows are kept on one or two displays that stand side by side. `screensOf`
 * builds new screens for each test, with cross-display roaming off, so strict results have to be
 * read before a test turns it on. The expected numbers follow from a window of 340x420 and, at
 * scale 0.75, a body that begins 98 px from its left and 236 px from its top.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Display, Point, Rect } from '../platform';
import { petBody } from './geometry';
import { createScreens } from './screens';

const display = (bounds: Rect, workArea = bounds): Display => ({
  id: `${bounds.x}`,
  bounds,
  workArea,
  scale: 1,
});

/** Nearest by straight line, as a display server answers. */
function screensOf(...all: [Display, ...Display[]]) {
  // The right and lower edges belong to the next display, hence the + 1: x 1920 is 1 px away from
  // `left` and 0 from `right`.
  const distance = (point: Point, { x, y, width, height }: Rect) =>
    Math.hypot(
      Math.max(x - point.x, 0, point.x - x - width + 1),
      Math.max(y - point.y, 0, point.y - y - height + 1),
    );
  // `toSorted` leaves `all` in its order, which `primary` needs: the first display given is the
  // primary one.
  const displays = {
    all: () => all,
    primary: () => all[0],
    nearestTo: (place: Point) =>
      all.toSorted((a, b) => distance(place, a.bounds) - distance(place, b.bounds))[0]!,
  };
  return createScreens(displays, () => 0.75);
}

/**
 * Only this display has a panel, 40 px high, so results that use bounds instead of the work area
 * differ.
 */
const left = display({ x: 0, y: 0, width: 1920, height: 1080 }, { x: 0, y: 0, width: 1920, height: 1040 });
const right = display({ x: 1920, y: 0, width: 1920, height: 1080 });

test('a pet first stands in the corner of the primary display', () => {
  assert.deepEqual(screensOf(left, right).getDefaultPetInitialPosition(), { x: 1556, y: 596 });
});

test('a display is known by its geometry', () => {
  const screens = screensOf(left, display({ x: -1280, y: 100, width: 1280, height: 720 }));
  assert.equal(screens.getDisplayKeyForPosition({ x: -900, y: 200 }), '-1280,100,1280x720');
});

const body = petBody(0.75);
// The places are: wholly inside one display, then free to straddle, then let go with only the body
// kept in view. At x -240, 340 - 240 = 100 px are still seen and the window may stay; at -241 it
// is brought back.
for (const [name, position, strict, permissive, letGo] of [
  [
    'over the seam of two displays',
    { x: 1850.4, y: 300 },
    { x: 1920, y: 300 },
    { x: 1850, y: 300 },
    { x: 1850, y: 300 },
  ],
  ['half below the screen', { x: 500, y: 800 }, { x: 500, y: 620 }, { x: 500, y: 800 }, { x: 500, y: 648 }],
  ['beyond every display', { x: 9000, y: -5000 }, { x: 3500, y: 0 }, { x: 3500, y: 0 }, { x: 3598, y: -236 }],
  [
    '99 px of it still to be seen',
    { x: -241, y: 700 },
    { x: 0, y: 620 },
    { x: 0, y: 620 },
    { x: -98, y: 648 },
  ],
  [
    '100 px of it still to be seen',
    { x: -240, y: 700 },
    { x: 0, y: 620 },
    { x: -240, y: 700 },
    { x: -98, y: 648 },
  ],
] as const)
  test(`a pet ${name} is kept on screen`, () => {
    const screens = screensOf(left, right);
    assert.deepEqual(screens.keepOnScreen(position), strict);
    screens.setCrossDisplayRoamingEnabled(true);
    assert.deepEqual(screens.keepOnScreen(position), permissive);
    assert.deepEqual(screens.comeToRest(position, body), letGo);
  });

// A slim pet may stand farther over an edge than the usual body, so -150 is left alone. At -170
// even a slim one would be hidden, and the usual body decides: -98.
for (const [name, place, found] of [
  ['in a corner', { x: -98, y: -236 }, { x: -98, y: -236 }],
  ['as far over an edge as a slim one may', { x: -150, y: -280 }, { x: -150, y: -280 }],
  ['farther than any may', { x: -170, y: -280 }, { x: -98, y: -236 }],
  ['on a display that has gone', { x: 5000, y: -236 }, { x: 3598, y: -236 }],
] as const)
  test(`a pet that stood ${name} is found again`, () =>
    assert.deepEqual(screensOf(left, right).findAgain(place), found));

test('a window wider than the screen keeps to its left edge', () => {
  const screens = screensOf(display({ x: 50, y: 0, width: 300, height: 900 }));
  assert.deepEqual(screens.clampToVisibleWorkArea({ x: 200, y: 10 }), { x: 50, y: 10 });
});

test('a pet goes onto another display by itself only where its user lets it', () => {
  const screens = screensOf(left, right);
  const [there, here] = [
    { x: 2500, y: 300 },
    { x: 100, y: 100 },
  ];
  // The display under `here` sets the limit, not the one under `there`: 1920 - 340 = 1580.
  assert.deepEqual(screens.withinReach(there, here), { x: 1580, y: 300 });
  screens.setCrossDisplayRoamingEnabled(true);
  assert.deepEqual(screens.withinReach(there, here), there);
});
