/*
 * Six bytes must not split a character: `äöüß` needs eight and `abc🦔` seven, so each loses its
 * last.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { truncateUtf8Bytes } from './truncate-utf8-bytes';

for (const [text, kept] of [
  ['Ada', 'Ada'],
  ['abcdefgh', 'abcdef'],
  ['äöüß', 'äöü'],
  ['abc🦔', 'abc'],
] as const)
  test(`six bytes of ${text} are ${kept}`, () => assert.equal(truncateUtf8Bytes(text, 6), kept));
