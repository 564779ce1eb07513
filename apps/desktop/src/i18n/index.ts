/** The texts that people read, in the one language that is active in this process. */
import type { LocalePreference, SupportedLocale } from '../../protocol/locales';
import { getActiveLocale, setActiveLocale } from '../active-locale';
import { getMessages, type MessageKey, type Messages, type MessageValues, translate } from './catalog';
import { resolvePreference } from './resolve-locale';
import { translateTold } from './told';

export { SUPPORTED_LOCALES } from '../../protocol/locales';
export { getActiveLocale } from '../active-locale';
export { interpolate, type MessageKey, type Messages, type MessageValues } from './catalog';
export { looksLikeOurs, mentionsPassword } from './look-alikes';
export { inOneLine, inOneShortLine } from './one-line';
export { localizedReactionMessagePools, reactionMessagePools } from './reactions';
export { isSupportedLocale, LOCALE_LABELS } from './resolve-locale';

/** `systemLocale` is the operating system's language as it is now, or empty; nothing watches it. */
export function setLocaleFromPreference(preference: LocalePreference, systemLocale: string): SupportedLocale {
  setActiveLocale(resolvePreference(preference, systemLocale));
  return getActiveLocale();
}

/** The tag for a page's `lang` attribute. */
export const getActiveLocaleLang = (): string => getActiveLocale();

export const getActiveMessages = (): Messages => getMessages(getActiveLocale());

/** The text of a message, with its placeholders filled from `values`. */
export const t = <K extends MessageKey>(key: K, values?: MessageValues<K>): string =>
  translate(getActiveLocale(), key, values);

export type Translate = typeof t;

/** For a text that is stored or told to others in English. One that isn't ours stays as it is. */
export const inActiveLanguage = (english: string): string =>
  getActiveLocale() === 'en' ? english : translateTold(english, t as never);
