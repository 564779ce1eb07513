/** The words in which agents, plugins and people say what a pet shall show. */

export {
  allowedReactions,
  isBusyReaction,
  isOutcomeReaction,
  isReaction,
  type Reaction,
} from '@burrowly/client/protocol';

/** The animations that every atlas holds, in the order of its rows. */
export const petSpriteStates = [
  'idle',
  'running-right',
  'running-left',
  'waving',
  'jumping',
  'failed',
  'waiting',
  'running',
  'review',
] as const;

export type PetSpriteState = (typeof petSpriteStates)[number];

/** How the window itself moves, as its page shows it. */
export const petMotionStates = ['idle', 'run-left', 'run-right'] as const;

export type PetMotionState = (typeof petMotionStates)[number];
