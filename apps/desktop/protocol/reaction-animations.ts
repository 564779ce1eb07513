/** Which animation each reaction plays, and what people may have it play instead. */
import { isRecord } from './check';
import { isReaction, type PetSpriteState, type Reaction } from './reactions';

export type ReactionAnimationOverrides = Partial<Record<Reaction, PetSpriteState>>;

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

/** Those that people may choose. */
export const selectableAnimations = [
  'idle',
  'review',
  'running',
  'waiting',
  'waving',
  'jumping',
  'failed',
] as const satisfies readonly PetSpriteState[];

export type SelectableAnimation = (typeof selectableAnimations)[number];

export const isUserSelectableAnimationState = (value: unknown): value is SelectableAnimation =>
  selectableAnimations.includes(value as SelectableAnimation);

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
