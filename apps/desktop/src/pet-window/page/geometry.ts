/**
 * Where things stand in a pet's window, measured from its bottom edge and its middle, so that a larger window shows the
 * same pet at the same place. Styles, input shape and gaze share these figures.
 */
import {
  calculateChatPanelBottom,
  calculateChatPanelY,
  defaultPetChatPanelLayout,
  defaultPetWindowSize,
  petWindowHitPadding,
} from '../../motion';
import { defaultPetSprite } from '../../pets';
import type { Rect, Size } from '../../platform';

/** The line above the window's bottom edge on which everything is stacked. */
export const petBottom = 22;
/** The pet's hit box reaches beyond the sprite by this on every side. */
export { petWindowHitPadding };
/** How far a pinned bubble lifts the pet, for each unit of its scale. */
export const petWindowPinnedLiftUnit = 28;
export const bubbleGap = 8;

const bubbleHeight = 156;
const tallBubbleHeight = 224;
/** What the largest pet that people can choose leaves above its head. */
export const leastBubbleRoom = 130;
const hudSize: Readonly<Size> = { width: 188, height: 64 };
/** Between the pinned bubble and the window's edges. */
const hudMargin = { side: 8, bottom: 6 };

/** The compact composer sizes itself, but never beyond this. */
export const compactComposerGeometry = Object.freeze({
  maxWidth: 196,
  horizontalInset: 8,
  maxHeight: 152,
  bottomGap: 18,
});

export const scaledSpriteSize = (scale: number): Size => ({
  width: Math.ceil(defaultPetSprite.frameWidth * scale),
  height: Math.ceil(defaultPetSprite.frameHeight * scale),
});

export const getPetWindowPinnedLift = (hasPinned: boolean, hudScale = 1): number =>
  hasPinned ? Math.round(petWindowPinnedLiftUnit * hudScale) : 0;

/** How far the sprite stands above the window's bottom edge. */
export const getPetWindowSpriteBottomInset = (hasPinned: boolean, hudScale = 1): number =>
  petWindowHitPadding + getPetWindowPinnedLift(hasPinned, hudScale);

/** The largest scale at which a pet stands whole in its resting window, also on top of the largest pinned bubble. */
const largestPetScale = Math.min(
  defaultPetWindowSize.width / defaultPetSprite.frameWidth,
  (defaultPetWindowSize.height - getPetWindowSpriteBottomInset(true, 2)) / defaultPetSprite.frameHeight,
);

/** Plugins may ask for pets that their window can't hold. */
export const fitPetScale = (scale: number): number => Math.min(scale, largestPetScale);

/** How far a bubble's bottom edge stands above the window's: over the pet's head, but never without room for words. */
export const getBubbleBottom = (scale: number, windowHeight: number): number =>
  Math.min(Math.ceil(petBottom + scaledSpriteSize(scale).height + bubbleGap), windowHeight - leastBubbleRoom);

export interface PetInteractiveShapeOptions {
  windowWidth: number;
  windowHeight: number;
  /** The size at which the pet is shown: a plugin's override, if there is one. */
  scale: number;
  hasBubble: boolean;
  /** It shows an agent's picture or longer words, or is a plugin's, with buttons. */
  hasTallBubble?: boolean;
  hasPinned?: boolean;
  hudScale?: number;
  /** What the default pet's window carries besides. */
  isExpanded?: boolean;
  isCompactOpen?: boolean;
  isSessionOpen?: boolean;
}

/**
 * The parts of a pet's window that may take the pointer, the pet's first. Clicks beside them always belong to what lies
 * below.
 */
export function calculatePetInteractiveShape(options: PetInteractiveShapeOptions): Rect[] {
  const { windowWidth, windowHeight, hasPinned = false, hudScale = 1, isExpanded, isCompactOpen } = options;
  // Its page tells where card and pet are.
  if (options.isSessionOpen) return [{ x: 0, y: 0, width: windowWidth, height: windowHeight }];

  const sprite = scaledSpriteSize(options.scale);
  const lift = getPetWindowPinnedLift(hasPinned, hudScale);
  /** A box in the window's middle, by the distance of its bottom edge from the window's. */
  const standing = (width: number, height: number, bottom: number): Rect => ({
    x: Math.round((windowWidth - width) / 2),
    y: windowHeight - bottom - height,
    width,
    height,
  });

  const shape = [
    standing(sprite.width + 2 * petWindowHitPadding, sprite.height + 2 * petWindowHitPadding, lift),
  ];
  if (hasPinned && !isExpanded) {
    const width = Math.min(
      Math.max(0, windowWidth - 2 * hudMargin.side),
      Math.ceil(hudSize.width * hudScale),
    );
    const height = Math.min(Math.ceil(hudSize.height * hudScale) + hudMargin.bottom, windowHeight);
    shape.push(standing(width, height, 0));
  }
  // A panel stands where the bubble would.
  if (isExpanded) {
    const { width, height } = defaultPetChatPanelLayout;
    const panelBottom = calculateChatPanelBottom(sprite.height, petBottom, undefined, lift);
    const y = calculateChatPanelY(windowHeight, height, panelBottom);
    shape.push({ ...standing(width, height, 0), y });
  } else if (isCompactOpen) {
    const { maxWidth, maxHeight, horizontalInset, bottomGap } = compactComposerGeometry;
    const width = Math.min(maxWidth, Math.max(0, windowWidth - 2 * horizontalInset));
    const bottom = Math.ceil(petBottom + sprite.height + bottomGap) + lift;
    shape.push(standing(width, Math.min(maxHeight, windowHeight), bottom));
  } else if (options.hasBubble) {
    const height = Math.min(options.hasTallBubble ? tallBubbleHeight : bubbleHeight, windowHeight);
    const band = standing(windowWidth, height, getBubbleBottom(options.scale, windowHeight) + lift);
    shape.push({ ...band, y: Math.max(0, band.y) });
  }
  return shape;
}
