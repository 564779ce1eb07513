/*
 * Turns clips into addresses and back, and expects undefined for those whose numbers break a
 * limit.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parsePetClipUrl, petClipUrl } from './pet-clip';

/**
 * The atlas has a query and a fragment of its own, which must not mix with the edition after the
 * clip's question mark.
 */
const clip = {
  atlas: 'https://catalog.burrowly.example/pets/fern.webp?size=2#x',
  ...{ columns: 8, rows: 11, row: 3, first: 0, count: 4, width: 108, height: 116, durationMs: 1250 },
};

test('what a page asks for arrives whole', () => assert.deepEqual(parsePetClipUrl(petClipUrl(clip)), clip));

for (const [title, change] of [
  ['frames outside the atlas', { first: 6, count: 4 }],
  ['a row below the last', { row: 11 }],
  ['no frame', { count: 0 }],
  ['a huge picture', { width: 20_000 }],
] as const)
  test(`${title}: refused`, () =>
    assert.equal(parsePetClipUrl(petClipUrl({ ...clip, ...change })), undefined));
