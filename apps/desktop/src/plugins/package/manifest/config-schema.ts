/** The rules for the settings that a manifest describes. */
import {
  type PluginConfigField,
  type PluginConfigType,
  pluginConfigTypes,
} from '../../../../protocol/plugins';
import { assetNamePattern } from './assets';
import {
  all,
  eachWithin,
  entries,
  ifGiven,
  inOrder,
  is,
  isAbsent,
  isClockTime,
  isList,
  isRecord,
  isString,
  isText,
  isWholeBetween,
  matches,
  member,
  members,
  must,
  noMembersBut,
  ownMember,
  type Place,
  placeBelow,
  type Rule,
  text,
  unlikeEarlier,
  when,
} from './rules';

const typesOfVersion3: readonly PluginConfigType[] = ['date', 'secret', 'sound'];
/**
 * Listed only so that they get deferred_config_type instead of invalid_config_type. `multi-select`
 * is not the supported `multiSelect`.
 */
const deferredTypes = ['multi-select', 'schedule', 'connection'];

/**
 * The version is compared strictly: `date`, `secret` and `sound` fit only where it is the number
 * 3.
 */
const isTypeOf = (type: unknown, { manifest }: Place) =>
  is(...pluginConfigTypes)(type) && (manifest.manifestVersion === 3 || !is(...typesOfVersion3)(type));

const unsupportedType = 'Config field type is not supported for this manifest version.';

/**
 * In version 1, `secret` fails the first step, and inOrder leaves it at that one error. A missing
 * type or one on neither list passes the first step and fails the second as invalid_config_type.
 */
const fieldType = inOrder(
  must(
    (type, place) => isTypeOf(type, place) || !is(...deferredTypes, ...typesOfVersion3)(type),
    'deferred_config_type',
    unsupportedType,
  ),
  must(isTypeOf, 'invalid_config_type', unsupportedType),
);

/**
 * The cast holds for `type` alone: the attributes are judged after fieldType has passed, but the
 * other members may still be anything.
 */
const forTypes = (types: readonly PluginConfigType[], rule: Rule): Rule =>
  when<PluginConfigField>(({ type }) => types.includes(type), rule);
/**
 * Worked out from pluginConfigTypes, so a type added there falls under the rule until it is named
 * as an exception.
 */
const forOtherTypesThan = (types: readonly PluginConfigType[], rule: Rule): Rule =>
  forTypes(
    pluginConfigTypes.filter(type => !types.includes(type)),
    rule,
  );
/**
 * A missing default passes whatever `fits` says. With isAbsent as `fits`, as for secrets, any
 * default that is given fails.
 */
const defaultMust = (fits: (value: unknown) => boolean, message: string): Rule =>
  member('default', ifGiven(must(fits, 'invalid_default', message)));

/**
 * entries is handed this function itself, not a finished rule. A value that is no text is reported
 * by members and kept out of the comparison. For the values `a`, `a` the error stands at the
 * second, `options[1].value`.
 */
const option = () =>
  inOrder(
    must(isRecord, 'invalid_option', 'Option must be an object.'),
    all(
      members({
        label: text('option label'),
        value: text('option value'),
        previewSprite: ifGiven(
          must(
            matches(assetNamePattern),
            'invalid_preview_sprite',
            'previewSprite must be a declared sprite name.',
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

/**
 * The rule is built anew for each field, because the values it allows are that field's own. It
 * counts on `options` being a list, which the step before it in attributes has made sure of.
 */
const defaultAmongOptions: Rule = (field, place) => {
  const { type, options = [] } = field as PluginConfigField;
  // Options may still be faulty here, as they are judged beside this rule and not before it. Those
  // without a text value are left out, so no default can match them.
  const values = new Set<unknown>(options.map(entry => ownMember(entry, 'value')).filter(isText));
  // For several choices, an empty list passes, and so does `['a', 'a']`. For a single one, a
  // default that is no string gets only the first message.
  const rule =
    type === 'multiSelect'
      ? defaultMust(
          value => isList(value) && value.every(entry => values.has(entry)),
          'Multi-select default must match option values.',
        )
      : inOrder(
          defaultMust(isString, 'Select default must be a string.'),
          defaultMust(value => values.has(value), 'Select default must match one of the option values.'),
        );
  return rule(field, place);
};

/**
 * There is no ifGiven, so `fits` also sees undefined. That is why the rule for select has to name
 * undefined next to `sprite-grid`.
 */
const presentationMust = (fits: (value: unknown) => boolean): Rule =>
  member(
    'presentation',
    must(fits, 'invalid_presentation', 'sprite-grid presentation is only valid for select fields.'),
  );

const schemaObject = must(isRecord, 'invalid_config_schema', 'configSchema must be an object.');

/**
 * all reports faults side by side, but the options need an order: only a non-empty list goes on to
 * have its entries and default judged. Of an itemSchema only its being an object is checked here;
 * configSchema walks its fields itself.
 */
const attributes = all(
  member('label', ifGiven(text('label'))),
  member('description', ifGiven(text('description'))),
  forOtherTypesThan(
    ['select', 'multiSelect'],
    member('options', must(isAbsent, 'invalid_options', 'options are only valid for select config fields.')),
  ),
  forTypes(['text', 'textarea'], defaultMust(isString, 'Default must be a string.')),
  forTypes(['number'], defaultMust(Number.isFinite, 'Default must be a finite number.')),
  forTypes(['boolean'], defaultMust(is(true, false), 'Default must be a boolean.')),
  forTypes(['time'], defaultMust(isClockTime, 'Default must be HH:mm between 00:00 and 23:59.')),
  forTypes(['date'], defaultMust(matches(/^\d{4}-\d{2}-\d{2}$/), 'Default must be YYYY-MM-DD.')),
  forTypes(['secret'], defaultMust(isAbsent, 'Secret config fields must not declare defaults.')),
  forTypes(['select'], presentationMust(is(undefined, 'sprite-grid'))),
  forOtherTypesThan(['select'], presentationMust(isAbsent)),
  forTypes(
    ['select', 'multiSelect'],
    inOrder(
      member(
        'options',
        must(
          options => isList(options) && options.length > 0,
          'invalid_options',
          'select config fields must have non-empty options.',
        ),
      ),
      all(member('options', entries(option)), defaultAmongOptions),
    ),
  ),
  forTypes(
    ['list'],
    member(
      'maxItems',
      ifGiven(must(isWholeBetween(0), 'invalid_max_items', 'maxItems must be a non-negative integer.')),
    ),
  ),
  forTypes(['list'], (list, place) =>
    ifGiven(schemaObject)(ownMember(list, 'itemSchema'), { ...place, path: '$.configSchema' }),
  ),
);

/**
 * A wrong type ends the matter for the attributes, whose rules depend on it. The name checks run
 * regardless, so dynamicOptions is refused twice: as an unknown member and as a deferred one.
 */
const field = inOrder(
  must(isRecord, 'invalid_config_field', 'Config field must be an object.'),
  all(
    noMembersBut([
      'type',
      'label',
      'description',
      'default',
      'options',
      'presentation',
      'min',
      'max',
      'step',
      'maxLength',
      'maxItems',
      'itemSchema',
    ]),
    member(
      'dynamicOptions',
      must(isAbsent, 'deferred_config_feature', 'dynamicOptions is deferred and unsupported in v1.'),
    ),
    inOrder(member('type', fieldType), attributes),
  ),
);

const fieldKey = must(
  matches(/^[A-Za-z][A-Za-z0-9_-]{0,63}$/),
  'invalid_config_key',
  'Config field keys must be simple identifiers.',
);

/**
 * What is no object has no fields here; schemaObject reports it.
 */
const fieldsOf = (schema: unknown) => (isRecord(schema) ? Object.entries(schema) : []);

/**
 * Tells eachWithin what to visit below a field. Lists in lists need no recursion in this file.
 */
const fieldsOfItems = ([, candidate]: [string, unknown]) =>
  ownMember(candidate, 'type') === 'list' ? fieldsOf(ownMember(candidate, 'itemSchema')) : [];

/** The fields of a list's items are reported as if they stood at the top. */
export const configSchema = inOrder(schemaObject, (schema, place) =>
  [...eachWithin(fieldsOf(schema), fieldsOfItems)]
    .flatMap(([key, candidate]) => {
      // Built from the place of the whole schema, not of the list around it: field `b` in the
      // items of list `a` becomes `$.configSchema.b`.
      const at = placeBelow(place, `.${key}`);
      // Both calls are made before every looks at the results, so a field under a faulty key is
      // still judged.
      return [fieldKey(key, at), field(candidate, at)];
    })
    .every(Boolean),
);

/** A top-level field, if it has this type. Its other members may be faulty. */
export function fieldOfType(
  manifest: Place['manifest'],
  key: string,
  type: PluginConfigType,
): Record<string, unknown> | undefined {
  // Both steps take own members only, so a key such as `constructor` finds nothing unless the
  // manifest declares it.
  const found = ownMember(ownMember(manifest, 'configSchema'), key);
  return isRecord(found) && found.type === type ? found : undefined;
}
