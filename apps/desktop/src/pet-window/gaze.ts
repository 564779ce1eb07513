/**
 * A resting pet follows the pointer with its eyes, wherever it is on the desktop. The pointer is read only while it
 * moves: once it rests, the pet returns to its own animation and nothing runs until the next move.
 */
import { petGaze } from '../../protocol/pet-page';
import type { PetMotionState, PetSpriteState } from '../../protocol/reactions';
import { mirrorCodexV2GazeIndex, shouldTrackCodexV2Gaze } from '../pets';
import type { DesktopWindow, Displays, Point, Stop } from '../platform';
import {
  type GazeAnchorOptions,
  getCodexV2GazeAnchorPoint,
  quantizeCodexV2GazeDirection,
} from './gaze-direction';

const readPointerEveryMs = 100;
/** The pet looks at a pointer that rests for this long, and no longer. */
const idleResetMs = 1200;
/** A window that moves has no eye for the pointer until it has stood still for this long. */
const movementPauseMs = 180;

/** What decides whether a pet may look, and from where. */
export interface PetGazeState extends GazeAnchorOptions {
  codexSpriteVersion: 1 | 2;
  paused: boolean;
  reactionState: PetSpriteState;
  motionState: PetMotionState;
  dragging: boolean;
  pluginSpriteOverride: boolean;
}

export interface PetGaze {
  registerPetGazeWindow(window: DesktopWindow): void;
  /** Looks anew at once, or away. */
  updatePetGaze(window: DesktopWindow, change: Partial<PetGazeState>): void;
  suspendPetGazeForMovement(window: DesktopWindow): void;
  /** After the preference has changed. */
  refreshPetGazePreference(): void;
}

export interface PetGazeDeps {
  displays: Pick<Displays, 'pointer' | 'whenPointerMoves'>;
  isIdleCursorGazeEnabled(): boolean;
}

interface Eyes {
  window: DesktopWindow;
  state: PetGazeState;
  /** The page is loaded and listens. */
  ready: boolean;
  pause?: NodeJS.Timeout | undefined;
  /** What the page shows; `null` is the pet's own animation. */
  shown: number | null;
}

export function createPetGaze({ displays, isIdleCursorGazeEnabled }: PetGazeDeps): PetGaze {
  const pets = new Map<DesktopWindow, Eyes>();
  let ticker: NodeJS.Timeout | undefined;
  let stopWaiting: Stop | undefined;
  let isEnabled = false;
  let pointer: Point | undefined;
  let pointerRestsSince = Number.NEGATIVE_INFINITY;

  function mayLook({ window, state, ready, pause }: Eyes): boolean {
    if (!ready || pause || state.dragging || !window.isVisible()) return false;
    return shouldTrackCodexV2Gaze({
      spriteVersion: state.codexSpriteVersion,
      idleCursorGazeEnabled: isEnabled,
      paused: state.paused,
      reactionState: state.reactionState,
      motionState: state.motionState,
      pluginSpriteOverride: state.pluginSpriteOverride,
    });
  }

  const isPointerAwake = () => performance.now() - pointerRestsSince < idleResetMs;

  /** Reads the pointer while it moves, waits for it while it rests, and forgets it when no pet looks. */
  function follow(): void {
    const isWatched = [...pets.values()].some(mayLook);
    if (!isWatched) {
      rest();
      pointer = undefined;
    } else if (!ticker && !stopWaiting) wakeUp();
  }

  function wakeUp(): void {
    stopWaiting?.();
    stopWaiting = undefined;
    ticker ??= setInterval(tick, readPointerEveryMs);
  }

  function rest(): void {
    clearInterval(ticker);
    ticker = undefined;
    stopWaiting?.();
    stopWaiting = undefined;
  }

  function tick(): void {
    const now = displays.pointer();
    if (pointer && (pointer.x !== now.x || pointer.y !== now.y)) pointerRestsSince = performance.now();
    pointer = now;
    for (const eyes of pets.values()) look(eyes);
    if (isPointerAwake()) return;
    rest();
    stopWaiting = displays.whenPointerMoves(wakeUp);
  }

  function look(eyes: Eyes): void {
    show(eyes, mayLook(eyes) && isPointerAwake() ? directionOf(eyes) : null);
  }

  function directionOf({ window, state }: Eyes): number | null {
    if (!pointer) return null;
    const anchor = getCodexV2GazeAnchorPoint(window.getBounds(), state);
    const direction = quantizeCodexV2GazeDirection(pointer, anchor);
    // The page mirrors the whole sprite, so the mirrored cell looks the right way.
    const shown = direction && state.flipped ? mirrorCodexV2GazeIndex(direction) : direction;
    return shown ?? null;
  }

  function show(eyes: Eyes, index: number | null): void {
    if (eyes.shown === index || !eyes.ready) return;
    eyes.shown = index;
    eyes.window.page.send(petGaze, { index });
  }

  function refresh(eyes: Eyes): void {
    look(eyes);
    follow();
  }

  return {
    registerPetGazeWindow(window) {
      isEnabled = isIdleCursorGazeEnabled();
      const eyes: Eyes = { window, state: { ...atFirst }, ready: window.page.getUrl() !== '', shown: null };
      pets.set(window, eyes);
      const pageIsReady = (ready: boolean) => () => {
        eyes.ready = ready;
        // Every page starts with the pet's own animation.
        eyes.shown = null;
        refresh(eyes);
      };
      window.page.on('load-started', pageIsReady(false));
      window.page.on('process-gone', pageIsReady(false));
      window.page.on('loaded', pageIsReady(true));
      window.on('show', () => refresh(eyes));
      window.on('hide', () => refresh(eyes));
      window.on('closed', () => {
        clearTimeout(eyes.pause);
        pets.delete(window);
        follow();
      });
    },
    updatePetGaze(window, change) {
      const eyes = pets.get(window);
      if (!eyes) return;
      Object.assign(eyes.state, change);
      refresh(eyes);
    },
    suspendPetGazeForMovement(window) {
      const eyes = pets.get(window);
      if (!eyes) return;
      clearTimeout(eyes.pause);
      eyes.pause = setTimeout(() => {
        eyes.pause = undefined;
        refresh(eyes);
      }, movementPauseMs);
      refresh(eyes);
    },
    refreshPetGazePreference() {
      isEnabled = isIdleCursorGazeEnabled();
      for (const eyes of pets.values()) look(eyes);
      follow();
    },
  };
}

const atFirst: PetGazeState = {
  codexSpriteVersion: 1,
  paused: false,
  reactionState: 'idle',
  motionState: 'idle',
  dragging: false,
  pluginSpriteOverride: false,
  frame: { width: 192, height: 208 },
  scale: 0.75,
  flipped: false,
  spriteBottomInset: 28,
};
