/** Which animation a reaction plays, how long it runs, and what of it the user may choose. */
import { codexV2SpriteLayout, type PetSpriteLayout } from '../../protocol/atlas';
import { isRecord } from '../../protocol/check';
import {
  defaultWaitingAnimationDurationMs,
  waitingAnimationDurationOptions,
} from '../../protocol/preferences';
import {
  allowedReactions,
  isReaction,
  type PetMotionState,
  type PetSpriteState,
  type Reaction,
} from '../../protocol/reactions';
import type { ReactionAnimationOverrides } from '../../protocol/state';

export interface PetSpriteStateRow {
  row: number;
  frames: number;
  /** Of one cycle. */
  durationMs: number;
  /** Plays forever without it. */
  iterations?: number | 'infinite';
}

export type PetSpriteStates = Readonly<Record<PetSpriteState, PetSpriteStateRow>>;

export const normalizeWaitingAnimationDurationMs = (value: unknown): number =>
  waitingAnimationDurationOptions.find(option => option.value === value)?.value ??
  defaultWaitingAnimationDurationMs;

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

export const defaultReactionToSpriteState: Readonly<Record<Reaction, PetSpriteState>> = {
  idle: 'idle',
  thinking: 'review',
  working: 'running',
  editing: 'running',
  running: 'running',
  testing: 'waiting',
  waiting: 'waiting',
  waving: 'waving',
  success: 'jumping',
  error: 'failed',
  celebrating: 'jumping',
};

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

// What the user may choose. The texts are the English ones of the catalog's `settings.animation` and `settings.reaction`.

export const selectableAnimationMetadata = [
  { id: 'idle', label: 'Idle', description: 'Neutral/no special movement.' },
  { id: 'review', label: 'Review', description: 'Thinking, reading, reviewing.' },
  { id: 'running', label: 'Running', description: 'Active work, editing, executing.' },
  { id: 'waiting', label: 'Waiting', description: 'Waiting, blocked, testing, permission pending.' },
  { id: 'waving', label: 'Waving', description: 'Attention, greeting, notification.' },
  { id: 'jumping', label: 'Jumping', description: 'Success, celebration.' },
  { id: 'failed', label: 'Failed', description: 'Error or failure.' },
] as const satisfies readonly { id: PetSpriteState; label: string; description: string }[];

export type SelectableAnimation = (typeof selectableAnimationMetadata)[number]['id'];

const reactionTexts: Record<Reaction, readonly [label: string, description: string]> = {
  idle: ['Idle', 'Explicit neutral reaction.'],
  thinking: ['Thinking', 'Agent is reasoning or reviewing.'],
  working: ['Working', 'Agent is doing general tool work.'],
  editing: ['Editing', 'Agent is changing files.'],
  running: ['Running', 'Agent is running a command.'],
  testing: ['Testing', 'Agent is running checks.'],
  waiting: ['Waiting', 'Agent is blocked or waiting for permission.'],
  waving: ['Waving', 'Pet is greeting or getting attention.'],
  success: ['Success', 'Task completed successfully.'],
  error: ['Error', 'Something failed.'],
  celebrating: ['Celebrating', 'Positive manual reaction.'],
};

export const reactionAnimationMetadata = allowedReactions.map(id => ({
  id,
  label: reactionTexts[id][0],
  description: reactionTexts[id][1],
  defaultAnimation: defaultReactionToSpriteState[id],
}));

export const isUserSelectableAnimationState = (value: unknown): value is SelectableAnimation =>
  selectableAnimationMetadata.some(({ id }) => id === value);

/** Keeps what differs from the defaults; absent rather than empty. For stored values: drops what is wrong. */
export function normalizeReactionAnimationOverrides(value: unknown): ReactionAnimationOverrides | undefined {
  if (!isRecord(value)) return undefined;
  const kept = Object.entries(value).filter(
    ([reaction, state]) =>
      isReaction(reaction) &&
      isUserSelectableAnimationState(state) &&
      state !== defaultReactionToSpriteState[reaction],
  );
  return kept.length > 0 ? Object.fromEntries(kept) : undefined;
}

/** The same for a value that somebody just chose: refuses what is wrong. */
export function validateReactionAnimationOverrides(value: unknown): ReactionAnimationOverrides | undefined {
  if (value === undefined) return undefined;
  if (!isRecord(value)) throw new Error('Invalid reaction animation overrides.');
  for (const [reaction, state] of Object.entries(value)) {
    if (!isReaction(reaction)) throw new Error('Invalid reaction animation reaction.');
    if (!isUserSelectableAnimationState(state)) throw new Error('Invalid reaction animation state.');
  }
  return normalizeReactionAnimationOverrides(value);
}
