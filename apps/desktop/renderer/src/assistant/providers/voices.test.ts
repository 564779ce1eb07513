/*
 * Runs `namedVoices` for a French reader and compares the labels in order. The New York voice is
 * named by `en` alone, Lancaster keeps its place because plain `en-GB` is there too, and
 * `Lang_Belta`, whose language has no name, only loses its underscore.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { namedVoices } from './voices';

test("the desktop's voices are read in one's own language, and those that speak it come first", () => {
  const voices = [
    { name: 'English (Lancaster)', language: 'en-GB-X-GBCLAN' },
    { name: 'English (Great Britain)', language: 'en-GB' },
    { name: 'English (America, New York City)', language: 'en-US-NYC' },
    { name: 'German', language: 'de' },
    { name: 'Lang_Belta', language: 'qdb' },
    { name: 'Amélie', language: 'fr-CA' },
    { name: 'French (France)', language: 'fr-FR' },
  ];
  assert.deepEqual(
    namedVoices(voices, 'fr').map(({ label }) => label),
    [
      'français (France)',
      'français canadien (Amélie)',
      'allemand',
      'anglais',
      'anglais britannique',
      'anglais britannique (Lancaster)',
      'Lang Belta',
    ],
  );
});
