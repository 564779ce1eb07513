/*
 * Checks the English messages for duplicates, losses, form and placeholders. Duplicates are sought
 * file by file, the rest in the merged `en`. Where offending keys are gathered and compared with
 * an empty list, a failure names them.
 */
import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { test } from 'node:test';
import { en } from './locales/en';

test('no two files of the catalog hold the same message', async () => {
  const files = readdirSync(new URL('./locales/en/', import.meta.url)).filter(name => name !== 'index.ts');
  const modules = await Promise.all(files.map(name => import(`./locales/en/${name}`)));
  // In one merged object, the later of two equal keys would replace the earlier without a trace.
  const keys = modules.flatMap(module => Object.values<object>(module)).flatMap(Object.keys);
  assert.deepEqual(
    keys.filter((key, at) => keys.indexOf(key) !== at),
    [],
  );
});

test('the catalog still holds every message that it began with', () => {
  const first = readFileSync(new URL('./first-messages.txt', import.meta.url), 'utf8')
    .trim()
    .split('\n');
  // New keys may come freely; only a lost one fails.
  assert.deepEqual(
    first.filter(key => !Object.hasOwn(en, key)),
    [],
  );
});

test('every text is one plain line, spaced at its edges only where a screen joins it to another', () => {
  const joined = ['dashboard.lastActive.label', 'pets.pager.page', 'integrations.localUnavailable'];
  for (const [key, text] of Object.entries<string>(en)) {
    // Braces may only enclose a name: `{n} of {total}` passes, while `{}`, a lone `{` and an empty
    // text fail.
    assert.match(text, /^(?:[^{}\n\r]|\{\w+\})+$/, key);
    // This works both ways: a listed text that has lost its outer space fails too.
    assert.equal(text !== text.trim(), joined.includes(key), key);
    const placeholders = text.match(/\{\w+\}/g) ?? [];
    assert.equal(new Set(placeholders).size, placeholders.length, key);
  }
});

test("the pet's page fills its practice texts by the names that it knows", () => {
  // A text like `{n} of {total}` gives 'n,total', so a renamed, reordered or added placeholder
  // fails until the table below agrees.
  const toFill = Object.entries<string>(en)
    .filter(([key, text]) => key.startsWith('session.') && text.includes('{'))
    .map(([key, text]) => [key, text.match(/\w+(?=\})/g)?.join()]);
  assert.deepEqual(Object.fromEntries(toFill), {
    'session.cyclesCount': 'count',
    'session.cycleN': 'n',
    'session.groupProgress': 'n,total',
    'session.partOf': 'n,total',
    'session.preparingSounds': 'n,total',
    'session.minutesShort': 'n',
    'session.playingFor': 'time',
    'session.stopsIn': 'time',
    'session.footerBreathing': 'name',
    'session.footerRelaxing': 'name',
    'session.footerGrounding': 'name',
    'session.footerListening': 'name',
  });
});
