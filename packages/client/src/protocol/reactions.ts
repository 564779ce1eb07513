/** What a pet can be asked to show. */
export const allowedReactions = [
  'idle',
  'thinking',
  'working',
  'editing',
  'running',
  'testing',
  'waiting',
  'waving',
  'success',
  'error',
  'celebrating',
] as const;

export type Reaction = (typeof allowedReactions)[number];

export const isReaction = (value: unknown): value is Reaction => allowedReactions.includes(value as Reaction);

const busyReactions: readonly Reaction[] = [
  'thinking',
  'working',
  'editing',
  'running',
  'testing',
  'waiting',
];

/** Work goes on without a word for minutes, and so long a pet shows it. Other news is old after seconds. */
export const isBusyReaction = (reaction: Reaction): boolean => busyReactions.includes(reaction);
