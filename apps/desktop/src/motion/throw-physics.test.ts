/*
 * Checks the two halves of a throw: the speed a pointer gives a pet on release, and the flight
 * made from it step by step. Samples are in milliseconds and pixels, speeds in pixels per second,
 * and y grows downwards. `fly` feeds each state back into `stepThrow` until that returns nothing,
 * so a throw that never settled would keep its test from ending.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createVelocityTracker, stepThrow, type ThrowState } from './throw-physics';

type Sample = [t: number, x: number, y: number];

// The flick makes 30 px in 50 ms, so 600 px/s. In the last case the sample at 0 ms is too old;
// with it, 930 px in 150 ms would give 6200 px/s.
for (const [name, samples, released, launch] of [
  [
    'a flick throws',
    [
      [0, 0, 0],
      [50, 30, 0],
    ],
    60,
    { x: 600, y: 0 },
  ],
  [
    'a pointer that rested drops',
    [
      [0, 0, 0],
      [50, 30, 0],
    ],
    140,
    undefined,
  ],
  ['a press without a move drops', [[0, 0, 0]], 1, undefined],
  [
    'two samples of one moment drop',
    [
      [5, 0, 0],
      [5, 90, 0],
    ],
    6,
    undefined,
  ],
  [
    '399 px/s drop',
    [
      [0, 0, 0],
      [100, 39.9, 0],
    ],
    100,
    undefined,
  ],
  [
    '8000 px/s are slowed down',
    [
      [0, 0, 0],
      [10, 0, -80],
    ],
    10,
    { x: 0, y: -6000 },
  ],
  [
    'only the last 100 ms count',
    [
      [0, -900, 0],
      [100, 0, 0],
      [150, 30, 0],
    ],
    150,
    { x: 600, y: 0 },
  ],
] as [string, Sample[], number, object | undefined][])
  test(name, () => {
    const tracker = createVelocityTracker();
    for (const sample of samples) tracker.addSample(...sample);
    assert.deepEqual(tracker.release(released), launch);
  });

const wide = { minX: 0, minY: 0, maxX: 10_000, maxY: 1000 };

/** Every state of a throw in 16 ms steps, until it settles. */
function fly(state: ThrowState, options?: Parameters<typeof stepThrow>[3], bounds = wide): ThrowState[] {
  const states = [];
  for (let next: ThrowState | undefined = state; next; next = stepThrow(next, 0.016, bounds, options))
    states.push(next);
  return states;
}

test('a throw without gravity slows down and settles', () => {
  const states = fly({ x: 0, y: 500, vx: 1000, vy: 0 });
  // The start counts as a state, so these are 191 steps. After the first, the speed is 1000 * 0.35
  // ** 0.016, about 983.34.
  assert.equal(states.length, 192);
  assert.equal(Math.round(states[1]!.vx * 100) / 100, 983.34);
  assert.equal(Math.round(states.at(-1)!.x), 906);
});

for (const [side, along, wall, towards] of [
  ['left', 'x', wide.minX, -1],
  ['right', 'x', wide.maxX, 1],
  ['upper', 'y', wide.minY, -1],
  ['lower', 'y', wide.maxY, 1],
] as const)
  test(`the ${side} edge sends a pet back with three quarters of its speed`, () => {
    const start = { x: 500, y: 500, vx: 0, vy: 0 };
    // From 10 px before the wall, a step of about 39.6 px goes some 29.6 px too far. That rest is
    // mirrored back inside at full length; only the speed is cut to three quarters.
    const flying = { ...start, [along]: wall - towards * 10, [`v${along}`]: towards * 4000 };
    const next = stepThrow(flying, 0.01, wide)!;
    const speed = 4000 * 0.35 ** 0.01;
    assert.ok(Math.abs(next[along] - (wall - towards * (speed * 0.01 - 10))) < 1e-9);
    assert.ok(Math.abs(next[`v${along}`] + towards * speed * 0.75) < 1e-9);
  });

test('under gravity a pet bounces lower each time and ends on the floor', () => {
  const states = fly({ x: 0, y: 0, vx: 900, vy: -800 }, { gravity: 8600, floorRestitution: 0.5 });
  const floor = wide.maxY;
  // A landing is where falling turns into rising. The start rises too, but has no state before it
  // and isn't counted.
  const landings = states.flatMap(({ vy }, at) => (vy < 0 && (states[at - 1]?.vy ?? 0) > 0 ? [-vy] : []));
  assert.ok(landings.length >= 2);
  assert.deepEqual(
    landings,
    landings.toSorted((a, b) => b - a),
  );
  assert.equal(states.at(-1)!.y, floor);
});

for (const [name, options, bounceUp, slide] of [
  ['bounciness 0 lands dead', { gravity: 8600, floorRestitution: 0 }, 0, 0.7],
  ['floor friction 1 stops the sideways flight', { gravity: 8600, floorImpactFriction: 0 }, 0.5, 0],
] as const)
  test(name, () => {
    // With gravity, the drag leaves 0.8 of the speed after a second, not 0.35.
    const drag = 0.8 ** 0.001;
    // One px above the floor, a step of about 2 px is sure to land. Gravity adds 8600 * 0.001 =
    // 8.6 px/s before the bounce; an option left out keeps its default, 0.5 upwards or 0.7
    // sideways.
    const landed = stepThrow({ x: 0, y: 999, vx: 500, vy: 2000 }, 0.001, wide, options)!;
    assert.ok(Math.abs(-landed.vy - (2000 * drag + 8.6) * bounceUp) < 1e-9);
    assert.ok(Math.abs(landed.vx - 500 * drag * slide) < 1e-9);
  });
