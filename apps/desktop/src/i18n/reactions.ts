/** The texts that come with each reaction. */
import type { SupportedLocale } from '../../protocol/locales';
import type { Reaction } from '../../protocol/reactions';
import { reactions as en } from './locales/en/reactions';
import { reactions as es419 } from './locales/es-419/reactions';
import { reactions as fr } from './locales/fr/reactions';
import { reactions as ja } from './locales/ja/reactions';
import { reactions as ko } from './locales/ko/reactions';
import { reactions as ptBR } from './locales/pt-BR/reactions';
import { reactions as zhHans } from './locales/zh-Hans/reactions';
import { reactions as zhHant } from './locales/zh-Hant/reactions';

/** Other languages take up the idea of each English line, in their own humour. */
export type ReactionTexts = Readonly<
  Record<Reaction, { label: string; description: string; lines: readonly string[] }>
>;

export type ReactionMessagePools = Readonly<Record<Reaction, readonly string[]>>;

const linesOf = (texts: ReactionTexts) =>
  Object.fromEntries(
    Object.entries(texts).map(([reaction, { lines }]) => [reaction, lines]),
  ) as ReactionMessagePools;

export const reactionMessagePools = linesOf(en);

export const localizedReactionMessagePools: Partial<Record<SupportedLocale, ReactionMessagePools>> = {
  ja: linesOf(ja),
  ko: linesOf(ko),
  'zh-Hans': linesOf(zhHans),
  'zh-Hant': linesOf(zhHant),
  'pt-BR': linesOf(ptBR),
  'es-419': linesOf(es419),
  fr: linesOf(fr),
};

type Messages = Record<`settings.reaction.${Reaction}.${'label' | 'description'}`, string>;

/** As messages of the catalog. */
export const reactionMessages = (texts: ReactionTexts) =>
  Object.fromEntries(
    Object.entries(texts).flatMap(([reaction, { label, description }]) => [
      [`settings.reaction.${reaction}.label`, label],
      [`settings.reaction.${reaction}.description`, description],
    ]),
  ) as Messages;
