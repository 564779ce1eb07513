import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PluginCommandForm } from '../../../protocol/plugins';
import { until } from '../../../src/testing';
import { offers, press, pressKey, show, shows, type, valueIn } from '../testing';

/**
 * Loaded by hand, so that `../testing` has been evaluated before the component and what it
 * imports.
 */
const { CommandForm } = await import('./CommandForm');

const form: PluginCommandForm = {
  submitLabel: 'Remind me',
  fields: [
    { id: 'what', type: 'text', label: 'What', required: true },
    { id: 'at', type: 'time', label: 'At', default: '09:00' },
    { id: 'count', type: 'number', label: 'Times', min: 1, max: 3 },
    {
      id: 'days',
      type: 'multiSelect',
      label: 'Days',
      options: ['Mon', 'Tue'].map(label => ({ value: label, label })),
    },
  ],
};

test('a command runs once with what was answered, keeps it after a failure, and is called off by Escape', async t => {
  const sent: object[] = [];
  let canceled = 0;
  // Replaced on each submit by the `reject` of its promise. Until the test calls it the command
  // keeps running, which is how the disabled button can be seen.
  let fail = (_: Error) => {};
  const window = {
    fit: async () => {},
    cancel: async () => void canceled++,
    submit(values: object) {
      sent.push(values);
      return new Promise<void>((_, reject) => (fail = reject));
    },
  };
  show(t, <CommandForm pluginName="Bells" title="A reminder" form={form} host={window as never} />, {});
  await type('What', 'Tea');
  await type('At', '1630');
  await type('Times', '9');
  await shows('This must be a number from 1 to 3.');
  await type('Times', '2');
  await press('Tue');
  await press('Mon');
  await press('Tue');
  await press('Remind me');
  // `1630` was read as a time, 9 gave way to 2, and `Tue` was pressed twice and so is off again.
  // One entry means that it was sent once.
  assert.deepEqual(sent, [{ what: 'Tea', at: '16:30', count: 2, days: ['Mon'] }]);
  assert.ok(!offers('Remind me'), 'it runs');
  fail(new Error('That time is over.'));
  await shows('That time is over.');
  assert.equal(valueIn('What'), 'Tea');
  await until(() => offers('Remind me'));
  assert.equal(canceled, 0);
  pressKey('Escape');
  await press('Cancel');
  // One from Escape and one from the button.
  assert.equal(canceled, 2);
});
