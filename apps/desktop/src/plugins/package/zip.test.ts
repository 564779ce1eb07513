/*
 * Packs small plugins into ZIPs in memory and hands them to readPluginZip, as an import would. One
 * test looks at what comes out of a good archive: the declared files, with scripting taken out of
 * the icon. The rest come from a table of bad archives, each with the message that must refuse it.
 * The manifests build on one another, so a row needs to name only what differs.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { writeZip, type ZipContent } from '@burrowly/catalog-server/zip';
import { readPluginZip } from '.';

const declarative = {
  manifestVersion: 1,
  id: 'drink.water',
  name: 'Drink Water',
  version: '1.0.0',
  runtime: 'declarative',
  permissions: [],
  triggers: [],
};
/**
 * The script manifests do without triggers, which belong to the plugin without code.
 */
const { triggers: _, ...common } = declarative;
const script = {
  ...common,
  manifestVersion: 2,
  runtime: 'javascript',
  sdkVersion: '2.0.0',
  entry: './main.js',
};
const withFiles = {
  ...script,
  manifestVersion: 3,
  sdkVersion: '3.0.0',
  assets: { icons: { drop: 'art/drop.svg' } },
};

const file = (name: string, bytes: string | Buffer = 'x'): ZipContent => ({ name, bytes });
const manifestFile = (manifest: object) => file('burrowly.plugin.json', JSON.stringify(manifest));
/**
 * Named after their manifestVersion: 1 has no code, 2 adds a script, 3 may declare further files.
 */
const [v1, v2, v3] = [manifestFile(declarative), manifestFile(script), manifestFile(withFiles)];
const main = file('main.js');
/**
 * The onclick is there so that the first test can see it gone.
 */
const drop = file('art/drop.svg', '<svg viewBox="0 0 9 9"><path d="M0 0h9" onclick="x()"/></svg>');
const zeros = (bytes: number) => Buffer.alloc(bytes);
const mebibyte = 1024 * 1024;

test('a plugin comes with its files alone, made safe', async () => {
  const french = file('locales/fr.json', '{}');
  // None of these may come out: the read-me isn't declared, "art/" is only a folder, and the
  // German catalog holds "x", which is no JSON. That last one is dropped without failing the whole
  // plugin.
  const others = [file('README.md'), file('locales/de.json'), file('art/', '')];
  const { manifest, files } = await readPluginZip(writeZip([v3, main, drop, french, ...others]));
  assert.equal(manifest.id, 'drink.water');
  // Sorted, since the order in the map is no part of what is promised here.
  assert.deepEqual([...files.keys()].sort(), [
    'art/drop.svg',
    'burrowly.plugin.json',
    'locales/fr.json',
    'main.js',
  ]);
  assert.doesNotMatch(String(files.get('art/drop.svg')), /onclick/);
  assert.deepEqual([...(await readPluginZip(writeZip([v1]))).files.keys()], ['burrowly.plugin.json']);
});

// Some rows lack a manifest or script as well, which doesn't matter where an earlier check speaks
// first: the 171 files are refused while they are counted, before anybody looks for a manifest.
// The seven long files each keep to their own limit of 5 MiB; the seventh brings the sum to 35
// MiB, over the 32 allowed. The bomb claims 9 bytes and so passes both checks of claimed sizes;
// only unpacking its 9 MiB shows the truth.
for (const [what, contents, message] of [
  ['no manifest', [main], 'Plugin ZIP must contain burrowly.plugin.json.'],
  [
    'a manifest that is wrong',
    [manifestFile({ ...declarative, id: 'W' })],
    /^Plugin manifest validation failed: \$\.id /,
  ],
  [
    'a read-me beside its only file',
    [v1, file('README.md')],
    'Plugin ZIP must contain exactly one root manifest file.',
  ],
  [
    'a read-me beside its two files',
    [v2, main, file('README.md')],
    'JavaScript plugin ZIP must contain exactly manifest and entry file.',
  ],
  ['no script', [v3, drop], 'JavaScript plugin ZIP is missing the entry file.'],
  ['no icon', [v3, main], 'Plugin ZIP is missing declared file: art/drop.svg'],
  ['a path out of its folder', [v1, file('../main.js')], 'Plugin ZIP entry path is invalid.'],
  ['a path of Windows', [v1, file('art\\drop.svg')], 'Plugin ZIP entry path is invalid.'],
  ['a name twice', [v3, main, main], 'Plugin ZIP contains duplicate entry path.'],
  ['a link', [v3, { ...main, claims: { mode: 0o120777 } }], 'Plugin ZIP entry type is unsupported.'],
  ['a secret', [{ ...v1, claims: { flags: 1 } }], 'Encrypted plugin ZIP entries are unsupported.'],
  [
    'an unknown packing',
    [{ ...v1, claims: { method: 14 } }],
    'Unsupported plugin ZIP entry compression method.',
  ],
  ['a long manifest', [file('burrowly.plugin.json', zeros(65_537))], 'Plugin manifest is too large.'],
  ['a long script', [v3, file('main.js', zeros(mebibyte + 1))], 'Plugin entry file is too large.'],
  ['a long file', [v3, file('a.png', zeros(5 * mebibyte + 1))], 'Plugin entry file is too large.'],
  [
    'long files together',
    Array.from({ length: 7 }, (_, at) => file(`${at}.png`, zeros(5 * mebibyte))),
    'Plugin ZIP uncompressed size is too large.',
  ],
  [
    'a bomb that says it is small',
    [v3, { ...file('main.js', zeros(9 * mebibyte)), claims: { uncompressedSize: 9 } }],
    /too many bytes/,
  ],
  [
    '171 files',
    Array.from({ length: 171 }, (_, at) => file(`${at}.png`)),
    'Plugin ZIP contains too many entries.',
  ],
] satisfies [string, ZipContent[], string | RegExp][])
  test(`a plugin’s ZIP with ${what} is refused`, async () => {
    // A string must equal the whole message, while a pattern need only match it.
    await assert.rejects(readPluginZip(writeZip(contents)), { message });
  });
