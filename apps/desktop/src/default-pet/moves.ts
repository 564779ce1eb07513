/** Moves that plugins may ask of the default pet. Whatever the user or an agent wants of it meanwhile comes first. */
import type { Position } from '../../protocol/state';
import type { Log } from '../log';
import type { Motion } from '../motion';
import type { DesktopWindow } from '../platform';

const maxPluginMoveDistance = 160;
const minPluginMoveDurationMs = 250;
const maxPluginMoveDurationMs = 1500;
const defaultMoveDurationMs = 700;
const defaultWanderDistance = 80;

/** What of its own state keeps a pet where it is. What keeps all of them is for `mayPetsWalk` of `motion` to say. */
export type ReasonToStay = 'paused' | 'transient-display' | 'status-active';

type PetMoveBlock = 'already-moving' | 'hidden' | 'dragging' | ReasonToStay;

export interface PetMoveResult {
  moved: boolean;
  reason?: PetMoveBlock | 'no-window' | 'invalid-distance' | 'destroyed' | 'stopped';
}

interface MoveOptions {
  durationMs?: number;
  /** The move ends with it, wherever the pet is by then. */
  signal?: AbortSignal;
}

/** Each answers when the move has ended. */
export interface PetMoves {
  applyExternalPetMoveBy(move: MoveOptions & Position): Promise<PetMoveResult>;
  /** Somewhere, not far, and without a purpose: what comes up meanwhile doesn't stop it, and another move takes over. */
  applyExternalPetWander(options?: MoveOptions & { distance?: number }): Promise<PetMoveResult>;
  applyExternalPetMoveToHome(options?: Pick<MoveOptions, 'signal'>): Promise<PetMoveResult>;
}

export interface PetMoveDeps {
  log: Log;
  motion: Motion;
  petHandle: string;
  getWindow(): DesktopWindow | undefined;
  whyStay(): ReasonToStay | undefined;
}

export function createPetMoves(deps: PetMoveDeps): PetMoves {
  const { log, motion, getWindow } = deps;
  const { screens, drags, engine } = motion;
  let isMoving = false;

  function whatBlocks(window: DesktopWindow): PetMoveBlock | undefined {
    if (!window.isVisible()) return 'hidden';
    const reason = deps.whyStay();
    if (reason === 'paused') return reason;
    return drags.isPetWindowDragging(window) ? 'dragging' : reason;
  }

  function refusal(window: DesktopWindow | undefined): PetMoveResult | undefined {
    if (!window) return { moved: false, reason: 'no-window' };
    const reason = isMoving ? 'already-moving' : whatBlocks(window);
    if (!reason) return undefined;
    log.debug('pet.default', 'move skipped', { reason });
    return { moved: false, reason };
  }

  /** None when another move has taken over. */
  function whatEnded(window: DesktopWindow, signal: AbortSignal | undefined): PetMoveResult['reason'] {
    if (window.isDestroyed()) return 'destroyed';
    return signal?.aborted ? 'stopped' : whatBlocks(window);
  }

  async function moveBy(
    by: Position,
    { durationMs: wantedMs, signal }: MoveOptions,
    farthest: number,
  ): Promise<PetMoveResult> {
    const window = getWindow();
    const refused = refusal(window);
    if (!window || refused) return refused as PetMoveResult;
    const length = Math.hypot(by.x, by.y);
    const distance = Math.min(length, farthest);
    if (!Number.isFinite(distance) || distance <= 0) return { moved: false, reason: 'invalid-distance' };

    const from = screens.readWindowPosition(window);
    const share = distance / length;
    const target = screens.getSafeDefaultPetPosition({
      x: from.x + by.x * share,
      y: from.y + by.y * share,
    });
    const durationMs = limitedDuration(wantedMs);
    log.debug('pet.default', 'move start', { windowId: window.id, from, target, durationMs });
    isMoving = true;
    // Through the engine, so that a pet with weight still has one mover.
    const hasArrived = await engine.motionMoveTo(deps.petHandle, getWindow, target, {
      durationMs,
      // Plugins walk in many moves, and a pet that halts between them turns to face people.
      easing: 'linear',
      goesOn: () => !signal?.aborted && !whatBlocks(window),
    });
    isMoving = false;
    if (!hasArrived) return { moved: false, reason: whatEnded(window, signal) ?? 'stopped' };
    log.debug('pet.default', 'move finished', { windowId: window.id, target });
    return { moved: true };
  }

  return {
    applyExternalPetMoveBy: ({ x, y, ...options }) => moveBy({ x, y }, options, maxPluginMoveDistance),

    async applyExternalPetWander({ distance = defaultWanderDistance, durationMs, signal } = {}) {
      const window = getWindow();
      const refused = refusal(window);
      if (!window || refused) return refused as PetMoveResult;
      const angle = Math.random() * 2 * Math.PI;
      const length = Math.min(Math.max(Number.isFinite(distance) ? distance : 0, 0), maxPluginMoveDistance);
      const from = screens.readWindowPosition(window);
      const target = screens.getSafeDefaultPetPosition({
        x: from.x + length * Math.cos(angle),
        y: from.y + length * Math.sin(angle),
      });
      const hasArrived = await engine.motionMoveTo(deps.petHandle, getWindow, target, {
        durationMs: limitedDuration(durationMs),
        goesOn: () => !signal?.aborted,
      });
      const reason = hasArrived ? undefined : whatEnded(window, signal);
      return reason ? { moved: false, reason } : { moved: true };
    },

    async applyExternalPetMoveToHome({ signal } = {}) {
      const window = getWindow();
      if (!window) return { moved: false, reason: 'no-window' };
      const home = screens.getSafeDefaultPetPosition();
      const from = screens.readWindowPosition(window);
      const by = { x: home.x - from.x, y: home.y - from.y };
      const options = { durationMs: maxPluginMoveDurationMs, ...(signal && { signal }) };
      return moveBy(by, options, Number.POSITIVE_INFINITY);
    },
  };
}

const limitedDuration = (durationMs = defaultMoveDurationMs): number =>
  Number.isFinite(durationMs)
    ? Math.min(Math.max(durationMs, minPluginMoveDurationMs), maxPluginMoveDurationMs)
    : minPluginMoveDurationMs;
