import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { writeFiles } from '../../../apps/desktop/src/installs/testing';
import { createPluginStorage } from '../../../apps/desktop/src/plugins/sdk/storage';
import { runOfficialPlugins } from '../../../apps/desktop/src/plugins/testing';

test('a round grows a bud, and the others keep quiet until it is over', async t => {
  const program = await runOfficialPlugins(t, 'focus-garden', 'reminders');
  const { said, pass, plugins, shownInPanel, sayInPanel } = program;
  const run = async (command: string) => {
    const { ok, error } = await plugins.executeCommand('focus-garden', command);
    assert.ok(ok, error);
  };
  const told = () => said.flatMap(({ text, pluginId }) => (text ? pluginId : []));
  await pass(110);
  await run('start');
  await pass(10);
  // Whoever starts the program anew goes on where they were.
  await plugins.reload('focus-garden');
  await pass(14);
  assert.deepEqual(told(), []);
  await pass(2);
  assert.deepEqual(told(), ['focus-garden']);
  await plugins.reload('focus-garden');
  await pass(1);
  assert.deepEqual(told(), ['focus-garden', 'focus-garden'], 'nobody had heard it');
  await said.findLast(({ text }) => text)?.press('done');
  await pass(1);
  assert.deepEqual(told().slice(2), ['reminders']);

  await run('garden');
  const { flowers, round } = shownInPanel() as { flowers: number[]; round?: object };
  assert.deepEqual([flowers, round], [[new Date(2027, 0, 4, 10, 50).getTime()], undefined]);

  await sayInPanel('start');
  await pass(10);
  await sayInPanel('stop');
  await pass(60);
  assert.equal(told().length, 3);
});

test('the garden keeps what grows after its first hundred plants', async t => {
  const { plugins, settle, shownInPanel, userDataPath } = await runOfficialPlugins(t, 'focus-garden');
  const folder = join(userDataPath, 'plugin-storage');
  const plants = Array.from({ length: 100 }, (_, day) => day * 86_400_000);
  const round = { startedAt: Date.now() - 1_500_000, endsAt: Date.now() - 1 };
  writeFiles(folder, { 'focus-garden.json': JSON.stringify({ plants, round }) });
  await plugins.reload('focus-garden');
  await plugins.executeCommand('focus-garden', 'garden');
  await settle();
  const stored = JSON.parse(readFileSync(join(folder, 'focus-garden.json'), 'utf8'));
  assert.deepEqual(stored.plants, [...plants, round.startedAt]);
  const { flowers, planted } = shownInPanel() as { flowers: number[]; planted: number };
  assert.deepEqual([flowers.at(-1), planted], [round.startedAt, 101]);
});

test('a round that another computer with the same home has ended grows nothing here', async t => {
  const program = await runOfficialPlugins(t, 'focus-garden');
  const { said, pass, plugins, log, userDataPath } = program;
  const folder = join(userDataPath, 'plugin-storage');
  const there = createPluginStorage({ folder, log }).open('focus-garden', new AbortController().signal);
  const told = () => said.flatMap(({ text }) => text ?? []).length;
  const begin = () => plugins.executeCommand('focus-garden', 'start');
  await begin();
  await pass(24.5);
  await there.delete('round');
  await pass(10);
  assert.deepEqual([await there.get('plants'), told()], [undefined, 0]);

  await begin();
  const { startedAt } = (await there.get('round')) as { startedAt: number };
  await pass(24.5);
  // It came to its end there a moment before.
  await there.set('plants', [startedAt]);
  await there.delete('round');
  await pass(10);
  assert.deepEqual([await there.get('plants'), told()], [[startedAt], 1]);
});

test('whoever stops a round hears others again at once, and nothing grows', async t => {
  const { said, pass, plugins, shownInPanel } = await runOfficialPlugins(t, 'focus-garden', 'reminders');
  const run = (command: string) => plugins.executeCommand('focus-garden', command);
  const plugin = async () => (await plugins.getSnapshot()).plugins.find(({ id }) => id === 'focus-garden');
  const commands = async () => (await plugin())?.commands?.map(({ id }) => id).sort();
  await pass(115);
  assert.deepEqual(await commands(), ['garden', 'start']);
  await run('start');
  await pass(2);
  assert.deepEqual([(await plugin())?.status?.text, await commands()], ['23 min', ['garden', 'stop']]);
  await run('stop');
  assert.deepEqual([(await plugin())?.status, await commands()], [undefined, ['garden', 'start']]);
  said.splice(0);
  await pass(5);
  assert.deepEqual(
    said.map(({ pluginId }) => pluginId),
    ['reminders'],
  );
  await run('garden');
  assert.deepEqual((shownInPanel() as { flowers: number[] }).flowers, []);
  said.splice(0);
  await run('start');
  assert.deepEqual(
    said.map(({ pluginId }) => pluginId),
    ['focus-garden'],
    'the next round shows its time as well',
  );
});

test('a new round takes back that the last one is over, and lasts as long as its user wants', async t => {
  const { said, pass, plugins } = await runOfficialPlugins(t, 'focus-garden');
  await plugins.saveConfig('focus-garden', { minutes: 15, sound: false });
  const told = () => said.splice(0).filter(({ text }) => text).length;
  await plugins.executeCommand('focus-garden', 'start');
  await pass(14);
  assert.equal(told(), 0);
  await pass(2);
  assert.equal(told(), 1);
  await plugins.executeCommand('focus-garden', 'start');
  await plugins.reload('focus-garden');
  await pass(13);
  assert.equal(told(), 0);
  assert.deepEqual(plugins.deliveries.windows(), []);
});

test('a round that was over long before the program started grows its bud in silence', async t => {
  const program = await runOfficialPlugins(t, 'focus-garden');
  const { said, pass, plugins, platform, desktop, shownInPanel, userDataPath } = program;
  const round = { startedAt: Date.now() - 7_200_000, endsAt: Date.now() - 5_700_000 };
  writeFiles(join(userDataPath, 'plugin-storage'), { 'focus-garden.json': JSON.stringify({ round }) });
  await plugins.reload('focus-garden');
  await pass(2);
  assert.deepEqual(said, []);
  // Who clicks twice doesn't get two gardens.
  for (const _ of ['one click', 'two']) await plugins.executeCommand('focus-garden', 'garden');
  await pass(1);
  const { flowers, seenAt } = shownInPanel() as { flowers: number[]; seenAt: number };
  assert.deepEqual([flowers, seenAt > round.endsAt], [[round.startedAt], true]);
  const panels = platform.windows.all().filter(window => desktop.optionsOf(window).page.script === 'panel');
  assert.equal(panels.length, 1);
});
