/**
 * Pets that move by themselves: eased moves, following the pointer, falling with a bounce. One clock drives them, and
 * it stops while all pets rest. A pet that is dragged or thrown is left alone.
 */
import timers from 'node:timers/promises';
import type { DesktopWindow, Displays, Point, Rect, Stop } from '../platform';
import { placePetWindow, restingPositionOf } from './carrier';
import {
  clampIntoTerminal,
  defaultPetWindowSize,
  grownBody,
  isFinitePoint,
  petWindowHitPadding,
  samePoint,
  standingSize,
  wholePixel,
} from './geometry';
import type { OwnPlaces } from './own-places';
import type { Screens } from './screens';
import { type Ticker, tickMs } from './ticker';

/** px per tick, gained in each tick. */
const gravity = 2.2;
const maxFallSpeed = 48;
const minBounceSpeed = 6;
/** A pet that got all its speed back would never rest. */
const mostBounce = 0.95;
/** Where a following pet holds the pointer, from its window's corner. */
const pointerAnchor = { x: 170, y: 294 };
const steppedMoveIntervalMs = 33;
/** The share of its way back that a pet beyond its bounds still has before it after one tick. */
const stillOutside = 0.86;
/** px per tick that a gliding pet gains in each tick, until it has to slow down. */
const glideGain = 2;

export type MotionEasing = 'linear' | 'ease-in' | 'ease-out' | 'ease-in-out';
/** Asked each time, so that a replaced window is picked up at once. */
export type PetWindowAccessor = () => DesktopWindow | undefined;

export interface MotionMoveOptions {
  durationMs?: number;
  easing?: MotionEasing;
  /** Asked at every step: once it says no, the move ends where it is. */
  goesOn?(): boolean;
}

/**
 * Pets are known by their handle: "default", "agent:" or "pinned:" and the pet's id, "lan:" and the host's name,
 * "plugin-pet-" and a counter. Positions are those of a window at rest, whatever panel it carries.
 */
export interface MotionEngine {
  registerPet(petHandleId: string, accessor: PetWindowAccessor): void;
  unregisterPet(petHandleId: string): void;
  /** Settles when the move has ended: true if the pet has arrived, false if it was replaced, stopped or had no window. */
  motionMoveTo(
    petHandleId: string,
    accessor: PetWindowAccessor,
    target: Point,
    options?: MotionMoveOptions,
  ): Promise<boolean>;
  motionSetFollowCursor(
    petHandleId: string,
    accessor: PetWindowAccessor,
    options: { enabled: boolean; lag?: number },
  ): void;
  motionSetPhysics(
    petHandleId: string,
    accessor: PetWindowAccessor,
    options: { gravity: boolean; bounce?: number },
  ): void;
  motionStop(petHandleId: string): void;
  motionStopAll(): void;
  petWindows(): DesktopWindow[];
  /**
   * The user has let go of a pet: it stays there. What of it is beyond its screen or terminal slides back in. One that hasn't
   * moved in the hand goes on as before.
   */
  motionReturn(window: DesktopWindow, hasMoved?: boolean): void;
  /**
   * From now on a pet is drawn so many times as large. What of it would be beyond its screen slides back in, for as long as it
   * is so large.
   */
  motionGrow(window: DesktopWindow, times: number): void;
  /**
   * What a pet says or carries needs room: it glides there, and belongs where it was. With no place it goes back, unless
   * anybody has moved it since.
   */
  motionStepAside(window: DesktopWindow, to: Point | undefined): void;
  /** From now on it belongs there, whatever it had to say elsewhere. In a terminal it stays as far aside as it stands, and goes on if it was on its way. */
  motionPut(window: DesktopWindow, place: Point): void;
  /** The same for one that shall glide there. */
  motionSend(window: DesktopWindow, place: Point): void;
  /** Where a pet belongs: where it stands, glides to, or stood before it stepped aside. */
  belongingPlaceOf(window: DesktopWindow): Point;
  /** Where it stands, or glides to. */
  destinationOf(window: DesktopWindow): Point;
  /** The terminal's frame that holds it now. */
  terminalOf(window: DesktopWindow): Rect | undefined;
  /** A pet has come to rest, whoever moved it. Answers where it belongs. */
  motionRested(window: DesktopWindow): Point;
  /** A pet that rests on its floor sleeps: call this when what confines it has changed. */
  motionWake(petHandleId: string): void;
}

export interface MotionEngineDeps {
  displays: Pick<Displays, 'pointer' | 'seesPointer' | 'on'>;
  screens: Screens;
  ticker: Ticker;
  /** A terminal's frame that holds the pet now. */
  getEffectiveConfinementBounds(petHandleId: string): Rect | undefined;
  /** While it says no, they neither walk nor follow the pointer, but still fall. */
  mayPetsWalk(): boolean;
  /** Dragged or thrown: another hand moves the window. */
  isHeld(window: DesktopWindow): boolean;
  ownPlaces: OwnPlaces;
  /** What is drawn of the pet, from the corner of its window at rest. */
  bodyOf(window: DesktopWindow): Rect;
}

interface Move {
  from: Point;
  to: Point;
  elapsedMs: number;
  durationMs: number;
  ease(progress: number): number;
  goesOn(): boolean;
  /** Driven by the clock instead of its own steps. */
  blended: boolean;
  finish(hasArrived: boolean): void;
}

interface Pet {
  accessor: PetWindowAccessor;
  follow?: { lag: number };
  /** `vy` in px per tick, downward. */
  physics?: { bounce: number; vy: number };
  move?: Move;
  /** `speed` in px per tick. */
  glide?: { to: Point; speed: number } | undefined;
  /** By itself, from where its user had it. */
  hasWalked?: boolean;
  /** From where it has stepped aside, and to where. */
  aside?: { from: Point; to: Point } | undefined;
  /** The same of one that was too large for its place: made smaller again, it goes back. */
  grown?: { from: Point; to: Point } | undefined;
  /** What whole pixels left over, for the next tick. */
  remainder: Point;
  /** Set while the pet sleeps: ends its wait for a reason to move. */
  stopWaiting?: Stop;
}

export function createMotionEngine(deps: MotionEngineDeps): MotionEngine {
  const { displays, screens, ticker, getEffectiveConfinementBounds, mayPetsWalk, isHeld, ownPlaces, bodyOf } =
    deps;
  const pets = new Map<string, Pet>();
  let stopTicking: Stop | undefined;

  function petOf(petHandleId: string, accessor: PetWindowAccessor): Pet {
    const known = pets.get(petHandleId);
    if (known) known.accessor = accessor;
    const pet = known ?? { accessor, remainder: { x: 0, y: 0 } };
    pets.set(petHandleId, pet);
    return pet;
  }

  const findPet = (window: DesktopWindow) =>
    [...pets].find(([, { accessor }]) => accessor() === window) ?? (['', undefined] as const);

  const movesByItself = (pet: Pet) => Boolean(pet.follow || pet.physics || pet.glide);
  const needsTicks = (pet: Pet) => movesByItself(pet) || pet.move?.blended === true;

  function wake(pet: Pet): void {
    pet.stopWaiting?.();
    pet.stopWaiting = undefined;
    if (needsTicks(pet)) stopTicking ??= ticker.add(tick);
  }

  function sleep(pet: Pet, window: DesktopWindow): void {
    const rouse = () => wake(pet);
    const stops = [
      window.on('move', rouse),
      window.on('show', rouse),
      displays.on('added', rouse),
      displays.on('removed', rouse),
      displays.on('changed', rouse),
    ];
    pet.stopWaiting = () => {
      for (const stop of stops) stop();
    };
  }

  function endMove(pet: Pet, hasArrived = false): void {
    const { move } = pet;
    pet.move = undefined;
    move?.finish(hasArrived);
  }

  function stopPet(pet: Pet): void {
    pet.follow = undefined;
    pet.physics = undefined;
    pet.remainder = { x: 0, y: 0 };
    endMove(pet);
    wake(pet);
  }

  function stayHere(pet: Pet): void {
    pet.glide = undefined;
    pet.aside = undefined;
  }

  function glideTo(pet: Pet, to: Point): void {
    pet.glide = { to, speed: pet.glide?.speed ?? 0 };
    wake(pet);
  }

  function belongingPlaceOf(window: DesktopWindow): Point {
    const stands = restingPositionOf(window.getBounds());
    const [, pet] = findPet(window);
    if (!pet) return stands;
    const { glide, aside, physics } = pet;
    if (isHeld(window)) return stands;
    if (!aside) return glide?.to ?? stands;
    const isThere = stands.x === aside.to.x && (physics !== undefined || stands.y === aside.to.y);
    return glide || isThere ? aside.from : stands;
  }

  function tick(): void {
    for (const [petHandleId, pet] of pets) if (needsTicks(pet) && !pet.stopWaiting) tickPet(petHandleId, pet);
    if ([...pets.values()].some(pet => needsTicks(pet) && !pet.stopWaiting)) return;
    stopTicking?.();
    stopTicking = undefined;
  }

  function tickPet(petHandleId: string, pet: Pet): void {
    const window = pet.accessor();
    if (!window || window.isDestroyed()) {
      unregisterPet(petHandleId);
      return;
    }
    const bounds = window.getBounds();
    const canMove = window.isVisible() && window.canBePlaced();
    if (!canMove || isHeld(window) || !isFinitePoint(bounds)) {
      // Whoever waits for the move gets an answer, even if the pet can't go.
      advance(pet, false);
      // A caught pet falls anew when it is let go.
      if (pet.physics && window.isVisible()) pet.physics.vy = 0;
      if (!canMove && !pet.move) sleep(pet, window);
      return;
    }

    const start = restingPositionOf(bounds);
    const next = { x: start.x + pet.remainder.x, y: start.y + pet.remainder.y };
    if (pet.follow && mayPetsWalk()) approachPointer(next, start, pet.follow.lag);
    const { glide } = pet;
    if (glide) glideOn(next, start, pet.physics ? { ...glide.to, y: start.y } : glide.to, glide);
    const onTheWay = advance(pet);
    if (onTheWay) next.x = onTheWay.x;
    if (onTheWay && !pet.physics) next.y = onTheWay.y;
    const rests = pet.physics ? fall(petHandleId, pet.physics, start, next) : false;

    const whole = { x: wholePixel(next.x), y: wholePixel(next.y) };
    pet.remainder = { x: next.x - whole.x, y: next.y - whole.y };
    const place = glide
      ? whole
      : slideIn(start, whole, position => clampPosition(petHandleId, position, window));
    if (!isFinitePoint(place)) return;
    if (!samePoint(place, start)) {
      placePetWindow(window, place);
      return;
    }
    pet.glide = undefined;
    if (!rests) return;
    // Where it has fallen to is its place as well. On another screen, it has yet to return there.
    const own = ownPlaces.areDisplaysAsBefore(window) && ownPlaces.ownPlaceOf(window);
    if (own) ownPlaces.keepPlace(window, { x: own.x, y: place.y });
    if (!pet.follow && !pet.move) sleep(pet, window);
  }

  /** Left beyond an edge by a smaller screen, a pet slides back in. */
  function slideIn(start: Point, next: Point, clamp: (position: Point) => Point): Point {
    const [inside, goal] = [clamp(start), clamp(next)];
    return {
      x: goal.x + Math.trunc((start.x - inside.x) * stillOutside),
      y: goal.y + Math.trunc((start.y - inside.y) * stillOutside),
    };
  }

  /** Gently off, and gently to a halt. */
  function glideOn(next: Point, start: Point, to: Point, glide: { speed: number }): void {
    const [x, y] = [to.x - start.x, to.y - start.y];
    const left = Math.hypot(x, y);
    glide.speed = Math.min(glide.speed + glideGain, Math.max(1, left * (1 - stillOutside)));
    const share = left > glide.speed ? glide.speed / left : 1;
    next.x = start.x + x * share;
    next.y = start.y + y * share;
  }

  function approachPointer(next: Point, start: Point, lag: number): void {
    const pointer = displays.pointer();
    const under = { x: pointer.x - pointerAnchor.x, y: pointer.y - pointerAnchor.y };
    const goal = screens.withinReach(under, start);
    const factor = Math.max(0.02, (1 - lag) * 0.35);
    next.x += factor * (goal.x - next.x);
    next.y += factor * (goal.y - next.y);
  }

  /** Moves the blended move's clock on, and answers where the pet should be by now. */
  function advance(pet: Pet, canGo = true): Point | undefined {
    const { move } = pet;
    if (!move) return undefined;
    if (!move.goesOn()) {
      endMove(pet);
      return undefined;
    }
    move.elapsedMs += tickMs;
    const point = pointOnWay(move, Math.min(move.elapsedMs / move.durationMs, 1));
    if (move.elapsedMs >= move.durationMs) endMove(pet, canGo);
    return point;
  }

  /** True once the pet lies still on its floor. */
  function fall(petHandleId: string, physics: { bounce: number; vy: number }, start: Point, next: Point) {
    const { workArea } = screens.displayAt(start);
    const confinement = getEffectiveConfinementBounds(petHandleId);
    const { height } = confinement ? defaultPetWindowSize : standingSize;
    const ground = computeGravityFloor(confinement, workArea.y, workArea.height, height);
    const floor = ground - liftOf(pets.get(petHandleId)?.aside);
    physics.vy = Math.min(physics.vy + gravity, maxFallSpeed);
    next.y = start.y + physics.vy;
    if (next.y < floor) return false;
    // Put down lower than that, it slides up.
    next.y = floor + Math.trunc(Math.max(0, start.y - floor) * stillOutside);
    physics.vy = physics.vy > minBounceSpeed && physics.bounce > 0 ? -physics.vy * physics.bounce : 0;
    return physics.vy === 0;
  }

  /** A pet may go as far as its user has put it, and in a terminal as far as it has stepped aside. */
  function clampPosition(petHandleId: string, position: Point, window: DesktopWindow): Point {
    const confinement = getEffectiveConfinementBounds(petHandleId);
    const between = (wanted: number, one: number, other: number) =>
      Math.min(Math.max(wholePixel(wanted), Math.min(one, other)), Math.max(one, other));
    if (confinement) {
      const inside = clampIntoTerminal(position, defaultPetWindowSize, confinement);
      const aside = pets.get(petHandleId)?.aside?.to ?? inside;
      return { x: between(position.x, inside.x, aside.x), y: inside.y };
    }
    const hasWeight = pets.get(petHandleId)?.physics !== undefined;
    const kept = screens.keepOnScreen(position, hasWeight ? standingSize : defaultPetWindowSize);
    const own = ownPlaces.ownPlaceOf(window) ?? kept;
    return { x: between(position.x, kept.x, own.x), y: between(position.y, kept.y, own.y) };
  }

  /** Moves a pet without continuous motion, in steps of its own. */
  async function walk(pet: Pet, move: Move): Promise<void> {
    const steps = Math.max(4, Math.round(move.durationMs / steppedMoveIntervalMs));
    let step = 1;
    for (; step <= steps && pet.move === move; step++) {
      const window = pet.accessor();
      if (!window || window.isDestroyed() || !window.canBePlaced() || !move.goesOn() || isHeld(window)) break;
      if (movesByItself(pet)) {
        // It began on the way: one writer, so the clock takes the move over.
        move.elapsedMs = ((step - 1) / steps) * move.durationMs;
        move.blended = true;
        wake(pet);
        return;
      }
      const point = pointOnWay(move, step / steps);
      if (!isFinitePoint(point)) break;
      placePetWindow(window, point);
      await timers.setTimeout(move.durationMs / steps);
    }
    if (pet.move === move) endMove(pet, step > steps);
  }

  function unregisterPet(petHandleId: string): void {
    const pet = pets.get(petHandleId);
    if (!pet) return;
    const window = pet.accessor();
    const place = pet.aside && window && !window.isDestroyed() ? belongingPlaceOf(window) : undefined;
    stayHere(pet);
    stopPet(pet);
    pets.delete(petHandleId);
    // Nobody would bring it back later.
    if (window && place) placePetWindow(window, place);
  }

  return {
    registerPet: (petHandleId, accessor) => void petOf(petHandleId, accessor),
    unregisterPet,
    motionMoveTo(petHandleId, accessor, target, options = {}) {
      const pet = petOf(petHandleId, accessor);
      const window = accessor();
      if (!window || window.isDestroyed()) return Promise.resolve(false);
      endMove(pet);
      stayHere(pet);
      pet.hasWalked = true;
      return new Promise(finish => {
        const move: Move = {
          from: restingPositionOf(window.getBounds()),
          to: clampPosition(petHandleId, target, window),
          elapsedMs: 0,
          durationMs: limitedDuration(options.durationMs),
          ease: easings[options.easing ?? 'ease-in-out'] ?? easings['ease-in-out'],
          goesOn: () => mayPetsWalk() && options.goesOn?.() !== false,
          blended: movesByItself(pet),
          finish,
        };
        pet.move = move;
        if (move.blended) wake(pet);
        else void walk(pet, move);
      });
    },
    motionSetFollowCursor(petHandleId, accessor, { enabled, lag = 0.85 }) {
      const pet = petOf(petHandleId, accessor);
      // It would run to where the pointer once was, and stand there.
      pet.hasWalked ||= enabled;
      pet.follow = enabled && displays.seesPointer ? { lag: share(lag) } : undefined;
      wake(pet);
    },
    motionSetPhysics(petHandleId, accessor, { gravity: enabled, bounce = 0.4 }) {
      const pet = petOf(petHandleId, accessor);
      pet.physics = enabled ? { bounce: Math.min(share(bounce), mostBounce), vy: 0 } : undefined;
      wake(pet);
    },
    motionStop(petHandleId) {
      const pet = pets.get(petHandleId);
      if (pet) stopPet(pet);
    },
    motionStopAll() {
      for (const pet of pets.values()) stopPet(pet);
    },
    motionReturn(window, hasMoved = true) {
      const [petHandleId, pet] = findPet(window);
      if (!pet || !window.canBePlaced()) return;
      if (!hasMoved && pet.aside) return glideTo(pet, pet.aside.to);
      if (isHeld(window)) return stayHere(pet);
      stayHere(pet);
      pet.hasWalked = false;
      const stands = restingPositionOf(window.getBounds());
      const place = getEffectiveConfinementBounds(petHandleId)
        ? clampPosition(petHandleId, stands, window)
        : screens.comeToRest(stands, bodyOf(window));
      ownPlaces.keepPlace(window, place);
      if (!samePoint(place, stands)) glideTo(pet, place);
      else wake(pet);
    },
    motionGrow(window, times) {
      const [petHandleId, pet] = findPet(window);
      if (!pet || !window.canBePlaced() || isHeld(window) || pet.move || pet.follow) return;
      if (getEffectiveConfinementBounds(petHandleId)) return;
      const home = belongingPlaceOf(window);
      const from = pet.grown && samePoint(pet.grown.to, home) ? pet.grown.from : home;
      const place = screens.comeToRest(from, grownBody(bodyOf(window), times));
      pet.grown = { from, to: place };
      if (samePoint(place, home)) return;
      if (!pet.hasWalked) ownPlaces.keepPlace(window, place);
      if (pet.aside) pet.aside.from = place;
      else glideTo(pet, place);
    },
    motionStepAside(window, to) {
      const [, pet] = findPet(window);
      if (!pet || !window.canBePlaced() || isHeld(window) || !(to || pet.aside)) return;
      const from = belongingPlaceOf(window);
      pet.aside = to && { from, to };
      const goal = to ?? from;
      if (!samePoint(goal, pet.glide?.to ?? restingPositionOf(window.getBounds()))) glideTo(pet, goal);
    },
    motionPut(window, place) {
      const [petHandleId, pet] = findPet(window);
      if (!pet || !getEffectiveConfinementBounds(petHandleId)) {
        if (pet) stayHere(pet);
        return placePetWindow(window, place);
      }
      const { aside, glide } = pet;
      const from = aside?.from ?? glide?.to ?? place;
      const along = ({ x, y }: Point) => ({ x: x + place.x - from.x, y: y + place.y - from.y });
      pet.aside = aside && { from: place, to: along(aside.to) };
      const goal = pet.aside?.to ?? place;
      if (!glide) return placePetWindow(window, goal);
      placePetWindow(window, along(restingPositionOf(window.getBounds())));
      glideTo(pet, goal);
    },
    motionSend(window, place) {
      const [, pet] = findPet(window);
      if (!pet) return;
      stayHere(pet);
      ownPlaces.keepPlace(window, place);
      glideTo(pet, place);
    },
    belongingPlaceOf,
    destinationOf: window => findPet(window)[1]?.glide?.to ?? restingPositionOf(window.getBounds()),
    terminalOf(window) {
      const [petHandleId] = findPet(window);
      return getEffectiveConfinementBounds(petHandleId);
    },
    motionRested(window) {
      const [, pet] = findPet(window);
      const place = belongingPlaceOf(window);
      // Some desktops move pets for their user, and some move all windows when displays change.
      if (pet && !pet.hasWalked && !isHeld(window) && ownPlaces.areDisplaysAsBefore(window))
        ownPlaces.keepPlace(window, place);
      return place;
    },
    petWindows: () => [...pets.values()].flatMap(({ accessor }) => accessor() ?? []),
    motionWake(petHandleId) {
      const pet = pets.get(petHandleId);
      if (pet) wake(pet);
    },
  };
}

/** Something that is pinned under a pet with weight stands between it and the ground. */
const liftOf = (aside: Pet['aside']): number =>
  aside ? Math.min(Math.max(aside.from.y - aside.to.y, 0), petWindowHitPadding) : 0;

/** Where a falling pet lands: on its terminal's bottom edge, else on the screen's. */
export const computeGravityFloor = (
  confinement: Rect | undefined,
  workAreaY: number,
  workAreaHeight: number,
  petHeight: number,
): number =>
  confinement ? confinement.y + confinement.height - petHeight : workAreaY + workAreaHeight - petHeight;

const easings: Record<MotionEasing, (progress: number) => number> = {
  linear: t => t,
  'ease-in': t => t * t,
  'ease-out': t => 1 - (1 - t) ** 2,
  'ease-in-out': t => (t < 0.5 ? 2 * t * t : 1 - (2 - 2 * t) ** 2 / 2),
};

function pointOnWay({ from, to, ease }: Move, progress: number): Point {
  const t = ease(progress);
  return { x: from.x + (to.x - from.x) * t, y: from.y + (to.y - from.y) * t };
}

const limitedDuration = (durationMs = 700): number =>
  Number.isFinite(durationMs) ? Math.min(Math.max(durationMs, 100), 10_000) : 100;

const share = (value: number): number => Math.min(Math.max(value, 0), 1);
