/** What a pet says when a reaction comes without words of its own. */
import type { SupportedLocale } from '../../protocol/locales';
import type { Reaction } from '../../protocol/reactions';
import { localizedReactionMessagePools, reactionMessagePools } from '../i18n';

/** `random` draws from 0 up to 1; one that always answers 0 picks the first line. */
export function pickReactionMessage(
  reaction: Reaction,
  random: () => number = Math.random,
  locale: SupportedLocale = 'en',
): string {
  const lines = (localizedReactionMessagePools[locale] ?? reactionMessagePools)[reaction] ?? [];
  return lines[Math.floor(random() * lines.length) % lines.length] ?? reaction;
}
