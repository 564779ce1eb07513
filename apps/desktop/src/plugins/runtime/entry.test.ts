/*
 * Resolves entries in a real folder tree with links, since the checks ask the disk as well as the
 * path's text.
 */
import assert from 'node:assert/strict';
import { mkdirSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { newFolder, writeFiles } from '../../installs/testing';
import { resolveJavascriptEntry } from './entry';

test("a plugin's code begins in a file of its own folder", async () => {
  const root = newFolder('plugin-entry');
  const folder = writeFiles(join(root, 'plugin'), { 'main.js': '', code: { 'main.js': '' } });
  writeFiles(join(root, 'other'), { 'main.js': '' });
  // By its text `away/main.js` lies in the plugin, and `lstat` finds a plain file there, so this
  // link is caught by comparing real paths.
  symlinkSync(join(root, 'other'), join(folder, 'away'));
  // Its target is in the folder, yet a link as the entry itself is refused.
  symlinkSync('main.js', join(folder, 'link.js'));
  mkdirSync(join(folder, 'folder.js'));

  assert.equal(await resolveJavascriptEntry(folder, './code/main.js'), join(folder, 'code', 'main.js'));
  for (const [entry, message] of [
    ['../other/main.js', 'JavaScript plugin entry is outside install path.'],
    ['away/main.js', 'JavaScript plugin entry is outside install path.'],
    ['.', 'JavaScript plugin entry is outside install path.'],
    ['link.js', 'JavaScript plugin entry must not be a symlink.'],
    ['folder.js', 'JavaScript plugin entry must be a file.'],
  ] as const)
    await assert.rejects(resolveJavascriptEntry(folder, entry), { message }, entry);
});
