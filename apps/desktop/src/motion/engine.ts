/**
 * Pets that move by themselves: eased moves, following the pointer, falling with a bounce. One clock drives them, and
 * it stops while all pets rest. A pet that is dragged or thrown is left alone.
 */
import timers from 'node:timers/promises';
import type { DesktopWindow, Displays, Point, Rect, Stop } from '../platform';
import { placePetWindow, restingPositionOf } from './carrier';
import { clampIntoTerminal, defaultPetWindowSize, isFinitePoint, samePoint, wholePixel } from './geometry';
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
  /** Settles when the move has ended: done, replaced, stopped, or never begun for want of a window. */
  motionMoveTo(
    petHandleId: string,
    accessor: PetWindowAccessor,
    target: Point,
    options?: MotionMoveOptions,
  ): Promise<void>;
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
  /** The user has let go of a pet: beyond its screen or terminal, it slides back in. */
  motionReturn(window: DesktopWindow): void;
  isReturning(window: DesktopWindow): boolean;
  /** A pet that rests on its floor sleeps: call this when what confines it has changed. */
  motionWake(petHandleId: string): void;
}

export interface MotionEngineDeps {
  displays: Pick<Displays, 'pointer' | 'seesPointer' | 'on'>;
  screens: Screens;
  ticker: Ticker;
  /** A terminal's frame that holds the pet now. */
  getEffectiveConfinementBounds(petHandleId: string): Rect | undefined;
  /** Then they go nowhere by themselves, but still fall. */
  arePetsPaused(): boolean;
  /** Dragged or thrown: another hand moves the window. */
  isHeld(window: DesktopWindow): boolean;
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
  finish(): void;
}

interface Pet {
  accessor: PetWindowAccessor;
  follow?: { lag: number };
  /** `vy` in px per tick, downward. */
  physics?: { bounce: number; vy: number };
  move?: Move;
  /** On its way back from beyond its bounds. */
  returns?: boolean;
  /** What whole pixels left over, for the next tick. */
  remainder: Point;
  /** Set while the pet sleeps: ends its wait for a reason to move. */
  stopWaiting?: Stop;
}

export function createMotionEngine(deps: MotionEngineDeps): MotionEngine {
  const { displays, screens, ticker, getEffectiveConfinementBounds, arePetsPaused, isHeld } = deps;
  const pets = new Map<string, Pet>();
  let stopTicking: Stop | undefined;

  function petOf(petHandleId: string, accessor: PetWindowAccessor): Pet {
    const known = pets.get(petHandleId);
    if (known) known.accessor = accessor;
    const pet = known ?? { accessor, remainder: { x: 0, y: 0 } };
    pets.set(petHandleId, pet);
    return pet;
  }

  const petIn = (window: DesktopWindow) => [...pets.values()].find(({ accessor }) => accessor() === window);

  const movesByItself = (pet: Pet) => Boolean(pet.follow || pet.physics || pet.returns);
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

  function endMove(pet: Pet): void {
    const { move } = pet;
    pet.move = undefined;
    move?.finish();
  }

  function stopPet(pet: Pet): void {
    pet.follow = undefined;
    pet.physics = undefined;
    pet.returns = false;
    pet.remainder = { x: 0, y: 0 };
    endMove(pet);
    wake(pet);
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
      advance(pet);
      // A caught pet falls anew when it is let go.
      if (pet.physics && window.isVisible()) pet.physics.vy = 0;
      if (!canMove && !pet.move) sleep(pet, window);
      return;
    }

    const start = restingPositionOf(bounds);
    const next = { x: start.x + pet.remainder.x, y: start.y + pet.remainder.y };
    if (pet.follow && !arePetsPaused()) approachPointer(next, start, pet.follow.lag);
    const onTheWay = advance(pet);
    if (onTheWay) next.x = onTheWay.x;
    if (onTheWay && !pet.physics) next.y = onTheWay.y;
    const rests = pet.physics ? fall(petHandleId, pet.physics, start, next) : false;

    const whole = { x: wholePixel(next.x), y: wholePixel(next.y) };
    pet.remainder = { x: next.x - whole.x, y: next.y - whole.y };
    const keep = pet.returns ? screens.comeToRest : screens.keepOnScreen;
    const inside = clampPosition(petHandleId, start, keep);
    const goal = clampPosition(petHandleId, whole, keep);
    if (!isFinitePoint(goal)) return;
    // Let go beyond an edge, or left there by a smaller screen, a pet slides back in.
    const place = {
      x: goal.x + Math.trunc((start.x - inside.x) * stillOutside),
      y: goal.y + Math.trunc((start.y - inside.y) * stillOutside),
    };
    if (!samePoint(place, start)) placePetWindow(window, place);
    else {
      pet.returns = false;
      if (rests && !pet.follow && !pet.move) sleep(pet, window);
    }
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
  function advance(pet: Pet): Point | undefined {
    const { move } = pet;
    if (!move) return undefined;
    if (!move.goesOn()) {
      endMove(pet);
      return undefined;
    }
    move.elapsedMs += tickMs;
    const point = pointOnWay(move, Math.min(move.elapsedMs / move.durationMs, 1));
    if (move.elapsedMs >= move.durationMs) endMove(pet);
    return point;
  }

  /** True once the pet lies still on its floor. */
  function fall(petHandleId: string, physics: { bounce: number; vy: number }, start: Point, next: Point) {
    const { workArea } = screens.displayAt(start);
    const floor = computeGravityFloor(
      getEffectiveConfinementBounds(petHandleId),
      workArea.y,
      workArea.height,
      defaultPetWindowSize.height,
    );
    physics.vy = Math.min(physics.vy + gravity, maxFallSpeed);
    next.y = start.y + physics.vy;
    if (next.y < floor) return false;
    next.y = floor;
    physics.vy = physics.vy > minBounceSpeed && physics.bounce > 0 ? -physics.vy * physics.bounce : 0;
    return physics.vy === 0;
  }

  function clampPosition(petHandleId: string, position: Point, keep = screens.keepOnScreen): Point {
    const confinement = getEffectiveConfinementBounds(petHandleId);
    return confinement
      ? clampIntoTerminal(position, defaultPetWindowSize, confinement)
      : keep(position, defaultPetWindowSize);
  }

  /** Moves a pet without continuous motion, in steps of its own. */
  async function walk(pet: Pet, move: Move): Promise<void> {
    const steps = Math.max(4, Math.round(move.durationMs / steppedMoveIntervalMs));
    for (let step = 1; step <= steps && pet.move === move; step++) {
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
    if (pet.move === move) endMove(pet);
  }

  function unregisterPet(petHandleId: string): void {
    const pet = pets.get(petHandleId);
    if (!pet) return;
    stopPet(pet);
    pets.delete(petHandleId);
  }

  return {
    registerPet: (petHandleId, accessor) => void petOf(petHandleId, accessor),
    unregisterPet,
    motionMoveTo(petHandleId, accessor, target, options = {}) {
      const pet = petOf(petHandleId, accessor);
      const window = accessor();
      if (!window || window.isDestroyed()) return Promise.resolve();
      endMove(pet);
      return new Promise(finish => {
        const move: Move = {
          from: restingPositionOf(window.getBounds()),
          to: clampPosition(petHandleId, target),
          elapsedMs: 0,
          durationMs: limitedDuration(options.durationMs),
          ease: easings[options.easing ?? 'ease-in-out'] ?? easings['ease-in-out'],
          goesOn: () => !arePetsPaused() && options.goesOn?.() !== false,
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
    motionReturn(window) {
      const pet = petIn(window);
      if (!pet || !window.canBePlaced()) return;
      pet.returns = true;
      wake(pet);
    },
    isReturning: window => petIn(window)?.returns ?? false,
    petWindows: () => [...pets.values()].flatMap(({ accessor }) => accessor() ?? []),
    motionWake(petHandleId) {
      const pet = pets.get(petHandleId);
      if (pet) wake(pet);
    },
  };
}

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
