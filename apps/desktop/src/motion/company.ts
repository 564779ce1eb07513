/** Pets that come to one spot step aside, so that none stands behind another, where nobody finds it. */
import { codexV1SpriteLayout } from '../../protocol/atlas';
import type { DesktopWindow, Point, Rect, Size } from '../platform';
import {
  areaOf,
  clampBody,
  clampIntoTerminal,
  defaultPetWindowSize,
  overlap,
  petBody,
  samePoint,
  wholePixel,
} from './geometry';
import type { OwnPlaces } from './own-places';
import type { Screens } from './screens';

export interface Company {
  /** The free place nearest to the wanted one, in a terminal's frame or on the screen. `own` is the window that shall stand there. */
  findRoom(wanted: Point, terminal?: Rect, own?: DesktopWindow): Point;
  /** A free place for a pet that stands before this, so that it doesn't any more. None where that's all the screen. */
  findRoomBeside(frame: Rect, window: DesktopWindow): Point | undefined;
  /** For a pet that only comes. */
  findRoomOutside(frame: Rect, wanted: Point): Point | undefined;
  /** A pet has come back to its own place. Whoever would hide most of it, or be hidden, steps aside. */
  makeWayFor(window: DesktopWindow): void;
  /**
   * Puts a pet back where its user had it, else where it can be seen, and answers from where to where it moved. One that the
   * user holds, or that flies, is left alone; one that stands there already doesn't step aside.
   */
  putBack(window: DesktopWindow, wanted?: Point, terminal?: Rect): { from: Point; to: Point } | undefined;
}

export interface CompanyDeps {
  /** The frame of the terminal that holds a pet. */
  terminalOf(window: DesktopWindow): Rect | undefined;
  /** It walks there, and belongs there from now on. */
  sendTo(window: DesktopWindow, place: Point): void;
  screens: Screens;
  petWindows(): DesktopWindow[];
  /** Where a pet belongs, or is on its way to. */
  placeOf(window: DesktopWindow): Point;
  /** It belongs there then, wherever it was on its way to. */
  put(window: DesktopWindow, place: Point): void;
  ownPlaces: OwnPlaces;
  /** What is drawn of the pet, from the corner of its window at rest. */
  bodyOf(window: DesktopWindow): Rect;
  isBusy(window: DesktopWindow): boolean;
  petScale(): number;
  /** Then none stays above another. */
  haveWeight(): boolean;
}

export function createCompany(deps: CompanyDeps): Company {
  const { screens, petWindows, placeOf, isBusy, petScale, ownPlaces, bodyOf } = deps;
  /** Where pets stand before others for want of room. They step aside as soon as there is some. */
  const crowded = new WeakMap<DesktopWindow, Point>();

  function findRoom(
    wanted: Point,
    terminal?: Rect,
    own?: DesktopWindow,
    isAllowed = (_place: Point) => true,
  ): Point | undefined {
    const area = terminal ?? screens.displayAt(wanted).workArea;
    const body = petBody(petScale());
    const keepInside = (place: Point) =>
      terminal ? clampIntoTerminal(place, defaultPetWindowSize, terminal) : clampBody(place, body, area);
    const others = petWindows().flatMap(window => (window === own ? [] : placeOf(window)));
    const { frameWidth, frameHeight } = codexV1SpriteLayout;
    // Where there is no room for whole pets, half of each can still be seen.
    for (const share of [1, 1 / 2, 1 / 4]) {
      const pet = { width: frameWidth * petScale() * share, height: frameHeight * petScale() * share };
      const isFree = (place: Point) =>
        others.every(({ x, y }) => Math.abs(x - place.x) >= pet.width || Math.abs(y - place.y) >= pet.height);
      const highest = deps.haveWeight() ? 0 : area.height;
      for (const place of placesAround(wanted, pet, area, keepInside, highest))
        if (isFree(place) && isAllowed(place)) return place;
    }
    return undefined;
  }

  function standsOutside(frame: Rect): (place: Point) => boolean {
    const body = petBody(petScale());
    return ({ x, y }) => areaOf(overlap({ ...body, x: x + body.x, y: y + body.y }, frame)) === 0;
  }

  function makeWay(window: DesktopWindow, from: Point, wanted: Point, terminal?: Rect): Point {
    const tooClose = crowded.get(window);
    const isCrowded = tooClose !== undefined && samePoint(from, tooClose);
    // A smaller screen has pushed pets with weight together by now.
    const isPushed =
      !terminal &&
      !ownPlaces.areDisplaysAsBefore(window) &&
      !samePoint(from, ownPlaces.lastPlaceOf(window) ?? from);
    if (samePoint(from, wanted) && !isCrowded && !isPushed) return from;
    const room = findRoom(wanted, terminal, window);
    if (room) crowded.delete(window);
    else crowded.set(window, wanted);
    return room ?? wanted;
  }

  return {
    findRoom: (wanted, terminal, own) => findRoom(wanted, terminal, own) ?? wanted,
    findRoomBeside(frame, window) {
      const isBeside = standsOutside(frame);
      const stands = placeOf(window);
      return isBusy(window) || isBeside(stands) ? undefined : findRoom(stands, undefined, window, isBeside);
    },
    findRoomOutside: (frame, wanted) => findRoom(wanted, undefined, undefined, standsOutside(frame)),
    makeWayFor(window) {
      const body = petBody(petScale());
      const place = { ...body, ...placeOf(window) };
      for (const other of petWindows()) {
        const stands = placeOf(other);
        const hidden = areaOf(overlap({ ...body, ...stands }, place));
        if (other === window || isBusy(other) || hidden <= areaOf(body) / 2) continue;
        const room = findRoom(stands, deps.terminalOf(other), other);
        if (room) deps.sendTo(other, room);
      }
    },
    putBack(window, wanted = screens.findAgain(placeOf(window)), terminal) {
      if (isBusy(window)) return undefined;
      const from = placeOf(window);
      const own =
        terminal || ownPlaces.areDisplaysAsBefore(window) ? undefined : ownPlaces.ownPlaceOf(window);
      const room = own ?? makeWay(window, from, wanted, terminal);
      const to = terminal ? room : screens.comeToRest(room, bodyOf(window));
      if (!terminal) ownPlaces.keepPlace(window, to);
      if (samePoint(from, to)) return undefined;
      deps.put(window, to);
      return { from, to };
    },
  };
}

/** In steps of a pet's size: first along the ground. */
function* placesAround(
  wanted: Point,
  step: Size,
  area: Size,
  keepInside: (place: Point) => Point,
  highest: number,
): Generator<Point> {
  yield wanted;
  // A smaller screen pushes pets in from beyond its edges, and they are still on their way.
  const inside = keepInside(wanted);
  for (let up = 0; up <= highest; up += step.height)
    for (let aside = 0; aside <= area.width; aside += step.width)
      for (const [x, y] of [
        [-aside, -up],
        [aside, -up],
        [-aside, up],
        [aside, up],
      ] as const) {
        const place = { x: wholePixel(inside.x + x), y: wholePixel(inside.y + y) };
        if (samePoint(place, keepInside(place))) yield place;
      }
}
