/*
 * Checks where plugins are looked for that nobody installed. The first test builds real folders
 * and moves the process into one of them, because the answer depends on the disk and on the
 * working folder.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, realpathSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { test } from 'node:test';
import { createFakePlatform } from '../platform/testing';
import { parseDevPluginEnv, resolveBundledOfficialPluginRoots } from './plugin-folders';

test('an installed program takes no official plugins from the folder it is started in', t => {
  // The temporary folder may lie behind a symbolic link, as on macOS, while `process.cwd()` gives
  // the real path; unresolved, the two would not compare equal.
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'burrowly-plugins-')));
  const before = process.cwd();
  t.after(() => {
    process.chdir(before);
    rmSync(folder, { recursive: true });
  });
  const inWorkingFolder = join(folder, 'work/plugins/official');
  const beside = join(folder, 'app/plugins/official');
  for (const root of [inWorkingFolder, beside]) mkdirSync(root, { recursive: true });
  process.chdir(join(folder, 'work'));

  const rootsOf = (packaged: boolean) =>
    resolveBundledOfficialPluginRoots(
      createFakePlatform({ packaged, application: join(folder, 'app') }).platform.app,
    );
  assert.deepEqual(rootsOf(true), [beside]);
  assert.deepEqual(rootsOf(false), [beside, inWorkingFolder]);
});

// Where `:` is the delimiter this makes five pieces, three of them blank once trimmed; `b` is then
// resolved against the working folder.
test('developers list their plugin folders as in a path', () =>
  assert.deepEqual(parseDevPluginEnv(':/a:: b : '), ['/a', resolve('b')]));
