export const SUPPORTED_LOCALES = ['en', 'ja', 'ko', 'zh-Hans', 'zh-Hant', 'pt-BR', 'es-419', 'fr'] as const;

/** Engines differ in how they write the hours of one language, and their words stand beside each other. */
export const hoursIn = (locale: string | undefined): { hourCycle?: 'h23' } =>
  locale === 'es-419' ? { hourCycle: 'h23' } : {};

export type SupportedLocale = (typeof SUPPORTED_LOCALES)[number];
export type LocalePreference = 'system' | SupportedLocale;
