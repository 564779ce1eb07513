/*
 * Makes sure that the loaded picture library has its memory cache switched off.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pictureLibrary } from './picture-library';

test('pictures that were read don’t stay in memory', async () => {
  const sharp = await pictureLibrary();
  assert.equal(sharp.cache().memory.max, 0);
});
