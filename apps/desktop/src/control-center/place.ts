import { areaOf, overlap } from '../motion';
import type { Rect, Size } from '../platform';

/** In the middle of the screen, or as far beside it as pets leave the window free: no keyboard moves them away. */
export function placeInMiddle({ width, height }: Size, area: Rect, pets: readonly Rect[]): Rect {
  const y = area.y + Math.max(0, Math.round((area.height - height) / 2));
  const middle = area.x + Math.max(0, Math.round((area.width - width) / 2));
  const beside = pets
    .flatMap(pet => [Math.floor(pet.x) - width, Math.ceil(pet.x + pet.width)])
    .filter(x => x >= area.x && x + width <= area.x + area.width);
  const hiddenAt = (x: number) =>
    pets.reduce((sum, pet) => sum + areaOf(overlap(pet, { x, y, width, height })), 0);
  const [x = middle] = [middle, ...beside].sort(
    (one, other) => hiddenAt(one) - hiddenAt(other) || Math.abs(one - middle) - Math.abs(other - middle),
  );
  return { x, y, width, height };
}
