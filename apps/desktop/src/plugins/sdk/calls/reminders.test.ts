import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PluginPermission } from '../../../../protocol/plugins';
import type { Reminder } from '../../capabilities';
import { startTestPlugin } from '../testing';
import { createReminderCalls } from './reminders';

function createPlugin(...permissions: PluginPermission[]) {
  const reminders: Reminder[] = [];
  const { context } = startTestPlugin({
    permissions,
    host: {
      reminders: {
        async remind(_plugin, reminder) {
          reminders.push(reminder);
          return { isConfirmed: true };
        },
        withdraw() {},
      },
    },
  });
  const calls = createReminderCalls(context, { 'audio.play': () => {} });
  const remind = async (spec: object) => {
    await calls['ui.remind']({ key: 'a', title: 'Reminder', ...spec });
    return reminders.at(-1)?.bubble?.text;
  };
  return { remind, reminders };
}

for (const [text, said] of [
  ['Take Ada to her yoga class', 'Take Ada to her yoga class'],
  ['Change the password', 'Something'],
  ['Look at https://example.org', 'Something'],
] as const)
  test(`of "${text}" others read: ${said}`, async () => {
    const { remind, reminders } = createPlugin('pet:speak', 'ui:delivery');
    assert.equal(await remind({ text, discreet: 'Something' }), said);
    assert.equal(await remind({ text }), said === text ? said : undefined);
    assert.equal(reminders[0]?.text, text);
  });

test('only an offer does without letters, and nothing without words', async () => {
  const { remind, reminders } = createPlugin('pet:speak');
  assert.equal(await remind({ text: 'Tea?', as: 'offer', at: 5 }), 'Tea?');
  assert.deepEqual(
    [reminders[0]?.as, reminders[0]?.at, reminders[0]?.bubble?.priority],
    ['offer', 5, 'normal'],
  );
  await assert.rejects(remind({ text: 'Tea' }), /not approved: ui:delivery/);
  await assert.rejects(remind({ text: ' ', as: 'offer' }), /Invalid reminder text/);
});
