/*
 * Follows bubbles from the plugin's call to their end, with the real arbiter deciding which of
 * them shows, waits or is replaced. A helper wires that arbiter to a test plugin and collects what
 * the plugin hears, which updates reach a bubble, which bubbles count as wished and which
 * notifications go out. The tests drive the calls and compare these lists.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createPetBubbleArbiter } from '../../../pet-window';
import { startTestPlugin } from '../testing';
import { createUiCalls } from './ui';

function startSpeaking() {
  const heard: string[] = [];
  const updates: unknown[] = [];
  const wished: unknown[] = [];
  const arbiter = createPetBubbleArbiter(
    () => {},
    () => false,
  );
  const { context } = startTestPlugin({
    permissions: ['pet:speak'],
    manifest: { name: '$t:name', assets: { images: { cup: 'cup.png' } } },
    functions: { 'cb-1': (reason: string) => heard.push(reason) },
    host: {
      bubbles: {
        // Passes bubbles on to the arbiter, but notes the wished ones first and records updates
        // instead of carrying them out.
        show({ pluginId, bubble, callbacks }) {
          if (bubble.isWished) wished.push(bubble.text);
          const handle = arbiter.show(pluginId, bubble, callbacks);
          return { ...handle, update: change => void updates.push(change) };
        },
      },
    },
  });
  const notices: unknown[] = [];
  const calls = createUiCalls(
    context,
    {
      'audio.play'() {
        // Throws on each try, so an alert with a sound has to cope with being refused.
        throw new Error('Quiet hours are active.');
      },
      'notify.notify': notice => void notices.push(notice),
    },
    { resolvePluginText: (_, text) => (text?.startsWith('$t:') ? 'Tea Timer' : text) as typeof text },
  );
  const say = (text: string) => (calls['ui.bubble'](text) as { bubbleId: string }).bubbleId;
  return { calls, say, heard, notices, updates, wished, state: context.state };
}

test('a plugin hears how its bubble ended, also where that was at once', () => {
  const { calls, say, heard } = startSpeaking();
  const [first, second] = [say('Hi'), say('Hi')];
  // The second bubble ended while it was being shown. Its dismissal can still be heard, but an
  // action can't come from it any more.
  assert.deepEqual(calls['ui.bubbleSubscribe'](second, 'action', 'cb-1'), { ok: false });
  assert.deepEqual(calls['ui.bubbleSubscribe'](second, 'dismiss', 'cb-1'), { ok: true });
  assert.deepEqual(heard, ['replaced']);
  // The end was handed over once and then forgotten, so asking again finds nothing.
  assert.deepEqual(calls['ui.bubbleSubscribe'](second, 'dismiss', 'cb-1'), { ok: false });
  calls['ui.bubbleSubscribe'](first, 'dismiss', 'cb-1');
  calls['ui.bubbleDismiss'](first);
  assert.deepEqual(heard, ['replaced', 'manual']);
});

test('only what a plugin says briefly after its user’s command comes before all else', () => {
  const { calls, say, state, wished } = startSpeaking();
  say('Stretch');
  // As if a command of the user were running. Of the three bubbles that follow, the second lasts
  // too long and the alert is sticky, so neither is wished.
  state.userCommandDepth = 1;
  say('Got it');
  calls['ui.bubble']({ text: 'Design review', durationMs: 120_000 });
  calls['ui.alert']('Tea is ready');
  assert.deepEqual(wished, ['Got it']);
});

test('a plugin has eight bubbles at most, also of those that wait', () => {
  const { calls, say } = startSpeaking();
  // Fills the quota with bubbles that are showing or waiting. Dismissing one of them makes room
  // again.
  const [first] = [...Array(8).keys()].map(at => say(`${at}`));
  assert.throws(() => say('9'), { message: 'Plugin active bubble quota exceeded.' });
  calls['ui.bubbleDismiss'](first);
  say('9');
});

test('an alert without words notifies in the name of its plugin', () => {
  const { calls, notices } = startSpeaking();
  // The alert has neither title nor text, so the plugin's name from the manifest is resolved and
  // used.
  calls['ui.alert']({ image: { kind: 'image', name: 'cup' }, notify: true });
  assert.deepEqual(notices, [{ title: 'Tea Timer', body: undefined }]);
});

test('an alert that mustn’t be heard is seen, and says something else until it is gone', () => {
  const { calls, updates } = startSpeaking();
  const { bubbleId } = calls['ui.alert']({ text: 'Tea', sound: 'bell' }) as { bubbleId: string };
  calls['ui.bubbleUpdate'](bubbleId, { text: 'Cold tea' });
  assert.deepEqual(updates, [{ text: 'Cold tea' }]);
  // A patch is validated like a new bubble: empty text is refused, and the bubble stays live.
  assert.throws(() => calls['ui.bubbleUpdate'](bubbleId, { text: '' }));
  calls['ui.bubbleDismiss'](bubbleId);
  assert.throws(() => calls['ui.bubbleUpdate'](bubbleId, { text: 'Tea' }), /no longer live/);
});
