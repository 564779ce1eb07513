/**
 * What pets say when a reaction comes without words of its own, in other languages than English. Line by line they take up the
 * idea of the English one, in that language's own humour.
 */
import type { SupportedLocale } from '../../../protocol/locales';
import type { Reaction } from '../../../protocol/reactions';
import { es419 } from './es-419';
import { fr } from './fr';
import { ja } from './ja';
import { ko } from './ko';
import { ptBR } from './pt-BR';
import { zhHans } from './zh-Hans';
import { zhHant } from './zh-Hant';

export type ReactionMessagePools = Readonly<Record<Reaction, readonly string[]>>;

export const localizedReactionMessagePools: Partial<Record<SupportedLocale, ReactionMessagePools>> = {
  ja,
  ko,
  'zh-Hans': zhHans,
  'zh-Hant': zhHant,
  'pt-BR': ptBR,
  'es-419': es419,
  fr,
};
