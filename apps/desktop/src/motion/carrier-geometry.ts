/**
 * The default pet's window carries panels above the pet and grows for them. The pet must not jump when it does, so
 * every change of size keeps the window's bottom-centre point.
 */
import type { Point, Rect, Size } from '../platform';
import { defaultPetWindowSize, wholePixel } from './geometry';

/** With the chat panel or the check-in panel. */
export const expandedPetWindowSize: Readonly<Size> = { width: 420, height: 640 };

export const defaultPetChatPanelLayout = Object.freeze({
  width: 390,
  minHeight: 220,
  maxHeight: 500,
  height: 500,
  /** Between the pet's head and the panel. */
  gap: 10,
  top: 14,
  insetX: wholePixel((expandedPetWindowSize.width - 390) / 2),
});

export const sessionPetWindowWidth = 460;
/** Room beside and below a practice session's orb for its glow. */
export const sessionOrbGlowReach = 40;
export const sessionOrbMaxRadius = Math.min(240, sessionPetWindowWidth / 2 - sessionOrbGlowReach);
export const sessionCardTopInset = 14;
export const sessionOrbCardGap = 10;
const smallestOrbRadius = 110;

/** Heights that size a session's first frame, before its card is measured. */
export const sessionBreathingCardEstimatedHeight = 268;
export const sessionGuidedBreathingCardEstimatedHeight = 328;
export const sessionGroundingCardEstimatedHeight = 534;
export const sessionPlayerCardEstimatedHeight = 190;
export const sessionPmrCardEstimatedHeight = 400;
export const sessionCardEstimatedHeight = sessionBreathingCardEstimatedHeight;

export const calculateSessionOrbRadius = (scaledSpriteHeight: number): number =>
  Math.min(Math.max(wholePixel(scaledSpriteHeight), smallestOrbRadius), sessionOrbMaxRadius);

export function calculateSessionWindowSize(
  scaledSpriteHeight: number,
  cardHeight = sessionCardEstimatedHeight,
): Size {
  const orb = 2 * calculateSessionOrbRadius(scaledSpriteHeight);
  return {
    width: sessionPetWindowWidth,
    height: sessionCardTopInset + cardHeight + sessionOrbCardGap + orb + sessionOrbGlowReach,
  };
}

/** What the largest pet with a usual card needs. */
export const carrierRoom: Readonly<Size> = calculateSessionWindowSize(sessionOrbMaxRadius);

/** How far the chat panel's bottom edge stands above the window's. */
export const calculateChatPanelBottom = (
  scaledSpriteHeight: number,
  petBottom = 22,
  gap: number = defaultPetChatPanelLayout.gap,
  pinnedLift = 0,
): number => Math.ceil(petBottom + scaledSpriteHeight + gap) + pinnedLift;

export const calculateChatPanelY = (windowHeight: number, panelHeight: number, panelBottom: number): number =>
  Math.max(0, windowHeight - panelBottom - panelHeight);

/** Where a window of another size stands, so that its bottom-centre point stays. */
function keepFeet(position: Point, from: Size, to: Size): Point {
  return {
    x: wholePixel(position.x + (from.width - to.width) / 2),
    y: wholePixel(position.y + from.height - to.height),
  };
}

export const toExpandedPosition = (
  resting: Point,
  restingSize: Size = defaultPetWindowSize,
  expandedSize: Size = expandedPetWindowSize,
): Point => keepFeet(resting, restingSize, expandedSize);

export const toCollapsedPosition = (
  expanded: Point,
  expandedSize: Size = expandedPetWindowSize,
  restingSize: Size = defaultPetWindowSize,
): Point => keepFeet(expanded, expandedSize, restingSize);

/**
 * The carrier may reach beyond the screen: what it carries makes do with the part that is seen. Only where that would be lower
 * than `leastHeight`, the pet steps down.
 */
export function calculateExpandedCarrierBounds(
  resting: Point,
  restingSize: Size,
  expandedSize: Size,
  workArea: Rect | undefined,
  leastHeight = expandedSize.height,
): Rect {
  const { width, height } = expandedSize;
  const { x, y } = keepFeet(resting, restingSize, expandedSize);
  const highest = workArea ? workArea.y + Math.min(leastHeight, workArea.height) - height : y;
  return { x, y: Math.max(y, highest), width, height };
}

export const calculateCollapsedCarrierBounds = (
  expanded: Point,
  expandedSize: Size,
  restingSize: Size,
): Rect => ({
  ...keepFeet(expanded, expandedSize, restingSize),
  width: restingSize.width,
  height: restingSize.height,
});
