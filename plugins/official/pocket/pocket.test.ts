import assert from 'node:assert/strict';
import { test } from 'node:test';
import { runOfficialPlugins } from '../../../apps/desktop/src/plugins/testing';

test('what is dropped on the pet stays, is found by its words, and comes back', async t => {
  const program = await runOfficialPlugins(t, 'pocket');
  const { said, settle, plugins, desktop, shownInPanel, sayInPanel } = program;
  const drop = (payload: Record<string, unknown>) => {
    plugins.events.publishPetEvent('default', 'pet:drop', payload);
    return settle();
  };
  const names = () => {
    const { list } = shownInPanel() as { list: { id: string; name?: string; preview: string }[] };
    return list.map(({ name, preview }) => name ?? preview);
  };
  const milk = { name: 'list.txt', bytes: new TextEncoder().encode('Milk\nand oats') };
  const picture = { name: 'cat.png', bytes: new Uint8Array([137, 80, 0, 1]) };
  await drop({ kind: 'text', text: 'A secret path: /home/me/notes' });
  await drop({ kind: 'files', droppedFiles: [milk, picture] });
  assert.deepEqual(
    said.map(({ text }) => text),
    ["It's in my pocket.", 'I can only keep texts.'],
  );

  await plugins.reload('pocket');
  await plugins.executeCommand('pocket', 'open');
  await settle();
  assert.deepEqual(names(), ['list.txt', 'A secret path: /home/me/notes']);
  await sayInPanel({ find: 'OATS milk' });
  assert.deepEqual(names(), ['list.txt']);
  const [{ id }] = (shownInPanel() as { list: [{ id: string }] }).list;
  await sayInPanel({ copy: id });
  assert.equal(desktop.clipboard(), 'Milk\nand oats');
  await sayInPanel({ remove: id });
  assert.deepEqual(names(), []);

  await plugins.executeCommand('pocket', 'keep');
  await sayInPanel({ find: '' });
  assert.deepEqual(names(), ['Milk\nand oats', 'A secret path: /home/me/notes']);
});
