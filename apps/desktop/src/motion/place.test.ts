/*
 * Checks where a window opens among pets, with x and y counted from an area that doesn't begin at
 * 0, so a forgotten offset shows.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { placeInMiddle } from './place';

const area = { x: 100, y: 30, width: 1366, height: 768 };
const pet = (x: number) => ({ x: 100 + x, y: 500, width: 240, height: 200 });

// In the middle, x is (1366 - 1020) / 2 = 173. A pet at 1050 leaves room for the window from 1050
// - 1020 = 30.
for (const [where, pets, x] of [
  ['without pets', [], 173],
  ['with one in the corner', [pet(1050)], 30],
  ['with one on the left', [pet(20)], 260],
  // Elsewhere they would hide as much.
  ['between two', [pet(0), pet(1126)], 173],
  ['with one that nothing gets past', [pet(560)], 173],
] as const)
  test(`${where}, the window opens at ${x}`, () =>
    assert.deepEqual(placeInMiddle({ width: 1020, height: 690 }, area, pets), {
      ...{ x: 100 + x, y: 30 + 39 },
      ...{ width: 1020, height: 690 },
    }));

test('a window that is larger than the screen begins at its corner', () =>
  assert.deepEqual(placeInMiddle({ width: 2000, height: 900 }, area, []), {
    ...{ x: 100, y: 30 },
    ...{ width: 2000, height: 900 },
  }));

test('a dialog opens where its buttons are free, above pets that stand all along the lower edge', () => {
  const dialog = { width: 620, height: 552 };
  // In the middle the dialog would reach down to y 690, over pets that begin at 630. From y 30 it
  // ends at 582.
  const feet = [0, 250, 500, 750, 1000].map(x => ({ ...pet(x), y: 630, height: 150 }));
  assert.deepEqual(placeInMiddle(dialog, area, feet), { x: 100 + 373, y: 30, ...dialog });
});
