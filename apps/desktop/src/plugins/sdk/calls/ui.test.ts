import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createPetBubbleArbiter } from '../../../pet-window';
import { startTestPlugin } from '../testing';
import { createUiCalls } from './ui';

function startSpeaking() {
  const heard: string[] = [];
  const arbiter = createPetBubbleArbiter(
    () => {},
    () => false,
  );
  const { context } = startTestPlugin({
    permissions: ['pet:speak'],
    functions: { 'cb-1': (reason: string) => heard.push(reason) },
    host: {
      bubbles: {
        show: ({ pluginId, bubble, callbacks }) => arbiter.show(pluginId, bubble, callbacks),
      },
    },
  });
  const nothing = () => {};
  const calls = createUiCalls(
    context,
    { 'audio.play': nothing, 'notify.notify': nothing },
    { resolvePluginText: (_, text) => text },
  );
  const say = (text: string) => (calls['ui.bubble'](text) as { bubbleId: string }).bubbleId;
  return { calls, say, heard };
}

test('a plugin hears how its bubble ended, also where that was at once', () => {
  const { calls, say, heard } = startSpeaking();
  const [first, second] = [say('Hi'), say('Hi')];
  assert.deepEqual(calls['ui.bubbleSubscribe'](second, 'action', 'cb-1'), { ok: false });
  assert.deepEqual(calls['ui.bubbleSubscribe'](second, 'dismiss', 'cb-1'), { ok: true });
  assert.deepEqual(heard, ['replaced']);
  assert.deepEqual(calls['ui.bubbleSubscribe'](second, 'dismiss', 'cb-1'), { ok: false });
  calls['ui.bubbleSubscribe'](first, 'dismiss', 'cb-1');
  calls['ui.bubbleDismiss'](first);
  assert.deepEqual(heard, ['replaced', 'manual']);
});

test('a plugin has eight bubbles at most, also of those that wait', () => {
  const { calls, say } = startSpeaking();
  const [first] = [...Array(8).keys()].map(at => say(`${at}`));
  assert.throws(() => say('9'), { message: 'Plugin active bubble quota exceeded.' });
  calls['ui.bubbleDismiss'](first);
  say('9');
});
