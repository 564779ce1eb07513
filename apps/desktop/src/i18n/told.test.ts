/*
 * Puts English texts through the active language and compares what comes out, first with fixed
 * French sentences, then with the catalogs themselves. The active language is state that all tests
 * here share, so each one sets it before it asks for a text.
 */
import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { afterEach, test } from 'node:test';
import { getActiveMessages, inActiveLanguage, setLocaleFromPreference } from '.';

// Without this, the language that one test has chosen would still be active in the next.
afterEach(() => setLocaleFromPreference('en', ''));

// The longer pairs hold a text within a text. "it is read-only." fills a gap of the sentence
// around it and becomes "il est en lecture seule.", while the unknown "Whatever else stands
// there." stays English. So does "Installed by hand", which no pattern knows.
for (const [english, french] of [
  ['Zed has no Burrowly MCP entry yet.', 'Zed n’a pas encore l’entrée MCP de Burrowly.'],
  ['Needs update', 'À mettre à jour'],
  [
    'Claude Code was not found or did not run: Claude command was not found.',
    'Claude Code est introuvable ou n’a pas démarré : la commande « Claude » est introuvable.',
  ],
  [
    'Burrowly may not read or change ~/.claude.json. it is read-only. Whatever else stands there.',
    'Burrowly n’a pas le droit de lire ou de modifier ~/.claude.json. il est en lecture seule. Whatever else stands there.',
  ],
  [
    'The requested shortcut could not be registered; the previous shortcut remains active. The operating system rejected shortcut registration.',
    'Impossible d’activer ce raccourci ; le précédent reste actif. Le système d’exploitation a refusé le raccourci.',
  ],
  ['Provider header Host is reserved or invalid.', 'L’en-tête Host est réservé ou mal écrit.'],
  ['Installed by hand', 'Installed by hand'],
] as const)
  test(`people with French read "${french}"`, () => {
    setLocaleFromPreference('fr', '');
    // The pairs above are typed with ordinary spaces, so the non-breaking ones of the catalog are
    // evened out before the comparison.
    assert.equal(inActiveLanguage(english).replaceAll('\u00a0', ' '), french);
  });

test('the pets that come with the program are described in every language', () => {
  setLocaleFromPreference('ja', '');
  const pets = new URL('../../../../packages/sample-pets/', import.meta.url);
  for (const id of readdirSync(pets)) {
    const { description, wardrobe } = JSON.parse(readFileSync(new URL(`${id}/pet.json`, pets), 'utf8'));
    const outfits: { displayName: string }[] = wardrobe?.outfits ?? [];
    // A text that no pattern knows comes back unchanged, so a difference is enough to show that it
    // has a translation.
    for (const english of [description, ...outfits.map(({ displayName }) => displayName)])
      assert.notEqual(inActiveLanguage(english), english);
  }
});

test('whatever is told in English is understood in every language, sign by sign', () => {
  setLocaleFromPreference('en', '');
  // Texts with placeholders are left out, because they match only once values are filled in.
  const english = Object.entries(getActiveMessages()).filter(
    ([key, text]) => key.startsWith('told.') && !text.includes('{'),
  );
  for (const language of ['ja', 'fr'] as const) {
    setLocaleFromPreference(language, '');
    const theirs = Object.entries(getActiveMessages());
    // The first pattern that fits wins. Comparing by key therefore also finds a text that an
    // earlier, wider pattern takes for itself.
    for (const [key, text] of english)
      assert.equal(inActiveLanguage(text), theirs.find(([name]) => name === key)?.[1], key);
  }
  // An empty list would pass the loops above without a single comparison.
  assert.ok(english.length > 50);
});
