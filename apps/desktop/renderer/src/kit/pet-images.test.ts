import assert from 'node:assert/strict';
import { test } from 'node:test';
import { installedSpritesheetUrl, redactImageUrl, safeSpriteImageUrl } from './pet-images';

const catalog = 'https://catalog.burrowly.example/pets';
for (const [url, isShown] of [
  [`${catalog}/fern.svg?size=2`, true],
  [`${catalog}/fern.png`, false],
  ['https://catalog.burrowly.example/fern.webp', false],
  ['https://catalog.burrowly.example:8443/pets/fern.webp', false],
  ['https://me@catalog.burrowly.example/pets/fern.webp', false],
  ['http://catalog.burrowly.example/pets/fern.webp', false],
  ['https://elsewhere.example/pets/fern.webp', false],
  ['burrowly-codex://spritesheet/fern', true],
  [installedSpritesheetUrl('fern', 'pajamas'), true],
  [`burrowly-installed://spritesheet/fern/${'p'.repeat(33)}`, false],
  ['burrowly-installed://spritesheet/fern/Pajamas', false],
  ['burrowly-pet-preview://spritesheet/default?v=builtin-1700000000000-1234', true],
  ['burrowly-pet-preview://spritesheet/default', false],
  ['burrowly-pet-preview://spritesheet/builtin', true],
  ['burrowly-pet-preview://spritesheet/builtin?v=1', false],
  ['data:image/PNG;base64,AAAA', true],
  ['data:image/svg+xml;base64,AAAA', false],
  ['file:///etc/passwd', false],
] as const)
  test(`${url.slice(0, 70)} ${isShown ? 'may show' : 'may not show'} as a pet`, () =>
    assert.equal(safeSpriteImageUrl(url), isShown ? url : undefined));

test('the outfit that every pet has needs no address of its own', () =>
  assert.equal(installedSpritesheetUrl('fern', 'default'), installedSpritesheetUrl('fern')));

for (const [url, told] of [
  ['https://me:secret@example.org/a/b.webp?key=1#x', 'https://example.org/a/b.webp'],
  ['data:image/png;base64,AAAA', 'data:image/png;b'],
  ['no address', 'invalid-url'],
  ['', 'missing'],
])
  test(`a log tells "${told}" of an address`, () => assert.equal(redactImageUrl(url), told));
