/** What a language has for each reaction. */
import type { Reaction } from '../../protocol/reactions';

/** Other languages take up the idea of each English line, in their own humour. */
export type ReactionTexts = Readonly<
  Record<Reaction, { label: string; description: string; lines: Dozen<string> }>
>;

type Dozen<T> = readonly [T, T, T, T, T, T, T, T, T, T, T, T];

type Messages = Record<`settings.reaction.${Reaction}.${'label' | 'description'}`, string>;

/** As messages of the catalog. */
export const reactionMessages = (texts: ReactionTexts) =>
  Object.fromEntries(
    Object.entries(texts).flatMap(([reaction, { label, description }]) => [
      [`settings.reaction.${reaction}.label`, label],
      [`settings.reaction.${reaction}.description`, description],
    ]),
  ) as Messages;
