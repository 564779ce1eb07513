import assert from 'node:assert/strict';
import { test } from 'node:test';
import { runWithAccounts } from '../with-accounts';

const lasting = { durationMs: 180_000 };

test('the pet dances to each new song, unless it is busy, and its menu pauses the music', async t => {
  const { accounts, said, pet, pass, signIn, plugins } = await runWithAccounts(t, 'now-playing');
  const window = pet.getDefaultPetWindow();
  assert.ok(window);
  let isBusy = false;
  // Each step takes its time, which doesn't pass here.
  t.mock.method(pet, 'applyExternalPetMoveBy', async ({ x }: { x: number }) => {
    const bounds = window.getBounds();
    if (!isBusy) window.setBounds({ ...bounds, x: bounds.x + x });
    return { moved: !isBusy };
  });
  const home = window.getBounds();
  const words = () => said.map(({ text }) => text);

  accounts.player.play(
    { name: 'Paper Lanterns', artist: 'The Night Gardeners', ...lasting },
    { name: 'Slow Train Home', artist: 'Mira Sol', ...lasting },
    { name: 'Hopscotch', artist: 'Tin Robots', ...lasting },
  );
  await signIn();
  await pass(2);
  assert.deepEqual(words(), ['♪ Paper Lanterns – The Night Gardeners']);
  assert.deepEqual(window.getBounds(), home);

  isBusy = true;
  await pass(3);
  isBusy = false;
  await pass(3);
  assert.deepEqual(words().slice(1), ['♪ Hopscotch – Tin Robots']);

  await plugins.executeCommand('now-playing', 'pause');
  assert.equal(accounts.player.now()?.isPlaying, false);
});
