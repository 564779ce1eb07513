import assert from 'node:assert/strict';
import { test } from 'node:test';
import { systemLocale } from './locale';
import { readAccelerator } from './shortcuts';

for (const [env, locale] of [
  [{ LANG: 'pt_PT.UTF-8' }, 'pt-PT'],
  [{ LANG: 'de_DE.UTF-8', LC_ALL: 'ja_JP.eucJP' }, 'ja-JP'],
  [{ LANG: 'de_DE.UTF-8', LANGUAGE: 'fr:en' }, 'fr'],
  [{ LANG: 'ca_ES@valencia' }, 'ca-ES'],
  [{ LANG: 'C.UTF-8', LANGUAGE: 'fr' }, 'en-US'],
  [{}, 'en-US'],
] as const)
  test(`${JSON.stringify(env)} speaks ${locale}`, () => assert.equal(systemLocale(env), locale));

for (const [accelerator, keys] of [
  ['CommandOrControl+Shift+Space', { codes: [65], modifiers: 5 }],
  ['Control+Alt+K', { codes: [45], modifiers: 12 }],
  ['F12', { codes: [96], modifiers: 0 }],
  ['Super+Ä', { keysym: 0xe4, modifiers: 64 }],
  // On the keypad as well.
  ['Alt+-', { codes: [20, 82], modifiers: 8 }],
  ['Control+7', { codes: [16, 79], modifiers: 4 }],
  ['Control+.', { codes: [60, 91], modifiers: 4 }],
  ['Control+', undefined],
  ['Hyper+K', undefined],
  ['toString+K', undefined],
  ['Control+toString', undefined],
] as const)
  test(`the keys of ${accelerator}`, () => assert.deepEqual(readAccelerator(accelerator), keys));
