/*
 * Runs the now-playing plugin with an account whose player the tests fill with songs, and checks
 * the pet's words, its place on the screen, its menu and the requests made. The plugin learns of a
 * change only when it looks at the player, so time has to pass between an act and its check.
 * Signing in comes first, since without it no look reaches the player.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { DefaultPet } from '../../../apps/desktop/src/default-pet';
import type { DesktopWindow } from '../../../apps/desktop/src/platform';
import { runWithAccounts } from '../with-accounts';

const lasting = { durationMs: 180_000 };

/** Each step takes its time, which doesn't pass here. */
function letDance(t: TestContext, pet: DefaultPet, isBusy = () => false): void {
  // The window jumps by x at once. While busy it stays where it is, so after its five steps the
  // plugin has seen no movement, takes the dance as refused and leaves the song's name unsaid.
  t.mock.method(pet, 'applyExternalPetMoveBy', async ({ x }: { x: number }) => {
    const window = pet.getDefaultPetWindow() as DesktopWindow;
    const bounds = window.getBounds();
    if (!isBusy()) window.setBounds({ ...bounds, x: bounds.x + x });
    return { moved: !isBusy() };
  });
}

test('the pet dances to each new song, unless it is busy, and its menu pauses the music', async t => {
  const { accounts, said, pet, pass, signIn, plugins } = await runWithAccounts(t, 'now-playing');
  const window = pet.getDefaultPetWindow();
  assert.ok(window);
  let isBusy = false;
  letDance(t, pet, () => isBusy);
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
  // Songs last three minutes: by minute five the second has begun before a busy pet, by minute
  // eight the third before a free one. The second is already known by then, so its dance isn't
  // made up for.
  await pass(3);
  isBusy = false;
  await pass(3);
  assert.deepEqual(words().slice(1), ['♪ Hopscotch – Tin Robots']);

  await plugins.executeCommand('now-playing', 'pause');
  assert.equal(accounts.player.now()?.isPlaying, false);
});

test('the menu plays on and skips songs, nobody is asked while their chair is empty, and sign-out ends it all', async t => {
  const program = await runWithAccounts(t, 'now-playing');
  const { accounts, pass, signIn, plugins, desktop } = program;
  accounts.player.play(
    { name: 'Paper Lanterns', artist: 'The Night Gardeners', ...lasting },
    { name: 'Hopscotch', artist: 'Tin Robots', ...lasting },
  );
  await signIn();
  const run = async (command: string) => {
    const { ok, error } = await plugins.executeCommand('now-playing', command);
    assert.ok(ok, error);
    // Six seconds are enough for the look that follows a command after one second. Play is offered
    // only once that look has seen the pause.
    await pass(0.1, 1000);
  };
  await run('pause');
  await run('play');
  assert.equal(accounts.player.now()?.isPlaying, true);
  await run('next');
  assert.equal(accounts.player.now()?.song.name, 'Hopscotch');
  const plugin = async () => (await plugins.getSnapshot()).plugins[0];
  assert.match((await plugin())?.status?.text ?? '', /Hopscotch/);

  // An hour later.
  accounts.signIn.forgetTokens();
  // A look whose token is refused forgets both token and song and comes back after a minute, when
  // a new token is fetched. Two minutes cover both looks.
  await pass(2);
  assert.match((await plugin())?.status?.text ?? '', /♪/);

  desktop.setIdleSeconds(3600);
  await pass(6);
  accounts.requests.splice(0);
  // A look at an empty chair returns before it schedules the next, so the chain stops until
  // idle:exit starts it again.
  await pass(10);
  assert.deepEqual(accounts.requests, []);
  desktop.setIdleSeconds(0);
  await pass(1);
  assert.ok(accounts.requests.length > 0);

  await accounts.close();
  await run('pause');
  assert.equal(program.said.at(-1)?.text, "I can't reach Spotify right now.");
  await run('signOut');
  accounts.requests.splice(0);
  await pass(10);
  assert.deepEqual(accounts.requests, []);
  assert.deepEqual(
    (await plugin())?.commands?.map(({ id }) => id),
    ['signIn'],
  );
  assert.deepEqual([...program.secretsStore.stored.keys()], []);
});

test('a song’s name that had to wait isn’t told once the music has ended', async t => {
  const { accounts, said, pet, pass, signIn, plugins, desktop } = await runWithAccounts(t, 'now-playing');
  letDance(t, pet);
  const silent = { onAction() {}, onSubmit() {}, onDismiss() {} };
  const other = pet.pluginBubbles.show('post', { text: 'A parcel', sticky: true }, silent);
  accounts.player.play({ name: 'Paper Lanterns', artist: 'Mira Sol', durationMs: 600_000 });
  await signIn();
  await pass(1);
  assert.match(said.at(-1)?.text ?? '', /Paper Lanterns/);
  await plugins.executeCommand('now-playing', 'pause');
  await pass(0.1, 1000);
  // The song's name has low priority and waits behind the parcel. Taking the parcel away would
  // bring it up now, had the look after the pause not dismissed it.
  other.dismiss();
  await pass(0.1, 1000);
  const seen = JSON.stringify(desktop.sentTo(pet.getDefaultPetWindow()!.page).at(-1));
  assert.doesNotMatch(seen, /A parcel|Paper Lanterns/);
});

test('nobody dances into a focus round, twice for a double click, or with words that aren’t wanted', async t => {
  const program = await runWithAccounts(t, 'now-playing', 'focus-garden');
  const { accounts, said, pet, pass, signIn, plugins } = program;
  letDance(t, pet);
  const named = async (minutes = 1) => {
    await pass(minutes);
    return said.splice(0).filter(({ pluginId }) => pluginId === 'now-playing').length;
  };
  accounts.player.play({ name: 'Paper Lanterns', artist: 'Mira Sol', durationMs: 600_000 });
  await signIn();
  assert.equal(await named(), 1);
  await plugins.executeCommand('focus-garden', 'start');
  accounts.player.play({ name: 'Hopscotch', artist: 'Tin Robots', durationMs: 600_000 });
  assert.equal(await named(), 0);
  // A click goes straight to celebrate, which doesn't ask about the round. The first click's dance
  // is still going on at the second, so isDancing lets only one through.
  for (const _ of ['one click', 'two']) await plugins.executeCommand('now-playing', 'song');
  assert.equal(await named(), 1);
  await plugins.saveConfig('now-playing', { saysSongs: false }, ['saysSongs']);
  await pass(0.5);
  await plugins.executeCommand('now-playing', 'song');
  assert.equal(await named(), 0);
});
