/**
 * Whether the pet is drawn at a point. Reads which pixel of its atlas the styles show there. Whenever that can't be
 * told, the point counts as the pet, so that it never becomes unreachable.
 */
import { belongsToDrawn } from '../../protocol/outline';
import type { SheetOf } from './sheet-cache';
import { findShownSprite, type Size } from './shown-sprite';

export interface PetAlphaHitTester {
  isOpaqueAt(clientX: number, clientY: number): boolean;
}

/** `cellsWalked` is how far the pet is from the cell that its styles name, where they don't move it. */
export function createPetAlphaHitTester(sheetOf: SheetOf, cellsWalked: () => number): PetAlphaHitTester {
  function isOpaqueAt(clientX: number, clientY: number): boolean {
    const sprite = findShownSprite();
    if (!sprite) return true;
    const { rect, frame, background } = sprite;
    if (clientX < rect.left || clientX >= rect.right || clientY < rect.top || clientY >= rect.bottom)
      return false;
    const sheet = background && sheetOf(background);
    if (!sheet) return true;
    const { x, y } = mapClientPointToSpritePixel({
      clientX,
      clientY,
      rect,
      element: frame,
      background: { ...background, x: background.x - cellsWalked() * frame.width },
      image: sheet,
      flipped: document.documentElement.dataset.flipX === 'true',
    });
    return belongsToDrawn(sheet, background, x, y);
  }

  return {
    isOpaqueAt(clientX, clientY) {
      try {
        return isOpaqueAt(clientX, clientY);
      } catch {
        return true;
      }
    },
  };
}

export interface SpritePoint {
  clientX: number;
  clientY: number;
  /** The sprite as shown, after every transform. */
  rect: Size & { left: number; top: number };
  /** The sprite as laid out. */
  element: Size;
  background: Size & { x: number; y: number };
  image: Size;
  flipped: boolean;
}

/** Works through shares of the shown box, so that neither size nor mirroring matters. */
export function mapClientPointToSpritePixel(point: SpritePoint): { x: number; y: number } {
  const { rect, element, background, image } = point;
  const across = (point.clientX - rect.left) / rect.width;
  // The left edge of a mirrored sprite is the last column of its frame, not the first of the next one.
  const shareX = Math.min(point.flipped ? 1 - across : across, 1 - 1e-9);
  const shareY = (point.clientY - rect.top) / rect.height;
  return {
    x: Math.floor((shareX * element.width - background.x) * (image.width / background.width)),
    y: Math.floor((shareY * element.height - background.y) * (image.height / background.height)),
  };
}
