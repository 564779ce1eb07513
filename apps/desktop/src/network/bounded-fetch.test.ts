import assert from 'node:assert/strict';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { after, before, test } from 'node:test';
import { fetchBounded } from '.';

const answers: Record<string, (answer: ServerResponse) => void> = {
  '/fits': answer => answer.end('12345'),
  '/large': answer => answer.write('123456'),
  '/refused': answer => answer.writeHead(403).end('12345'),
  '/moved': answer => answer.writeHead(302, { location: '/fits' }).end(),
  '/silent': answer => answer.write('123'),
};
const server = createServer(({ url = '' }, answer) => answers[url]?.(answer));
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
  await assert.rejects(get('/moved'), /redirect/);
  await assert.rejects(get('/silent', { timeoutMs: 50 }), { message: 'Too slow.' });
  from.length = 0;
  assert.equal(String(await get('/moved', { followsRedirects: true })), '12345');
  assert.deepEqual(from, ['/fits']);
});
