/** Where pets may stand: the connected displays, and the two ways to keep a window on them. */
import { deriveDisplayKey } from '../app';
import type { DesktopWindow, Display, Displays, Point, Rect, Size } from '../platform';
import { restingPositionOf } from './carrier';
import {
  areaOf,
  around,
  centreOf,
  clampIntoWorkArea,
  defaultPetWindowSize,
  feetOf,
  overlap,
  wholePixel,
} from './geometry';

const marginToCorner = 24;
/** Overlap on both axes from which a window counts as standing on a display. */
const minVisiblePx = 100;

export interface Screens {
  /** A display's identity, under which the pet's place on it is remembered. */
  getDisplayKey(bounds: Rect): string;
  getDisplayKeyForPosition(position: Point): string;
  getAllDisplayKeys(): string[];
  /** The bottom-right corner of the primary display. */
  getDefaultPetInitialPosition(): Point;
  isOnAnyDisplay(position: Point, size?: Size): boolean;
  /** Wholly inside the display that holds most of it. */
  clampToVisibleWorkArea(position: Point, size?: Size): Point;
  /** Free to straddle displays, but never lost between them. */
  clampToNearestDisplayIfOffscreen(position: Point, size?: Size): Point;
  /** The one of the two that the cross-display preference asks for. */
  keepOnScreen(position: Point, size?: Size): Point;
  /** How far towards a place a pet may go by itself: onto another display only with the cross-display preference. */
  withinReach(wanted: Point, from: Point): Point;
  /** Where a pet comes to rest that was let go there: over the seam of two displays it may stay, over an edge it can't. */
  comeToRest(position: Point, size: Size): Point;
  displayAt(position: Point, size?: Size): Display;
  /** Where a pet window rests, or would rest without its open panel. */
  readWindowPosition(window: DesktopWindow): Point;
  /** That position kept on screen; the initial one when there is none. */
  getSafeDefaultPetPosition(position?: Point): Point;
  setCrossDisplayRoamingEnabled(enabled: boolean): void;
  isCrossDisplayRoamingEnabled(): boolean;
}

export function createScreens(displays: Pick<Displays, 'all' | 'primary' | 'nearestTo'>): Screens {
  let crossDisplayRoaming = false;

  const displayAt = (position: Point, size: Size = defaultPetWindowSize) =>
    displays.nearestTo(centreOf(position, size));

  function isOnAnyDisplay(position: Point, size: Size = defaultPetWindowSize): boolean {
    const feet = feetOf(position, size);
    return displays.all().some(({ workArea }) => {
      const right = workArea.x + workArea.width;
      const bottom = workArea.y + workArea.height;
      if (feet.x >= workArea.x && feet.x <= right && feet.y >= workArea.y && feet.y <= bottom) return true;
      const seen = overlap(workArea, { ...position, ...size });
      return seen.width >= minVisiblePx && seen.height >= minVisiblePx;
    });
  }

  const clampToVisibleWorkArea = (position: Point, size: Size = defaultPetWindowSize) =>
    clampIntoWorkArea(position, size, displayAt(position, size).workArea);

  function clampToNearestDisplayIfOffscreen(position: Point, size: Size = defaultPetWindowSize): Point {
    const rounded = { x: wholePixel(position.x), y: wholePixel(position.y) };
    if (isOnAnyDisplay(position, size)) return rounded;
    return clampIntoWorkArea(rounded, size, displays.nearestTo(feetOf(rounded, size)).workArea);
  }

  const keepOnScreen = (position: Point, size?: Size) =>
    crossDisplayRoaming
      ? clampToNearestDisplayIfOffscreen(position, size)
      : clampToVisibleWorkArea(position, size);

  function comeToRest(position: Point, size: Size): Point {
    if (!crossDisplayRoaming || !isOnAnyDisplay(position, size)) return keepOnScreen(position, size);
    const areas = displays.all().map(({ workArea }) => workArea);
    return clampIntoWorkArea(
      position,
      size,
      around(areas.filter(area => areaOf(overlap(area, { ...position, ...size })) > 0)),
    );
  }

  function getDefaultPetInitialPosition(): Point {
    const { workArea } = displays.primary();
    return {
      x: wholePixel(workArea.x + workArea.width - defaultPetWindowSize.width - marginToCorner),
      y: wholePixel(workArea.y + workArea.height - defaultPetWindowSize.height - marginToCorner),
    };
  }

  return {
    getDisplayKey: deriveDisplayKey,
    getDisplayKeyForPosition: position => deriveDisplayKey(displayAt(position).bounds),
    getAllDisplayKeys: () => displays.all().map(display => deriveDisplayKey(display.bounds)),
    getDefaultPetInitialPosition,
    isOnAnyDisplay,
    clampToVisibleWorkArea,
    clampToNearestDisplayIfOffscreen,
    keepOnScreen,
    withinReach: (wanted, from) =>
      crossDisplayRoaming
        ? clampToNearestDisplayIfOffscreen(wanted)
        : clampIntoWorkArea(wanted, defaultPetWindowSize, displayAt(from).workArea),
    comeToRest,
    displayAt,
    readWindowPosition: window => keepOnScreen(restingPositionOf(window.getBounds())),
    getSafeDefaultPetPosition: (position = getDefaultPetInitialPosition()) => keepOnScreen(position),
    setCrossDisplayRoamingEnabled(enabled) {
      crossDisplayRoaming = enabled;
    },
    isCrossDisplayRoamingEnabled: () => crossDisplayRoaming,
  };
}
