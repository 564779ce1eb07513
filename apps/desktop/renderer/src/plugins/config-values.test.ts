/*
 * Checks how stored settings become the values of a form, and which of those go back on Save. The
 * first tests fill and prune values by a schema; the later ones follow fields with errors from
 * `unfitFields` into `configToSave`, and compare what was saved with what has been typed since.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PluginConfigField, PluginConfigSchema } from '../../../protocol/plugins';
import {
  configToSave,
  defaultFieldValue,
  normalizeConfigValues,
  typedSince,
  unfitFields,
} from './config-values';

// Each pair becomes a test of its own. A number without a default starts at its `min`, so 5 here,
// and at 0 without one.
for (const [field, value] of [
  [{ type: 'number', min: 5 }, 5],
  [{ type: 'number' }, 0],
  [{ type: 'boolean', default: true }, true],
  [{ type: 'boolean' }, false],
  [{ type: 'multiSelect' }, []],
  [{ type: 'select' }, ''],
] as [PluginConfigField, unknown][])
  test(`${JSON.stringify(field)} starts with ${JSON.stringify(value)}`, () =>
    assert.deepEqual(defaultFieldValue(field), value));

test('a form has exactly the fields of its schema, filled where nothing is stored', () => {
  const schema: PluginConfigSchema = {
    line: { type: 'text', default: 'Hello' },
    constructor: { type: 'text' as const, default: 'like any other' },
    breaks: { type: 'list', itemSchema: { at: { type: 'time', default: '10:30' }, name: { type: 'text' } } },
  };
  // A stored null counts as missing, so `line` gets its default. In the list 3, null and the array
  // go because they aren't records, and `gone` because the schema doesn't know it.
  assert.deepEqual(
    normalizeConfigValues(schema, {
      breaks: [{ name: 'Tea', gone: 1 }, 3, null, []],
      unknown: 1,
      line: null,
    }),
    { line: 'Hello', constructor: 'like any other', breaks: [{ at: '10:30', name: 'Tea' }] },
  );
  assert.deepEqual(normalizeConfigValues(schema, { breaks: 'Tea' }).breaks, []);
});

test('Save leaves alone what the form can’t show, until somebody chooses anew', () => {
  const configErrors = ['$.dice', '$.breaks[0].at', '$.breaks[1].at'].map(path => ({
    path,
    code: 'invalid_config_value',
    message: '',
  }));
  const unfit = unfitFields({ configErrors });
  // Two errors within `breaks` still name that field once.
  assert.deepEqual(unfit, ['dice', 'breaks']);
  const shown = { name: 'Ada', dice: 2, breaks: [] };
  assert.deepEqual(configToSave(shown, {}, unfit), { name: 'Ada' });
  // Choosing the very value that was shown counts too, since it matters that the key is there, not
  // that its value differs.
  assert.deepEqual(configToSave(shown, { dice: 2 }, unfit), { name: 'Ada', dice: 2 });
});

test('what is typed during a save is still to be saved', () =>
  assert.deepEqual(typedSince({ name: 'Ada', at: '16:00' }, { name: 'Ada L', at: '16:00', line: 'Sip' }), {
    name: 'Ada L',
    line: 'Sip',
  }));
