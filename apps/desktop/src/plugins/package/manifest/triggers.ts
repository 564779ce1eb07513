/** The rules for what a plugin without code does. */
import { fieldOfType } from '../../../../protocol/plugin-settings';
import type { PluginPermission } from '../../../../protocol/plugins';
import { isReaction } from '../../../../protocol/reactions';
import {
  all,
  anything,
  eachMember,
  entries,
  explained,
  hasMember,
  inOrder,
  is,
  isList,
  isNumber,
  isRecord,
  isString,
  isWholeBetween,
  kind,
  member,
  members,
  must,
  noMembersBut,
  ownMember,
  type Passed,
  placeBelow,
  type Rule,
  rule,
  text,
  when,
} from '../../../../protocol/rules';

/**
 * The rule and its message follow this number, but the explanation of `everyMinutes` in `trigger`
 * spells out the 5 and must be changed with it.
 */
export const leastTimerMinutes = 5;

/**
 * Looks at the permissions of the whole manifest, not at the value, and reports at the place where
 * it is used. Three actions that speak without `pet:speak` make three errors.
 */
const needsPermission = (permission: PluginPermission): Rule =>
  must(
    (_, { permissions }) => permissions.has(permission),
    'missing_permission',
    `Missing required permission ${permission}.`,
  );

/** A setting that takes the place of a value. */
export interface ConfigReference {
  config: string;
}

/**
 * Exactly one member: `{ config: 'minutes' }` fits, `{ config: 'minutes', unit: 'h' }` doesn't.
 * The schema below says the same to editors, so change both together.
 */
const isReference = kind<ConfigReference>(
  value => isRecord(value) && Object.keys(value).length === 1 && isString(ownMember(value, 'config')),
  {
    type: 'object',
    properties: { config: { type: 'string', description: 'The key of a setting.' } },
    required: ['config'],
    additionalProperties: false,
  },
);

/**
 * The kind of value decides the message: 4 and 7.5 are told of the least interval, while the
 * string `'10'` is told that an integer or a reference is needed.
 */
const everyMinutes = when(
  isNumber,
  must(
    isWholeBetween(leastTimerMinutes),
    'invalid_timer_interval',
    `Timer interval must be an integer of at least ${leastTimerMinutes} minutes.`,
  ),
  inOrder(
    must(isReference, 'invalid_timer_interval', 'Timer interval must be an integer or { config: string }.'),
    member(
      'config',
      must<string>(
        (key, { manifest }) => fieldOfType(manifest, key, 'number') !== undefined,
        'invalid_timer_config_reference',
        'Timer config reference must point to a number config field.',
      ),
    ),
  ),
);

/**
 * `type` is the kind of setting that a reference may lead to: `text` for messages, `select` for
 * reactions. An empty string counts as a string here, so it gets the error of `text`, not the one
 * about references.
 */
const textOrReference = (label: string, type: 'text' | 'select') =>
  when(
    isString,
    text(label),
    inOrder(
      must(
        isReference,
        'invalid_config_reference',
        `${label} must be a non-empty string or { config: string }.`,
      ),
      member(
        'config',
        must<string>(
          (key, { manifest }) => fieldOfType(manifest, key, type) !== undefined,
          'invalid_config_reference',
          `${label} config reference must point to a ${type} config field.`,
        ),
      ),
    ),
  );

/** Whatever the user may choose there must be a reaction. */
const reactionSetting = rule((reaction, place) => {
  const key = ownMember(reaction, 'config');
  const select = isString(key) ? fieldOfType(place.manifest, key, 'select') : undefined;
  // Only a reaction written as a string gets here without a select. A reference to anything else
  // has already failed in `textOrReference`, which `react` tries first.
  if (!select) return true;
  // Malformed options are passed over: of `[{ value: 'waving' }, {}, 3]` only `waving` goes on.
  const options = isList(select.options) ? select.options.map(option => ownMember(option, 'value')) : [];
  const at = placeBelow(place, '.config');
  // The list is complete before `every` looks at it, so a bad default and two bad options are
  // three errors, all at the path of `config`.
  return [
    reactionDefault(select.default, at),
    ...options.filter(isString).map(value => reactionOption(value, at)),
  ].every(Boolean);
});

const reactionDefault = must(
  isReaction,
  'invalid_reaction_config_reference',
  'Reaction select config must have a valid Burrowly reaction default.',
);
const reactionOption = must(
  isReaction,
  'invalid_reaction_config_reference',
  'Reaction select options must be valid Burrowly reactions.',
);

/**
 * `type` has been judged by `action`, but must be listed or it would be an unknown field. Its cast
 * gives `PluginAction` the literal type.
 */
const speak = all(
  members({
    type: anything as Rule<'pet.speak'>,
    message: explained('What the pet says, or the setting with it.', textOrReference('message', 'text')),
  }),
  needsPermission('pet:speak'),
);

const react = all(
  members({
    type: anything as Rule<'pet.react'>,
    reaction: explained(
      'Such as `waving`, or the setting with it.',
      inOrder(textOrReference('reaction', 'select'), reactionSetting),
    ),
  }),
  needsPermission('pet:reaction'),
);

/**
 * `react` is what remains when the type isn't `pet.speak`, which holds only because the step
 * before lets no third type through. A new action needs a change in both.
 */
const action = inOrder(
  must(isRecord, 'invalid_action', 'Action must be an object.'),
  member(
    'type',
    must(is('pet.speak', 'pet.react'), 'invalid_action', 'Action type must be pet.speak or pet.react.'),
  ),
  when(hasMember('type', 'pet.speak'), speak, react),
);

/**
 * A new member must be added to `noMembersBut` as well as to `eachMember`, or it is refused as
 * unknown.
 */
const trigger = inOrder(
  must(isRecord, 'invalid_trigger', 'Trigger must be an object.'),
  all(
    noMembersBut(['on', 'everyMinutes', 'actions']),
    member('on', must(is('timer'), 'invalid_trigger', 'Only timer triggers are supported in v1.')),
    needsPermission('timer'),
    eachMember({
      everyMinutes: explained('At least 5, or the setting with the number.', everyMinutes),
      actions: explained(
        'What the pet does each time, one after the other.',
        inOrder(
          must(isList, 'invalid_actions', 'actions must be an array.'),
          entries(() => action),
        ),
      ),
    }),
  ),
);

export type PluginTimerTrigger = Passed<typeof trigger>;
export type PluginAction = PluginTimerTrigger['actions'][number];

/**
 * An empty list is fine. One `trigger` can serve all entries since, unlike the rule for hosts, it
 * remembers nothing between them.
 */
export const triggers = inOrder(
  must(isList, 'invalid_triggers', 'triggers must be an array.'),
  entries(() => trigger),
);
