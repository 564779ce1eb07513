/** What the form of a plugin's settings shows: each field's own value, or the one that it starts with. */
import { isRecord } from '../../../protocol/check';
import type {
  PluginConfig,
  PluginConfigField,
  PluginConfigSchema,
  SafePluginRecord,
} from '../../../protocol/plugins';

export function defaultFieldValue({ type, default: declared, min }: PluginConfigField): unknown {
  if (declared !== undefined) return declared;
  if (type === 'boolean') return false;
  if (type === 'number') return min ?? 0;
  return type === 'multiSelect' || type === 'list' ? [] : '';
}

/** Exactly the fields of the schema, in its order. Without values, a new item of a list. */
export const normalizeConfigValues = (
  schema: PluginConfigSchema = {},
  values: PluginConfig = {},
): PluginConfig =>
  Object.fromEntries(
    Object.entries(schema).map(([key, field]) => [key, normalizeConfigValue(field, ownValue(values, key))]),
  );

function normalizeConfigValue(field: PluginConfigField, value: unknown): unknown {
  const { type, itemSchema } = field;
  if (type !== 'list' || !itemSchema) return value ?? defaultFieldValue(field);
  return Array.isArray(value)
    ? value.filter(isRecord).map(item => normalizeConfigValues(itemSchema, item))
    : [];
}

/** Where something else is stored than what the form shows, since this version of the plugin can't use it. */
export const unfitFields = ({ configErrors = [] }: Pick<SafePluginRecord, 'configErrors'>): string[] => [
  ...new Set(configErrors.map(({ path }) => /^\$\.([\w-]+)/.exec(path)?.[1] ?? '')),
];

/** Save leaves those as they are, unless somebody has `chosen` anew. */
export function configToSave(shown: PluginConfig, chosen: PluginConfig, unfit: string[]): PluginConfig {
  const isKept = (key: string) => unfit.includes(key) && !Object.hasOwn(chosen, key);
  return Object.fromEntries(Object.entries(shown).filter(([key]) => !isKept(key)));
}

/** Whoever types on during a save has still to save that. */
export const typedSince = (saved: PluginConfig, typed: PluginConfig): PluginConfig =>
  Object.fromEntries(Object.entries(typed).filter(([key, value]) => value !== saved[key]));

/** Plugins name their fields and pictures as they like, `constructor` included. */
export const ownValue = <T>(record: Record<string, T>, key: string): T | undefined =>
  Object.hasOwn(record, key) ? record[key] : undefined;
