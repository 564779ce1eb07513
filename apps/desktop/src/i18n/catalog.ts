/** The message catalogs, and how a text is found in them and filled. */
import type { SupportedLocale } from '../../protocol/locales';
import { en } from './locales/en';
import { es419 } from './locales/es-419';
import { fr } from './locales/fr';
import { ja } from './locales/ja';
import { ko } from './locales/ko';
import { ptBR } from './locales/pt-BR';
import { zhHans } from './locales/zh-Hans';
import { zhHant } from './locales/zh-Hant';

export type MessageKey = keyof typeof en;
export type Messages = Record<MessageKey, string>;

type AnyValues = Record<string, string | number | boolean>;
type PlaceholdersIn<Text> = Text extends `${string}{${infer Name}}${infer Rest}`
  ? Name | PlaceholdersIn<Rest>
  : never;

/** What a message's placeholders need. A key known only at run time takes any values. */
export type MessageValues<K extends MessageKey> = MessageKey extends K
  ? AnyValues
  : Record<PlaceholdersIn<(typeof en)[K]>, AnyValues[string]>;

export const catalogs: Record<SupportedLocale, Messages> = {
  en,
  ja,
  ko,
  'zh-Hans': zhHans,
  'zh-Hant': zhHant,
  'pt-BR': ptBR,
  'es-419': es419,
  fr,
};

/** Without values, the placeholders stay for whoever fills them later. */
export function translate<K extends MessageKey>(locale: string, key: K, values?: MessageValues<K>): string {
  return interpolate(catalogOf(locale)[key], values);
}

/** Every message in one locale, as the caller's own copy. */
export const getMessages = (locale: string): Messages => ({ ...catalogOf(locale) });

/** A locale without a catalog reads as English. */
const catalogOf = (locale: string): Messages => catalogs[locale as SupportedLocale] ?? en;

/** Puts values in place of `{name}`. Names without a value stay as written; values are never scanned again. */
export function interpolate(template: string, values?: Record<string, unknown>): string {
  if (!values) return template;
  return template.replace(/\{([A-Za-z0-9_]+)\}/g, (placeholder, name) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  );
}
