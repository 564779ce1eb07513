import { areaOf, overlap } from '../../../motion';
import type { Point, Rect, Size } from '../../../platform';

const gap = 24;
const mostSteps = 8;

/**
 * At the right edge of the screen, where it leaves most of an editor free, and beside the panels that stand there. Pets and what
 * they say cover as little of it as possible.
 */
export function placePanel(size: Size, area: Rect, others: readonly Rect[], pets: readonly Rect[]): Point {
  const right = Math.max(area.x + area.width - gap - size.width, area.x);
  const y = area.y + Math.max(Math.round((area.height - size.height) / 2), 0);
  const coveredBy = (boxes: readonly Rect[], place: Point) =>
    boxes.reduce((sum, box) => sum + areaOf(overlap(box, { ...place, ...size })), 0);
  const columns = [right, ...[...others, ...pets].map(({ x }) => Math.floor(x) - gap - size.width), area.x];
  const places = [y, area.y]
    .flatMap(y => columns.map(x => ({ x, y })))
    .filter(place => place.x >= area.x && coveredBy(others, place) === 0);
  const [first, ...rest] = places;
  if (first)
    return rest.reduce((best, next) => (coveredBy(pets, next) < coveredBy(pets, best) ? next : best), first);
  // One that lies on another leaves its title to be seen.
  const step = gap * (others.length % mostSteps);
  return { x: Math.max(right - step, area.x), y: Math.max(y - step, area.y) };
}
