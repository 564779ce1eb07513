/*
 * Checks which display a point or rectangle is assigned to, and how a window inside a larger room
 * is converted to the room's frame and back. A table of places runs against three touching
 * displays, one test a row. The last test follows one window through placing, moving, input shape
 * and picture, so its later numbers build on `taken`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { boundsInRoom, cutFromRoom, roomOf, shapeInRoom } from './gtk/room';
import { nearestDisplay } from './nearest-display';
import type { Display } from './platform';
import type { WindowState } from './window-model';

const displays = [
  ['left', 0, 0],
  ['right', 1000, 0],
  ['below', 0, 800],
].map(([id, x, y]) => {
  const bounds = { x: Number(x), y: Number(y), width: 1000, height: 800 };
  return { id, bounds, workArea: bounds, scale: 1 } as Display;
});

// A rectangle counts by its centre: from x 800, a width of 399 puts it at 999.5, still left, and
// 400 puts it at 1000, the first column of the right display. The last three places lie on no
// display, so the distance to the nearest edge decides.
for (const [place, id] of [
  [{ x: 999, y: 799 }, 'left'],
  [{ x: 1000, y: 799 }, 'right'],
  [{ x: 500, y: 800 }, 'below'],
  [{ x: 800, y: 100, width: 399, height: 100 }, 'left'],
  [{ x: 800, y: 100, width: 400, height: 100 }, 'right'],
  [{ x: 5000, y: 100 }, 'right'],
  [{ x: 1100, y: 1700 }, 'below'],
  [{ x: -900, y: -900 }, 'left'],
] as const)
  test(`${JSON.stringify(place)} belongs to the ${id} display`, () =>
    assert.equal(nearestDisplay(displays, place).id, id));

test('a window that only seems to grow stands by its feet and its middle, and takes the pointer only there', () => {
  const bounds = { x: 100, y: 400, width: 340, height: 420 };
  const room = { width: 420, height: 640 };
  // The middle stays at 100 + 170 = 270, so the room begins at 270 - 210 = 60. The feet stay at
  // 820, which gives a top of 820 - 640 = 180.
  const taken = roomOf(bounds, room, 1080);
  assert.deepEqual(taken, { x: 60, y: 180, ...room });
  assert.deepEqual(roomOf(bounds, room, 600), { x: 60, y: 220, width: 420, height: 600 });

  const state = {
    bounds,
    room,
    inputShape: [{ x: 0, y: 0, width: 10, height: 20 }],
  } as unknown as WindowState;
  assert.deepEqual(boundsInRoom(state, { ...taken, x: 260 }), { ...bounds, x: 300 });
  assert.deepEqual(shapeInRoom(state, taken), [{ x: 40, y: 220, width: 10, height: 20 }]);
  assert.deepEqual(shapeInRoom({ ...state, inputShape: null }, taken), [
    { x: 40, y: 220, width: 340, height: 420 },
  ]);
  const plain = { ...state, room: undefined };
  assert.deepEqual(boundsInRoom(plain, taken), taken);
  assert.deepEqual(shapeInRoom(plain, taken), state.inputShape);

  const small = { ...state, bounds: { x: 0, y: 0, width: 2, height: 1 }, room: { width: 4, height: 2 } };
  // All four bytes of a pixel hold its index. The window covers the middle two columns of the
  // bottom row, so its cut begins with pixels 5 and 6.
  const pixels = Uint8Array.from({ length: 4 * 2 * 4 }, (_, at) => Math.floor(at / 4));
  const cut = cutFromRoom(small, { width: 4, height: 2, scale: 1, data: pixels });
  assert.deepEqual([cut.width, cut.height, cut.data[0], cut.data[4]], [2, 1, 5, 6]);
});
