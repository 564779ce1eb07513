/*
 * Checks how a point on the screen becomes a pixel of the sprite sheet, and whether that pixel
 * counts as the pet. Small sheets with a few drawn pixels compare the coarse outline with the
 * exact test, so that neither claims what the other denies. The last test feeds the CSS parsers
 * with styles from which no pixel can be told.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { belongsToDrawn, outlineOf } from '../../protocol/outline';
import { createSpriteSheet } from '../../protocol/sprite-sheet';
import { mapClientPointToSpritePixel } from './alpha-hit-test';
import { parseCssBackgroundImageUrl, parseCssBackgroundSize, parseCssPixelLength } from './shown-sprite';

const shown = {
  element: { width: 192, height: 208 },
  background: { x: -384, y: -208, width: 1536, height: 2288 },
  image: { width: 1536, height: 2288 },
};
const plain = { left: 74, top: 100, width: 192, height: 208 };
const larger = { left: 26, top: 48, width: 288, height: 312 };

// Without mirroring, 174 - 74 = 100 across plus the offset 384 gives 484. Mirrored, 192 - 100 = 92
// gives 476. At the left edge mirroring gives 192, one too many, so it stays at the frame's last
// pixel, 384 + 191 = 575. Enlarged, 144 / 1.5 = 96 is the middle, the same either way.
for (const [what, rect, clientX, clientY, flipped, x, y] of [
  ['as drawn', plain, 174, 200, false, 484, 308],
  ['mirrored', plain, 174, 200, true, 476, 308],
  ['mirrored, at its left edge', plain, 74, 200, true, 575, 308],
  ['enlarged', larger, 170, 198, false, 480, 308],
  ['enlarged and mirrored', larger, 170, 198, true, 480, 308],
] as const)
  test(`the pixel under the pointer on a sprite ${what}`, () =>
    assert.deepEqual(mapClientPointToSpritePixel({ ...shown, rect, clientX, clientY, flipped }), { x, y }));

/** A picture in which only these pixels are drawn. */
function sheetOf(width: number, height: number, drawn: readonly [x: number, y: number][]) {
  const bits = new Uint8Array((width * height) / 8);
  for (const [x, y] of drawn) {
    // One bit a pixel, row by row, lowest bit first: (10, 20) in a width of 96 is bit 1930, so bit
    // 2 of byte 241.
    const at = y * width + x;
    bits[at >> 3]! |= 1 << (at & 7);
  }
  return createSpriteSheet({ width, height, bits });
}

test('wherever an outline takes the pointer, the pet is hit', () => {
  const frame = { columns: 1, rows: 1 };
  const sheet = sheetOf(192, 208, [
    [50, 60],
    [103, 150],
  ]);
  for (const { x, y, width, height } of outlineOf(sheet, 1, 1, [0]))
    for (const across of [x, x + width - 0.001])
      for (const down of [y, y + height - 0.001]) {
        const point = [Math.floor(across * 192), Math.floor(down * 208)] as const;
        assert.ok(belongsToDrawn(sheet, frame, ...point), String(point));
      }
  assert.ok(!belongsToDrawn(sheet, frame, 70, 60));
});

test('an outline holds all frames of a row, a step wider, and none of another', () => {
  const sheet = sheetOf(96, 96, [
    [10, 20],
    [48 + 30, 20],
    [0, 48],
  ]);
  const pixels = (row: number) =>
    outlineOf(sheet, 2, 2, [row]).map(box => Object.values(box).map(share => Math.round(share * 48)));
  // A single pixel at (10, 20) becomes a box of 3 by 3 from (9, 19). At a frame's corner the box
  // starts at -1: it is not cut off at the frame.
  assert.deepEqual(pixels(0), [
    [9, 19, 3, 3],
    [29, 19, 3, 3],
  ]);
  assert.deepEqual(pixels(1), [[-1, -1, 3, 3]]);
});

test("styles that don't tell the pixel are not understood", () => {
  const addresses = [
    'url("file:///a b(1).png")',
    "url('a')",
    ' url( a ) ',
    'none',
    'url("")',
    'url(a), url(b)',
  ];
  assert.deepEqual(addresses.map(parseCssBackgroundImageUrl), [
    'file:///a b(1).png',
    'a',
    'a',
    undefined,
    undefined,
    undefined,
  ]);
  assert.deepEqual(['-1.5px', '0px', '+1px', '1e3px', '50%', 'auto'].map(parseCssPixelLength), [
    -1.5,
    0,
    undefined,
    undefined,
    undefined,
    undefined,
  ]);
  assert.deepEqual(
    ['10px 20px', '10px', 'auto 20px', '0px 20px', '10px 20px 30px'].map(parseCssBackgroundSize),
    [{ width: 10, height: 20 }, undefined, undefined, undefined, undefined],
  );
});
