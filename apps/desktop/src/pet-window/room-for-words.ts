/**
 * Room for what pets have to say: on the screen, and beside the words of others. A pet stays where its user has it, and its
 * bubble gives way as far as it can: at the top of the screen it stands beside the pet. Only for what is left the pet steps
 * aside, until it has nothing more to say.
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
import type { DesktopWindow, Point, Rect, Size } from '../platform';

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
  /** Where a larger window is in nobody's way. */
  letsClicksThrough(): boolean;
  /** What else there is to read among pets. */
  notices(): DesktopWindow[];
}

/** Between the words of two pets. */
const gap = 6;
const marginToEdge = 4;
/** Between a pet and what it says beside it, with the bubble's tip. */
const gapToPet = 10;
/** Of a bubble, beyond its box. */
const shadowReach = 16;
/** What a pet may say next. */
const likelyWords: Size = { width: 232, height: 110 };
/** What it costs to say something beside the pet, and to move the pet at all: as much as to move a bubble by so much. */
const costBeside = 60;
const costOfStep = 90;
/** Of words that somebody may be reading. */
const costOfChange = 24;
const stage = defaultPetWindowSize;
const none = { aside: 0, up: 0 };
const noWay: GivenWay = { bubble: none, buttons: none };
type Way = GivenWay['bubble'];
type BesidePet = Exclude<Way, typeof none>;
const isBeside = (way: Way): way is BesidePet => 'side' in way;

export function createRoomForWords(deps: RoomForWordsDeps): RoomForWords {
  const { whatIsSeen, carriesPanel, asksUser } = deps;
  const { screens, engine } = deps.motion;
  const ways = new WeakMap<DesktopWindow, GivenWay & { home: Point }>();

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
    const { home: homeBefore, ...before } = ways.get(window) ?? { ...noWay, home };
    // Its next words begin where the last ones were.
    const wayBefore = samePoint(home, homeBefore) ? before.bubble : none;
    const { way, place } = findRoom(window, seen, besideQuestion(window, seen, home), area, wayBefore);
    const next = { bubble: way, buttons: wayOfButtons(seen, place, area) };
    ways.set(window, { ...next, home });
    if (!window.isOffscreen())
      window.setRoom(seen.bubble ? roomFor(moved(seen.bubble, way)) : roomToCome(seen, home, area));
    if (JSON.stringify(next) !== JSON.stringify(before)) window.page.keep(petBubbleGivesWay, next);
    engine.motionStepAside(window, samePoint(place, home) ? undefined : place);
  }

  /** A window takes a moment to grow, and words shall not wait for that. */
  function roomToCome(seen: PetSeen, home: Point, area: Rect): Size | null {
    const head = home.y + (seen.pet?.length ? around(seen.pet).y : stage.height);
    if (!deps.letsClicksThrough() || head - likelyWords.height >= area.y) return null;
    const words = { x: 0, y: 0, ...likelyWords };
    const widths = besidePet(words, seen, 0).map(way => roomFor(moved(words, way))?.width ?? 0);
    return { width: Math.max(...widths), height: stage.height };
  }

  function findRoom(window: DesktopWindow, seen: PetSeen, home: Point, area: Rect, before: Way) {
    const { bubble, fixed } = seen;
    if (!bubble && fixed.length === 0) return { way: before, place: home };
    const company = engine.petWindows().filter(other => other !== window && other.isVisible());
    // Whoever speaks may stand before this one.
    const others = [
      ...company.flatMap(other => {
        const words = wordsOf(other);
        return words.length > 0 ? [...words, bodyOf(other)] : [];
      }),
      ...deps.notices().map(notice => notice.getBounds()),
    ];
    const bodies = company.map(bodyOf);
    const stands = engine.destinationOf(window);

    function judge(way: Way, from: Point) {
      const boxes = bubble ? [moved(bubble, way), ...fixed] : fixed;
      const place = placeInside(from, around(boxes), area);
      const hiddenOf = (those: readonly Rect[]) =>
        Math.max(0, ...those.map(other => areaOf(overlap(other, at(place, boxes[0] as Rect)))));
      const hidden = hiddenOf(others);
      const steps = Math.abs(place.x - home.x) + Math.abs(place.y - home.y);
      const detour = isBeside(way) ? costBeside + hiddenOf(bodies) / 20 : Math.abs(way.aside) + 1.5 * way.up;
      const cost = 10 * hidden + detour + (steps > 0 ? costOfStep + 3 * steps : 0);
      // Whoever reads it shall find it where it was.
      const isAsBefore = JSON.stringify(way) === JSON.stringify(before) && samePoint(place, stands);
      return { way, place, hidden, cost: cost - (isAsBefore ? costOfChange : 0) };
    }
    type Choice = ReturnType<typeof judge>;
    const better = (best: Choice, next: Choice) => (next.cost < best.cost ? next : best);

    const ways = bubble ? waysFor(window, bubble, seen, home, area, others) : [none];
    const best = ways.map(way => judge(way, home)).reduce(better);
    if (best.hidden === 0) return best;
    const words = at(home, around(bubble ? [bubble, ...fixed] : fixed));
    const steps = others.flatMap(other => [
      other.x + other.width + gap - words.x,
      other.x - gap - words.width - words.x,
    ]);
    return steps.map(x => judge(none, { x: home.x + x, y: home.y })).reduce(better, best);
  }

  function bodyOf(window: DesktopWindow): Rect {
    const { pet } = whatIsSeen(window) ?? {};
    return at(engine.destinationOf(window), pet?.length ? around(pet) : { x: 0, y: 0, width: 0, height: 0 });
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

/** As it stands, just inside the screen, just beside or above each of the others' words, and on both sides of the pet. */
function waysFor(
  window: DesktopWindow,
  bubble: Rect,
  seen: PetSeen,
  home: Point,
  area: Rect,
  others: readonly Rect[],
): Way[] {
  const { x, y, width, height } = at(home, bubble);
  const onScreen = clampIntoWorkArea({ x, y }, { width, height }, area).x - x;
  const asides = others.flatMap(other => [other.x + other.width + gap - x, other.x - gap - width - x]);
  const ups = others.map(other => y + height + gap - other.y);
  const within = (least: number, most: number) => (length: number) =>
    Math.round(Math.min(Math.max(length, least), most));
  const sideways = [0, onScreen, ...asides].map(within(-bubble.x, stage.width - bubble.x - width));
  const upwards = [0, ...ups].map(within(0, Math.max(0, bubble.y)));
  const ways = sideways.flatMap(aside => upwards.map(up => ({ aside, up })));
  const besides = besidePet(bubble, seen, area.y - home.y);
  // Nobody else can make its window larger.
  return [...ways, ...(window.isOffscreen() ? besides.filter(way => !roomFor(moved(bubble, way))) : besides)];
}

/** At the height of its head, as far as the words don't end below the window. `highest` is the screen's upper edge. */
function besidePet({ y, height }: Rect, { pet }: PetSeen, highest: number): BesidePet[] {
  if (!pet?.length) return [];
  const body = around(pet);
  const top = Math.min(Math.max(body.y, highest), stage.height - marginToEdge - height);
  const below = Math.round(top - y - height);
  const middle = stage.width / 2;
  return [
    { side: 'left', distance: Math.ceil(middle - body.x + gapToPet), below },
    { side: 'right', distance: Math.ceil(body.x + body.width - middle + gapToPet), below },
  ];
}

/** None while it stays in its window. */
function roomFor({ x, width }: Rect): Size | null {
  const middle = stage.width / 2;
  const reach = Math.max(middle - x, x + width - middle);
  return reach > middle ? { width: 2 * (reach + shadowReach), height: stage.height } : null;
}

/** An edge of the screen may cut off the pet's buttons. Rather than over its face, they go to its other side. */
function wayOfButtons({ buttons, pet }: PetSeen, place: Point, area: Rect): typeof none {
  if (!buttons) return none;
  const body = pet?.length ? around(pet) : { x: 0, y: 0, width: 0, height: 0 };
  const mirrored = { ...buttons, x: stage.width - buttons.x - buttons.width };
  const ways = [buttons, mirrored].map(box => {
    const inside = clampIntoWorkArea(at(place, box), box, area);
    const way = { aside: inside.x - place.x - buttons.x, up: place.y + buttons.y - inside.y };
    return { way, hidden: areaOf(overlap(body, moved(buttons, way))) };
  });
  return ways.reduce((best, next) => (next.hidden < best.hidden ? next : best)).way;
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

function moved(box: Rect, way: Way): Rect {
  if (!isBeside(way)) return { ...box, x: box.x + way.aside, y: box.y - way.up };
  const x = way.side === 'left' ? stage.width / 2 - way.distance - box.width : stage.width / 2 + way.distance;
  return { ...box, x, y: box.y + box.height + way.below };
}
