/** How a thrown pet flies: the speed of a release, and one step of its flight. No clock, window or preference. */
import type { Point } from '../platform';

const velocitySampleWindowMs = 100;
/** A pointer that rested this long before the release drops the pet. */
const staleReleaseMs = 80;
const minLaunchSpeed = 400;
const maxLaunchSpeed = 6000;

const frictionPerSecond = 0.35;
const restitution = 0.75;
const settleSpeed = 40;

/** px/s², close to the 2.2 px that a falling pet gains each tick. */
export const gravityAcceleration = 8600;
const maxFallSpeed = 3000;
const gravityAirDragPerSecond = 0.8;
const floorFrictionPerSecond = 0.02;
const defaultFloorRestitution = 0.5;
const defaultFloorImpactFriction = 0.7;
const restingBounceSpeed = 350;

export interface VelocityTracker {
  /** `t` in milliseconds. */
  addSample(t: number, x: number, y: number): void;
  /** The launch speed in px/s, or none for a plain drop. */
  release(now: number): Point | undefined;
  reset(): void;
}

export function createVelocityTracker(): VelocityTracker {
  let samples: { t: number; x: number; y: number }[] = [];
  return {
    addSample(t, x, y) {
      samples.push({ t, x, y });
      samples = samples.filter(sample => sample.t >= t - velocitySampleWindowMs);
    },
    release(now) {
      const [first, last] = [samples[0], samples.at(-1)];
      if (!first || !last || now - last.t > staleReleaseMs) return undefined;
      const seconds = (last.t - first.t) / 1000;
      if (!(seconds > 0)) return undefined;
      const velocity = { x: (last.x - first.x) / seconds, y: (last.y - first.y) / seconds };
      const speed = Math.hypot(velocity.x, velocity.y);
      if (!Number.isFinite(speed) || speed < minLaunchSpeed) return undefined;
      const share = Math.min(1, maxLaunchSpeed / speed);
      return { x: velocity.x * share, y: velocity.y * share };
    },
    reset() {
      samples = [];
    },
  };
}

export interface ThrowState {
  x: number;
  y: number;
  vx: number;
  vy: number;
}

/** Where the window's top-left corner may be; `maxY` is the floor. */
export interface ThrowBounds {
  minX: number;
  minY: number;
  maxX: number;
  maxY: number;
}

export interface ThrowStepOptions {
  /** px/s²; 0 for none. */
  gravity: number;
  floorRestitution?: number;
  floorImpactFriction?: number;
}

/** The next state, or none once the pet has settled. */
export function stepThrow(
  state: ThrowState,
  dtSeconds: number,
  bounds: ThrowBounds,
  options: ThrowStepOptions = { gravity: 0 },
): ThrowState | undefined {
  const { gravity, floorRestitution = defaultFloorRestitution } = options;
  const { floorImpactFriction = defaultFloorImpactFriction } = options;
  const falls = gravity > 0;
  const wasOnFloor = falls && state.y >= bounds.maxY;

  const drag = (falls ? gravityAirDragPerSecond : frictionPerSecond) ** dtSeconds;
  let vx = state.vx * drag;
  let vy = state.vy * drag;
  if (falls) vy = Math.min(vy + gravity * dtSeconds, maxFallSpeed);
  if (wasOnFloor) vx *= floorFrictionPerSecond ** dtSeconds;

  let x = state.x + vx * dtSeconds;
  let y = state.y + vy * dtSeconds;
  if (x < bounds.minX) {
    x = 2 * bounds.minX - x;
    vx = Math.abs(vx) * restitution;
  } else if (x > bounds.maxX) {
    x = 2 * bounds.maxX - x;
    vx = -Math.abs(vx) * restitution;
  }
  if (y < bounds.minY) {
    y = 2 * bounds.minY - y;
    vy = Math.abs(vy) * restitution;
  } else if (y > bounds.maxY) {
    y = 2 * bounds.maxY - y;
    vy = -Math.abs(vy) * (falls ? floorRestitution : restitution);
    if (falls && !wasOnFloor) vx *= floorImpactFriction;
    if (falls && Math.abs(vy) < restingBounceSpeed) {
      vy = 0;
      y = bounds.maxY;
    }
  }
  // A tiny work area or a long step can overshoot after one reflection.
  x = Math.min(Math.max(x, bounds.minX), bounds.maxX);
  y = Math.min(Math.max(y, bounds.minY), bounds.maxY);

  const settled = falls
    ? y >= bounds.maxY && vy === 0 && Math.abs(vx) < settleSpeed
    : Math.hypot(vx, vy) < settleSpeed;
  return settled ? undefined : { x, y, vx, vy };
}
