import assert from 'node:assert/strict';
import { readdirSync } from 'node:fs';
import { test } from 'node:test';
import { en } from './locales/en';

/** Every export of a catalog file is one section. */
const files = readdirSync(new URL('./locales/en/', import.meta.url)).filter(name => name !== 'index.ts');
const modules = await Promise.all(files.map(name => import(`./locales/en/${name}`)));
const sections = modules.flatMap(module => Object.entries<Record<string, string>>(module));

test('the catalog holds its 35 sections with 1,238 messages, and those that came later, each once', () => {
  const later = ['notices', 'teamsScreen', 'teamPermissions'];
  const fixed = sections.filter(([name]) => !later.includes(name));
  assert.equal(fixed.length, 35);
  assert.equal(fixed.flatMap(([, section]) => Object.keys(section)).length, 1238);
  const keys = sections.flatMap(([, section]) => Object.keys(section));
  assert.deepEqual(keys.sort(), Object.keys(en).sort());
});

test('every text is one plain line, spaced at its edges only where a screen joins it to another', () => {
  const joined = ['dashboard.lastActive.label', 'pets.pager.page', 'integrations.localUnavailable'];
  for (const [key, text] of Object.entries<string>(en)) {
    assert.match(text, /^(?:[^{}\n\r]|\{\w+\})+$/, key);
    assert.equal(text !== text.trim(), joined.includes(key), key);
    const placeholders = text.match(/\{\w+\}/g) ?? [];
    assert.equal(new Set(placeholders).size, placeholders.length, key);
  }
});

test("the pet's page fills its practice texts by the names that it knows", () => {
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
