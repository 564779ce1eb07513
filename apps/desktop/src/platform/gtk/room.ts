/**
 * A page takes a moment to fill a window that has grown. So a window that has room takes up all of it when it first grows, and
 * from then on only seems to grow and to shrink: by its bottom edge and its middle, it stands where the host wants it, and
 * takes the pointer only there. Not sooner, since some desktops let no clicks through the rest of it.
 */
import type { Bitmap, Point, Rect, Size } from '../platform';
import type { WindowState } from '../window-model';

/** The window as the display server has it. Some window managers put one that is taller than its screen elsewhere. */
export function roomOf(bounds: Rect, room: Size, screenHeight: number): Rect {
  const size = { width: room.width, height: Math.min(room.height, screenHeight) };
  const offset = offsetIn(bounds, size);
  return { x: bounds.x - offset.x, y: bounds.y - offset.y, ...size };
}

/** The corner of what the host knows, from that of the room. */
const offsetIn = (bounds: Pick<Rect, 'width' | 'height'>, room: Pick<Rect, 'width' | 'height'>): Point => ({
  x: Math.round((room.width - bounds.width) / 2),
  y: room.height - bounds.height,
});

/** What the host knows of a window that somebody else has moved. */
export function boundsInRoom({ bounds, room }: WindowState, moved: Rect): Rect {
  if (!room) return moved;
  const offset = offsetIn(bounds, moved);
  return { x: moved.x + offset.x, y: moved.y + offset.y, width: bounds.width, height: bounds.height };
}

export function shapeInRoom(
  { bounds, room, inputShape }: Pick<WindowState, 'bounds' | 'room' | 'inputShape'>,
  taken: Rect,
): Rect[] | null {
  if (!room) return inputShape && [...inputShape];
  const offset = offsetIn(bounds, taken);
  const shape = inputShape ?? [{ ...bounds, x: 0, y: 0 }];
  return shape.map(rect => ({ ...rect, x: rect.x + offset.x, y: rect.y + offset.y }));
}

/** The part of a picture that the host knows of. */
export function cutFromRoom({ bounds, room }: WindowState, picture: Bitmap): Bitmap {
  if (!room) return picture;
  const { scale } = picture;
  const [width, height] = [bounds.width * scale, bounds.height * scale];
  const offset = offsetIn({ width, height }, picture);
  const data = new Uint8Array(width * height * 4);
  for (let y = Math.max(0, -offset.y); y < height; y++) {
    const from = ((y + offset.y) * picture.width + offset.x) * 4;
    data.set(picture.data.subarray(from, from + width * 4), y * width * 4);
  }
  return { width, height, scale, data };
}
