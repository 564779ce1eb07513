/*
 * Checks two limits on what a plugin may open. A file dialog is held open while a second is tried,
 * then ten pages are opened and the eleventh must fail.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { startTestPlugin } from '../testing';
import { createSystemCalls } from './system';

test('a plugin opens neither a heap of file dialogs nor of pages in the browser', async () => {
  let close = () => {};
  const { host } = startTestPlugin();
  const { context } = startTestPlugin({
    permissions: ['files', 'system:openExternal'],
    host: {
      files: {
        ...host.files,
        // Stays pending until the test calls close, as a dialog would while its user is choosing.
        pick: () =>
          new Promise(resolve => {
            close = () => resolve([]);
          }),
        save: async () => {},
      },
      system: { ...host.system, openExternal: async () => {} },
    },
  });
  const calls = createSystemCalls(context);
  // The async wrapper turns errors thrown at once into rejections, which assert.rejects needs.
  const save = async () => calls['files.save']({ suggestedName: 'a.txt', data: '' });
  const picking = calls['files.pick']({});
  await assert.rejects(save(), { message: 'Plugin file dialog quota exceeded.' });
  close();
  assert.deepEqual(await picking, []);
  await save();
  const open = async () => calls['system.openExternal']('https://example.com');
  for (let page = 0; page < 10; page++) await open();
  await assert.rejects(open(), { message: 'Plugin browser quota exceeded.' });
});
