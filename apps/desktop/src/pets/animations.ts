/** Which animation a reaction plays, and how long it runs. */
import { codexV2SpriteLayout, type PetSpriteLayout } from '../../protocol/atlas';
import { defaultWaitingAnimationDurationMs } from '../../protocol/preferences';
import {
  defaultReactionToSpriteState,
  type ReactionAnimationOverrides,
} from '../../protocol/reaction-animations';
import { isReaction, type PetMotionState, type PetSpriteState } from '../../protocol/reactions';

export interface PetSpriteStateRow {
  row: number;
  frames: number;
  /** Of one cycle. */
  durationMs: number;
  /** Plays forever without it. */
  iterations?: number | 'infinite';
}

export type PetSpriteStates = Readonly<Record<PetSpriteState, PetSpriteStateRow>>;

/** The built-in pet's atlas. Its table of animations serves every pet, since all atlases share the order of rows. */
export const defaultPetSprite: PetSpriteLayout & { fileName: string; states: PetSpriteStates } = {
  fileName: 'default-pet-spritesheet.webp',
  ...codexV2SpriteLayout,
  states: {
    idle: { row: 0, frames: 6, durationMs: 5500, iterations: 'infinite' },
    'running-right': { row: 1, frames: 8, durationMs: 1060 },
    'running-left': { row: 2, frames: 8, durationMs: 1060 },
    waving: { row: 3, frames: 4, durationMs: 700, iterations: 2 },
    jumping: { row: 4, frames: 5, durationMs: 840, iterations: 2 },
    failed: { row: 5, frames: 8, durationMs: 1220, iterations: 2 },
    waiting: { row: 6, frames: 6, durationMs: defaultWaitingAnimationDurationMs },
    running: { row: 7, frames: 6, durationMs: 820 },
    review: { row: 8, frames: 6, durationMs: 1030 },
  },
};

export const getConfiguredSpriteStates = (
  waitingAnimationDurationMs = defaultWaitingAnimationDurationMs,
): PetSpriteStates => ({
  ...defaultPetSprite.states,
  waiting: { ...defaultPetSprite.states.waiting, durationMs: waitingAnimationDurationMs },
});

export const getConfiguredSpriteCacheKey = (waitingAnimationDurationMs: number): string =>
  `waiting-animation-duration:${waitingAnimationDurationMs}`;

export const motionToSpriteState: Readonly<Record<PetMotionState, PetSpriteState>> = {
  idle: 'idle',
  'run-right': 'running-right',
  'run-left': 'running-left',
};

/** The row that a mirrored pet plays so that it still runs the right way on screen. */
export const mirrorDirectionalSpriteState = (state: PetSpriteState): PetSpriteState =>
  state === 'running-left' ? 'running-right' : state === 'running-right' ? 'running-left' : state;

export const isLoopingSpriteState = (
  state: PetSpriteState,
  states: Partial<PetSpriteStates> = defaultPetSprite.states,
): boolean => typeof states[state]?.iterations !== 'number';

export function resolveReactionSpriteState(
  reaction?: string | null,
  overrides?: ReactionAnimationOverrides,
): PetSpriteState {
  if (!isReaction(reaction)) return 'idle';
  return overrides?.[reaction] ?? defaultReactionToSpriteState[reaction];
}

/**
 * A display lasts seconds, a busy badge much longer. The badge alone keeps the pet at work, but never replays an
 * animation that has an end.
 */
export function resolveEffectiveSpriteState(
  displayReaction?: string | null,
  badgeReaction?: string | null,
  overrides?: ReactionAnimationOverrides,
  states: Partial<PetSpriteStates> = defaultPetSprite.states,
): PetSpriteState {
  if (displayReaction) return resolveReactionSpriteState(displayReaction, overrides);
  if (badgeReaction === 'idle') return 'idle';
  const state = resolveReactionSpriteState(badgeReaction, overrides);
  return isLoopingSpriteState(state, states) ? state : 'idle';
}
