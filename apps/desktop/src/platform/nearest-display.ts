import type { Display, Point, Rect } from './platform';

/** The display that holds the place's centre, or else lies closest to it. Right and bottom edges lie outside. */
export function nearestDisplay(displays: readonly Display[], place: Point | Rect): Display {
  const x = place.x + ('width' in place ? place.width / 2 : 0);
  const y = place.y + ('height' in place ? place.height / 2 : 0);
  const [nearest] = displays
    .map(display => ({ display, distance: distanceTo(display.bounds, x, y) }))
    .sort((one, other) => one.distance - other.distance);
  if (!nearest) throw new Error('No display is connected');
  return nearest.display;
}

function distanceTo(bounds: Rect, x: number, y: number): number {
  const { x: left, y: top, width, height } = bounds;
  if (x >= left && x < left + width && y >= top && y < top + height) return -1;
  return Math.hypot(
    x - Math.min(Math.max(x, left), left + width),
    y - Math.min(Math.max(y, top), top + height),
  );
}
