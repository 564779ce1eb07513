/** Where the program's own windows open among pets. */
import type { Rect, Size } from '../platform';
import { areaOf, overlap } from './geometry';

/** Of a window, where most of its buttons are. */
const lowerEdge = 90;
const costOfButtons = 10;

/** In the middle of the screen, or as far beside it as pets leave the window free, its buttons above all: no keyboard moves pets away. */
export function placeInMiddle({ width, height }: Size, area: Rect, pets: readonly Rect[]): Rect {
  const middle = {
    x: area.x + Math.max(0, Math.round((area.width - width) / 2)),
    y: area.y + Math.max(0, Math.round((area.height - height) / 2)),
  };
  const beside = pets
    .flatMap(pet => [Math.floor(pet.x) - width, Math.ceil(pet.x + pet.width)])
    .filter(x => x >= area.x && x + width <= area.x + area.width);
  const hiddenAt = (place: Rect) => {
    const buttons = { ...place, y: place.y + height - lowerEdge, height: lowerEdge };
    return pets.reduce(
      (sum, pet) => sum + areaOf(overlap(pet, place)) + costOfButtons * areaOf(overlap(pet, buttons)),
      0,
    );
  };
  const places = [middle.y, area.y].flatMap(y => [middle.x, ...beside].map(x => ({ x, y, width, height })));
  const judged = places.map(place => ({
    place,
    hidden: hiddenAt(place),
    distance: Math.abs(place.x - middle.x) + Math.abs(place.y - middle.y),
  }));
  return judged.reduce((best, next) =>
    next.hidden < best.hidden || (next.hidden === best.hidden && next.distance < best.distance) ? next : best,
  ).place;
}
