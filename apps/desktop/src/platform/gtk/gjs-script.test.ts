/*
 * Writes two scripts into a temporary folder of each name and checks that the path it gets is
 * printable ASCII and reads back the same script. Below a non-ASCII name, the second script reuses
 * the folder's open descriptor.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { gjsScript } from './gjs-script';

for (const name of ['Downloads', 'Téléchargements', 'ダウンロード'])
  test(`gjs finds its scripts below ${name}`, t => {
    const folder = mkdtempSync(join(tmpdir(), `burrowly-${name}-`));
    t.after(() => rmSync(folder, { recursive: true }));
    for (const script of ['one', 'two']) {
      writeFileSync(join(folder, script), script);
      const path = gjsScript(join(folder, script));
      assert.match(path, /^[ -~]+$/);
      assert.equal(readFileSync(path, 'utf8'), script);
    }
  });
