/*
 * Checks how the names of languages and keys are turned into what the desktop understands: a
 * locale from environment variables, key codes for the X server, KDE's numbers, and the signs
 * shown to a reader. Rows of input and expected result become a test each, titled by the input.
 * Keyboard layouts are given as plain lists of keysyms, so neither a display nor a real keyboard
 * is needed.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { kdeKeys } from './kde-keys';
import { systemLocale } from './locale';
import { keySigns } from './physical-keys';
import { readAccelerator } from './shortcuts';

// LC_ALL beats LANG, and the first entry of LANGUAGE beats LANG too, but not where LANG is the C
// locale: that gives en-US whatever LANGUAGE says.
for (const [env, locale] of [
  [{ LANG: 'pt_PT.UTF-8' }, 'pt-PT'],
  [{ LANG: 'de_DE.UTF-8', LC_ALL: 'ja_JP.eucJP' }, 'ja-JP'],
  [{ LANG: 'de_DE.UTF-8', LANGUAGE: 'fr:en' }, 'fr'],
  [{ LANG: 'ca_ES@valencia' }, 'ca-ES'],
  [{ LANG: 'C.UTF-8', LANGUAGE: 'fr' }, 'en-US'],
  [{}, 'en-US'],
] as const)
  test(`${JSON.stringify(env)} speaks ${locale}`, () => assert.equal(systemLocale(env), locale));

// Modifiers add up as bits: Shift 1, Control 4, Alt 8, Super 64, so Control+Alt is 12. Ä has no
// place on the American rows, so it comes back as the keysym of its small letter. The toString
// rows make sure that names inherited from Object.prototype count neither as modifiers nor as
// keys.
for (const [accelerator, keys] of [
  ['CommandOrControl+Shift+Space', { codes: [65], modifiers: 5 }],
  ['Control+Alt+K', { codes: [45], modifiers: 12 }],
  ['F12', { codes: [96], modifiers: 0 }],
  ['Super+Ä', { keysym: 0xe4, modifiers: 64 }],
  // On the keypad as well.
  ['Alt+-', { codes: [20, 82], modifiers: 8 }],
  ['Control+7', { codes: [16, 79], modifiers: 4 }],
  ['Control+.', { codes: [60, 91], modifiers: 4 }],
  // By the kernel's numbers for the keys, and eight more.
  ['Alt+Left', { codes: [105 + 8], modifiers: 8 }],
  ['Alt+Right', { codes: [106 + 8], modifiers: 8 }],
  ['Control+Up', { codes: [103 + 8], modifiers: 4 }],
  ['Control+Down', { codes: [108 + 8], modifiers: 4 }],
  ['Shift+Insert', { codes: [110 + 8], modifiers: 1 }],
  ['Control+Tab', { codes: [15 + 8], modifiers: 4 }],
  ['PrintScreen', { codes: [99 + 8], modifiers: 0 }],
  ['MediaPlayPause', { codes: [164 + 8], modifiers: 0 }],
  ['F1', { codes: [59 + 8], modifiers: 0 }],
  ['F10', { codes: [68 + 8], modifiers: 0 }],
  ['F11', { codes: [87 + 8], modifiers: 0 }],
  ['F13', { codes: [183 + 8], modifiers: 0 }],
  ['F24', { codes: [194 + 8], modifiers: 0 }],
  ['Control+', undefined],
  ['Hyper+K', undefined],
  ['toString+K', undefined],
  ['Control+toString', undefined],
] as const)
  test(`the keys of ${accelerator}`, () => assert.deepEqual(readAccelerator(accelerator), keys));

const typed = (...signs: string[]) => signs.map(sign => sign.charCodeAt(0));
// The signs are what the key types, and they decide the number: Y on a German keyboard gives 0x5a,
// the letter Z. Where a digit itself needs Shift, as on the French 1, Shift is left out of the
// result. An unknown modifier gives an empty list.
for (const [accelerator, signs, keys] of [
  ['CommandOrControl+Shift+K', typed('k', 'K'), [0x0600_004b]],
  ['CommandOrControl+Shift+Space', [], [0x0600_0020]],
  ['F12', [], [0x0100_003b]],
  ['Alt+Left', [], [0x0900_0012]],
  ['Alt+Right', [], [0x0900_0014]],
  ['Control+Enter', [], [0x0500_0004, 0x0500_0005]],
  ['Super+Escape', [], [0x1100_0000]],
  // A German keyboard, a French one, and a Greek one with the Latin alphabet behind it.
  ['Control+Y', typed('z', 'Z'), [0x0400_005a]],
  ['Control+Shift+1', typed('&', '1'), [0x0400_0031]],
  ['Control+K', [0x7ea, 0x7ca, ...typed('k', 'K')], [0x0400_004b]],
  ['Alt+*', [0xffaa], [0x0800_002a]],
  ['Hyper+K', typed('k', 'K'), []],
] as const)
  test(`KDE's numbers for ${accelerator}`, () =>
    assert.deepEqual(
      kdeKeys(accelerator, () => [...signs]),
      keys,
    ));

test('a French keyboard has other signs on some keys, and its digits above them', () => {
  const french = new Map([
    [10, typed('&', '1')],
    [25, typed('z', 'Z')],
    [26, typed('e', 'E')],
    [34, [0xfe52, 0xfe57]],
    [47, typed('m', 'M')],
    // Cyrillic, with Latin behind it.
    [45, [0x6cc, 0x6ec, ...typed('k', 'K')]],
    [61, typed('!', '§')],
  ]);
  // E, K and 1 are missing because their keys type that very sign, if only with Shift or in the
  // second alphabet. Keysym 0xfe52 is the third accent, ^. The slash is on the keypad too, so both
  // signs are named.
  assert.deepEqual(
    keySigns(code => french.get(code) ?? []),
    { W: 'Z', '[': '^', ';': 'M', '/': '! /' },
  );
});
