/*
 * Runs the command, form, answer and status validators on small literal inputs and compares the
 * result or the exact error message. The first three groups are tables in which each row becomes a
 * test named after its input. A text in the last column is the message to expect, and anything
 * else is the result. The answer rows go through both form functions, first reading the form and
 * then the values, as `validateCommandFormValues` needs a form that was read.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { validateCommand, validateStatus } from './command';
import { validateCommandForm, validateCommandFormValues } from './command-form';

const command = { id: 'focus', title: 'Focus' };
const options = [{ value: 'a', label: 'A' }];

// A priority out of range is drawn to the nearest bound, 5000 becoming 1000, while a bad timeout
// is refused. `featured: 1` vanishes because nothing but true is kept.
for (const [given, wanted] of [
  [undefined, 'Invalid plugin command id.'],
  [{ ...command, title: ' ' }, 'Invalid plugin command title.'],
  [
    { ...command, priority: 5000, featured: 1 },
    { ...command, priority: 1000 },
  ],
  [
    { ...command, priority: '12', featured: true },
    { ...command, priority: 12, featured: true },
  ],
  [{ ...command, placement: 'left' }, 'Invalid plugin command placement.'],
  [{ ...command, timeoutMs: '5000' }, 'Invalid plugin command timeoutMs.'],
  [{ ...command, timeoutMs: 1000.5 }, 'Invalid plugin command timeoutMs.'],
  [
    { ...command, icon: 'bell' },
    { ...command, icon: 'bell' },
  ],
  [{ ...command, icon: { kind: 'svg', name: 'dot' } }, 'Invalid plugin command icon.'],
] as const)
  test(`command ${JSON.stringify(given)}`, () => {
    // The resolver accepts whatever it gets, so the refusal of the 'svg' icon must come from the
    // validator's own check of the kind.
    const validate = () => validateCommand(given, () => {});
    if (typeof wanted === 'string') assert.throws(validate, { message: wanted });
    else assert.deepEqual(validate(), wanted);
  });

/**
 * Rows for other types spread this field and override `type`. The label N is what the answer
 * messages begin with.
 */
const number = { id: 'n', type: 'number', label: 'N' };
const choice = { id: 'n', type: 'select', label: 'N', options };

// Rows with an object expect the field back unchanged and without extra undefined members, since
// the strict comparison tells a missing key from an undefined one.
for (const [field, wanted] of [
  [{ ...number, id: '1' }, 'Invalid plugin command form field id.'],
  [{ ...number, type: 'secret' }, 'Invalid plugin command form field type.'],
  [{ ...number, min: 5, max: 1 }, 'Invalid plugin command form range.'],
  [
    { ...number, default: 99, max: 10 },
    { ...number, default: 99, max: 10 },
  ],
  [{ ...choice, default: 'b' }, 'Invalid plugin command form default.'],
  [
    { ...choice, type: 'multiSelect', default: ['a'] },
    { ...choice, type: 'multiSelect', default: ['a'] },
  ],
  [{ ...choice, type: 'multiSelect', default: ['b'] }, 'Invalid plugin command form default.'],
  [
    { ...number, type: 'boolean', default: false },
    { ...number, type: 'boolean', default: false },
  ],
  [{ ...number, type: 'boolean', default: 'no' }, 'Invalid plugin command form default.'],
  [{ ...choice, options: [...options, ...options] }, 'Invalid plugin command form option.'],
  [{ ...number, type: 'time', default: '24:00' }, 'Invalid plugin command form default.'],
  [{ ...number, type: 'text', maxLength: 1.5 }, 'Invalid plugin command form maxLength.'],
] as const)
  test(`form field ${JSON.stringify(field)}`, () => {
    // The blank label goes along with each row. The wanted form has no `submitLabel`, so the
    // passing rows also show that an unusable label is dropped and not refused.
    const validate = () => validateCommandForm({ fields: [field], submitLabel: ' ' });
    if (typeof wanted === 'string') assert.throws(validate, { message: wanted });
    else assert.deepEqual(validate(), { fields: [wanted] });
  });

// Each row holds a field, its value and the answer. The two boolean rows set undefined, which
// takes the default, against null, which is false.
for (const [field, value, wanted] of [
  [number, undefined, 0],
  [number, 'soon', 'N must be a number.'],
  [{ ...number, type: 'boolean', default: true }, undefined, true],
  [{ ...number, type: 'boolean', default: true }, null, false],
  [{ ...choice, required: true }, '', 'N is required.'],
  [choice, 'b', 'N has an invalid value.'],
  [{ ...choice, type: 'multiSelect', required: true }, [], []],
  [{ ...choice, type: 'multiSelect' }, ['a'], ['a']],
  [{ ...choice, type: 'multiSelect' }, ['b'], 'N has an invalid value.'],
  [{ ...number, type: 'date' }, '1.5.2027', 'N must be YYYY-MM-DD.'],
  [{ ...number, type: 'list' }, [' a ', '', 'b'], ['a', 'b']],
  [{ ...number, type: 'list', default: ['x'] }, 'a\nb', ['a', 'b']],
  [{ ...number, type: 'list', maxLength: 1 }, ['ab'], 'N entries are too long.'],
  [{ ...number, id: 'constructor', type: 'text' }, undefined, ''],
] as const)
  test(`answer ${JSON.stringify([field, value])}`, () => {
    const form = validateCommandForm({ fields: [field] });
    // Deferred so that the form is read outside the assertion: a fault in the form itself then
    // fails the test and isn't mistaken for a refused answer.
    const answer = () =>
      validateCommandFormValues(form, { [value === undefined ? 'other' : field.id]: value });
    // An empty text is a real answer of a text field, not a message, so it has to be told apart
    // here.
    const isRefused = typeof wanted === 'string' && wanted !== '';
    if (isRefused) assert.throws(answer, { message: wanted });
    else assert.deepEqual(answer(), { [field.id]: wanted });
  });

test('a status line is a short text with one of four tones', () => {
  assert.deepEqual(validateStatus('Fine'), { text: 'Fine' });
  // `typeof null` is 'object', hence the wording of the second message. 121 characters are one
  // more than a status may have, and tones are compared with their case, so INFO is unknown.
  for (const [status, message] of [
    [undefined, 'Plugin status text must be a string; received undefined.'],
    [{ text: null }, 'Plugin status text must be a string; received object.'],
    [{ text: 'x'.repeat(121) }, 'Plugin status text exceeds the 120-character maximum (received 121).'],
    [{ text: 'A', tone: 'INFO' }, 'Plugin status tone must be one of: info, success, warning, error.'],
  ] as const)
    assert.throws(() => validateStatus(status), { message });
});
