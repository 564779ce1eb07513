/**
 * Room for what pets have to say: on the screen, and beside the words of others. A pet stays where its user has it, and its
 * bubble gives way as far as it can: at the top of the screen it stands beside the pet. Only for what is left the pet steps
 * aside, until it has nothing more to say, and then it steps on nobody.
 */
import { type GivenWay, type PetSeen, petBubbleGivesWay } from '../../protocol/pet-page';
import {
  areaOf,
  around,
  boundsAtRestingPosition,
  clampIntoWorkArea,
  defaultPetWindowSize,
  type Motion,
  overlap,
  petBody,
  samePoint,
  standingSize,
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
  /** It fills its whole window. */
  carriesPractice(window: DesktopWindow): boolean;
  /** Then it holds its words up before itself, and they can only go sideways. */
  carriesComposer(window: DesktopWindow): boolean;
  /** Its agent waits for an answer. */
  asksUser(window: DesktopWindow): boolean;
  petScale(): number;
  /** Then they can only go along the ground. */
  havePetsWeight(): boolean;
  /** Where a larger window is in nobody's way. */
  letsClicksThrough(): boolean;
  /** What else there is to read among pets. */
  notices(): Rect[];
}

/** Between the words of two pets. */
const gap = 6;
const marginToEdge = 4;
/** Between a pet and what it says beside it, with the bubble's tip. */
const gapToPet = 10;
const tipToCorner = 20;
/** Between a bubble's edge and its words: nobody moves for what covers no more than that. */
const padding = 4;
/** Of a bubble, beyond its box. */
const shadowReach = 16;
/** What a pet may say next. */
const likelyWords: Size = { width: 232, height: 110 };
/** What it costs to say something beside the pet, and to move the pet at all: as much as to move a bubble by so much. */
const costBeside = 60;
const costOfStep = 90;
/** What stays under a pet can be read at any time. So the pet goes no farther for that than about its own width. */
const mostForFixed = 500;
/** Of words that somebody may be reading. */
const costOfChange = 24;
/** For them to go to another side of the pet, and back with the next ones: where they stand is good enough while nothing hides them. */
const costOfHop = 200;
/** A pet's outline changes with all that it does, and its words don't bob along. */
const steadyPx = 32;
/** What most pets leave free in their frame, on each side. */
const emptyShare = 0.1;
const stage = defaultPetWindowSize;
const none = { aside: 0, up: 0 };
const noWay: GivenWay = { bubble: none, buttons: none };
type Way = GivenWay['bubble'];
type BesidePet = Exclude<Way, typeof none>;
const isBeside = (way: Way): way is BesidePet => 'side' in way;

export function createRoomForWords(deps: RoomForWordsDeps): RoomForWords {
  const { whatIsSeen, carriesPanel, asksUser } = deps;
  const { screens, engine } = deps.motion;
  const ways = new WeakMap<DesktopWindow, GivenWay & { home: Point; speaks: boolean }>();
  /** Where pets stand in their terminals instead of at home. */
  const lineEnds = new WeakMap<DesktopWindow, { terminal: string; home: Point; place: Point }>();
  /** As small as pets have been at that scale: they leap, and their outline grows with that. */
  const heights = new WeakMap<DesktopWindow, { scale: number; height: number }>();
  /** For which others have made room. */
  const panels = new WeakMap<DesktopWindow, string>();

  /** On the screen, once the pet stands at its place. */
  function wordsOf(window: DesktopWindow): Rect[] {
    const seen = whatIsSeen(window);
    if (!seen || !window.isVisible()) return [];
    if (carriesPanel(window)) return [panelOf(window, seen)];
    const { bubble, fixed } = seen;
    const boxes = bubble ? [moved(bubble, ways.get(window)?.bubble ?? none), ...fixed] : fixed;
    return boxes.map(box => at(engine.destinationOf(window), box));
  }

  /** With the pet below it. */
  function panelOf(window: DesktopWindow, { pet, fixed }: PetSeen): Rect {
    const place = engine.destinationOf(window);
    if (deps.carriesPractice(window)) return boundsAtRestingPosition(place, window.getBounds());
    return at(place, around([petBody(deps.petScale()), ...(pet ?? []), ...fixed]));
  }

  /** Whoever speaks already goes out of the way of a panel that opens, and back after it. */
  function makeRoomForPanel(window: DesktopWindow, seen: PetSeen): void {
    const panel = carriesPanel(window) ? JSON.stringify(panelOf(window, seen)) : '';
    if (panel === (panels.get(window) ?? '')) return;
    panels.set(window, panel);
    for (const other of engine.petWindows()) if (other !== window && other.isVisible()) makeRoom(other);
  }

  function makeRoom(window: DesktopWindow): void {
    const seen = whatIsSeen(window);
    if (window.isDestroyed() || !seen) return;
    makeRoomForPanel(window, seen);
    const home = engine.belongingPlaceOf(window);
    const area = inset(screens.displayAt(home).workArea, marginToEdge);
    const { home: homeBefore, speaks, ...before } = ways.get(window) ?? { ...noWay, home, speaks: false };
    function give(next: GivenWay): void {
      ways.set(window, { ...next, home, speaks: !!seen?.bubble && !carriesPanel(window) });
      if (JSON.stringify(next) !== JSON.stringify(before)) window.page.keep(petBubbleGivesWay, next);
    }
    // Where its panel has room, its words have it as well.
    if (carriesPanel(window)) {
      give({ ...before, bubble: none });
      return;
    }
    // Its next words begin where the last ones were.
    const stays = samePoint(home, homeBefore);
    const wayBefore = stays ? before.bubble : none;
    const wanted = besideLines(window, home);
    const { way, place } = findRoom(window, seen, home, wanted, area, wayBefore, stays && speaks);
    if (!window.isOffscreen())
      window.setRoom(seen.bubble ? roomFor(moved(seen.bubble, way)) : roomToCome(window, seen, home, area));
    give({ bubble: way, buttons: wayOfButtons(seen, place, area) });
    engine.motionStepAside(window, samePoint(place, home) ? undefined : place);
  }

  function heightOf(window: DesktopWindow, seen: PetSeen): number {
    const scale = deps.petScale();
    const before = heights.get(window);
    const { height } = bodyOf(seen);
    const least = before?.scale === scale ? Math.min(before.height, height) : height;
    if (height > 0) heights.set(window, { scale, height: least });
    return least;
  }

  /** A window takes a moment to grow, and words shall not wait for that. */
  function roomToCome(window: DesktopWindow, seen: PetSeen, home: Point, area: Rect): Size | null {
    const head = home.y + (seen.pet?.length ? around(seen.pet).y : stage.height);
    if (!deps.letsClicksThrough() || head - likelyWords.height >= area.y) return null;
    const words = { x: 0, y: 0, ...likelyWords };
    const widths = besidePet(window, words, seen, 0, none).map(way => roomFor(moved(words, way))?.width ?? 0);
    return { width: Math.max(...widths), height: stage.height };
  }

  /** `wanted` is where a pet would like to stand that belongs at `home`. Whoever `goesOn` speaking has stood there all the while. */
  function findRoom(
    window: DesktopWindow,
    seen: PetSeen,
    home: Point,
    wanted: Point,
    area: Rect,
    before: Way,
    goesOn: boolean,
  ) {
    const { bubble, fixed } = seen;
    if (!bubble && fixed.length === 0 && samePoint(wanted, home)) return { way: before, place: home };
    const company = engine.petWindows().filter(other => other !== window && other.isVisible());
    const bodies = company.map(other => at(engine.destinationOf(other), bodyOf(whatIsSeen(other))));
    // Whoever speaks may stand before this one.
    const others = [
      ...company.flatMap((other, index) => {
        const words = wordsOf(other);
        return words.length > 0 ? [...words, bodies[index] as Rect] : [];
      }),
      ...deps.notices(),
    ];
    const stands = engine.destinationOf(window);
    // Without what pets now and then reach for, so that nobody moves for that.
    const body = petBody(deps.petScale(), emptyShare);
    const taken = [...others, ...company.map(other => at(engine.destinationOf(other), body))];
    const head = liftedHead(seen, home, area, heightOf(window, seen));
    const hiddenBy = (box: Rect, those: readonly Rect[]) =>
      Math.max(0, ...those.map(other => areaOf(overlap(other, box))));

    function judge(way: Way, from: Point) {
      const words = bubble ? [moved(bubble, way), ...fixed] : fixed;
      const [first = body] = words;
      const place = placeInside(from, around([first, ...words, ...head]), area);
      const read = at(place, first);
      const hiddenOf = (box: Rect) => hiddenBy(inset(at(place, box), padding), others);
      const hiddenFixed = fixed.reduce((sum, box) => sum + hiddenOf(box), 0);
      const hidden =
        (bubble || fixed.length === 0 ? hiddenOf(first) : 0) +
        (samePoint(place, home) ? 0 : hiddenBy(at(place, body), taken));
      const steps = Math.abs(place.x - wanted.x) + Math.abs(place.y - wanted.y);
      const detour = isBeside(way)
        ? costBeside + hiddenBy(read, bodies) / 20
        : Math.abs(way.aside) + 1.5 * way.up;
      const cost =
        10 * hidden +
        Math.min(10 * hiddenFixed, mostForFixed) +
        detour +
        (steps > 0 ? costOfStep + 3 * steps : 0);
      // Whoever reads it shall find it where it was.
      const isAsBefore = JSON.stringify(way) === JSON.stringify(before) && samePoint(place, stands);
      const isWhereItWas = goesOn && samePoint(place, wanted) && isNear(way, before);
      const bonus = (isAsBefore ? costOfChange : 0) + (isWhereItWas ? costOfHop : 0);
      return { way, place, hidden: hidden + hiddenFixed, cost: cost - bonus };
    }
    type Choice = ReturnType<typeof judge>;
    const better = (best: Choice, next: Choice) => (next.cost < best.cost ? next : best);

    const holdsWords = deps.carriesComposer(window);
    const canGive = (way: Way) => !holdsWords || (!isBeside(way) && way.up === 0);
    const ways = bubble
      ? waysFor(window, bubble, seen, wanted, area, others, before).filter(canGive)
      : [none];
    const best = ways.map(way => judge(way, wanted)).reduce(better);
    if (best.hidden === 0) return best;
    const words = around([bubble ?? fixed[0] ?? body, ...fixed]);
    const aside = [words, body].flatMap(({ x, width }) =>
      taken.flatMap(other => [other.x + other.width + gap - x, other.x - gap - width - x]),
    );
    const above = deps.havePetsWeight() ? [] : taken.map(other => other.y - gap - body.height - body.y);
    const question = asksUser(window) ? engine.terminalOf(window) : undefined;
    // Its lines begin on the left.
    const leavesLinesFree = ({ x }: Point) =>
      !question || (x >= home.x && x + body.x + body.width <= question.x + question.width);
    const places = [home, ...aside.map(x => ({ x, y: wanted.y })), ...above.map(y => ({ x: wanted.x, y }))];
    const choose = (from: readonly Point[], best: Choice) =>
      from
        .flatMap(place => {
          const besides = bubble ? besidePet(window, bubble, seen, area.y - place.y, before) : [];
          return [none, ...besides].filter(canGive).map(way => judge(way, place));
        })
        .reduce(better, best);
    const besideLines = choose(places.filter(leavesLinesFree), best);
    // Rather over some lines than where nobody sees who asks.
    return besideLines.hidden === 0 ? besideLines : choose(places, besideLines);
  }

  /**
   * The terminal asks what the pet tells of. So the pet stands where lines end, as few of them reach that far: from the start where it
   * belongs at that side, else since its agent has asked. It stays there, for nobody likes to see it run for each question.
   */
  function besideLines(window: DesktopWindow, home: Point): Point {
    const frame = engine.terminalOf(window);
    const terminal = JSON.stringify(frame);
    const before = lineEnds.get(window);
    // Another window may cover the terminal for a while.
    if (before && samePoint(before.home, home) && (!frame || terminal === before.terminal))
      return before.place;
    lineEnds.delete(window);
    if (!frame) return home;
    const right = frame.x + frame.width;
    if (!asksUser(window) && home.x < right - stage.width) return home;
    const { x, width } = petBody(deps.petScale(), emptyShare);
    const place = { x: Math.max(home.x, right - marginToEdge - width - x), y: home.y };
    lineEnds.set(window, { terminal, home, place });
    return place;
  }

  return { makeRoom };
}

/** As it stands, where the last words stood, just inside the screen, just beside or above each of the others' words, and on both sides of the pet. */
function waysFor(
  window: DesktopWindow,
  bubble: Rect,
  seen: PetSeen,
  home: Point,
  area: Rect,
  others: readonly Rect[],
  before: Way,
): Way[] {
  const { x, y, width, height } = at(home, bubble);
  const onScreen = clampIntoWorkArea({ x, y }, { width, height }, area).x - x;
  const asides = others.flatMap(other => [other.x + other.width + gap - x, other.x - gap - width - x]);
  const ups = others.map(other => y + height + gap - other.y);
  const within = (least: number, most: number) => (length: number) =>
    Math.round(Math.min(Math.max(length, least), most));
  // As far as its tip still points at the pet.
  const farthest = window.isOffscreen() ? 0 : width / 2 - tipToCorner;
  // Words that are a little wider or narrower than the last ones mostly fit where those stood.
  const { aside, up } = isBeside(before) ? none : before;
  const sideways = [0, aside, onScreen, ...asides].map(
    within(Math.min(-bubble.x, -farthest), Math.max(stage.width - bubble.x - width, farthest)),
  );
  const upwards = [0, up, ...ups].map(within(0, Math.max(0, bubble.y)));
  const ways = sideways.flatMap(aside => upwards.map(up => ({ aside, up })));
  return [...ways, ...besidePet(window, bubble, seen, area.y - home.y, before)];
}

/** At the height of its head, as far as the words don't end below the window. `highest` is the screen's upper edge. */
function besidePet(
  window: DesktopWindow,
  bubble: Rect,
  { pet }: PetSeen,
  highest: number,
  before: Way,
): BesidePet[] {
  if (!pet?.length) return [];
  const body = around(pet);
  const foot = bubble.y + bubble.height;
  const lowest = stage.height - marginToEdge - bubble.height;
  const middle = stage.width / 2;
  const ways = (['left', 'right'] as const).map((side): BesidePet => {
    const reach = side === 'left' ? middle - body.x : body.x + body.width - middle;
    const last = isBeside(before) && before.side === side ? before : undefined;
    const top = steady(body.y, last && foot + last.below);
    const distance = Math.max(reach, steady(reach, last && last.distance - gapToPet));
    return {
      side,
      distance: Math.ceil(distance + gapToPet),
      below: Math.round(Math.min(Math.max(top, highest), lowest) - foot),
    };
  });
  // Nobody else can make its window larger.
  return window.isOffscreen() ? ways.filter(way => !roomFor(moved(bubble, way))) : ways;
}

/** Words grow and shrink, and the pet moves its arms. */
const isNear = (way: Way, before: Way): boolean =>
  isBeside(way)
    ? isBeside(before) && way.side === before.side
    : !isBeside(before) && Math.abs(way.aside - before.aside) + Math.abs(way.up - before.up) <= steadyPx;

const steady = (length: number, before = length): number =>
  Math.abs(length - before) <= steadyPx ? before : length;

const bodyOf = (seen: PetSeen | undefined): Rect =>
  seen?.pet?.length ? around(seen.pet) : { x: 0, y: 0, width: 0, height: 0 };

/** What is pinned under a pet lifts it. At the top of the screen it comes down by as much, but not anew for each of its leaps. */
function liftedHead(seen: PetSeen, home: Point, area: Rect, usualHeight: number): Rect[] {
  if (seen.fixed.length === 0 || !seen.pet?.length) return [];
  const body = bodyOf(seen);
  const lift = standingSize.height - body.y - body.height;
  const head = body.y + Math.max(0, body.height - usualHeight);
  return [{ ...body, y: Math.max(head, area.y - home.y - lift), height: 0 }];
}

/** None while it stays in its window. */
function roomFor({ x, width }: Rect): Size | null {
  const middle = stage.width / 2;
  const reach = Math.max(middle - x, x + width - middle);
  return reach > middle ? { width: 2 * (reach + shadowReach), height: stage.height } : null;
}

/** An edge of the screen may cut off the pet's buttons. Rather than over its face, they go to its other side. */
function wayOfButtons(seen: PetSeen, place: Point, area: Rect): typeof none {
  const { buttons } = seen;
  if (!buttons) return none;
  const body = bodyOf(seen);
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
