/** What holds for every plugin that comes with the program. */
import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { SUPPORTED_LOCALES } from '../../apps/desktop/protocol/locales';
import { setLocaleFromPreference } from '../../apps/desktop/src/i18n';
import { assertFrenchSigns } from '../../apps/desktop/src/i18n/testing';
import { readLocalPluginSource } from '../../apps/desktop/src/plugins';
import { bundledOfficialPluginIds } from '../../apps/desktop/src/plugins/service/official-plugins';
import { runOfficialPlugins } from '../../apps/desktop/src/plugins/testing';

/**
 * The folders beside this file are the list of plugins, so a new one gets its test below without
 * being entered anywhere.
 */
const folders = readdirSync(import.meta.dirname, { withFileTypes: true }).filter(entry =>
  entry.isDirectory(),
);

/** Each text by its key, as its placeholders. */
const shapeOf = (catalog: Record<string, string>) =>
  Object.entries(catalog).map(([key, text]) => [key, (text.match(/\{\w+\}/g) ?? []).sort()]);

for (const { name } of folders)
  test(`${name} speaks every language of the program`, async () => {
    const folder = join(import.meta.dirname, name);
    const { manifest, files } = await readLocalPluginSource(folder);
    assert.equal(manifest.id, name);
    const [english, ...others] = ['en', ...SUPPORTED_LOCALES].map(locale => {
      const catalog = files.get(`locales/${locale}.json`);
      assert.ok(catalog, `There is no locales/${locale}.json`);
      return JSON.parse(catalog.toString());
    });
    // Entries are compared as a list, so the keys must stand in the same order, too. Placeholders
    // are sorted beforehand, since a sentence may need {b} before {a} where English has {a} before
    // {b}.
    for (const other of others) assert.deepEqual(shapeOf(other), shapeOf(english));
    const french = JSON.parse(String(files.get('locales/fr.json')));
    for (const text of Object.values<string>(french)) assertFrenchSigns(text);

    const sources = [...files.keys()].filter(
      path => /\.(js|html|json)$/.test(path) && !path.startsWith('locales/'),
    );
    // Finds keys that are written out, in two forms: '$t:pause' fills the first group,
    // t('signedIn') the second. A key that is put together or chosen while the plugin runs isn't
    // among them.
    const named = sources.flatMap(path => [
      ...readFileSync(join(folder, path), 'utf8').matchAll(/\$t:([\w.-]+)["'`]|\bt\('([^']+)'/g),
    ]);
    // A match fills one of the two groups and leaves the other undefined, so the filled one is the
    // key.
    const missing = named.map(([, ...keys]) => keys.find(Boolean) ?? '').filter(key => !(key in english));
    assert.deepEqual(missing, []);
  });

test('the menu speaks the language that is chosen while plugins run', async t => {
  const { plugins } = await runOfficialPlugins(t, ...bundledOfficialPluginIds);
  // The language is set for the whole program and not for one test, so English has to come back
  // for those that follow.
  t.after(() => setLocaleFromPreference('en', ''));
  setLocaleFromPreference('ja', '');
  const commands = await plugins.petMenu.getDefaultPetPluginCommands();
  assert.ok(commands.length > 0);
  for (const { commandTitle } of commands) assert.match(commandTitle, /\p{Script=Hiragana}|\p{Script=Han}/u);
});

for (const [who, idleSeconds] of [
  ['somebody who works', 0],
  ['nobody', 3_600],
] as const)
  test(`the pet speaks at most three times an hour with ${who} before it`, async t => {
    const ids = bundledOfficialPluginIds.slice(0, 6);
    const { said, pass, plugins, desktop } = await runOfficialPlugins(t, ...ids);
    desktop.setIdleSeconds(idleSeconds);
    await pass(24 * 60, 60_000);
    const hourMs = 60 * 60_000;
    // The fullest hour can be taken to begin with something said, so an hour is counted from each
    // of them. Words at minutes 0, 20, 59 and 60 give 3 from the first, since the hour's end is
    // left out, and 3 from the second. The 0 stands in for a day without words.
    const busiest = Math.max(
      0,
      ...said.map(({ at }) => said.filter(other => other.at >= at && other.at < at + hourMs).length),
    );
    assert.ok(busiest <= 3, said.map(({ pluginId, text }) => `${pluginId}: ${text}`).join('\n'));
    assert.deepEqual(plugins.deliveries.windows(), []);
  });

test('whoever is switched off leaves nothing on the screen', async t => {
  const ids = ['focus-garden', 'pocket', 'reminders'];
  const { pass, plugins, platform, desktop, pet } = await runOfficialPlugins(t, ...ids);
  const letter = { text: 'Stretch', minutes: 1, important: true };
  await plugins.executeCommand('reminders', 'add', letter);
  for (const command of ['start', 'garden']) await plugins.executeCommand('focus-garden', command);
  await plugins.executeCommand('pocket', 'open');
  // The reminder is due after one minute, so its letter is open by the time the windows are
  // listed.
  await pass(2);
  const seen = () => ({
    windows: platform.windows.all().map(window => desktop.optionsOf(window).page.script),
    isPinned: JSON.stringify(desktop.sentTo(pet.getDefaultPetWindow()!.page).at(-1)).includes('is-pinned'),
  });
  const plugged = ids.map(() => 'plugin');
  // Beside the pet there is a page for each plugin, a panel each for the garden and the pocket,
  // and the letter. Their order counts, too.
  assert.deepEqual(seen(), { windows: ['pet', ...plugged, 'panel', 'panel', 'letter'], isPinned: true });
  for (const id of ids) await plugins.setEnabled(id, false);
  await pass(1);
  assert.deepEqual(seen(), { windows: ['pet'], isPinned: false });
});
