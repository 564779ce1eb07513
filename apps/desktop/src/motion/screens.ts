/** Where pets may stand: the connected displays, and the two ways to keep a window on them. */
import { deriveDisplayKey } from '../app';
import type { DesktopWindow, Display, Displays, Point, Rect, Size } from '../platform';
import { restingPositionOf } from './carrier';
import {
  areaOf,
  around,
  centreOf,
  clampBody,
  clampIntoWorkArea,
  defaultPetWindowSize,
  feetOf,
  overlap,
  petBody,
  samePoint,
  wholePixel,
} from './geometry';

const marginToCorner = 24;
/** What any pet may leave free in its frame, on each side. */
const emptyShare = 0.4;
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
  /**
   * Where a pet comes to rest that was let go there: anywhere, as long as its whole body is seen. `body` is its place in its
   * window. Over the seam of two displays it may stay, if it may go from one to the other by itself.
   */
  comeToRest(position: Point, body: Rect): Point;
  /** Where a pet stands that once had this place: still there, or as near as it can be seen. So corners stay corners. */
  findAgain(position: Point): Point;
  /** The one on which a pet stands. */
  displayAt(position: Point): Display;
  /** Where a pet window rests, or would rest without its open panel. */
  readWindowPosition(window: DesktopWindow): Point;
  /** That position kept on screen; the initial one when there is none. */
  getSafeDefaultPetPosition(position?: Point): Point;
  setCrossDisplayRoamingEnabled(enabled: boolean): void;
  isCrossDisplayRoamingEnabled(): boolean;
}

export function createScreens(
  displays: Pick<Displays, 'all' | 'primary' | 'nearestTo'>,
  petScale: () => number,
): Screens {
  let crossDisplayRoaming = false;

  /** At the top of a screen, most of the window is above it. */
  const displayAt = (position: Point) => {
    const { x, y, width, height } = petBody(petScale());
    return displays.nearestTo(centreOf({ x: position.x + x, y: position.y + y }, { width, height }));
  };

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
    clampIntoWorkArea(position, size, displays.nearestTo(centreOf(position, size)).workArea);

  function clampToNearestDisplayIfOffscreen(position: Point, size: Size = defaultPetWindowSize): Point {
    const rounded = { x: wholePixel(position.x), y: wholePixel(position.y) };
    if (isOnAnyDisplay(position, size)) return rounded;
    return clampIntoWorkArea(rounded, size, displays.nearestTo(feetOf(rounded, size)).workArea);
  }

  const keepOnScreen = (position: Point, size?: Size) =>
    crossDisplayRoaming
      ? clampToNearestDisplayIfOffscreen(position, size)
      : clampToVisibleWorkArea(position, size);

  function comeToRest({ x, y }: Point, body: Rect): Point {
    const seen = { ...body, x: x + body.x, y: y + body.y };
    const areas = displays.all().map(({ workArea }) => workArea);
    const touched = crossDisplayRoaming ? areas.filter(area => areaOf(overlap(area, seen)) > 0) : [];
    const { workArea } = displays.nearestTo(centreOf(seen, seen));
    return clampBody({ x, y }, body, touched.length > 0 ? around(touched) : workArea);
  }

  function findAgain(position: Point): Point {
    const place = { x: wholePixel(position.x), y: wholePixel(position.y) };
    const isSeen = samePoint(comeToRest(place, petBody(petScale(), emptyShare)), place);
    return isSeen ? place : comeToRest(place, petBody(petScale()));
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
    findAgain,
    displayAt,
    readWindowPosition: window => findAgain(restingPositionOf(window.getBounds())),
    getSafeDefaultPetPosition: (position = getDefaultPetInitialPosition()) => findAgain(position),
    setCrossDisplayRoamingEnabled(enabled) {
      crossDisplayRoaming = enabled;
    },
    isCrossDisplayRoamingEnabled: () => crossDisplayRoaming,
  };
}
