import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PluginConfigField, PluginConfigSchema } from '../../../protocol/plugins';
import { defaultFieldValue, normalizeConfigValues } from './config-values';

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
