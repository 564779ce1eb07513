/*
 * Runs the two ways of fetching against a small server on the loopback address, where each path
 * stands for one kind of answer. The bounded fetch is tried for size, status, redirects and time,
 * and notes every final address it is shown in a shared list. The direct request is tried for what
 * it sends and for leaving a redirect alone.
 */
import assert from 'node:assert/strict';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { after, before, test } from 'node:test';
import { fetchBounded, requestDirectly } from '.';

/**
 * The limit below is 5 bytes, so '12345' just fits and '123456' is one too many. /large and
 * /silent write without ending, so only the limit or the deadline can finish them.
 */
const answers: Record<string, (answer: ServerResponse) => void> = {
  '/fits': answer => answer.end('12345'),
  '/large': answer => answer.write('123456'),
  '/refused': answer => answer.writeHead(403).end('12345'),
  '/moved': answer => answer.writeHead(302, { location: '/fits' }).end(),
  '/silent': answer => answer.write('123'),
  '/told': answer => {
    const { method, headers } = answer.req;
    answer.end(
      [
        method,
        headers.host?.split(':')[0],
        headers['content-length'],
        headers.accept,
        headers['accept-encoding'],
      ].join(),
    );
  },
};
const server = createServer(({ url = '' }, answer) => answers[url]?.(answer));
// Port 0 lets the system choose a free one, so the port can be read only once the server listens.
before(() => new Promise<void>(done => void server.listen(0, '127.0.0.1', done)));
after(() => {
  server.close();
  server.closeAllConnections();
});

const from: string[] = [];
const get = (path: string, changes: { followsRedirects?: boolean; timeoutMs?: number } = {}) =>
  fetchBounded(`http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`, {
    maxBytes: 5,
    timeoutMs: 30_000,
    assertFinalUrl: url => void from.push(new URL(url).pathname),
    texts: {
      badStatus: status => `It said ${status}.`,
      tooLarge: 'Too large.',
      noBody: 'Nothing.',
      timedOut: 'Too slow.',
    },
    ...changes,
  });

test('an answer is fetched whole and from where it may come, or its reason told', async () => {
  assert.equal(String(await get('/fits')), '12345');
  await assert.rejects(get('/large'), { message: 'Too large.' });
  await assert.rejects(get('/refused'), { message: 'It said 403.' });
  // The fetch itself fails at the 302, before the final address is looked at.
  await assert.rejects(get('/moved'), /redirect/);
  await assert.rejects(get('/silent', { timeoutMs: 50 }), { message: 'Too slow.' });
  // The calls above have left their paths here; without this the comparison below would see them
  // too.
  from.length = 0;
  assert.equal(String(await get('/moved', { followsRedirects: true })), '12345');
  assert.deepEqual(from, ['/fits']);
});

test('a request goes to the addresses that were looked at, whatever its name leads to, and no further', async () => {
  const { port } = server.address() as AddressInfo;
  // Names under .invalid never resolve, so an answer proves that the given address was used, while
  // the Host header keeps the name.
  const send = (path: string) =>
    requestDirectly(new URL(`http://pets.invalid:${port}${path}`), {
      ...{ method: 'DELETE', headers: { accept: 'text/plain' }, body: 'é' },
      addresses: ['127.0.0.1'],
      signal: new AbortController().signal,
    });
  const told = await send('/told');
  // The length is 2 because é takes two bytes in UTF-8; counting characters would give 1.
  assert.equal((await told.toArray()).join(''), 'DELETE,pets.invalid,2,text/plain,identity');
  assert.equal((await send('/moved')).resume().statusCode, 302);
});
