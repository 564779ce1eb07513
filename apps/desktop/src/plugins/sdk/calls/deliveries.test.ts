/*
 * Runs the delivery calls against a host that keeps every letter it is handed, so a test can read
 * what came through and end a letter by hand. `send` fills in a valid letter and lets the test
 * override single fields, which means a refusal can come from nothing but the changed field. What
 * the plugin's own function hears lands in `heard`. Each test builds its own plugin, so no letter
 * or key carries over from one to the next.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DeliveryEnd, Letter } from '../../capabilities';
import { startTestPlugin } from '../testing';
import { createDeliveryCalls } from './deliveries';

const layout = { frameWidth: 64, frameHeight: 64, frames: 2, durationMs: 400 };
const courier = { kind: 'sprite', name: 'bird' };
const inDays = (days: number) => Date.now() + days * 86_400_000;

/**
 * `letters` keeps the host's side, with the `end` callback of each letter in the order of sending,
 * and `heard` keeps the plugin's side, filled through the function id `cb-1`.
 */
function createPlugin() {
  const letters: { letter: Letter; end(reason: DeliveryEnd): void }[] = [];
  const heard: string[] = [];
  const { context } = startTestPlugin({
    permissions: ['ui:delivery'],
    manifest: { assets: { sprites: { bird: { path: 'art/bird.webp', ...layout } } } },
    functions: { 'cb-1': (reason: string) => heard.push(reason) },
    host: {
      delivery: {
        async register(_plugin, letter, end) {
          letters.push({ letter, end });
          // Dismissing reports back through the same `end` as a click would, so a dismissal that
          // gets through shows up in `heard` as `manual`.
          return { dismiss: async () => end('manual') };
        },
        teardown() {},
      },
    },
  });
  const calls = createDeliveryCalls(context);
  const send = async (spec: object) =>
    (await calls['ui.delivery']({ key: 'a', courier, title: 'Hi', expiresAt: inDays(1), ...spec })) as {
      deliveryId: string;
    };
  return { calls, send, letters, heard };
}

test('a courier gets the letter with its sprite', async () => {
  const { send, letters } = createPlugin();
  // Just under the limit of seven days. It is sent as text and expected back as a number, since
  // the calls read numeric text too.
  const expiresAt = inDays(6.9);
  await send({ expiresAt: String(expiresAt) });
  assert.deepEqual(letters[0]?.letter, {
    key: 'a',
    courier: { path: '/plugin/art/bird.webp', ...layout },
    title: 'Hi',
    detail: '',
    expiresAt,
  });
});

for (const [what, spec, message] of [
  ['another field', { sound: 'pop' }, 'Invalid delivery descriptor field.'],
  ['a blank in its key', { key: 'a b' }, 'Invalid delivery key.'],
  ['no sprite', { courier: { kind: 'icon', name: 'bird' } }, 'Invalid delivery courier.'],
  [
    'a sprite that nobody declared',
    { courier: { kind: 'sprite', name: 'cat' } },
    'Delivery courier is not declared by this plugin.',
  ],
  ['no title', { title: '' }, 'Invalid delivery title.'],
  ['two lines', { detail: 'one\ntwo' }, 'Invalid delivery detail.'],
  ['too much to say', { detail: 'x'.repeat(201) }, 'Invalid delivery detail.'],
  ['more than a week', { expiresAt: inDays(8) }, 'Invalid delivery expiresAt.'],
  ['no time left', { expiresAt: inDays(0) }, 'Invalid delivery expiresAt.'],
] as [string, object, string][])
  test(`a letter with ${what} is refused`, async () => {
    // The table is built before its tests run, so `inDays(0)` is now or already past by then, and
    // both are refused.
    const { send, letters } = createPlugin();
    await assert.rejects(send(spec), { message });
    assert.deepEqual(letters, []);
  });

test('a plugin hears of the last letter with a key alone', async () => {
  const { calls, send, letters, heard } = createPlugin();
  // Both letters have the key `a`, so sending the second forgets the id of the first.
  const [first, second] = [await send({}), await send({})];
  assert.deepEqual(await calls['ui.deliverySubscribe'](first.deliveryId, 'cb-1'), { ok: false });
  assert.deepEqual(await calls['ui.deliverySubscribe'](second.deliveryId, 'cb-1'), { ok: true });
  // The id is no longer known, so this does nothing: the host's `end` isn't called and nothing is
  // heard.
  await calls['ui.deliveryDismiss'](first.deliveryId);
  assert.deepEqual(heard, []);
  // Ending removes the letter before the plugin is told. The dismissal that follows finds no
  // handle, and so `manual` never joins `click`.
  letters[1]?.end('click');
  await calls['ui.deliveryDismiss'](second.deliveryId);
  assert.deepEqual(heard, ['click']);
});
