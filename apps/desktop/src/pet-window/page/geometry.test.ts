/*
 * Checks the boxes in which a pet's window takes the pointer, as exact x, y, width and height. One
 * table runs through the states of the window, from a lone pet to an open session, and each row
 * becomes a test of its own. A last test feeds a scale from fitPetScale into the same calculation
 * to see that an oversized pet still fits.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { calculatePetInteractiveShape, fitPetScale, type PetInteractiveShapeOptions } from './geometry';

/**
 * At scale 0.75 the sprite is 144 by 156, and 28 on every side makes the pet's box 200 by 212: x
 * is (340 - 200) / 2 = 70, y is 420 - 212 = 208. hudScale counts only in rows with hasPinned,
 * where 1.1 lifts the pet by round(30.8) = 31.
 */
const resting = { windowWidth: 340, windowHeight: 420, scale: 0.75, hudScale: 1.1, hasBubble: false };
const expanded = { ...resting, windowWidth: 420, windowHeight: 640, isExpanded: true };

// Whatever follows the options is the expected list of boxes, in order: the pet, then a pinned
// bubble, then panel, composer or bubble. Over the largest pet the bubble's y would be 420 - 290 -
// 156 = -26 and is held at 0, while the composer keeps its -32. The cast makes each row a tuple,
// without which options and boxes would share one union type.
for (const [what, options, ...shape] of [
  ['a pet alone', resting, [70, 208, 200, 212]],
  ['a bubble', { ...resting, hasBubble: true }, [70, 208, 200, 212], [0, 78, 340, 156]],
  ['a picture', { ...resting, hasBubble: true, hasTallBubble: true }, [70, 208, 200, 212], [0, 10, 340, 224]],
  [
    'a bubble and a pinned one',
    { ...resting, hasBubble: true, hasPinned: true },
    [70, 177, 200, 212],
    [67, 343, 207, 77],
    [0, 47, 340, 156],
  ],
  [
    'the composer instead of a bubble',
    { ...resting, hasBubble: true, isCompactOpen: true },
    [70, 208, 200, 212],
    [72, 72, 196, 152],
  ],
  [
    'the composer over the largest pet',
    { ...resting, scale: 1.25, isCompactOpen: true },
    [22, 104, 296, 316],
    [72, -32, 196, 152],
  ],
  [
    'a bubble over the largest pet',
    { ...resting, scale: 1.25, hasBubble: true },
    [22, 104, 296, 316],
    [0, 0, 340, 156],
  ],
  [
    'a bubble over the smallest pet',
    { ...resting, scale: 0.35, hasBubble: true },
    [108, 291, 124, 129],
    [0, 161, 340, 156],
  ],
  [
    'the largest pinned bubble',
    { ...resting, hudScale: 2, hasPinned: true },
    [70, 152, 200, 212],
    [8, 286, 324, 134],
  ],
  ['the chat panel', expanded, [110, 428, 200, 212], [15, 0, 390, 500]],
  ['a practice session', { ...expanded, hasPinned: true, isSessionOpen: true }, [0, 0, 420, 640]],
] as [string, PetInteractiveShapeOptions, ...number[][]][])
  test(`the pointer reaches ${what}`, () =>
    assert.deepEqual(
      calculatePetInteractiveShape(options).map(({ x, y, width, height }) => [x, y, width, height]),
      shape,
    ));

test('a pet that a plugin makes huge stays whole in its window', () => {
  // Height sets the limit here: (420 - 28 - 56) / 208 is about 1.615, less than the 340 / 192 that
  // the width allows. The 56 is the lift of a pinned bubble at scale 2, hence the options below.
  const scale = fitPetScale(3);
  const [pet] = calculatePetInteractiveShape({ ...resting, scale, hasPinned: true, hudScale: 2 });
  // Takes the 28 of hit padding off each side again, since only the sprite has to fit; its box may
  // reach above the window.
  const sprite = { width: pet!.width - 56, top: pet!.y + 28 };
  assert.ok(sprite.width <= 340 && sprite.top >= 0, JSON.stringify(sprite));
  // A scale below the limit comes back unchanged.
  assert.equal(fitPetScale(1.25), 1.25);
});
