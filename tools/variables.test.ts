/*
 * Compares the variable names found in the text of the sources with those in `docs/variables.md`,
 * so a name on one side alone fails.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { filesBelow } from './find-tests';
import { root } from './setup.mjs';

const read = (path: string) => readFileSync(path, 'utf8');
/**
 * Takes whole names only: `BURROWLY_LOG_DIR` matches, but `BURROWLY_PORT2` gives nothing, as no
 * word boundary follows its last letter.
 */
const variablesIn = (text: string) => text.match(/\bBURROWLY_[A-Z]+(?:_[A-Z]+)*\b/g) ?? [];

test('every variable that the program reads stands in the list, and no other', () => {
  const sources = ['apps', 'packages', 'plugins', 'tools']
    .flatMap(room => filesBelow(join(root, room)))
    .filter(path => /\.(?:[cm]?[jt]sx?|sh)$/.test(path) && !/\.test\.tsx?$/.test(path));
  // Any mention counts, even one in a comment.
  const inCode = new Set(sources.flatMap(path => variablesIn(read(path))));
  const listed = new Set(variablesIn(read(join(root, 'docs/variables.md'))));
  // Arrays compare by position, hence the sorting.
  assert.deepEqual([...listed].sort(), [...inCode].sort());
});
