/**
 * A pet window's place, told as that of a window at rest. One that carries an open panel is larger; reading and
 * placing it through here keeps its size and the point on which the pet stands.
 */
import type { DesktopWindow, Point, Rect, Size } from '../platform';
import { defaultPetWindowSize, wholePixel } from './geometry';

/** From a window's corner to the corner it would have at rest. */
export const restingOffset = (size: Size): Point => ({
  x: (size.width - defaultPetWindowSize.width) / 2,
  y: size.height - defaultPetWindowSize.height,
});

export function restingPositionOf(bounds: Rect): Point {
  const offset = restingOffset(bounds);
  return { x: bounds.x + offset.x, y: bounds.y + offset.y };
}

export function boundsAtRestingPosition(resting: Point, { width, height }: Size): Rect {
  const offset = restingOffset({ width, height });
  return { x: wholePixel(resting.x - offset.x), y: wholePixel(resting.y - offset.y), width, height };
}

/** Places a pet window once, whatever it carries. */
export function placePetWindow(window: DesktopWindow, resting: Point): void {
  if (!window.isDestroyed()) window.setBounds(boundsAtRestingPosition(resting, window.getBounds()));
}
