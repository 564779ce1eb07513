/*
 * Holds a table of values against `isCanonicalShortcut`, with one test for each row, named after
 * its value so that a failure tells which spelling it was.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { DEFAULT_TALK_SHORTCUT, isCanonicalShortcut } from './accelerator';

// The row of 80 letters is 88 characters long, over the limit of 80.
for (const [accelerator, canonical] of [
  [DEFAULT_TALK_SHORTCUT, true],
  ['Control+Shift+K', true],
  ['Control+;', true],
  ['F24', true],
  ['MediaPlayPause', true],
  ['Alt+Plus', true],
  ['Shift+Control+K', false],
  ['Control+Control+K', false],
  ['control+K', false],
  ['Control+k', false],
  ['Control+F25', false],
  ['Control+F05', false],
  ['Control++', false],
  ['Control', false],
  ['Control+ K', false],
  ['K', false],
  ['Space', false],
  ['', false],
  [`Control+${'K'.repeat(80)}`, false],
  [7, false],
] as const)
  test(`${JSON.stringify(accelerator)} is ${canonical ? '' : 'not '}canonical`, () =>
    assert.equal(isCanonicalShortcut(accelerator), canonical));
