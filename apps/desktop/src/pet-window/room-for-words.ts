/**
 * Room for what pets have to say: on the screen, and beside the words of others. A pet stays where its user has it, and its
 * bubble gives way as far as it can: at the top of the screen the pet holds it up before itself. Only for what is left the pet
 * steps aside, until it has nothing more to say.
 */
import { type GivenWay, type PetSeen, petBubbleGivesWay } from '../../protocol/pet-page';
import {
  areaOf,
  around,
  clampIntoWorkArea,
  defaultPetWindowSize,
  type Motion,
  overlap,
  samePoint,
} from '../motion';
import type { DesktopWindow, Point, Rect } from '../platform';

export interface RoomForWords {
  /** For a pet that has something new to say, or stands elsewhere. */
  makeRoom(window: DesktopWindow): void;
}

export interface RoomForWordsDeps {
  motion: Pick<Motion, 'screens' | 'engine'>;
  whatIsSeen(window: DesktopWindow): PetSeen | undefined;
  /** Then its panel has the room that it needs. */
  carriesPanel(window: DesktopWindow): boolean;
  /** Its agent waits for an answer. */
  asksUser(window: DesktopWindow): boolean;
  /** What lies over pets, and may for hours. */
  whatCoversPets(): Rect[];
}

/** Between the words of two pets. */
const gap = 6;
const marginToEdge = 4;
/** What it costs to hide the pet's feet: as much as to move the pet by a third of that. */
const costBeforePet = 60;
const none = { aside: 0, up: 0 };
const noWay: GivenWay = { bubble: none, buttons: none };
type Way = GivenWay['bubble'];

export function createRoomForWords(deps: RoomForWordsDeps): RoomForWords {
  const { whatIsSeen, carriesPanel, asksUser } = deps;
  const { screens, engine } = deps.motion;
  const ways = new WeakMap<DesktopWindow, GivenWay>();

  /** On the screen, once the pet stands at its place. */
  function wordsOf(window: DesktopWindow): Rect[] {
    const seen = whatIsSeen(window);
    if (!seen || !window.isVisible()) return [];
    const { bubble, fixed } = seen;
    const boxes = bubble ? [moved(bubble, ways.get(window)?.bubble ?? none), ...fixed] : fixed;
    return boxes.map(box => at(engine.destinationOf(window), box));
  }

  function makeRoom(window: DesktopWindow): void {
    const seen = whatIsSeen(window);
    if (window.isDestroyed() || !seen || carriesPanel(window)) return;
    const home = engine.belongingPlaceOf(window);
    const area = inset(screens.displayAt(home).workArea, marginToEdge);
    const before = ways.get(window) ?? noWay;
    const { way, place } = findRoom(window, seen, besideQuestion(window, seen, home), area, before.bubble);
    const next = { bubble: way, buttons: seen.buttons ? wayInside(at(place, seen.buttons), area) : none };
    ways.set(window, next);
    if (JSON.stringify(next) !== JSON.stringify(before)) window.page.keep(petBubbleGivesWay, next);
    engine.motionStepAside(window, samePoint(place, home) ? undefined : place);
  }

  function findRoom(window: DesktopWindow, seen: PetSeen, home: Point, area: Rect, before: Way) {
    const { bubble, fixed } = seen;
    if (!bubble && fixed.length === 0) return { way: none, place: home };
    const others = [
      ...engine.petWindows().flatMap(other => (other === window ? [] : wordsOf(other))),
      ...deps.whatCoversPets(),
    ];
    const choices = (bubble ? waysFor(bubble, seen, home, area, others) : [none]).map(way => {
      const boxes = bubble ? [moved(bubble, way), ...fixed] : fixed;
      const place = placeInside(home, around(boxes), area);
      const hidden = others.map(other => areaOf(overlap(other, at(place, boxes[0] as Rect))));
      const detour =
        Math.abs(way.aside) +
        (way.up < 0 ? costBeforePet : 1.5 * way.up) +
        3 * (Math.abs(place.x - home.x) + Math.abs(place.y - home.y));
      const isSame = way.aside === before.aside && way.up === before.up;
      // Whoever reads it shall find it where it was.
      return { way, place, cost: 10 * Math.max(0, ...hidden) + detour - (isSame ? 24 : 0) };
    });
    return choices.reduce((best, next) => (next.cost < best.cost ? next : best));
  }

  /** The terminal asks what the pet tells of. So the pet stands where lines end, as few of them reach that far. */
  function besideQuestion(window: DesktopWindow, { pet }: PetSeen, home: Point): Point {
    const terminal = asksUser(window) ? engine.terminalOf(window) : undefined;
    if (!terminal || !pet?.length) return home;
    const { x, width } = around(pet);
    return { x: Math.max(home.x, terminal.x + terminal.width - marginToEdge - width - x), y: home.y };
  }

  return { makeRoom };
}

/**
 * Where the bubble stays in its window: as it stands, just inside the screen, just beside or above each of the others' words, and
 * before the pet.
 */
function waysFor(bubble: Rect, seen: PetSeen, home: Point, area: Rect, others: readonly Rect[]): Way[] {
  const { x, y, width, height } = at(home, bubble);
  const onScreen = clampIntoWorkArea({ x, y }, { width, height }, area).x - x;
  const asides = others.flatMap(other => [other.x + other.width + gap - x, other.x - gap - width - x]);
  const ups = others.map(other => y + height + gap - other.y);
  const within = (least: number, most: number) => (length: number) =>
    Math.round(Math.min(Math.max(length, least), most));
  const sideways = [0, onScreen, ...asides].map(
    within(-bubble.x, defaultPetWindowSize.width - bubble.x - width),
  );
  const upwards = [0, ...ups].map(within(0, Math.max(0, bubble.y)));
  return sideways.flatMap(aside => [...upwards, ...beforePet(bubble, seen)].map(up => ({ aside, up })));
}

/** A few words leave its face free. */
function beforePet({ y, height }: Rect, { pet, fixed }: PetSeen): number[] {
  if (!pet?.length || fixed.length > 0) return [];
  const body = around(pet);
  const top = defaultPetWindowSize.height - marginToEdge - height;
  return top >= body.y + body.height / 2 ? [Math.round(y - top)] : [];
}

/** An edge of the screen may cut off the pet's buttons. */
function wayInside({ x, y, ...size }: Rect, area: Rect): Way {
  const inside = clampIntoWorkArea({ x, y }, size, area);
  return { aside: inside.x - x, up: y - inside.y };
}

/** As near as possible to the pet's own place. */
function placeInside(home: Point, words: Rect, area: Rect): Point {
  const { x, y, ...size } = at(home, words);
  const inside = clampIntoWorkArea({ x, y }, size, area);
  return { x: home.x + inside.x - x, y: home.y + inside.y - y };
}

const inset = ({ x, y, width, height }: Rect, by: number): Rect => ({
  x: x + by,
  y: y + by,
  width: width - 2 * by,
  height: height - 2 * by,
});
const at = (place: Point, box: Rect): Rect => ({ ...box, x: place.x + box.x, y: place.y + box.y });
const moved = (box: Rect, { aside, up }: Way): Rect => ({ ...box, x: box.x + aside, y: box.y - up });
