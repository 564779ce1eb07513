/** The language that the program speaks, also while its texts aren't loaded yet. */
import type { SupportedLocale } from '../protocol/locales';

let active: SupportedLocale = 'en';

export const getActiveLocale = (): SupportedLocale => active;

export function setActiveLocale(locale: SupportedLocale): void {
  active = locale;
}
