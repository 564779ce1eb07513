/*
 * Tests the ZIP download against a real HTTP server on the local machine, which each test starts
 * with an answer of its own. The server notes each request in a shared list, so a test sees both
 * what the download gave back and which addresses were contacted. After each test the server is
 * closed and the list emptied.
 */
import assert from 'node:assert/strict';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, mock, test } from 'node:test';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { writeZip } from '@burrowly/catalog-server/zip';
import { downloadZip } from './download';
import { assertPetInstallZipUrl } from './links/install-link';

const zip = writeZip([{ name: 'pet.json', bytes: '{}' }]);
const asked: string[] = [];
setFlagsFromString('--expose-gc');
/**
 * The flag reaches only contexts made after it was set, so the function is taken from a new one.
 */
const collectGarbage: () => void = runInNewContext('gc');
let origin: string;
let close = () => {};

afterEach(() => {
  close();
  asked.length = 0;
});

async function serve(answer: RequestListener): Promise<void> {
  const server = createServer((request, response) => {
    // A cookie would show up behind the path; without one, trim removes the space.
    asked.push(`${request.url} ${request.headers.cookie ?? ''}`.trim());
    answer(request, response);
  });
  // Port 0 lets the system choose a free port, which is read from the server afterwards.
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  close = () => {
    server.closeAllConnections();
    server.close();
  };
}

/**
 * By default the limit is exactly the size of the ZIP: the whole file fits, and the four bytes of
 * "more" are too many.
 */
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
    // Following the redirect would have added "/other.zip" here.
    assert.deepEqual(asked, ['/fern.zip']);
  });

test('a download ends after 30 seconds, however much has come by then', { timeout: 20_000 }, async () => {
  // Sends ten bytes and never ends the response, so only the time limit can finish the download.
  await serve((_, response) => response.write(zip.subarray(0, 10)));
  const realFetch = globalThis.fetch;
  const answered = new Promise<void>(resolve => {
    mock.method(globalThis, 'fetch', (...request: Parameters<typeof fetch>) => {
      const response = realFetch(...request);
      // Waits for the headers and one more turn of the event loop, so that time runs out while the
      // body is still expected.
      response.then(() => setImmediate(resolve));
      return response;
    });
  });
  // The clock is replaced before the download starts its timer. In real time, 30 seconds would
  // exceed the test's own limit of 20.
  mock.timers.enable({ apis: ['setTimeout'] });
  try {
    // The assertion listens before the clock moves, so the rejection is never unhandled.
    const result = assert.rejects(download('/fern.zip'), { message: 'Zip download timed out.' });
    await answered;
    // What the client no longer holds on to is gone by then.
    collectGarbage();
    mock.timers.tick(30_000);
    await result;
  } finally {
    mock.timers.reset();
    mock.restoreAll();
  }
});

test('an address that is not allowed is never asked', async () => {
  await serve((_, response) => response.end(zip));
  const url = `${origin}/fern.zip`.replace('://', '://me@');
  await assert.rejects(downloadZip(url, { maxBytes: 100, validateUrl: assertPetInstallZipUrl }));
  assert.deepEqual(asked, []);
});
