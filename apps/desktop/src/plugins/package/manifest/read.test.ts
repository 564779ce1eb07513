/*
 * Writes plugin folders below a temporary `root` and checks what `readSafePluginManifest` returns
 * or how it fails. `install` makes a folder and returns the reader's options for it, which the
 * tests extend or whose files they then move and link. The tests share the disk: the last links to
 * the folder `whole` of the first, so it must run later.
 */
import assert from 'node:assert/strict';
import { mkdir, mkdtemp, realpath, rename, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { pluginManifestFileName, readSafePluginManifest } from '.';

const home = await realpath(await mkdtemp(join(tmpdir(), 'burrowly-manifests-')));
after(() => rm(home, { recursive: true }));
const root = join(home, 'plugins');
await mkdir(root);

const manifest = {
  manifestVersion: 1,
  id: 'drink',
  name: 'Drink',
  version: '1.0.0',
  runtime: 'declarative',
  permissions: [],
  triggers: [],
};

/**
 * Each name works once, since `mkdir` fails for a folder that exists.
 */
async function install(name: string, text = JSON.stringify(manifest)) {
  const installPath = join(root, name);
  const manifestPath = join(installPath, pluginManifestFileName);
  await mkdir(installPath);
  await writeFile(manifestPath, text);
  return { installPath, manifestPath, allowedPluginRoots: [root] };
}

test('an installed manifest is read up to its last byte', async () => {
  // Spaces after JSON don't change its value, so they fill the file to exactly 65,536 bytes, the
  // default limit. One more is too many.
  const padding = 65_536 - JSON.stringify(manifest).length;
  const whole = await install('whole', JSON.stringify(manifest) + ' '.repeat(padding));
  assert.deepEqual(await readSafePluginManifest({ ...whole, expectedId: 'drink' }), manifest);
  await assert.rejects(readSafePluginManifest({ ...whole, expectedVersion: '2.0.0' }), {
    message: 'Plugin manifest id/version does not match installed state.',
  });
  await assert.rejects(
    readSafePluginManifest(await install('larger', JSON.stringify(manifest) + ' '.repeat(padding + 1))),
    { message: 'Plugin manifest is too large.' },
  );
});

test('a faulty manifest is refused with its first problems', async () => {
  // `{}` has seven faults, but only six are told: the four in the middle end with `runtime`, and
  // `triggers` is cut off.
  await assert.rejects(readSafePluginManifest(await install('empty', '{}')), {
    message:
      /^Plugin manifest validation failed: \$\.manifestVersion invalid_manifest_version: manifestVersion must be 1, 2, or 3\.; \$\.id (?:[^;]+; ){4}\$\.permissions [^;]+$/,
  });
});

test('no link leads a manifest elsewhere', async () => {
  // This link stays inside the folder, so only the resolved file name gives it away.
  const linked = await install('linked');
  await rename(linked.manifestPath, join(linked.installPath, 'other.json'));
  await symlink('other.json', linked.manifestPath);
  await assert.rejects(readSafePluginManifest(linked), { message: 'Plugin manifest path is invalid.' });

  await rm(linked.manifestPath);
  await symlink('../whole/burrowly.plugin.json', linked.manifestPath);
  await assert.rejects(readSafePluginManifest(linked), {
    message: 'Plugin manifest path is outside install path.',
  });

  // The folder now lies beside `root`, and the link in its old place still has an allowed path
  // until it is resolved.
  const gone = await install('gone');
  await rename(gone.installPath, join(home, 'gone'));
  await symlink('../gone', gone.installPath);
  await assert.rejects(readSafePluginManifest(gone), {
    message: 'Plugin install path is outside allowed plugin roots.',
  });
});
