/*
 * Checks both ways of judging a plugin's settings: the strict one, which refuses a replacement for
 * any fault, and the lenient one, which keeps what fits and fills the rest with defaults. A table
 * covers single values of each kind of field, and further tests cover order, inherited names and
 * deep nesting. The last step, reading one setting for a manifest value, is tested on its own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PluginConfig, PluginConfigField, PluginConfigSchema } from '../../../protocol/plugins';
import {
  getEffectivePluginConfig,
  resolvePluginNumericConfig,
  resolvePluginStringConfig,
  validatePluginConfigReplacement,
} from '.';

const options = [{ label: 'A', value: 'a' }];
/**
 * The items' field has no default, so an item without it stays without it.
 */
const list: PluginConfigField = { type: 'list', maxItems: 2, itemSchema: { at: { type: 'time' } } };
const sound = { kind: 'user-sound', id: 'ab'.repeat(16), name: 'Chime' };

// Each row holds a field, values that fit and values that don't. Length counts UTF-16 units, so
// two cats fill a limit of 4, and a limit of null holds nothing back.
for (const [field, good, bad] of [
  [{ type: 'text', maxLength: 4 }, ['', 'abcd', '🐈🐈'], ['abcde', 5, null]],
  [{ type: 'text', maxLength: null }, ['abcde'], []],
  [{ type: 'number', min: 1, max: 10 }, [1, 7.5], [0, 11, '5', Number.NaN]],
  [{ type: 'boolean' }, [false], ['', 0]],
  [{ type: 'select', options }, ['a'], ['b', 'constructor']],
  [{ type: 'multiSelect', options }, [[], ['a', 'a']], ['a', ['b']]],
  [{ type: 'time' }, ['07:30'], ['7:30', '24:00']],
  [{ type: 'date' }, ['', '2025-01-31', 42, true], [null, [], {}, undefined]],
  [{ type: 'secret' }, ['', 'key'], [null]],
  [list, [[], [{ at: '07:30', more: 1 }]], [[{}, {}, {}], [1], {}, [{ at: 'noon' }]]],
  [
    { type: 'sound' },
    [null, '', 'chime', sound],
    ['sounds/chime.mp3', 'x'.repeat(81), { ...sound, id: 'AB' }, {}],
  ],
] as [PluginConfigField, unknown[], unknown[]][])
  test(`a setting of ${JSON.stringify(field)}`, () => {
    const isFine = (value: unknown) =>
      validatePluginConfigReplacement({ configSchema: { a: field } }, { a: value }).ok;
    for (const value of good) assert.ok(isFine(value), JSON.stringify(value));
    for (const value of bad) assert.ok(!isFine(value), JSON.stringify(value));
  });

/**
 * Two traps: a name that every object inherits, and a default of 3 below its own minimum of 5,
 * which must count as none.
 */
const configSchema: PluginConfigSchema = {
  times: { type: 'list', itemSchema: list.itemSchema as PluginConfigSchema, default: [] },
  ['constructor' as string]: { type: 'text', default: 'Hi' },
  Interval: { type: 'number', min: 5, default: 3 },
};

test('settings in force are the defaults that hold, and what the user chose', () => {
  // The schema has no colour, so it is left out of the settings in force without an error.
  const chosen = { constructor: 'Ho', colour: 'of an earlier version' };
  for (const [stored, config] of [
    [{}, { constructor: 'Hi', times: [] }],
    [chosen, { constructor: 'Ho', times: [] }],
  ] as const)
    assert.deepEqual(getEffectivePluginConfig({ configSchema }, stored), { config, errors: [] });
});

test('a setting that no longer fits takes no other one along', () => {
  const schema: PluginConfigSchema = {
    name: { type: 'text' },
    minutes: { type: 'number', min: 5, default: 20 },
    days: { type: 'multiSelect', options },
    bell: { type: 'sound', default: 'chime' },
    breaks: {
      type: 'list',
      maxItems: 2,
      itemSchema: { at: { type: 'time', default: '10:30' }, what: { type: 'text', maxLength: 4 } },
    },
  };
  // Has one fault of each sort: a number too low, an option that is gone, a malformed time, a text
  // too long and one item too many. The null of the bell is a valid choice and mustn't give way to
  // the default.
  const stored = {
    name: 'Ada',
    minutes: 3,
    days: ['a', 'gone'],
    bell: null,
    breaks: [{ at: '9:00', what: 'Tea', more: 1 }, { what: 'Coffee' }, { what: 'Nap' }],
  };
  const { config, errors } = getEffectivePluginConfig({ configSchema: schema }, stored);
  // The third break falls to the limit of 2. '9:00' gives way to the default '10:30', while
  // 'Coffee', with no default behind it, just goes. The unknown field more stays with its item.
  assert.deepEqual(config, {
    name: 'Ada',
    minutes: 20,
    days: ['a'],
    bell: null,
    breaks: [{ at: '10:30', what: 'Tea', more: 1 }, { at: '10:30' }],
  });
  assert.deepEqual(errors.map(({ path }) => path).sort(), [
    '$.breaks',
    '$.breaks[0].at',
    '$.breaks[1].what',
    '$.days',
    '$.minutes',
  ]);
});

test('faulty settings are told in the order of their names', () => {
  const { errors } = validatePluginConfigReplacement(
    { configSchema },
    { times: [{ at: '1' }, {}, { at: '2' }], Interval: 0, colour: 1 },
  );
  // Plain sorting by character codes would put Interval before colour. The empty second item has
  // no fault, as missing fields aren't judged.
  assert.deepEqual(
    errors.map(({ path, message }) => `${path} ${message}`),
    [
      '$.colour Unknown config key colour.',
      '$.Interval Number config value is outside allowed range.',
      '$.times[0].at Time config value must be HH:mm between 00:00 and 23:59.',
      '$.times[2].at Time config value must be HH:mm between 00:00 and 23:59.',
    ],
  );
});

test('a setting stands for a value of the manifest only if it is one', () => {
  // The minimum of 10 is the caller's and applies besides the field's own 5.
  const interval = (config: PluginConfig, name = 'Interval') =>
    resolvePluginNumericConfig({ configSchema }, config, name, { min: 10 });
  assert.equal(interval({ Interval: 10 }), 10);
  // An empty config isn't filled up here: the default is never consulted, so Interval fails as no
  // integer.
  for (const [chosen, name, message] of [
    [{}, 'constructor', 'Plugin numeric config constructor must reference a number config field.'],
    [{}, 'Interval', 'Plugin numeric config Interval must resolve to an integer.'],
    [{ Interval: 7 }, 'Interval', 'Plugin numeric config Interval must be an integer of at least 10.'],
  ] as const)
    assert.throws(() => interval(chosen, name), { message });

  const chosen = { constructor: 'Ho' } as PluginConfig;
  assert.equal(resolvePluginStringConfig({ configSchema }, chosen, 'constructor', 'text'), 'Ho');
  // An inherited toString must not pass for a field.
  assert.throws(() => resolvePluginStringConfig({ configSchema }, {}, 'toString', 'text'), {
    message: 'Plugin string config reference must point to a text config field.',
  });
});

test('settings are judged to the end, however deep they are', () => {
  let field = { type: 'text' } as PluginConfigField;
  let value: unknown = 1;
  // So deep that a walk calling itself at each level could run out of stack. Only the innermost
  // value is wrong, so exactly one error may come.
  for (let depth = 0; depth < 5000; depth++) {
    field = { type: 'list', itemSchema: { a: field } };
    value = [{ a: value }];
  }
  assert.equal(getEffectivePluginConfig({ configSchema: { a: field } }, { a: value }).errors.length, 1);
  assert.equal(
    validatePluginConfigReplacement({ configSchema: { a: field } }, { a: value }).errors.length,
    1,
  );
});
