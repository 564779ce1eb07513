/** Everything that moves a pet window, or keeps it on a screen. Knows windows, not what their pages show. */
import type { Log } from '../log';
import type { DesktopWindow, Displays, Point, Rect } from '../platform';
import { type Company, createCompany } from './company';
import { type Crossings, createCrossings } from './crossings';
import { createPetDrags, type PetDrags } from './drags';
import { createMotionEngine, type MotionEngine } from './engine';
import { petBody } from './geometry';
import { createOwnPlaces, type OwnPlaces } from './own-places';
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
export {
  areaOf,
  around,
  clampIntoTerminal,
  clampIntoWorkArea,
  defaultPetWindowSize,
  overlap,
  petBody,
  petWindowHitPadding,
  samePoint,
  standingSize,
} from './geometry';
export { comesBackFromLostDisplays } from './lost-displays';
export { placeInMiddle } from './place';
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
  /** Every pet asks it, whoever wants the pet to go. */
  mayPetsWalk(): boolean;
  /** What is drawn of a pet, from the corner of its window at rest; none while nobody knows. */
  getPetOutline?(window: DesktopWindow): Rect | undefined;
  /** The file in which pets' places outlast the program. */
  placesPath?: string;
}

export interface Motion {
  readonly screens: Screens;
  readonly company: Company;
  readonly crossings: Crossings;
  readonly drags: PetDrags;
  readonly throws: PetThrows;
  readonly engine: MotionEngine;
  readonly roaming: Roaming;
  /** Where a pet belongs, also while it has stepped aside. */
  placeOf(window: DesktopWindow): Point;
  /** The same for one that has just come to rest. */
  restingPlaceOf(window: DesktopWindow): Point;
  /** From now on its user has it there. */
  keepPlace: OwnPlaces['keepPlace'];
  findPlaceAgain: OwnPlaces['findPlaceAgain'];
  findOnlyPlace: OwnPlaces['findOnlyPlace'];
  forgetPlace: OwnPlaces['forgetPlace'];
}

/** A window has one mover at a time: the user's hand, a throw, a crossing, or the engine. */
export function createMotion(deps: MotionDeps): Motion {
  const { displays, log, getEffectiveConfinementBounds, mayPetsWalk } = deps;
  const now = () => performance.now();
  const ticker = createTicker(now);
  const petScale = () => deps.preferences().petScale;
  const screens = createScreens(displays, petScale);
  const ownPlaces = createOwnPlaces(displays, deps.placesPath ? { path: deps.placesPath, log } : undefined);
  const bodyOf = (window: DesktopWindow) => deps.getPetOutline?.(window) ?? petBody(petScale());
  const throws = createPetThrows({
    displays,
    ticker,
    log,
    now,
    landed: ownPlaces.keepPlace,
    endsAtSide: window => crossings.endsThrow(window),
    bodyOf,
  });
  const drags = createPetDrags({
    throws,
    released(window, hasMoved) {
      if (hasMoved) crossings.letGo(window);
      engine.motionReturn(window, hasMoved);
    },
  });
  const crossings = createCrossings({
    screens,
    ticker,
    isDragging: drags.isPetWindowDragging,
    isThrown: throws.isPetWindowThrown,
    haveWeight: () => deps.preferences().petGravityEnabled,
    bodyOf,
  });
  const isHeld = (window: DesktopWindow) =>
    drags.isPetWindowDragging(window) || throws.isPetWindowThrown(window) || crossings.isCrossing(window);
  const engine = createMotionEngine({
    displays,
    screens,
    ticker,
    getEffectiveConfinementBounds,
    mayPetsWalk,
    isHeld,
    ownPlaces,
    bodyOf,
  });
  const belongingPlaceOf = (window: DesktopWindow) =>
    crossings.isCrossing(window) ? crossings.placeOf(window) : engine.belongingPlaceOf(window);
  const company = createCompany({
    screens,
    petWindows: engine.petWindows,
    placeOf: belongingPlaceOf,
    put: engine.motionPut,
    sendTo: engine.motionSend,
    terminalOf: engine.terminalOf,
    isBusy: isHeld,
    petScale,
    haveWeight: () => deps.preferences().petGravityEnabled,
    ownPlaces,
    bodyOf,
  });
  return {
    screens,
    company,
    crossings,
    drags,
    throws,
    engine,
    roaming: createRoaming(engine, deps.preferences),
    placeOf: window => screens.findAgain(belongingPlaceOf(window)),
    restingPlaceOf: window => screens.findAgain(engine.motionRested(window)),
    keepPlace: ownPlaces.keepPlace,
    findPlaceAgain: ownPlaces.findPlaceAgain,
    findOnlyPlace: ownPlaces.findOnlyPlace,
    forgetPlace: ownPlaces.forgetPlace,
  };
}
