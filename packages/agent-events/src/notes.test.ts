/*
 * Writes notes into a temporary folder, one over the other, and into a place that refuses them.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { readNote, writeNote } from './notes';

test('a note makes the folders that it needs, and fails where nobody can', t => {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-notes-'));
  t.after(() => rmSync(folder, { recursive: true }));
  const path = join(folder, 'deep/down/note');
  writeNote(path, 'one');
  writeNote(path, 'two');
  assert.equal(readNote(path), 'two');
  // `makeFolder` climbs to the nearest folder there is; the refusal below it has to come out.
  assert.throws(() => writeNote('/proc/burrowly/deep/down/note', 'three'));
});
