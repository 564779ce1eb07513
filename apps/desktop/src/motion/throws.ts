/** The life of a throw: from a release until the pet rests, is caught again, or leaves the screen. */
import type { PetThrowPhysics } from '../app';
import type { Log } from '../log';
import type { DesktopWindow, Display, Displays, Point, Rect, Stop } from '../platform';
import { placePetWindow, restingPositionOf } from './carrier';
import { centreOf, standingSize } from './geometry';
import {
  gravityAcceleration,
  stepThrow,
  type ThrowBounds,
  type ThrowState,
  type ThrowStepOptions,
} from './throw-physics';
import type { Ticker } from './ticker';

/** A stalled event loop must not make a pet jump across the screen. */
const maxStepSeconds = 0.05;
/** Share of the way still to go after a second, for a pet that was let go beyond an edge and slides back in. */
const returnPerSecond = 1e-4;

export interface PetThrows {
  /** `velocity` in px/s. */
  startPetThrow(window: DesktopWindow, velocity: Point, physics: PetThrowPhysics): void;
  /** Leaves the window where it is. */
  cancelPetThrow(window: DesktopWindow): void;
  isPetWindowThrown(window: DesktopWindow): boolean;
}

export interface ThrowDeps {
  displays: Pick<Displays, 'all' | 'nearestTo'>;
  ticker: Ticker;
  log: Log;
  /** Milliseconds that never jump. */
  now(): number;
  landed(window: DesktopWindow, place: Point): void;
  /** It has hit a side of the screen. True: it stays there. */
  endsAtSide(window: DesktopWindow): boolean;
  /** What is drawn of the pet, from the corner of its window at rest. */
  bodyOf(window: DesktopWindow): Rect;
}

interface ActiveThrow {
  displayId: string;
  /** As it was when it flew off: its arms and legs go on moving. */
  body: Rect;
  options: ThrowStepOptions;
  state: ThrowState;
  /** How far beyond the screen's edges the pet may still be. */
  beyond: Point;
  lastTick: number;
}

export function createPetThrows(deps: ThrowDeps): PetThrows {
  const { displays, ticker, log, now, landed, endsAtSide, bodyOf } = deps;
  const activeThrows = new Map<DesktopWindow, ActiveThrow>();
  let stopTicking: Stop | undefined;

  function startPetThrow(window: DesktopWindow, velocity: Point, physics: PetThrowPhysics): void {
    if (window.isDestroyed()) return;
    cancelPetThrow(window);
    const { x, y } = restingPositionOf(window.getBounds());
    const body = bodyOf(window);
    const thrown: ActiveThrow = {
      displayId: displayOf({ x, y }, body).id,
      body,
      options: {
        gravity: physics.gravityEnabled ? gravityAcceleration : 0,
        floorRestitution: physics.bounciness,
        floorImpactFriction: 1 - physics.floorFriction,
      },
      state: { x, y, vx: velocity.x, vy: velocity.y },
      beyond: { x: 0, y: 0 },
      lastTick: now(),
    };
    const bounds = boundsFor(thrown);
    thrown.beyond = {
      x: Math.max(0, bounds.minX - x, x - bounds.maxX),
      y: Math.max(0, bounds.minY - y, y - bounds.maxY),
    };
    if (bounds.maxX <= bounds.minX || bounds.maxY <= bounds.minY) return;
    log.debug('pet.window', 'throw start', { windowId: window.id, velocity, bounds, physics });
    activeThrows.set(window, thrown);
    stopTicking ??= ticker.add(tickThrows);
  }

  function cancelPetThrow(window: DesktopWindow): void {
    activeThrows.delete(window);
    if (activeThrows.size > 0) return;
    stopTicking?.();
    stopTicking = undefined;
  }

  function tickThrows(): void {
    for (const [window, thrown] of [...activeThrows]) {
      // A hidden pet has saved its place already; flying on would put it elsewhere.
      if (window.isDestroyed() || !window.isVisible()) {
        cancelPetThrow(window);
        continue;
      }
      const time = now();
      const seconds = Math.min(Math.max(0, time - thrown.lastTick) / 1000, maxStepSeconds);
      thrown.lastTick = time;
      const { beyond } = thrown;
      const stillToGo = returnPerSecond ** seconds;
      thrown.beyond = { x: Math.floor(beyond.x * stillToGo), y: Math.floor(beyond.y * stillToGo) };
      const bounds = boundsFor(thrown);
      const isBack = thrown.beyond.x === 0 && thrown.beyond.y === 0;
      const next =
        stepThrow(thrown.state, seconds, bounds, thrown.options) ??
        (isBack ? undefined : standingIn(thrown.state, bounds));
      if (next) {
        const hasHitSide = next.vx * thrown.state.vx < 0;
        const x = next.vx > 0 ? bounds.minX : bounds.maxX;
        thrown.state = next;
        placePetWindow(window, hasHitSide ? { x, y: next.y } : next);
        if (!hasHitSide || !endsAtSide(window)) continue;
      } else {
        // With weight the last step ends on the floor, not where the one before it was.
        const rest = standingIn(thrown.state, bounds);
        placePetWindow(window, thrown.options.gravity > 0 ? { x: rest.x, y: bounds.maxY } : rest);
      }
      landed(window, restingPositionOf(window.getBounds()));
      log.debug('pet.window', 'throw settled', { windowId: window.id });
      cancelPetThrow(window);
    }
  }

  const displayOf = ({ x, y }: Point, body: Rect): Display =>
    displays.nearestTo(centreOf({ x: x + body.x, y: y + body.y }, body));

  /** Asked anew at every step, so that a work area that changes in flight counts at once. */
  function boundsFor({ displayId, body, state, beyond, options }: ActiveThrow): ThrowBounds {
    const released = displays.all().find(display => display.id === displayId);
    const { workArea } = released ?? displayOf(state, body);
    const lowest = options.gravity > 0 ? standingSize.height : body.y + body.height;
    return {
      minX: workArea.x - body.x - beyond.x,
      minY: workArea.y - body.y - beyond.y,
      maxX: workArea.x + workArea.width - body.x - body.width + beyond.x,
      maxY: workArea.y + workArea.height - lowest + beyond.y,
    };
  }

  return { startPetThrow, cancelPetThrow, isPetWindowThrown: window => activeThrows.has(window) };
}

const standingIn = ({ x, y }: Point, { minX, minY, maxX, maxY }: ThrowBounds): ThrowState => ({
  x: Math.min(Math.max(x, minX), maxX),
  y: Math.min(Math.max(y, minY), maxY),
  vx: 0,
  vy: 0,
});
