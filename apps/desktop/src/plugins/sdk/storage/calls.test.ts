/*
 * Checks a plugin's storage calls from the side of its listeners: who hears of a change, how a
 * subscription ends and what is refused. The first test lets two plugins store real files in one
 * temporary folder, while the second puts a mere counter of followers in place of the storage.
 */
import assert from 'node:assert/strict';
import { rmSync } from 'node:fs';
import { test } from 'node:test';
import { setImmediate } from 'node:timers/promises';
import { newFolder } from '../../../installs/testing';
import { startTestPlugin } from '../testing';
import { createPluginStorage, createStorageCalls } from '.';

test('whoever listens to a key hears of its changes, and of no other plugin', async t => {
  const folder = newFolder('plugin-storage');
  t.after(() => rmSync(folder, { recursive: true }));
  const heard: unknown[][] = [];
  const start = (id: string) => {
    const listen = (...args: unknown[]) => void heard.push([id, ...args]);
    const { context, log } = startTestPlugin({ id, permissions: ['storage'], functions: { 'cb-1': listen } });
    return createStorageCalls(context, createPluginStorage({ folder, log }));
  };
  // Both listeners have the same callback id, so the plugin id at the front of each entry is what
  // tells whose was called.
  const [ada, bob] = [start('ada'), start('bob')];
  const { subscriptionId } = ada['storage.subscribe']('mood', 'cb-1') as { subscriptionId: string };
  bob['storage.subscribe']('mood', 'cb-1');
  await ada['storage.set']('mood', '"calm"');
  await ada['storage.set']('other', '1');
  await ada['storage.delete']('mood');
  await setImmediate();
  assert.deepEqual(heard, [
    ['ada', 'calm'],
    ['ada', undefined],
  ]);
  ada['storage.unsubscribe'](subscriptionId);
  await ada['storage.set']('mood', '"merry"');
  await setImmediate();
  assert.equal(heard.length, 2);

  const invalid = { message: 'Invalid plugin storage key.' };
  await assert.rejects(async () => ada['storage.get']('a b'), invalid);
  assert.throws(() => ada['storage.subscribe']('a b'), invalid);
  // Neither the ended subscription nor the refused one holds a place, so 64 more fit. The next has
  // a bad key and yet fails on the quota, which is looked at before the key.
  for (let count = 0; count < 64; count++) ada['storage.subscribe']('mood', 'cb-1');
  assert.throws(() => ada['storage.subscribe']('a b'), {
    message: 'Plugin storage subscription quota exceeded.',
  });
});

test('whoever still listens goes on hearing what other computers change', () => {
  let follows = 0;
  const followOthers = () => {
    follows++;
    return () => void follows--;
  };
  const { context } = startTestPlugin({ permissions: ['storage'] });
  const calls = createStorageCalls(context, { open: () => ({ followOthers }) as never });
  const ids = ['mood', 'plants'].map(
    key => (calls['storage.subscribe'](key, 'cb-1') as { subscriptionId: string }).subscriptionId,
  );
  // Both keys share one following, so ending the first subscription leaves 1 and ending the second
  // 0.
  const left = ids.map(id => {
    calls['storage.unsubscribe'](id);
    return follows;
  });
  assert.deepEqual(left, [1, 0]);
});
