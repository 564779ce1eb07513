import assert from 'node:assert/strict';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { test } from 'node:test';
import { createPluginCatalogClient } from './catalog';
import { validatePluginCatalog } from './document';

const plain = {
  id: 'drink.water',
  name: 'Drink Water',
  version: '1.2.3-rc.1',
  description: '',
  runtime: 'declarative',
  permissions: ['timer', 'pet:speak'],
  downloadUrl: 'https://plugins.example/water.zip',
  sha256: '0a'.repeat(32),
};
const script = { ...plain, runtime: 'javascript', sdkVersion: '3.0.0', permissions: ['network'] };
const online = { ...script, network: { hosts: ['api.example:443'] } };
const catalogOf = (version: number, ...plugins: unknown[]) => ({
  version,
  generatedAt: 'today',
  plugins,
});

test('entries come out with their permissions in order, and a publisher where the catalog knows any', () => {
  const permissions = ['pet:speak', 'timer'];
  assert.deepEqual(validatePluginCatalog(catalogOf(1, plain)).plugins, [{ ...plain, permissions }]);
  assert.deepEqual(validatePluginCatalog(catalogOf(2, plain, { ...online, id: 'on.line' })).plugins, [
    { ...plain, permissions, publisherType: 'official' },
    { ...online, id: 'on.line', publisherType: 'official' },
  ]);
});

for (const [document, message] of [
  [null, 'Plugin catalog must be an object.'],
  [{ version: 3, more: 1 }, 'Unknown field catalog.more.'],
  [{ version: 3 }, 'Plugin catalog version must be 1 or 2.'],
  [{ version: 2, generatedAt: ' ' }, 'Invalid plugin catalog generatedAt.'],
  [{ version: 2, generatedAt: 'x' }, 'Plugin catalog plugins must be an array.'],
  [catalogOf(2, ...Array(1001)), 'Plugin catalog contains too many plugins.'],
  [catalogOf(2, plain, 5), 'Plugin catalog entry 1 must be an object.'],
  [catalogOf(1, { ...plain, sdkVersion: '3.0.0' }), 'Unknown field plugins[0].sdkVersion.'],
  [catalogOf(2, { ...plain, id: 'W' }), 'Invalid plugin catalog id.'],
  [catalogOf(2, plain, plain), 'Duplicate plugin id: drink.water'],
  [catalogOf(2, { ...plain, permissions: ['fly'] }), 'Invalid plugin permission: fly'],
  [catalogOf(2, { ...plain, name: '  ' }), 'Invalid plugin catalog name.'],
  [catalogOf(2, { ...plain, version: '1.2' }), 'Invalid plugin catalog version.'],
  [catalogOf(1, { ...plain, runtime: 'javascript' }), 'Plugin runtime must be "declarative".'],
  [catalogOf(2, { ...plain, runtime: 'go' }), 'Plugin runtime must be "declarative" or "javascript".'],
  [catalogOf(2, { ...plain, icon: 'moon' }), 'Invalid plugin catalog icon.'],
  [catalogOf(2, { ...plain, sha256: plain.sha256.toUpperCase() }), 'Invalid plugin catalog sha256.'],
  [catalogOf(2, { ...online, sdkVersion: undefined }), 'Invalid plugin catalog sdkVersion.'],
  [catalogOf(2, { ...script, permissions: ['timer'] }), 'Invalid plugin catalog permissions.'],
  [catalogOf(2, script), 'Invalid plugin catalog network.hosts.'],
  [catalogOf(2, { ...plain, network: { hosts: [] } }), 'Invalid plugin catalog network.hosts.'],
  [catalogOf(2, { ...online, network: { hosts: [], ports: [] } }), 'Unknown field network.ports.'],
  [
    catalogOf(2, { ...plain, iconDataUrl: 'data:image/png;base64,AA' }),
    'Invalid plugin catalog iconDataUrl.',
  ],
  [catalogOf(2, { ...plain, deprecated: 'yes' }), 'Invalid plugin catalog deprecated.'],
] as const)
  test(`a catalog is refused: ${message}`, () =>
    assert.throws(() => validatePluginCatalog(document), { message }));

test('an older catalog stands in for a missing one, and what was fetched lasts until it is wanted anew', async t => {
  const asked: string[] = [];
  let answers: Record<string, string> = {
    '/plugins/catalog.v1.json': JSON.stringify(catalogOf(1, plain)),
  };
  const server = createServer(({ url = '' }, response) => {
    asked.push(url);
    if (url === '/moved') response.writeHead(302, { location: '/plugins/catalog.v1.json' });
    else if (!answers[url]) response.writeHead(404);
    response.end(answers[url]);
  });
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  t.after(() => server.close());
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const client = createPluginCatalogClient({ catalog: origin, downloads: origin });

  assert.equal((await client.getCatalogPlugin('drink.water')).name, 'Drink Water');
  assert.deepEqual(asked, ['/plugins/catalog.v2.json', '/plugins/catalog.v1.json']);
  answers = {};
  await assert.rejects(client.getPluginCatalog(true), {
    message: 'Plugin catalog fetch failed with HTTP 404.',
  });
  assert.equal(asked.length, 4);
  answers = { '/plugins/catalog.v2.json': '<title>Sign in to the hotel’s network</title>' };
  await assert.rejects(client.getPluginCatalog(true), { message: /check your internet connection/i });
  assert.equal((await client.getPluginCatalog()).plugins.length, 1);
  await assert.rejects(client.getCatalogPlugin('no.such'), { message: 'Plugin is not in the catalog.' });

  const [entry] = validatePluginCatalog(catalogOf(2, plain)).plugins;
  assert.ok(entry);
  const download = (downloadUrl: string) => client.downloadCatalogPluginZip({ ...entry, downloadUrl });
  answers = { '/plugins/catalog.v1.json': 'zip' };
  assert.equal(String(await download(`${origin}/moved`)), 'zip');
  for (const url of ['http://plugins.example/a.zip', 'https://me:you@plugins.example/a.zip'])
    await assert.rejects(async () => download(url), { message: 'Plugin ZIP URL is not allowed.' });
});
