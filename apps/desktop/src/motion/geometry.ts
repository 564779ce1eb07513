/** The rectangles that pet windows live in. Positions are a window's top-left corner, in logical pixels. */
import { codexV1SpriteLayout } from '../../protocol/atlas';
import type { Point, Rect, Size } from '../platform';

/** Every pet window at rest. Only the default pet's grows, while it carries a panel. */
export const defaultPetWindowSize: Readonly<Size> = { width: 340, height: 420 };

/** Between the window's bottom edge and the pet's feet. */
export const petWindowHitPadding = 28;

/** What of the window is above the ground, where the pet stands on it. */
export const standingSize: Readonly<Size> = {
  ...defaultPetWindowSize,
  height: defaultPetWindowSize.height - petWindowHitPadding,
};

/** The frame in which a pet is drawn, in its window at rest. `emptyShare` of it is left out on each side. */
export function petBody(petScale: number, emptyShare = 0): Rect {
  const { frameWidth, frameHeight } = codexV1SpriteLayout;
  const [width, height] = [frameWidth * petScale, frameHeight * petScale];
  const x = wholePixel((defaultPetWindowSize.width - width) / 2 + width * emptyShare);
  const y = wholePixel(defaultPetWindowSize.height - petWindowHitPadding - height * (1 - emptyShare));
  return {
    x,
    y,
    width: defaultPetWindowSize.width - 2 * x,
    height: wholePixel(height * (1 - 2 * emptyShare)),
  };
}

/** What is drawn of a pet, once it is so many times as large. It grows from its feet. */
export function grownBody({ x, y, width, height }: Rect, times: number): Rect {
  const feet = { x: defaultPetWindowSize.width / 2, y: defaultPetWindowSize.height - petWindowHitPadding };
  return {
    x: Math.floor(feet.x + (x - feet.x) * times),
    y: Math.floor(feet.y + (y - feet.y) * times),
    width: Math.ceil(width * times),
    height: Math.ceil(height * times),
  };
}

/** To the nearest whole number, halves upward, and never a negative zero. */
export const wholePixel = (value: number): number => Math.round(value) + 0;

export const centreOf = (position: Point, size: Size): Point => ({
  x: position.x + size.width / 2,
  y: position.y + size.height / 2,
});

/** The visible pet stands at the bottom of its transparent window. */
export const feetOf = (position: Point, size: Size): Point => ({
  x: position.x + size.width / 2,
  y: position.y + size.height,
});

/** A window larger than the area keeps to its left or top edge. */
export function clampIntoWorkArea(position: Point, size: Size, area: Rect): Point {
  const right = area.x + Math.max(0, area.width - size.width);
  const bottom = area.y + Math.max(0, area.height - size.height);
  return {
    x: Math.min(Math.max(wholePixel(position.x), area.x), right),
    y: Math.min(Math.max(wholePixel(position.y), area.y), bottom),
  };
}

/** Where the whole of a pet is inside, whatever of its window is not. `body` is its place in there. */
export function clampBody({ x, y }: Point, body: Rect, area: Rect): Point {
  const inside = clampIntoWorkArea({ x: x + body.x, y: y + body.y }, body, area);
  return { x: inside.x - body.x, y: inside.y - body.y };
}

/** In a terminal smaller than the window the pet stands in the middle, on the lower edge. */
export function clampIntoTerminal(position: Point, size: Size, frame: Rect): Point {
  const inside = clampIntoWorkArea(position, size, frame);
  const spare = { width: frame.width - size.width, height: frame.height - size.height };
  return {
    x: spare.width < 0 ? wholePixel(frame.x + spare.width / 2) : inside.x,
    y: spare.height < 0 ? wholePixel(frame.y + spare.height) : inside.y,
  };
}

/** Of no or negative size for rectangles that are apart. */
export function overlap(a: Rect, b: Rect): Rect {
  const x = Math.max(a.x, b.x);
  const y = Math.max(a.y, b.y);
  const right = Math.min(a.x + a.width, b.x + b.width);
  const bottom = Math.min(a.y + a.height, b.y + b.height);
  return { x, y, width: right - x, height: bottom - y };
}

export const areaOf = ({ width, height }: Size): number => (width > 0 && height > 0 ? width * height : 0);

/** The smallest rectangle around all of them. */
export function around(rects: readonly Rect[]): Rect {
  const x = Math.min(...rects.map(rect => rect.x));
  const y = Math.min(...rects.map(rect => rect.y));
  const right = Math.max(...rects.map(rect => rect.x + rect.width));
  const bottom = Math.max(...rects.map(rect => rect.y + rect.height));
  return { x, y, width: right - x, height: bottom - y };
}

export const samePoint = (a: Point, b: Point): boolean => a.x === b.x && a.y === b.y;
export const isFinitePoint = (point: Point): boolean => Number.isFinite(point.x) && Number.isFinite(point.y);
