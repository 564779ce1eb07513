/*
 * Tests which words of a reminder may be shown in a pet's bubble, which permissions a reminder
 * needs, how it rings and how many may wait. The host keeps each reminder it gets, and the sound
 * call notes what it is asked to play, so a test can look at both and ring a reminder itself. The
 * quota test uses a host that never answers, which keeps its reminders waiting.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PluginPermission } from '../../../../protocol/plugins';
import type { Reminder } from '../../capabilities';
import { startTestPlugin } from '../testing';
import { createReminderCalls } from './reminders';

/**
 * The permissions differ from test to test because an offer needs fewer of them than other
 * reminders.
 */
function createPlugin(...permissions: PluginPermission[]) {
  const reminders: Reminder[] = [];
  const withdrawn: (string | undefined)[][] = [];
  const sounds: unknown[] = [];
  const { context } = startTestPlugin({
    permissions,
    host: {
      reminders: {
        async remind(_plugin, reminder) {
          reminders.push(reminder);
          return { isConfirmed: true };
        },
        withdraw: (...of) => void withdrawn.push(of),
      },
    },
  });
  const calls = createReminderCalls(context, {
    'audio.play'(sound) {
      sounds.push(sound);
      // Thrown after the sound is noted, so `bell` shows up in `sounds` although playing it fails.
      if (sound === 'bell') throw new Error('Quiet hours are active.');
    },
  });
  // Returns the text of the newest reminder's bubble, or undefined if it has none.
  const remind = async (spec: object) => {
    await calls['ui.remind']({ key: 'a', title: 'Reminder', ...spec });
    return reminders.at(-1)?.bubble?.text;
  };
  return { calls, remind, reminders, withdrawn, sounds };
}

for (const [text, said] of [
  ['Take Ada to her yoga class', 'Take Ada to her yoga class'],
  ['Change the password', 'Something'],
  ['Look at https://example.org', 'Something'],
] as const)
  test(`of "${text}" others read: ${said}`, async () => {
    const { remind, reminders } = createPlugin('pet:speak', 'ui:delivery');
    // Words that may not be shown give way to the discreet ones; harmless words are shown even
    // though discreet ones are there.
    assert.equal(await remind({ text, discreet: 'Something' }), said);
    // Without discreet words, a text with a password or a link gets no bubble.
    assert.equal(await remind({ text }), said === text ? said : undefined);
    // The field must be absent, not merely undefined.
    assert.equal('bubble' in (reminders.at(-1) ?? {}), said === text);
    // The reminder itself keeps the full text in either case.
    assert.equal(reminders[0]?.text, text);
  });

test('only an offer does without letters, and nothing without words', async () => {
  const { remind, reminders } = createPlugin('pet:speak');
  // Sent without `ui:delivery`, which the same words need once they are no offer.
  assert.equal(await remind({ text: 'Tea?', as: 'offer', at: 5 }), 'Tea?');
  assert.deepEqual(
    [reminders[0]?.as, reminders[0]?.at, reminders[0]?.bubble?.priority],
    ['offer', 5, 'normal'],
  );
  await assert.rejects(remind({ text: 'Tea' }), /not approved: ui:delivery/);
  await assert.rejects(remind({ text: ' ', as: 'offer' }), /Invalid reminder text/);
});

test('a reminder rings as its plugin wants, and one that mustn’t is only seen', async () => {
  const { calls, remind, reminders, withdrawn, sounds } = createPlugin('pet:speak', 'ui:delivery');
  for (const sound of ['chime', 'bell', undefined]) {
    await remind({ text: 'Tea', sound });
    // The test rings in the host's place; a reminder without a sound adds nothing to `sounds`.
    reminders.at(-1)?.ring();
  }
  // Gives a failed `bell` time to settle, so that an error nobody caught would come up within this
  // test.
  await new Promise(setImmediate);
  assert.deepEqual(sounds, ['chime', 'bell']);
  calls['ui.stopReminding']('a');
  assert.deepEqual(withdrawn, [['test.plugin', 'a']]);
});

test('a plugin has room for 32 reminders that wait', async () => {
  const { context } = startTestPlugin({
    permissions: ['pet:speak', 'ui:delivery'],
    host: { reminders: { remind: () => new Promise(() => {}), withdraw() {} } },
  });
  const calls = createReminderCalls(context, { 'audio.play'() {} });
  const remind = (at: number) => calls['ui.remind']({ key: `r${at}`, title: 'Tea', text: 'Tea' });
  // Not awaited, as the host's promises never settle. The 32 reminders from 0 to 31 take all the
  // room, and the next one is refused.
  for (let at = 0; at < 32; at++) void remind(at);
  await assert.rejects(remind(32) as Promise<unknown>, { message: 'Plugin reminder quota exceeded.' });
});
