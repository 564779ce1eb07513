/*
 * Checks from which point a pet looks and which of sixteen directions leads to the pointer. Both
 * functions are pure, so each table row becomes a test with plain numbers.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { getCodexV2GazeAnchorPoint, quantizeCodexV2GazeDirection } from './gaze-direction';

// The dead zone includes its edge: 24 pixels give no direction, 25 do.
for (const [dx, dy, direction] of [
  [24, 0, undefined],
  [25, 0, 4],
  [0, -100, 0],
  [0, 100, 8],
  [-100, 0, 12],
  [-80, -80, 14],
  [80, -80, 2],
  [Number.NaN, 0, undefined],
] as const)
  test(`a pointer ${dx}, ${dy} away is looked at in direction ${direction}`, () => {
    assert.equal(quantizeCodexV2GazeDirection({ x: 500 + dx, y: 300 + dy }, { x: 500, y: 300 }), direction);
  });

const bounds = { x: 1000, y: 500, width: 340, height: 420 };
const eyes = {
  frame: { width: 192, height: 208 },
  scale: 0.75,
  gazeAnchor: { x: 0.25, y: 0.3 },
  flipped: false,
  spriteBottomInset: 28,
};

// Unmirrored, x is 1170 - 0.25 * 192 * 0.75 = 1134 and y is 920 - 28 - 0.7 * 208 * 0.75 = 782.8.
for (const [name, options, anchor] of [
  ['from its eyes', {}, { x: 1134, y: 782.8 }],
  ['from its mirrored eyes', { flipped: true }, { x: 1206, y: 782.8 }],
  ['from its feet without any', { gazeAnchor: undefined }, { x: 1170, y: 920 }],
  ['from higher up when it grows', { scale: 1.5 }, { x: 1098, y: 673.6 }],
] as const)
  test(`a pet looks ${name}`, () => {
    const { x, y } = getCodexV2GazeAnchorPoint(bounds, { ...eyes, ...options });
    // Rounding keeps floating-point noise out of the exact comparison.
    assert.deepEqual({ x, y: Math.round(y * 10) / 10 }, anchor);
  });
