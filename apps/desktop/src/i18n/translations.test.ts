/** Every catalog, and every line of the pets, by the rules that all of them keep. */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { validateSayMessage } from '@burrowly/client';
import { allowedReactions } from '../../protocol/reactions';
import { catalogs } from './catalog';
import { en } from './locales/en';
import { localizedReactionMessagePools } from './reactions';
import { assertFrenchSigns } from './testing';

const english: Record<string, string> = en;
/**
 * Sorted, because languages order their words differently. Repeats are kept, so a placeholder that
 * stands twice in English must stand twice in the translation as well.
 */
const found = (text: string, pattern: RegExp): string[] => [...(text.match(pattern) ?? [])].sort();
const placeholders = /\{\w+\}/g;
/** What people type, or know as it is. */
const literal =
  /burrowly mcp --pet <installed-pet-id>|~\/\.codex\/pets|burrowly-conversation-history\.json|tcp:\/\/<address>:<port>|voice_setting\.voice_id/g;
const numbers = /\d+/g;
/** Chinese sets a wide colon there, which brings its own space. */
const hasOwnEdge = (locale: string, key: string) =>
  locale.startsWith('zh') && key === 'dashboard.lastActive.label';

for (const [locale, catalog] of Object.entries(catalogs))
  test(`the ${locale} texts say what the English ones say, in their shape`, () => {
    for (const [key, text] of Object.entries<string>(catalog)) {
      const original = english[key] ?? '';
      const told = `${locale} ${key}: ${text}`;
      // A blank text would show as nothing, and a line break has no place in any of these texts.
      assert.ok(text.trim() !== '' && !/[\n\r]/.test(text), told);
      assert.deepEqual(found(text, placeholders), found(original, placeholders), told);
      assert.deepEqual(found(text, literal), found(original, literal), told);
      // Three dots and the single sign count as different, so a translation has to use the same
      // one as English.
      assert.deepEqual(found(text, /\.\.\.|…/g), found(original, /\.\.\.|…/g), told);
      // A language may write as digits what English spells out.
      for (const number of found(original, numbers)) assert.ok(found(text, numbers).includes(number), told);
      // This must stay behind the other checks, because it skips the rest of the loop for that
      // key, which is just the comparison of edges.
      if (hasOwnEdge(locale, key)) continue;
      // Blanks at the edges have to be the very same characters as in English. Where there are
      // none, both sides are undefined and agree.
      for (const edge of [/^\s+/, /\s+$/]) assert.equal(edge.exec(text)?.[0], edge.exec(original)?.[0], told);
    }
  });

// Two entries with the same English words may share a translation. Those that differ in English
// must differ everywhere, or people could not tell one entry from the other.
test('what menus tell apart in English has two names in every language', () => {
  const lines = Object.keys(english).filter(key => /^(pet\.menu|tray)\./.test(key));
  for (const [locale, catalog] of Object.entries<Record<string, string>>(catalogs))
    for (const one of lines)
      for (const other of lines)
        if (english[one] !== english[other])
          assert.notEqual(catalog[one], catalog[other], `${locale}: ${one} and ${other}`);
});

test('French signs of two parts and guillemets keep to their word', () => {
  for (const text of Object.values(catalogs.fr)) assertFrenchSigns(text);
});

for (const [locale, pools] of Object.entries(localizedReactionMessagePools))
  test(`pets say short, plain lines in ${locale}`, () => {
    for (const reaction of allowedReactions) {
      const lines = pools[reaction];
      // A set drops repeats, so a smaller size means that a reaction has the same line twice.
      assert.equal(new Set(lines).size, lines.length, reaction);
      for (const line of lines) {
        // The client's own check has to give the line back as it was, neither refused nor altered.
        assert.equal(validateSayMessage(line), line);
        // Length is counted in UTF-16 units, so a letter outside the basic plane, such as most
        // emoji, takes two of the 36.
        assert.ok(line.length <= 36 && !/[.!?。！？…]$/.test(line), line);
        // Of the languages in these pools, these have capitals. A line that opens with a sign such
        // as "¡" fails too, for the capital must be its first character.
        if (/^(fr|pt|es)/.test(locale)) assert.match(line, /^\p{Lu}/u);
      }
    }
  });
