/*
 * Reads the `apt-mark auto` command, continued lines included, out of the removal guide and
 * compares its packages, order included, with `runtimePackages` without `dbus`.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { root, runtimePackages } from './setup.mjs';

test('whoever removes Burrowly is told of every package that came with it', () => {
  const guide = readFileSync(join(root, 'docs/guide/removing.md'), 'utf8');
  const [, told = ''] = /apt-mark auto ((?:.*\\\n)*.*)/.exec(guide) ?? [];
  // Every desktop has D-Bus of its own accord.
  const others = runtimePackages.filter(name => name !== 'dbus');
  // Without that command `told` is empty and splits into `['']`, which fails too.
  assert.deepEqual(told.split(/[\s\\]+/), others);
});
