/*
 * Checks the sizes and positions of a pet window that grows for its panels, with figures worked
 * out by hand. Expanding and collapsing are run one after the other, so that an error in either
 * shows as a pet that has moved.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  calculateChatPanelBottom,
  calculateChatPanelY,
  calculateCollapsedCarrierBounds,
  calculateExpandedCarrierBounds,
  calculateSessionWindowSize,
  expandedPetWindowSize,
  toCollapsedPosition,
} from './carrier-geometry';
import { defaultPetWindowSize } from './geometry';

const workArea = { x: 0, y: 0, width: 1920, height: 1040 };

// Insets, card, gap and glow make 14 + 268 + 10 + 40 = 332, plus twice a radius held between 110
// and 190: 73 gives 552, 156 gives 644, and 208 and 260 both stop at 712.
for (const [scaledHeight, height] of [
  [73, 552],
  [156, 644],
  [208, 712],
  [260, 712],
] as const)
  test(`a session beside a pet of ${scaledHeight} px takes a window of ${height} px`, () => {
    assert.deepEqual(calculateSessionWindowSize(scaledHeight), { width: 460, height });
  });

test('the chat panel stands above the pet and never above the window', () => {
  const bottom = calculateChatPanelBottom(208);
  assert.equal(bottom, 240);
  assert.equal(calculateChatPanelY(640, 500, bottom), 0);
  assert.equal(calculateChatPanelY(640, 220, bottom), 180);
});

test('a pet stays where it stands while its panel opens and closes', () => {
  const open = calculateExpandedCarrierBounds(
    { x: 1000, y: 600 },
    defaultPetWindowSize,
    expandedPetWindowSize,
    workArea,
  );
  assert.deepEqual(open, { x: 960, y: 380, width: 420, height: 640 });
  const closed = calculateCollapsedCarrierBounds(open, open, defaultPetWindowSize);
  assert.deepEqual(closed, { x: 1000, y: 600, width: 340, height: 420 });
});

test('near the top edge the pet moves down by what its panel needs', () => {
  const resting = { x: 1000, y: 50 };
  // Keeping the feet puts the window's top at 50 + 420 - 640 = -170. A least height of 500 allows
  // no less than -140, so the pet ends 30 px lower, at 80; 400 allows -240 and moves nothing.
  for (const [leastHeight, y] of [
    [640, 220],
    [500, 80],
    [400, 50],
  ]) {
    const open = calculateExpandedCarrierBounds(
      resting,
      defaultPetWindowSize,
      expandedPetWindowSize,
      workArea,
      leastHeight,
    );
    assert.deepEqual(toCollapsedPosition(open, open), { x: 1000, y });
  }
});
