/** Everything that moves a pet window, or keeps it on a screen. Knows windows, not what their pages show. */
import type { Log } from '../log';
import type { DesktopWindow, Displays, Rect } from '../platform';
import { type Company, createCompany } from './company';
import { type Crossings, createCrossings } from './crossings';
import { createPetDrags, type PetDrags } from './drags';
import { createMotionEngine, type MotionEngine } from './engine';
import { createRoaming, type Roaming, type RoamingPreferences } from './roaming';
import { createScreens, type Screens } from './screens';
import { createPetThrows, type PetThrows } from './throws';
import { createTicker } from './ticker';

export * from './carrier';
export * from './carrier-geometry';
export type { Company } from './company';
export type { Crossings } from './crossings';
export { createPetDisplayCoordinator, type DisplayCoordinatorDeps } from './display-coordinator';
export type { PetDrags } from './drags';
export type { MotionEasing, MotionEngine, MotionMoveOptions, PetWindowAccessor } from './engine';
export { areaOf, around, clampIntoTerminal, defaultPetWindowSize, overlap, samePoint } from './geometry';
export { comesBackFromLostDisplays } from './lost-displays';
export type { Roaming } from './roaming';
export { createScreens, type Screens } from './screens';
export type { PetThrows } from './throws';
export { createTicker } from './ticker';

export interface MotionDeps {
  displays: Displays;
  log: Log;
  preferences(): RoamingPreferences & { petScale: number };
  /** The terminal's frame that holds an agent's pet now; none lets it roam. */
  getEffectiveConfinementBounds(petHandleId: string): Rect | undefined;
  arePetsPaused?(): boolean;
}

export interface Motion {
  readonly screens: Screens;
  readonly company: Company;
  readonly crossings: Crossings;
  readonly drags: PetDrags;
  readonly throws: PetThrows;
  readonly engine: MotionEngine;
  readonly roaming: Roaming;
}

/** A window has one mover at a time: the user's hand, a throw, a crossing, or the engine. */
export function createMotion(deps: MotionDeps): Motion {
  const { displays, log, getEffectiveConfinementBounds, arePetsPaused = () => false } = deps;
  const now = () => performance.now();
  const ticker = createTicker(now);
  const screens = createScreens(displays);
  const throws = createPetThrows({ displays, ticker, log, now });
  const drags = createPetDrags({ throws, released: window => engine.motionReturn(window) });
  const crossings = createCrossings({
    screens,
    ticker,
    isDragging: drags.isPetWindowDragging,
    isThrown: throws.isPetWindowThrown,
    haveWeight: () => deps.preferences().petGravityEnabled,
  });
  const isHeld = (window: DesktopWindow) =>
    drags.isPetWindowDragging(window) || throws.isPetWindowThrown(window) || crossings.isCrossing(window);
  const engine = createMotionEngine({
    displays,
    screens,
    ticker,
    getEffectiveConfinementBounds,
    arePetsPaused,
    isHeld,
  });
  const company = createCompany({
    screens,
    petWindows: engine.petWindows,
    placeOf: crossings.placeOf,
    isBusy: window => isHeld(window) || engine.isReturning(window),
    petScale: () => deps.preferences().petScale,
  });
  return {
    screens,
    company,
    crossings,
    drags,
    throws,
    engine,
    roaming: createRoaming(engine, deps.preferences),
  };
}
