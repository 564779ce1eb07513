import { areaOf, overlap } from '../../../motion';
import type { Point, Rect, Size } from '../../../platform';

const gap = 24;
const mostSteps = 8;

/**
 * At the right edge of the screen, where it leaves most of an editor free, and beside the panels that stand there. Where there is
 * room, pets and what they say cover none of it.
 */
export function placePanel(size: Size, area: Rect, others: readonly Rect[], pets: readonly Rect[]): Point {
  const right = Math.max(area.x + area.width - gap - size.width, area.x);
  const y = area.y + Math.max(Math.round((area.height - size.height) / 2), 0);
  const beside = (taken: readonly Rect[]) =>
    [right, ...taken.map(({ x }) => Math.floor(x) - gap - size.width)].find(
      x => x >= area.x && taken.every(other => areaOf(overlap(other, { x, y, ...size })) === 0),
    );
  const x = beside([...others, ...pets]) ?? beside(others);
  if (x !== undefined) return { x, y };
  // One that lies on another leaves its title to be seen.
  const step = gap * (others.length % mostSteps);
  return { x: Math.max(right - step, area.x), y: Math.max(y - step, area.y) };
}
