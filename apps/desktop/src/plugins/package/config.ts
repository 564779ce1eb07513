/** A plugin's settings: whether they fit its manifest, and which are in force. */
import type {
  PluginConfig,
  PluginConfigField,
  PluginConfigSchema,
  PluginConfigType,
  PluginManifestError,
} from '../../../protocol/plugins';
import {
  eachWithin,
  inOrder,
  is,
  isClockTime,
  isList,
  isRecord,
  isString,
  judge,
  matches,
  must,
  ownMember,
  type Rule,
} from '../../../protocol/rules';
import type { PluginManifest } from './manifest';
import { isValidUserSoundId } from './user-sounds';

/**
 * The empty errors of a success let callers read errors without asking first.
 */
export type PluginConfigResult =
  { ok: true; config: PluginConfig; errors: [] } | { ok: false; errors: PluginManifestError[] };

type HasSettings = Pick<PluginManifest, 'configSchema'>;

// Of one value

const fits = <T>(test: (value: T) => boolean, message: string) =>
  must<T>(test, 'invalid_config_value', message);

/**
 * Stands first in most rules, so null, lists and objects end here. NaN still passes, being of type
 * number.
 */
const single = fits(
  value => ['string', 'number', 'boolean'].includes(typeof value),
  'Config value must match the field type.',
);

/** Manifests may hold anything as a limit; only a number is one. */
const isLimit = (limit: unknown): limit is number => typeof limit === 'number';
/**
 * A limit that is no number holds nothing back: with a min of '5', even 1 passes.
 */
const isAtLeast = (value: number, limit: unknown) => !isLimit(limit) || value >= limit;
const isAtMost = (value: number, limit: unknown) => !isLimit(limit) || value <= limit;

/**
 * Compares by identity in a set, so inherited names such as 'constructor' are no options. Without
 * options, nothing fits.
 */
const isOptionOf = ({ options = [] }: PluginConfigField) => {
  const values = new Set<unknown>(options.map(({ value }) => value));
  return (value: unknown) => values.has(value);
};

/**
 * The order matters: length is read only once the value is known to be a string. It counts UTF-16
 * units, so one emoji may take two.
 */
const shortText = ({ maxLength }: PluginConfigField) =>
  inOrder(
    single,
    fits(isString, 'Config value must be a string.'),
    fits((value: string) => isAtMost(value.length, maxLength), 'Config value is too long.'),
  );

/**
 * Each entry makes the rule for a field from that field's own limits. A rule judges the value
 * itself; the fields inside a list's items are left to settingsWithin.
 */
const rules: Record<PluginConfigType, (field: PluginConfigField) => Rule> = {
  text: shortText,
  textarea: shortText,
  number: ({ min, max }) =>
    inOrder(
      single,
      fits(Number.isFinite, 'Config value must be a finite number.'),
      fits(
        (value: number) => isAtLeast(value, min) && isAtMost(value, max),
        'Number config value is outside allowed range.',
      ),
    ),
  boolean: () => inOrder(single, fits(is(true, false), 'Config value must be a boolean.')),
  select: field =>
    inOrder(
      single,
      fits(isString, 'Select config value must be a string.'),
      must(
        isOptionOf(field),
        'invalid_select_value',
        'Select config value must match one of the schema options.',
      ),
    ),
  time: () => inOrder(single, fits(isClockTime, 'Time config value must be HH:mm between 00:00 and 23:59.')),
  // Whatever its input gives, the empty text of an empty one included.
  date: () => single,
  secret: () => single,
  // An empty list fits, and so does one that repeats an option. The set of options is built once
  // for all values.
  multiSelect: field => {
    const isOption = isOptionOf(field);
    return fits(
      value => isList(value) && value.every(isOption),
      'Multi-select config value must be an array of option values.',
    );
  },
  // Every item must be a record before anything looks for fields in it; the number of items is
  // judged after that.
  list: ({ maxItems }) =>
    inOrder(
      fits(value => isList(value) && value.every(isRecord), 'List config value must be an array of objects.'),
      fits((value: unknown[]) => isAtMost(value.length, maxItems), 'List config has too many items.'),
    ),
  sound: () =>
    fits(isValidSoundConfigValue, 'Sound config value must be a host sound name or user sound reference.'),
};

/**
 * No sound, an empty text and a plain name of up to 80 characters fit. The pattern has no slash,
 * so 'sounds/chime.mp3' is refused. Anything else must be a reference to a user's sound.
 */
function isValidSoundConfigValue(value: unknown): boolean {
  if (value === null || value === '' || matches(/^[A-Za-z0-9._-]{1,80}$/)(value)) return true;
  // The name may be missing, but if there is one it must be a string of at most 120 characters.
  const name = ownMember(value, 'name') ?? '';
  return (
    ownMember(value, 'kind') === 'user-sound' &&
    isValidUserSoundId(ownMember(value, 'id')) &&
    isString(name) &&
    name.length <= 120
  );
}

// Of a value with all that is in it

interface Setting {
  field: PluginConfigField;
  value: unknown;
  /**
   * Where the value stands, such as '$.times[2].at', for the error message.
   */
  path: string;
}

const judgeOne = ({ field, value, path }: Setting) => judge(rules[field.type](field), value, path);

/**
 * Judges the setting and everything inside it, and returns all faults rather than the first one.
 */
const judgeSetting = (setting: Setting): PluginManifestError[] =>
  [...eachWithin([setting], settingsWithin)].flatMap(judgeOne);

/** What the fields of a list's items name. Items may hold more. */
function settingsWithin(setting: Setting): Setting[] {
  const { field, value, path } = setting;
  // A list that breaks its own rule isn't entered. So the cast below holds, and a list such as [1]
  // gives one fault rather than one for each item as well.
  if (field.type !== 'list' || !field.itemSchema || judgeOne(setting).length > 0) return [];
  const itemFields = Object.entries(field.itemSchema);
  return (value as Record<string, unknown>[]).flatMap((item, at) =>
    itemFields
      .filter(([key]) => Object.hasOwn(item, key))
      .map(([key, inner]) => ({ field: inner, value: item[key], path: `${path}[${at}].${key}` })),
  );
}

/** Those of lists' items included. */
export const eachConfigField = (schema: PluginConfigSchema): Iterable<PluginConfigField> =>
  eachWithin(Object.values(schema), ({ type, itemSchema = {} }) =>
    type === 'list' ? Object.values(itemSchema) : [],
  );

// All settings

/** Names in the order in which people look for them. */
export const compareNames = new Intl.Collator().compare;

/** Judges settings that shall take the place of all others. Defaults aren't added. */
export function validatePluginConfigReplacement(
  { configSchema = {} }: HasSettings,
  value: unknown,
): PluginConfigResult {
  // There are no keys to walk through here, so the fault is put on the whole, '$'.
  if (!isRecord(value))
    return {
      ok: false,
      errors: [{ path: '$', code: 'invalid_config', message: 'Plugin config must be a plain object.' }],
    };
  // Sorted first, so faults come in the order of names; the accepted config gets that order too.
  const settings = Object.entries(value).sort(([a], [b]) => compareNames(a, b));
  const errors = settings.flatMap(([key, value]) => {
    const path = `$.${key}`;
    // Asks for own keys only, or a setting called 'toString' would find an inherited function in
    // place of a field.
    if (!Object.hasOwn(configSchema, key))
      return { path, code: 'unknown_config_key', message: `Unknown config key ${key}.` };
    return judgeSetting({ field: configSchema[key] as PluginConfigField, value, path });
  });
  // One fault refuses the whole replacement. The accepted config is a new object, but its lists
  // are those that were passed in.
  return errors.length > 0
    ? { ok: false, errors }
    : { ok: true, config: Object.fromEntries(settings), errors: [] };
}

/**
 * Faults and settings come together here: errors don't mean that the config can't be used.
 */
export interface EffectivePluginConfig {
  config: PluginConfig;
  /** Why some of what is stored isn't in it. */
  errors: PluginManifestError[];
}

/**
 * The settings in force, for everybody who asks: what is stored, as far as it fits this version of the plugin, over the
 * manifest's defaults.
 */
export function getEffectivePluginConfig(
  { configSchema = {} }: HasSettings,
  stored: PluginConfig,
): EffectivePluginConfig {
  const config: PluginConfig = {};
  const errors: PluginManifestError[] = [];
  // Serves as a queue: the loop also reaches entries pushed while it runs. Lists in lists thus
  // need no recursion, and faults come level by level.
  const unfilled = [{ schema: configSchema, given: stored, into: config, path: '$' }];
  // The items of lists join them on the way.
  for (const { schema, given, into, path } of unfilled)
    for (const [key, field] of Object.entries(schema).sort(([a], [b]) => compareNames(a, b))) {
      // Reads own members only, so a field called 'constructor' that isn't stored counts as
      // missing.
      const setting = { field, value: ownMember(given, key), path: `${path}.${key}` };
      // What isn't stored is no fault, but a stored null is judged like any value.
      const faults = setting.value === undefined ? [] : judgeOne(setting);
      errors.push(...faults);
      // With a min of 5, a stored 3 leaves nothing that fits, and the default steps in. A stored
      // ['a', 'gone'] keeps ['a'] and needs none.
      const fitting = faults.length > 0 ? whatStillFits(setting) : setting.value;
      // Only undefined calls for the default. False, 0, null and an empty text are choices of the
      // user.
      const value = fitting === undefined ? defaultOf(field) : fitting;
      if (value === undefined) continue;
      const { type, itemSchema } = field;
      // Lists of known items are built anew, so neither the stored settings nor the manifest's
      // defaults are changed.
      into[key] =
        type === 'list' && itemSchema
          ? (value as PluginConfig[]).map((item, at) => {
              // Begins with the fields the schema doesn't know. The known ones are written into
              // this same object when its entry in the queue is reached.
              const copy = withoutFields(item, itemSchema);
              // The original item goes along, so its fields are judged and filled with defaults
              // just like those at the top.
              unfilled.push({ schema: itemSchema, given: item, into: copy, path: `${setting.path}[${at}]` });
              return copy;
            })
          : value;
    }
  return { config, errors };
}

/** Items may hold more. */
const withoutFields = (item: PluginConfig, schema: PluginConfigSchema): PluginConfig =>
  Object.fromEntries(Object.entries(item).filter(([key]) => !Object.hasOwn(schema, key)));

/** One that breaks its own field's rule is none. */
const defaultOf = (field: PluginConfigField): unknown =>
  field.default !== undefined && judgeSetting({ field, value: field.default, path: '$' }).length === 0
    ? field.default
    : undefined;

/** Of several values, one that doesn't fit takes no other one along. */
function whatStillFits({ field, value }: Setting): unknown {
  // A single value can't fit in part.
  if (!isList(value)) return undefined;
  if (field.type === 'multiSelect') return value.filter(isOptionOf(field));
  if (field.type !== 'list') return undefined;
  // What isn't a record goes before the count: with a limit of 2, [1, {}, {}] keeps both records.
  const items = value.filter(isRecord);
  return isLimit(field.maxItems) ? items.slice(0, field.maxItems) : items;
}

/** Defaults may stand for texts of the plugin's own. */
export const translatePluginConfig = (
  config: PluginConfig,
  translate: (text: string) => string,
): PluginConfig =>
  Object.fromEntries(
    Object.entries(config).map(([key, value]) => [key, isString(value) ? translate(value) : value]),
  );

// Settings in force that stand for a value of the manifest

export function resolvePluginNumericConfig(
  manifest: HasSettings,
  config: PluginConfig,
  fieldName: string,
  { min }: { min?: number } = {},
): number {
  const complain = (what: string) => new Error(`Plugin numeric config ${fieldName} ${what}.`);
  // The type is asked of the schema first, so a reference to a text field fails even if its value
  // looks like a number.
  if (typeOf(manifest, fieldName) !== 'number') throw complain('must reference a number config field');
  // Expects the settings in force. Defaults aren't looked up here, so a missing value fails at the
  // next step.
  const value = ownMember(config, fieldName);
  // Stricter than the field's own rule, which lets 7.5 pass.
  if (!Number.isInteger(value)) throw complain('must resolve to an integer');
  // The caller's minimum, which may be higher than the field's: 7 fits a field from 5 but fails at
  // 10 here.
  if (!isAtLeast(value as number, min)) throw complain(`must be an integer of at least ${min}`);
  return value as number;
}

export function resolvePluginStringConfig(
  manifest: HasSettings,
  config: PluginConfig,
  fieldName: string,
  allowedType: PluginConfigType,
): string {
  // The caller names the one type it takes; a text field doesn't stand in for a select, though
  // both hold strings.
  if (typeOf(manifest, fieldName) !== allowedType)
    throw new Error(`Plugin string config reference must point to a ${allowedType} config field.`);
  const value = ownMember(config, fieldName);
  // Missing and wrongly typed values get messages of their own. An empty string passes both
  // checks.
  if (value === undefined) throw new Error('Plugin string config must resolve to a value.');
  if (!isString(value)) throw new Error('Plugin string config must resolve to a string.');
  return value;
}

/**
 * Gives undefined for a manifest without settings and for an unknown or inherited name. That
 * equals no type, so both callers refuse it.
 */
const typeOf = ({ configSchema }: HasSettings, fieldName: string) =>
  ownMember(ownMember(configSchema, fieldName), 'type');
