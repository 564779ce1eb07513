/*
 * Checks the search for visible pixels and the framing around them on small bitmaps built in
 * memory. Most cases start from `onePixel`, where the right answer can be worked out by hand from
 * one position. The framed result is fed back into `findVisibleBounds`, so the two functions also
 * have to agree with each other on where the content lies.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { findVisibleBounds, frameVisibleContent } from './framing';

/** A clear picture but for one pixel. */
function onePixel(width: number, height: number, x: number, y: number, alpha = 255) {
  const data = new Uint8Array(width * height * 4);
  // Pixels lie row by row, four bytes each: for x 10, y 20 and width 40 the offset is (20 * 40 +
  // 10) * 4 = 3240.
  data.set([10, 20, 30, alpha], (y * width + x) * 4);
  return { width, height, data };
}

test('a single pixel gets an even margin at every scale', () => {
  // The size is one pixel plus a rounded margin on both sides: 24 * 2 = 48 gives 97, 7 * 1.5 =
  // 10.5 rounds to 11 and gives 23, and no margin leaves 1.
  for (const [points, scale, size] of [
    [24, 2, 97],
    [7, 1.5, 23],
    [0, 1, 1],
  ] as const) {
    const framed = frameVisibleContent(onePixel(40, 30, 10, 20), {
      padding: points * scale,
      alphaThreshold: 8,
    });
    const middle = (size - 1) / 2;
    assert.deepEqual([framed?.width, framed?.height], [size, size]);
    assert.deepEqual(findVisibleBounds(framed!, 8), { x: middle, y: middle, width: 1, height: 1 });
    assert.deepEqual(
      [...framed!.data.subarray((middle * size + middle) * 4).subarray(0, 4)],
      [10, 20, 30, 255],
    );
  }
});

// The threshold itself still counts as clear: with 8, a pixel of alpha 8 is passed over and one of
// 9 is found.
test('a breath of alpha is background', () => {
  assert.equal(findVisibleBounds(onePixel(4, 4, 1, 2, 8), 8), undefined);
  assert.deepEqual(findVisibleBounds(onePixel(4, 4, 1, 2, 9), 8), { x: 1, y: 2, width: 1, height: 1 });
});

test('a bitmap of the wrong length is refused', () => {
  assert.throws(() => findVisibleBounds({ width: 2, height: 2, data: new Uint8Array(15) }, 8), {
    message: 'Capture bitmap is 15 bytes; expected 16 for 2x2.',
  });
});

test('a picture of any shape is kept whole', () => {
  const data = new Uint8Array(8 * 8 * 4);
  // Each point touches one side of the box and none lies in a corner, so every edge must come from
  // a different pixel: x runs from 2 to 6 and y from 1 to 6, hence 5 by 6.
  for (const [x, y] of [
    [5, 1],
    [2, 3],
    [6, 4],
    [4, 6],
  ] as const)
    data[(y * 8 + x) * 4 + 3] = 255;
  assert.deepEqual(findVisibleBounds({ width: 8, height: 8, data }, 8), { x: 2, y: 1, width: 5, height: 6 });
});
