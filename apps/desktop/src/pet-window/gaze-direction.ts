/** In which of sixteen directions a pet looks for the pointer. */
import type { Point, Rect, Size } from '../platform';

const directions = 16;
const sectorAngle = (2 * Math.PI) / directions;
/** A pointer this close to the pet is everywhere and nowhere. */
const deadZonePx = 24;

export interface GazeAnchorOptions {
  frame: Size;
  /** The size at which the sprite is shown. */
  scale: number;
  /** Of the frame, each 0 to 1. Without it the pet looks from where it stands. */
  gazeAnchor?: Point | undefined;
  flipped: boolean;
  /** From the window's bottom edge up to the sprite's. */
  spriteBottomInset: number;
}

/** The point on the screen from which the pet looks. Its sprite grows from its feet. */
export function getCodexV2GazeAnchorPoint(bounds: Rect, options: GazeAnchorOptions): Point {
  const { frame, scale, gazeAnchor, flipped, spriteBottomInset } = options;
  const centre = bounds.x + bounds.width / 2;
  const bottom = bounds.y + bounds.height;
  if (!gazeAnchor) return { x: centre, y: bottom };
  const aside = (gazeAnchor.x - 0.5) * frame.width * scale;
  return {
    x: flipped ? centre - aside : centre + aside,
    y: bottom - spriteBottomInset - (1 - gazeAnchor.y) * frame.height * scale,
  };
}

/** 0 is straight up, and the numbers grow clockwise. */
export function quantizeCodexV2GazeDirection(pointer: Point, anchor: Point): number | undefined {
  const dx = pointer.x - anchor.x;
  const dy = pointer.y - anchor.y;
  if (!(Math.hypot(dx, dy) > deadZonePx)) return undefined;
  const sector = Math.floor(Math.atan2(dx, -dy) / sectorAngle + 0.5);
  return (sector + directions) % directions;
}
