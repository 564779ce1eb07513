/** What pets say when a reaction comes without words of its own. */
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
import type { ReactionTexts } from './reaction-texts';

export type ReactionMessagePools = Readonly<Record<Reaction, readonly string[]>>;

/**
 * Labels and descriptions are dropped, so a pool holds nothing but the lines under their reaction.
 * The cast gives back the reaction names as keys, which `Object.fromEntries` loses.
 */
const linesOf = (texts: ReactionTexts) =>
  Object.fromEntries(
    Object.entries<{ lines: readonly string[] }>(texts).map(([reaction, { lines }]) => [reaction, lines]),
  ) as ReactionMessagePools;

export const reactionMessagePools = linesOf(en);

/**
 * English has no entry here, since its pool stands alone above, and the type lets other languages
 * be absent too. Whoever looks up a locale must therefore reckon with undefined, as for `en`.
 */
export const localizedReactionMessagePools: Partial<Record<SupportedLocale, ReactionMessagePools>> = {
  ja: linesOf(ja),
  ko: linesOf(ko),
  'zh-Hans': linesOf(zhHans),
  'zh-Hant': linesOf(zhHant),
  'pt-BR': linesOf(ptBR),
  'es-419': linesOf(es419),
  fr: linesOf(fr),
};
