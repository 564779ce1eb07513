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
