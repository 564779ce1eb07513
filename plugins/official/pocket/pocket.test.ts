/*
 * Runs the pocket plugin in the desktop program's test harness and drives it by drop events,
 * commands and messages from its panel. The results are read from what the pet says, what the
 * panel shows, the clipboard and saved files. Each test starts a program of its own. Drops and
 * saves take effect later than the call that causes them, so a test settles or waits before it
 * looks.
 */
import assert from 'node:assert/strict';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { runOfficialPlugins } from '../../../apps/desktop/src/plugins/testing';
import { until } from '../../../apps/desktop/src/testing';

test('what is dropped on the pet stays, is found by its words, and comes back', async t => {
  const program = await runOfficialPlugins(t, 'pocket');
  const { said, settle, plugins, desktop, shownInPanel, sayInPanel } = program;
  const drop = (payload: Record<string, unknown>) => {
    plugins.events.publishPetEvent('default', 'pet:drop', payload);
    return settle();
  };
  // A dropped text has no name and is listed by its preview, a dropped file by its name.
  const names = () => {
    const { list } = shownInPanel() as { list: { id: string; name?: string; preview: string }[] };
    return list.map(({ name, preview }) => name ?? preview);
  };
  // The picture's bytes aren't valid UTF-8. Both files come in one drop, and the pet answers it
  // with one line, about the one it refuses, while the list below shows that the other was kept.
  const milk = { name: 'list.txt', bytes: new TextEncoder().encode('Milk\nand oats') };
  const picture = { name: 'cat.png', bytes: new Uint8Array([137, 80, 0, 1]) };
  await drop({ kind: 'text', text: 'A secret path: /home/me/notes' });
  await drop({ kind: 'files', droppedFiles: [milk, picture] });
  assert.deepEqual(
    said.map(({ text }) => text),
    ["It's in my pocket.", 'I can only keep texts.'],
  );

  // After a reload the list has to come from storage. The newest entry stands first.
  await plugins.reload('pocket');
  await plugins.executeCommand('pocket', 'open');
  await settle();
  assert.deepEqual(names(), ['list.txt', 'A secret path: /home/me/notes']);
  // Neither case nor the order of words matters: "Milk" and "oats" stand on different lines of the
  // file.
  await sayInPanel({ find: 'OATS milk' });
  assert.deepEqual(names(), ['list.txt']);
  const [{ id }] = (shownInPanel() as { list: [{ id: string }] }).list;
  await sayInPanel({ copy: id });
  assert.equal(desktop.clipboard(), 'Milk\nand oats');
  await sayInPanel({ remove: id });
  // The search is still on, so the list is empty although the other text is still kept.
  assert.deepEqual(names(), []);

  // Keeps what the copy above left on the clipboard. This time it has no file name, so it is
  // listed by its words.
  await plugins.executeCommand('pocket', 'keep');
  await sayInPanel({ find: '' });
  assert.deepEqual(names(), ['Milk\nand oats', 'A secret path: /home/me/notes']);
  // What somebody looked for last time doesn't hide the rest.
  await sayInPanel({ find: 'oats' });
  await plugins.executeCommand('pocket', 'open');
  await settle();
  assert.equal(names().length, 2);
});

test('what doesn’t fit isn’t kept, what comes twice is kept once, and a text becomes a file again', async t => {
  const program = await runOfficialPlugins(t, 'pocket');
  const { said, settle, plugins, desktop, shownInPanel, sayInPanel, userDataPath } = program;
  const dropFile = async (name: string, text: string) => {
    const bytes = new TextEncoder().encode(text);
    plugins.events.publishPetEvent('default', 'pet:drop', {
      kind: 'files',
      droppedFiles: [{ name, bytes }],
    });
    await settle();
    // Empties what was said, so that each call returns the answers to its own drop.
    return said.splice(0).map(({ text }) => text);
  };
  // Each "x" is one byte in UTF-8, so this is one byte more than 5 MiB.
  assert.deepEqual(await dropFile('huge.txt', 'x'.repeat(5 * 1024 * 1024 + 1)), ['Too big for my pocket.']);
  for (const name of ['a.txt', 'b.txt'])
    assert.deepEqual(await dropFile(name, 'Milk'), ["It's in my pocket."]);
  await plugins.executeCommand('pocket', 'open');
  await settle();
  const { list, isEmpty } = shownInPanel() as { list: { id: string; name: string }[]; isEmpty: boolean };
  // Both drops were answered as kept, but the same text stands there once, under its later name.
  assert.deepEqual([list.map(({ name }) => name), isEmpty], [['b.txt'], false]);
  const path = join(userDataPath, 'b.txt');
  // The path has to be ready before the panel asks to save.
  desktop.answerNext([path]);
  await sayInPanel({ save: list[0]?.id });
  // It is there before it is written.
  await until(() => existsSync(path) && readFileSync(path, 'utf8') !== '');
  assert.equal(readFileSync(path, 'utf8'), 'Milk');
});

test('who keeps something during a focus round sees the answer, too', async t => {
  const { plugins, desktop, pet, pass } = await runOfficialPlugins(t, 'focus-garden', 'pocket');
  await plugins.executeCommand('focus-garden', 'start');
  await plugins.executeCommand('pocket', 'keep');
  // The last message to the pet's page. Without one, stringify returns undefined, and the empty
  // string lets the search go on.
  const seen = () => JSON.stringify(desktop.sentTo(pet.getDefaultPetWindow()!.page).at(-1)) ?? '';
  // The page is told of what changes in one moment a little later.
  for (let step = 0; step < 20 && !seen().includes('I can only'); step++) await pass(0.001, 60);
  assert.match(seen(), /I can only keep texts\./);
  // Both have to be in the same last message: the answer must not push out what was pinned.
  assert.match(seen(), /is-pinned/);
});

test('whoever couldn’t get a file out of the pocket is told, and still has it', async t => {
  const { said, plugins, desktop, shownInPanel, sayInPanel, userDataPath } = await runOfficialPlugins(
    t,
    'pocket',
  );
  plugins.events.publishPetEvent('default', 'pet:drop', { kind: 'text', text: 'Milk' });
  await plugins.executeCommand('pocket', 'open');
  await sayInPanel({ find: '' });
  const { list } = shownInPanel() as { list: { id: string }[] };
  // Nobody has created the folder "gone", so writing there fails.
  desktop.answerNext([join(userDataPath, 'gone', 'list.txt')]);
  await sayInPanel({ save: list[0]?.id });
  // The first line answers the drop, the second the failed save.
  await until(() => said.length > 1);
  assert.equal(said[1]?.text, "I couldn't save it there.");
  assert.equal((shownInPanel() as { list: object[] }).list.length, 1);
});
