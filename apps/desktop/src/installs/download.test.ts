import assert from 'node:assert/strict';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, mock, test } from 'node:test';
import { writeZip } from '@burrowly/catalog-server/zip';
import { downloadZip } from './download';
import { assertPetInstallZipUrl } from './links/install-link';

const zip = writeZip([{ name: 'pet.json', bytes: '{}' }]);
const asked: string[] = [];
let origin: string;
let close = () => {};

afterEach(() => {
  close();
  asked.length = 0;
});

async function serve(answer: RequestListener): Promise<void> {
  const server = createServer((request, response) => {
    asked.push(`${request.url} ${request.headers.cookie ?? ''}`.trim());
    answer(request, response);
  });
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  close = () => {
    server.closeAllConnections();
    server.close();
  };
}

const download = (path: string, maxBytes = zip.length) =>
  downloadZip(origin + path, { maxBytes, validateUrl: assertPetInstallZipUrl });

test('a ZIP arrives whole, also from an address with a fragment', async () => {
  await serve((_, response) => response.end(zip));
  assert.deepEqual(await download('/fern.zip?v=1#latest'), zip);
  assert.deepEqual(asked, ['/fern.zip?v=1']);
});

for (const [what, answer, message] of [
  ['leads elsewhere', (_, response) => response.writeHead(302, { location: '/other.zip' }).end(), /redirect/],
  ['finds nothing', (_, response) => response.writeHead(404).end(zip), 'Zip download failed with HTTP 404.'],
  [
    'sends more than it says',
    (_, response) => {
      response.write(zip);
      response.end('more');
    },
    'Zip download is too large.',
  ],
  [
    'sends a picture',
    (_, response) => response.end('GIF89a'),
    'Downloaded file has an unsupported zip signature.',
  ],
  ['hangs up', (_, response) => response.destroy(), /./],
] satisfies [string, RequestListener, string | RegExp][])
  test(`a server that ${what} gives no pet`, async () => {
    await serve(answer);
    await assert.rejects(download('/fern.zip'), { message });
    assert.deepEqual(asked, ['/fern.zip']);
  });

test('a download ends after 30 seconds, however much has come by then', async () => {
  await serve((_, response) => response.write(zip.subarray(0, 10)));
  mock.timers.enable({ apis: ['setTimeout'] });
  try {
    const result = assert.rejects(download('/fern.zip'), { message: 'Zip download timed out.' });
    while (asked.length === 0) await new Promise(setImmediate);
    mock.timers.tick(30_000);
    await result;
  } finally {
    mock.timers.reset();
  }
});

test('an address that is not allowed is never asked', async () => {
  await serve((_, response) => response.end(zip));
  const url = `${origin}/fern.zip`.replace('://', '://me@');
  await assert.rejects(downloadZip(url, { maxBytes: 100, validateUrl: assertPetInstallZipUrl }));
  assert.deepEqual(asked, []);
});
