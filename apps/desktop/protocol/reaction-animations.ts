/** Which animation each reaction plays, and what people may have it play instead. */
import { isRecord } from './check';
import { allowedReactions, isReaction, type PetSpriteState, type Reaction } from './reactions';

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

// The texts are the English ones of the catalog's `settings.animation` and `settings.reaction`.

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
