/** What holds for every plugin that comes with the program. */
import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { SUPPORTED_LOCALES } from '../../apps/desktop/protocol/locales';
import { readLocalPluginSource } from '../../apps/desktop/src/plugins';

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
    for (const other of others) assert.deepEqual(shapeOf(other), shapeOf(english));

    const sources = [...files.keys()].filter(
      path => /\.(js|html|json)$/.test(path) && !path.startsWith('locales/'),
    );
    const named = sources.flatMap(path => [
      ...readFileSync(join(folder, path), 'utf8').matchAll(/\$t:([\w.-]+)["'`]|\bt\('([^']+)'/g),
    ]);
    const missing = named.map(([, ...keys]) => keys.find(Boolean) ?? '').filter(key => !(key in english));
    assert.deepEqual(missing, []);
  });
