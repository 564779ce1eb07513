/** Which of our languages a person gets. */
import { type LocalePreference, SUPPORTED_LOCALES, type SupportedLocale } from '../../protocol/locales';

/** Each language by its own name, whatever language is active. */
export const LOCALE_LABELS: Record<SupportedLocale, string> = {
  en: 'English',
  ja: '日本語',
  ko: '한국어',
  'zh-Hans': '简体中文',
  'zh-Hant': '繁體中文',
  'pt-BR': 'Português (Brasil)',
  'es-419': 'Español (Latinoamérica)',
  fr: 'Français',
};

export const isSupportedLocale = (value: unknown): value is SupportedLocale =>
  SUPPORTED_LOCALES.includes(value as SupportedLocale);

export const resolvePreference = (preference: LocalePreference, systemLocale: string): SupportedLocale =>
  preference === 'system' ? resolveLocale(systemLocale) : preference;

const byFirstLetters: [string, SupportedLocale][] = [
  ['ja', 'ja'],
  ['ko', 'ko'],
  ['pt', 'pt-BR'],
  ['es', 'es-419'],
  ['fr', 'fr'],
];

/** The nearest language to a tag of the operating system, such as `pt-PT`. */
export function resolveLocale(tag: string): SupportedLocale {
  if (isSupportedLocale(tag)) return tag;
  const lowered = tag.toLowerCase();
  if (lowered.startsWith('zh')) return /hant|tw|hk|mo/.test(lowered) ? 'zh-Hant' : 'zh-Hans';
  return byFirstLetters.find(([start]) => lowered.startsWith(start))?.[1] ?? 'en';
}
