/** The life of a throw: from a release until the pet rests, is caught again, or leaves the screen. */
import type { Log } from '../log';
import type { DesktopWindow, Display, Displays, Point, Size, Stop } from '../platform';
import { centreOf, wholePixel } from './geometry';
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

export interface PetThrowPhysics {
  gravityEnabled: boolean;
  /** 0 to 1. */
  bounciness: number;
  /** 0 to 1. */
  floorFriction: number;
}

export interface PetThrows {
  /** `velocity` in px/s. */
  startPetThrow(window: DesktopWindow, size: Size, velocity: Point, physics: PetThrowPhysics): void;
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
}

interface ActiveThrow {
  size: Size;
  displayId: string;
  options: ThrowStepOptions;
  state: ThrowState;
  lastTick: number;
}

export function createPetThrows({ displays, ticker, log, now }: ThrowDeps): PetThrows {
  const activeThrows = new Map<DesktopWindow, ActiveThrow>();
  let stopTicking: Stop | undefined;

  function startPetThrow(window: DesktopWindow, size: Size, velocity: Point, physics: PetThrowPhysics): void {
    if (window.isDestroyed()) return;
    cancelPetThrow(window);
    const { x, y } = window.getBounds();
    const thrown: ActiveThrow = {
      size,
      displayId: displays.nearestTo(centreOf({ x, y }, size)).id,
      options: {
        gravity: physics.gravityEnabled ? gravityAcceleration : 0,
        floorRestitution: physics.bounciness,
        floorImpactFriction: 1 - physics.floorFriction,
      },
      state: { x, y, vx: velocity.x, vy: velocity.y },
      lastTick: now(),
    };
    const bounds = boundsFor(thrown);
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
      const bounds = boundsFor(thrown);
      const next = stepThrow(thrown.state, seconds, bounds, thrown.options);
      if (next) {
        thrown.state = next;
        place(window, next, thrown.size);
        continue;
      }
      // The last step ends on the floor, not where the one before it was.
      if (thrown.options.gravity > 0) place(window, { x: thrown.state.x, y: bounds.maxY }, thrown.size);
      log.debug('pet.window', 'throw settled', { windowId: window.id });
      cancelPetThrow(window);
    }
  }

  /** Asked anew at every step, so that a work area that changes in flight counts at once. */
  function boundsFor({ displayId, state, size }: ActiveThrow): ThrowBounds {
    const released: Display | undefined = displays.all().find(display => display.id === displayId);
    const { workArea } = released ?? displays.nearestTo(centreOf(state, size));
    return {
      minX: workArea.x,
      minY: workArea.y,
      maxX: workArea.x + workArea.width - size.width,
      maxY: workArea.y + workArea.height - size.height,
    };
  }

  return { startPetThrow, cancelPetThrow, isPetWindowThrown: window => activeThrows.has(window) };
}

function place(window: DesktopWindow, { x, y }: Point, size: Size): void {
  window.setBounds({ x: wholePixel(x), y: wholePixel(y), width: size.width, height: size.height });
}
