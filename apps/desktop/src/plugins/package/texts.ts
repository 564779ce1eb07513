/** What plugins say in the user's language: their own catalogs, found through the program's active locale. */
import { realpath } from 'node:fs/promises';
import type { SupportedLocale } from '../../../protocol/locales';
import { isRecord, isString, ownMember } from '../../../protocol/rules';
import { isMissing } from '../../files';
import { getActiveLocale, inOneLine, interpolate, looksLikeOurs, SUPPORTED_LOCALES, t } from '../../i18n';
import { type Log, messageOf } from '../../log';
import { pluginLocaleMaxBytes } from './manifest';
import { readPluginFile } from './plugin-file';

/** Begins a text that stands for one of the catalogs. */
export const pluginTextPrefix = '$t:';

/** Some letters show nothing, and a name of them alone is none. */
const canBeSeen = (text: string) => /[^\p{Default_Ignorable_Code_Point}\p{C}\p{M}\p{Z}\u2800]/u.test(text);

export interface PluginTexts {
  /** Reads a plugin's catalogs unless they are known. Never fails: texts without a catalog show their keys. */
  ensurePluginLocales(pluginId: string, installPath: string): Promise<void>;
  /** Whoever needs them next reads them anew. */
  unregisterPluginLocales(pluginId: string): void;
  /** Any text of a plugin as people shall read it. */
  resolvePluginText<T extends string | undefined>(pluginId: string, value: T): T;
  /** The plugin as people know it, wherever it speaks: in one line, and never like the program itself. */
  nameOf(plugin: { id: string; name: string }): string;
  makePluginT(pluginId: string): (key: string, values?: Record<string, unknown>) => string;
}

type Catalogs = Partial<Record<SupportedLocale, Record<string, string>>>;

export function createPluginTexts({ log }: { log: Log }): PluginTexts {
  const known = new Map<string, Catalogs>();
  const loading = new Map<string, Promise<Catalogs>>();

  async function load(pluginId: string, installPath: string): Promise<Catalogs> {
    const folder = await realpath(installPath).catch(() => installPath);
    const catalogs: Catalogs = {};
    for (const locale of SUPPORTED_LOCALES)
      try {
        catalogs[locale] = await readCatalog(folder, locale);
      } catch (error) {
        if (!isMissing(error))
          log.warn('plugin', 'plugin texts left out', { pluginId, locale, reason: messageOf(error) });
      }
    return catalogs;
  }

  const find = (pluginId: string, key: string) =>
    [getActiveLocale(), 'en' as const]
      .map(locale => ownMember(known.get(pluginId)?.[locale], key))
      .find(isString) ?? key;

  const resolvePluginText: PluginTexts['resolvePluginText'] = (pluginId, value) =>
    (value?.startsWith(pluginTextPrefix)
      ? find(pluginId, value.slice(pluginTextPrefix.length))
      : value) as typeof value;

  return {
    async ensurePluginLocales(pluginId, installPath) {
      while (!known.has(pluginId)) {
        const mine = loading.get(pluginId) ?? load(pluginId, installPath);
        loading.set(pluginId, mine);
        const catalogs = await mine;
        // Forgotten meanwhile, these may be the texts of an earlier version.
        if (loading.get(pluginId) !== mine) continue;
        known.set(pluginId, catalogs);
        loading.delete(pluginId);
      }
    },
    unregisterPluginLocales(pluginId) {
      known.delete(pluginId);
      loading.delete(pluginId);
    },
    resolvePluginText,
    nameOf({ id, name: given }) {
      const text = resolvePluginText(id, given);
      // Its texts may not be known yet.
      const isKnown = pluginTextPrefix + text !== given && canBeSeen(text);
      const name = isKnown ? inOneLine(text) : id;
      return looksLikeOurs(name) ? t('plugins.namedLikeUs', { name }) : name;
    },
    makePluginT: pluginId => (key, values) => interpolate(find(pluginId, key), values),
  };
}

/** A flat list of texts, or nothing of it. */
async function readCatalog(folder: string, locale: SupportedLocale): Promise<Record<string, string>> {
  const bytes = await readPluginFile(folder, `locales/${locale}.json`, {
    maxBytes: pluginLocaleMaxBytes,
    invalid: 'It is no file.',
    tooLarge: 'It is too large.',
  });
  const catalog: unknown = JSON.parse(new TextDecoder().decode(bytes));
  if (!isRecord(catalog) || !Object.values(catalog).every(isString))
    throw new Error('It holds something else than texts.');
  return catalog as Record<string, string>;
}
