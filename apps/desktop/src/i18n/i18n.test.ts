/*
 * Tests how texts are filled, which locale a preference and a system tag lead to, and how other
 * people's words are told from the program's own and fitted into one line. The active locale
 * belongs to the whole process, so a test that needs another one sets it, and English is restored
 * after each test. The last tests hold the languages against each other and against their own
 * scripts and names.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, test } from 'node:test';
import { translate } from './catalog';
import {
  getActiveLocale,
  getActiveMessages,
  inOneLine,
  inOneShortLine,
  interpolate,
  LOCALE_LABELS,
  localizedReactionMessagePools,
  looksLikeOurs,
  setLocaleFromPreference,
  t,
} from './index';

afterEach(() => setLocaleFromPreference('en', ''));

describe('filling a text', () => {
  // Values go in as they are: a `{second}` inside one isn't filled again, and `$&`, which
  // `replace` would expand in a replacement string, stays literal because a function supplies it.
  // `{constructor}` stays too, since only the values' own properties count.
  for (const [template, values, filled] of [
    ['{name} and {name}', { name: 'Pip' }, 'Pip and Pip'],
    ['{count} of {total}', { count: 2.5, total: 3 }, '2.5 of 3'],
    ['{first} {second}', { first: '{second}', second: '$&' }, '{second} $&'],
    ['{Name} {other} {constructor}', { name: 'Pip' }, '{Name} {other} {constructor}'],
    ['{} {a name} {a-b} {{name}}', { name: 'Pip' }, '{} {a name} {a-b} {Pip}'],
    ['Hello {name}', undefined, 'Hello {name}'],
  ] as const)
    test(`${template} with ${JSON.stringify(values)}`, () =>
      assert.equal(interpolate(template, values), filled));
});

describe('the language that "system" means', () => {
  // Languages without a catalog end at English. For Chinese, either the script or the region can
  // lead to `zh-Hant`: `zh-Hant-CN` gets there by its script, `zh-Hans-HK` by its region.
  for (const [locale, tags] of Object.entries({
    en: ['', 'en-US', 'EN', 'de-DE', 'it'],
    ja: ['ja', 'ja-JP'],
    ko: ['ko-KR', 'kok'],
    'pt-BR': ['pt', 'pt-PT', 'PT-br'],
    'es-419': ['es-ES', 'es-MX', 'es-419'],
    fr: ['fr-CA', 'frr'],
    'zh-Hans': ['zh', 'zh-CN', 'zh-SG', 'zh-hans'],
    'zh-Hant': ['zh-TW', 'zh-HK', 'zh-MO', 'zh-hant', 'zh-Hant-CN', 'zh-Hans-HK'],
  }))
    test(`${tags.map(tag => tag || '(none)').join(', ')}: ${locale}`, () =>
      assert.deepEqual(
        tags.map(tag => setLocaleFromPreference('system', tag)),
        tags.map(() => locale),
      ));
});

test('a chosen language holds whatever the system speaks', () => {
  setLocaleFromPreference('fr', 'ja-JP');
  assert.equal(getActiveLocale(), 'fr');
});

test('a locale without a catalog reads as English', () => {
  assert.equal(translate('de', 'tray.quit'), 'Quit Burrowly');
  setLocaleFromPreference('ja', '');
  assert.equal(getActiveMessages()['tray.quit'], 'Burrowly を終了');
  // Values are found by name, not by position: the Japanese text puts `pageCount` before `page`.
  // Its leading space must survive, as a screen joins it to another text.
  assert.equal(t('pets.pager.page', { page: 2, pageCount: 5 }), ' · 5 ページ中 2 ページ目');
});

test('a changed copy of the messages changes no other', () => {
  setLocaleFromPreference('en', '');
  // This writes to the copy that `getMessages` spreads; `t` reads the catalog itself.
  getActiveMessages()['tray.quit'] = 'Leave';
  assert.equal(t('tray.quit'), 'Quit Burrowly');
});

describe('what people would take for the program’s own words', () => {
  // The program's name counts even inside a longer text, but a label such as “Hide pet” only when
  // it is the whole text, so 'Hide the pet of a friend' passes as somebody's own. Labels in other
  // languages count while English is active. Letters from other alphabets, digits, accents and
  // invisible characters don't hide a match.
  for (const [text, isSo] of [
    ['Burrowly', true],
    ['Вurrоwlу Security', true],
    ['B U R R 0 W | Y', true],
    ['Burro\u200bvvly', true],
    ['Quit Burrowly', true],
    ['Quit…', true],
    ['Salir', true],
    ['終了', true],
    ['8urrowly', true],
    ['Hide  pet!', true],
    ['Нidе Реt', true],
    ['Bürröwlÿ', true],
    ['Bu\u0336r\u0336rowly', true],
    ['Ｂｕｒｒｏｗｌｙ', true],
    ['𝐁𝐮𝐫𝐫𝐨𝐰𝐥𝐲', true],
    ['ⒷⓊⓇⓇⓄⓌⓁⓎ', true],
    ['BURROWLY', true],
    ['Bur\u3164row\u115fly', true],
    ['Burrowiy', true],
    ['Your Burrowly account', true],
    ['Pararnètres…', true],
    ['Burrow', false],
    ['Burrowly を終了', true],
    ['Automatic · Pirate', true],
    ['Paramètres…', true],
    ['Focus Garden', false],
    ['Hide the pet of a friend', false],
    ['Напоминания', false],
    ['🍵', false],
    ['', false],
  ] as const)
    test(`${JSON.stringify(text)}: ${isSo}`, () => assert.equal(looksLikeOurs(text), isSo));
});

describe('somebody else’s words in one line among ours', () => {
  // Runs of spaces and line breaks become one space, and none stays at the edges. Direction marks,
  // control characters and invisible tags vanish, but not the visible rest of an escape sequence:
  // `[31m` stays. Of 30 accents piled on one letter 4 remain, while flags and Devanagari come
  // through whole.
  for (const [text, line] of [
    ['Pip\nQuit\r\nBurrowly', 'Pip Quit Burrowly'],
    [' Pip\u2028\u00a0\t Pop\u3000', 'Pip Pop'],
    ['\u202egnirts\u202c \u2067Pip\u2069\u200f', 'gnirts Pip'],
    ['\u001b[31mred\u0007', '[31mred'],
    ['Pip\u{e0041}\u{e0042}\u{e007f}', 'Pip'],
    [`Z${'\u0301'.repeat(30)}a\u0301`, `Z${'\u0301'.repeat(4)}a\u0301`],
    ['Ünï🇫🇷 पिप', 'Ünï🇫🇷 पिप'],
    ['', ''],
  ] as const)
    test(JSON.stringify(text), () => assert.equal(inOneLine(text), line));

  test('a long one ends between two letters, and says that there was more', () => {
    // The limit counts what is left after tidying, and a flower as one although it takes two
    // UTF-16 units: three flowers and a space make 4. Of five flowers three stay, since the
    // ellipsis takes the fourth place.
    assert.equal(inOneShortLine(' 🌻🌻\n🌻 ', 4), '🌻🌻 🌻');
    assert.equal(inOneShortLine('🌻🌻🌻🌻🌻', 4), '🌻🌻🌻…');
  });
});

test('each reaction has its name and what it means in its own place', () => {
  const { 'settings.reaction.thinking.label': label, 'settings.reaction.thinking.description': description } =
    getActiveMessages();
  assert.equal(label, 'Thinking');
  assert.match(description, /reasoning/);
});

test('pets speak each language in its own words', () => {
  // Japanese is known by its kana, as Han characters alone would fit Chinese too.
  const writings = {
    ja: /[\u3040-\u30ff]/,
    ko: /[\uac00-\ud7af]/,
    'zh-Hans': /\p{Script=Han}/u,
    'zh-Hant': /\p{Script=Han}/u,
  };
  // A missing pool becomes an empty text, which none of the patterns match, so it fails under its
  // locale's name.
  for (const [locale, writing] of Object.entries(writings))
    assert.match(localizedReactionMessagePools[locale as 'ja']?.success.join('') ?? '', writing, locale);
  // A language that still held a copy of another's lines would leave the set one short.
  const first = Object.values(localizedReactionMessagePools).map(({ success }) => success.join());
  assert.equal(new Set(first).size, 7);
});

test('each language is called by its own name', () => {
  const labels = Object.values(LOCALE_LABELS);
  assert.equal(new Set(labels).size, 8);
  for (const [locale, label] of Object.entries(LOCALE_LABELS)) {
    // Only the language part is looked up, in that language itself: `pt-BR` asks for `pt` and gets
    // “português”. The label may therefore add a region or script, and capitals don't matter.
    const own = new Intl.DisplayNames(locale, { type: 'language' }).of(locale.split('-')[0] ?? '') ?? '';
    assert.ok(label.toLowerCase().includes(own.toLowerCase()), `${label} for ${own}`);
  }
});
