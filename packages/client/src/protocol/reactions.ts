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

/** What each tells of an agent: that it is at work, how that went, or neither. */
const tellsOf: Readonly<Record<Reaction, 'work' | 'outcome' | 'neither'>> = {
  idle: 'neither',
  thinking: 'work',
  working: 'work',
  editing: 'work',
  running: 'work',
  testing: 'work',
  waiting: 'work',
  waving: 'neither',
  success: 'outcome',
  error: 'outcome',
  celebrating: 'outcome',
};

/** Work goes on without a word for minutes, and so long a pet shows it. Other news is old after seconds. */
export const isBusyReaction = (reaction: Reaction): boolean => tellsOf[reaction] === 'work';

/** For a moment it comes before whatever others are at, and it waits for its user to be there. */
export const isOutcomeReaction = (reaction: Reaction): boolean => tellsOf[reaction] === 'outcome';
