/**
 * What a manifest says of its plugin's settings. A member of a setting is declared here and nowhere else: its explanation, what
 * is refused, and its type.
 */
import {
  all,
  anything,
  eachMember,
  eachWithin,
  entries,
  explained,
  hasMember,
  ifGiven,
  inOrder,
  is,
  isAbsent,
  isClockTime,
  isFilledList,
  isList,
  isNumber,
  isOneOf,
  isRecord,
  isString,
  isText,
  isWholeBetween,
  type JsonSchema,
  type Kind,
  matches,
  member,
  members,
  must,
  noMembersBut,
  ownMember,
  type Passed,
  type Place,
  placeBelow,
  type Rule,
  rule,
  text,
  together,
  unlikeEarlier,
  when,
} from './rules';

/**
 * The keys decide which types a manifest may name, and the values are what its author reads about
 * them. `settingsOf` takes this table alone for versions 1 and 2, so a type added here is open to
 * all three versions.
 */
const commonTypes = {
  text: 'One line of text.',
  textarea: 'Text with several lines.',
  number: 'A number, perhaps between `min` and `max`.',
  boolean: 'A switch.',
  select: 'One of the `options`.',
  time: 'A time of the day, such as `09:30`.',
  multiSelect: 'Any of the `options`, as a list of their values.',
  list: 'A list that people add to. Each item has the fields of `itemSchema`.',
};
/** Only manifests of version 3 know these. */
const laterTypes = {
  date: 'A day, such as `2027-01-31`; the empty text once it was cleared.',
  secret: 'A password or a key. It is hidden while it is typed, and stored encrypted.',
  sound:
    'A sound of the program, or one that people choose from their disk. `sdk.audio.play` takes it as it is.',
};
/**
 * Version 3 is checked against this table, and `PluginConfigType` and `forOtherTypesThan` are
 * drawn from it. A new type therefore falls at once under the rules for types other than `select`.
 */
const allTypes = { ...commonTypes, ...laterTypes };
/**
 * These are refused with the code `deferred_config_type`, where a name that nobody knows gets
 * `invalid_config_type`.
 */
const withdrawnTypes = ['multi-select', 'schedule', 'connection'];

export type PluginConfigType = keyof typeof allTypes;

/** The fields of a plugin's settings by their keys. */
export interface PluginConfigSchema {
  [key: string]: PluginConfigField;
}
/**
 * Follows from the rules in `attributeTable`, so a member added there appears here by itself. The
 * type doesn't tie `default` or `options` to the field's `type`; only `demands` does that, when a
 * manifest is checked.
 */
export type PluginConfigField = { type: PluginConfigType } & Passed<typeof attributes>;
export type PluginConfigOption = Passed<ReturnType<typeof option>>;

/** Of the files and panels that a plugin declares. */
export const assetNamePattern = /^[a-z0-9][a-z0-9._-]{0,63}$/;

/**
 * `entries` is handed this function itself, not a rule made by it. `value` is looked at twice:
 * `members` asks for a text, and the comparison with earlier options takes place only where there
 * is one, so a missing value isn't also called a duplicate.
 */
const option = () =>
  inOrder(
    must(isRecord, 'invalid_option', 'Option must be an object.'),
    all(
      members({
        label: explained('What people read.', text('option label')),
        value: explained('What the plugin gets.', text('option value')),
        previewSprite: explained(
          'With the presentation `sprite-grid`: the name of the sprite that stands for it.',
          ifGiven(
            must(
              matches(assetNamePattern),
              'invalid_preview_sprite',
              'previewSprite must be a declared sprite name.',
            ),
          ),
        ),
      }),
      member(
        'value',
        when(
          isText,
          unlikeEarlier('duplicate_option_value', value => `Duplicate option value ${value}.`),
        ),
      ),
    ),
  );

/** What may stand there depends on the field's type, or is nobody's business. */
const open = <T>(explanation: string) => explained(explanation, anything as Rule<T | undefined>);

/** Wherever people read what a manifest says. */
export const ownTexts = 'Or `$t:key`, for a text of the plugin’s own `locales`.';

/**
 * Serves three ends: its keys are the members that a field may have beside `type`, its rules check
 * them, and its types make up `PluginConfigField`. Members made with `open` pass with whatever
 * they hold, and what depends on the type is asked in `demands` and `itemsHave`.
 */
const attributeTable = {
  label: explained(`Stands above the field. ${ownTexts}`, ifGiven(text('label'))),
  description: explained(`Stands below the field. ${ownTexts}`, ifGiven(text('description'))),
  default: open<unknown>('What the plugin gets until somebody has chosen. A `secret` has none.'),
  options: open<PluginConfigOption[]>('What people choose from, in a `select` or `multiSelect`.'),
  presentation: open<'sprite-grid'>('Shows the options of a `select` as moving pictures.'),
  min: open<number>('The least number that can be saved.'),
  max: open<number>('The greatest number that can be saved.'),
  step: open<number>('How far the arrows of a number’s field go. Other values can be typed all the same.'),
  maxLength: open<number>('How many characters a text may have.'),
  maxItems: open<number>('How many items a `list` may have.'),
  itemSchema: open<PluginConfigSchema>('The fields of each item of a `list`, written like these.'),
};
const attributes = eachMember(attributeTable);

/**
 * For a field of another type the inner rule isn't applied, so each demand can be written as if
 * its type were certain.
 */
const forTypes = <T>(types: readonly PluginConfigType[], inner: Rule<T>) =>
  when(hasMember('type', ...types), inner);
/**
 * Counts from all eleven types, whatever the manifest's version: without `select` and
 * `multiSelect`, nine remain. The surplus names do no harm in versions 1 and 2, since `fieldOf`
 * checks the type first.
 */
const forOtherTypesThan = <T>(types: readonly PluginConfigType[], inner: Rule<T>) =>
  forTypes(
    (Object.keys(allTypes) as PluginConfigType[]).filter(type => !types.includes(type)),
    inner,
  );
/**
 * A field without a default passes. With `isAbsent` as the test, as for `secret`, every default
 * that is given fails.
 */
const defaultMust = (fits: (value: unknown) => boolean, message: string) =>
  member('default', ifGiven(must(fits as Kind<unknown>, 'invalid_default', message)));

/** A choice that the field offers. */
const defaultAmongOptions = rule((field, place) => {
  // The cast holds only because `demands` asks for a filled list before it comes here. Outside
  // that order, `map` could meet something that isn't a list.
  const options = ownMember(field, 'options') as unknown[];
  // Option values that aren't texts are left out, so a default can't match a faulty option.
  const values = new Set<unknown>(options.map(entry => ownMember(entry, 'value')).filter(isText));
  // With the values `a` and `b`, a `multiSelect` may have `['a']` or `['b', 'a']` as its default,
  // but not `['a', 'c']`. An empty list passes too, since `every` finds nothing to object to.
  const fits =
    ownMember(field, 'type') === 'multiSelect'
      ? defaultMust(
          value => isList(value) && value.every(entry => values.has(entry)),
          'Multi-select default must match option values.',
        )
      : defaultMust(value => values.has(value), 'Select default must match one of the option values.');
  return fits(field, place);
});

/**
 * `select` fields pass `is('sprite-grid')` here and the others `isAbsent`; both ways end in the
 * same code and message.
 */
const presentationMust = (fits: Kind<unknown>) =>
  member(
    'presentation',
    ifGiven(must(fits, 'invalid_presentation', 'sprite-grid presentation is only valid for select fields.')),
  );

const schemaObject = must(isRecord, 'invalid_config_schema', 'configSchema must be an object.');

/** What a type asks of the other members, in the order in which people are told. */
const demands = all(
  forOtherTypesThan(
    ['select', 'multiSelect'],
    member('options', must(isAbsent, 'invalid_options', 'options are only valid for select config fields.')),
  ),
  forTypes(['text', 'textarea'], defaultMust(isString, 'Default must be a string.')),
  forTypes(['number'], defaultMust(isNumber, 'Default must be a finite number.')),
  forTypes(['boolean'], defaultMust(is(true, false), 'Default must be a boolean.')),
  forTypes(['time'], defaultMust(isClockTime, 'Default must be HH:mm between 00:00 and 23:59.')),
  forTypes(['date'], defaultMust(matches(/^\d{4}-\d{2}-\d{2}$/), 'Default must be YYYY-MM-DD.')),
  forTypes(['secret'], defaultMust(isAbsent, 'Secret config fields must not declare defaults.')),
  forTypes(['select'], presentationMust(is('sprite-grid'))),
  forOtherTypesThan(['select'], presentationMust(isAbsent)),
  forTypes(
    ['select', 'multiSelect'],
    inOrder(
      member(
        'options',
        must(isFilledList, 'invalid_options', 'select config fields must have non-empty options.'),
      ),
      all(
        member('options', entries(option)),
        inOrder(
          forTypes(['select'], defaultMust(isString, 'Select default must be a string.')),
          defaultAmongOptions,
        ),
      ),
    ),
  ),
  forTypes(
    ['list'],
    member(
      'maxItems',
      ifGiven(must(isWholeBetween(0), 'invalid_max_items', 'maxItems must be a non-negative integer.')),
    ),
  ),
);

/**
 * Checks only that a given `itemSchema` is an object, and reports it at `$.configSchema`. The
 * fields inside are left to the rule in `settingsOf`, which walks through them. The second
 * function describes the member by a reference, as a description written out would contain itself
 * without end.
 */
const itemsHave = (settings: JsonSchema) =>
  forTypes(
    ['list'],
    rule(
      (list, place) =>
        ifGiven(schemaObject)(ownMember(list, 'itemSchema'), { ...place, path: '$.configSchema' }),
      () => ({ properties: { itemSchema: settings } }),
    ),
  );

const unsupportedType = 'Config field type is not supported for this manifest version.';

/**
 * The type is settled before the attributes and demands, which rely on it. In version 1, `date` is
 * known but too new and gets `deferred_config_type`, while `colour` passes the first test and
 * fails the second with `invalid_config_type`. In version 3 `date` passes both, because the first
 * test looks into `types` before it looks at the later ones.
 */
const fieldOf = (types: Partial<typeof allTypes>, settings: JsonSchema) =>
  inOrder(
    must(isRecord, 'invalid_config_field', 'Config field must be an object.'),
    all(
      noMembersBut(['type', ...Object.keys(attributeTable)]),
      member(
        'dynamicOptions',
        must(isAbsent, 'deferred_config_feature', 'dynamicOptions is deferred and unsupported in v1.'),
      ),
      inOrder(
        member(
          'type',
          explained(
            'What people enter here.',
            inOrder(
              must(
                type => isOneOf(types)(type) || !is(...withdrawnTypes, ...Object.keys(laterTypes))(type),
                'deferred_config_type',
                unsupportedType,
              ),
              must(isOneOf(types), 'invalid_config_type', unsupportedType),
            ),
          ),
        ),
        all(attributes, demands, itemsHave(settings)),
      ),
    ),
  );

/**
 * One letter and up to 63 further characters, so 64 at most: `a` and `snack_time-2` pass, `2nd`
 * doesn't.
 */
const fieldKey = must(
  matches(/^[A-Za-z][A-Za-z0-9_-]{0,63}$/),
  'invalid_config_key',
  'Config field keys must be simple identifiers.',
);

/**
 * Anything but an object counts as having no fields, so the walk goes on past a faulty
 * `itemSchema`, which `itemsHave` reports.
 */
const fieldsOf = (schema: unknown) => (isRecord(schema) ? Object.entries(schema) : []);

const fieldsOfItems = ([, candidate]: [string, unknown]) =>
  ownMember(candidate, 'type') === 'list' ? fieldsOf(ownMember(candidate, 'itemSchema')) : [];

/** Items hold settings, so their description refers to itself: it stands among the schema's `definitions`. */
function settingsOf(definition: string, types: Partial<typeof allTypes>) {
  const reference = { $ref: `#/definitions/${definition}` };
  // The same rule checks the fields and describes them, which keeps the JSON schema in step with
  // the checks.
  const field = fieldOf(types, reference);
  return {
    define: () => ({
      [definition]: together([
        schemaObject.describe(),
        { propertyNames: fieldKey.describe(), additionalProperties: field.describe() },
      ]),
    }),
    /** The fields of a list's items are reported as if they stood at the top. */
    rule: rule<PluginConfigSchema>(
      inOrder(
        schemaObject,
        rule((schema, place) =>
          [...eachWithin(fieldsOf(schema), fieldsOfItems)]
            .flatMap(([key, candidate]) => {
              // For a list `snacks` whose items have a field `title`, the path ends in `.title`,
              // without `snacks`.
              const at = placeBelow(place, `.${key}`);
              // Both run for every field, even after a failure, and `every` looks at the results
              // only afterwards. Joined with `&&`, a bad key would hide what is wrong with its
              // field.
              return [fieldKey(key, at), field(candidate, at)];
            })
            .every(Boolean),
        ),
      ),
      () => reference,
    ),
  };
}

const common = settingsOf('settingsOfVersion1', commonTypes);
const later = settingsOf('settings', allTypes);
/**
 * By the manifest's version. 1 and 2 share one rule, and with it one definition.
 */
export const configSchema = { 1: common.rule, 2: common.rule, 3: later.rule };
/**
 * Both definitions are needed, since the rules above describe themselves only by a reference to
 * one of these names.
 */
export const defineSettings = () => ({ ...later.define(), ...common.define() });

/** A top-level field, if it has this type. Its other members may be faulty. */
export function fieldOfType(
  manifest: Place['manifest'],
  key: string,
  type: PluginConfigType,
): Record<string, unknown> | undefined {
  // Looks at the top level alone: a field of a list's items isn't found by its key.
  const found = ownMember(ownMember(manifest, 'configSchema'), key);
  return isRecord(found) && found.type === type ? found : undefined;
}
