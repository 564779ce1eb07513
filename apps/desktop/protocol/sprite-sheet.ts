/** Where a picture is drawn: all that a hit test asks, and a thirtieth of the picture. */
import type { DrawnPixels } from './pet-page';

export interface SpriteSheet {
  readonly width: number;
  readonly height: number;
  readonly byteLength: number;
  /** Whether any pixel of a box is drawn. */
  isDrawnIn(x: number, y: number, width: number, height: number): boolean;
}

export function createSpriteSheet({ width, height, bits }: DrawnPixels): SpriteSheet {
  const isDrawn = (x: number, y: number) => {
    const at = y * width + x;
    return x >= 0 && y >= 0 && x < width && y < height && ((bits[at >> 3] as number) & (1 << (at & 7))) !== 0;
  };
  return {
    width,
    height,
    byteLength: bits.byteLength,
    isDrawnIn(left, top, width, height) {
      for (let y = Math.floor(top); y < top + height; y++)
        for (let x = Math.floor(left); x < left + width; x++) if (isDrawn(x, y)) return true;
      return false;
    },
  };
}
