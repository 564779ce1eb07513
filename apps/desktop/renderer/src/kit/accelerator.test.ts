/*
 * Checks the way from a key press to a shortcut's text, the way from that text to key caps, and
 * the rule for shortcuts that other programs need. Presses are plain objects, and the platform and
 * the keyboard's signs are passed as arguments, so these checks need no page and no particular
 * keyboard.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { acceleratorDisplayParts, acceleratorFromKeyEvent, isNeededEverywhere } from './accelerator';

/**
 * Each letter in `held` sets one modifier, so `CS` is Ctrl with Shift. `key` stays empty unless
 * given, which leaves `keyOf` only the code to go by.
 */
const press = (held: string, code: string, key = '') => ({
  code,
  key,
  metaKey: held.includes('M'),
  ctrlKey: held.includes('C'),
  altKey: held.includes('A'),
  shiftKey: held.includes('S'),
});

// `keyOf` finds a name for each of these codes, even `F25`, since its pattern takes any number.
// Where undefined is expected, it's `isCanonicalShortcut` that refuses the text.
for (const [held, code, accelerator] of [
  ['CS', 'KeyK', 'CommandOrControl+Shift+K'],
  ['MS', 'KeyK', 'CommandOrControl+Shift+K'],
  ['', 'KeyK', undefined],
  ['', 'F5', 'F5'],
  ['', 'F25', undefined],
  ['', 'Space', undefined],
  ['', 'PrintScreen', 'PrintScreen'],
  ['C', 'Escape', 'CommandOrControl+Escape'],
  ['C', 'NumpadAdd', 'CommandOrControl+Plus'],
  ['C', 'Equal', 'CommandOrControl+='],
  ['C', 'Numpad7', 'CommandOrControl+7'],
  ['AS', 'ArrowUp', 'Alt+Shift+Up'],
] as const)
  test(`${held || 'nothing'} held and ${code} pressed: ${accelerator}`, () =>
    assert.equal(acceleratorFromKeyEvent(press(held, code)), accelerator));

// With Shift alone, the rest decides: F5 can be a shortcut by itself, so `Shift+F5` is free, while
// Tab can't, so `Shift+Tab` is needed.
for (const [accelerator, isNeeded] of [
  ['CommandOrControl+C', true],
  ['Shift+A', true],
  ['Shift+Tab', true],
  ['Shift+F5', false],
  ['CommandOrControl+Shift+C', false],
  ['Alt+Shift+A', false],
  ['CommandOrControl+Escape', false],
] as const)
  test(`${accelerator} is ${isNeeded ? 'left to every program' : 'free for a shortcut'}`, () =>
    assert.equal(isNeededEverywhere(accelerator), isNeeded));

// `signs` leads from a key's name to what it types. The French `;` types a Latin M and counts as
// that letter, and its M types a comma, which is free. The Russian signs are letters of another
// alphabet, so there the names themselves count.
for (const [keyboard, signs, letter, sign] of [
  ['French', { ';': 'M', M: ',' }, ';', 'M'],
  ['Russian', { ';': 'Ж', M: 'Ь' }, 'M', ';'],
] as const)
  test(`a ${keyboard} keyboard keeps what its programs need`, () => {
    assert.equal(isNeededEverywhere(`CommandOrControl+${letter}`, signs), true);
    assert.equal(isNeededEverywhere(`CommandOrControl+${sign}`, signs), false);
  });

test('a key without a place of its own counts by what it types', () => {
  // `IntlBackslash` is in neither the pattern nor the table, so the typed sign is used, as a
  // capital.
  assert.equal(acceleratorFromKeyEvent(press('C', 'IntlBackslash', 'é')), 'CommandOrControl+É');
  // A plus sign joins the parts of a shortcut, so `keyOf` doesn't take it as a key.
  assert.equal(acceleratorFromKeyEvent(press('C', 'Unidentified', '+')), undefined);
});

// Only the last part has an entry in `signs`; the modifiers get their caps from the platform's
// table, which is spread after the signs and wins over them.
test('people read the signs of their own keyboard', () =>
  assert.deepEqual(acceleratorDisplayParts('CommandOrControl+Alt+W', false, { W: 'Z' }), [
    'Ctrl',
    'Alt',
    'Z',
  ]));

for (const [accelerator, isMac, caps] of [
  ['CommandOrControl+Shift+K', true, '⌘ ⇧ K'],
  ['CommandOrControl+Shift+K', false, 'Ctrl Shift K'],
  ['Control+Option+Up', true, '⌃ ⌥ ↑'],
  ['Super+Delete', false, 'Win Del'],
  ['', false, ''],
] as const)
  test(`"${accelerator}" shows as "${caps}"`, () =>
    assert.equal(acceleratorDisplayParts(accelerator, isMac).join(' '), caps));
