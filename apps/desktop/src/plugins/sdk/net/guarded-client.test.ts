/*
 * Runs the guarded client against a real HTTP server on this machine and checks what it refuses,
 * how much it reads, how long it waits and what it reports. `createRig` gives each test its own
 * server, an approved policy for it and a plugin that can be aborted. Its `request` builds a
 * request that succeeds as it is, and a test overrides just the part it is about. `asked` shows
 * what reached the server, `phases` what was told to the log. The last tests need no server and
 * check the request options alone.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type TestContext, test } from 'node:test';
import { internet } from '../../../network';
import { until } from '../../../testing';
import { type GuardedRequest, safeHttpFetch, safeHttpFetchBytes, safeHttpStream } from './guarded-client';
import { validateGetOptions, validateNetOptions } from './request-options';

/** A server on this machine, and a plugin that may reach it. */
async function createRig(t: TestContext, answer: RequestListener = (_, response) => response.end('hello')) {
  // Requests are noted before they are answered, so a test sees them even if the server stays
  // silent.
  const asked: IncomingMessage[] = [];
  const server = createServer((request, response) => {
    asked.push(request);
    answer(request, response);
  });
  // Port 0 lets the system pick a free port, which `address()` knows only once the server is
  // listening.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  t.after(() => {
    // Closing the server alone would wait for connections that a test has left unanswered.
    server.closeAllConnections();
    server.close();
  });
  const host = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  const plugin = new AbortController();
  const phases: unknown[] = [];
  // `options` come last and replace whole fields: a test that passes its own `policy` must name
  // its hosts again.
  const request = (path = '/', options: Partial<GuardedRequest> = {}): GuardedRequest => ({
    url: `http://${host}${path}`,
    route: 'net.fetch',
    method: 'GET',
    policy: { hosts: new Set([host]), allowsLocal: true },
    internet,
    activation: { signal: plugin.signal, tell: (_, __, fields) => phases.push(fields?.phase) },
    ...options,
  });
  return { asked, host, plugin, phases, request };
}

test('a plugin reaches the local host that its user approved', async t => {
  // The `x-id` header is sent but missing from the expected answer, since only a fixed list of
  // headers is passed on. The charset after the content type doesn't keep the text from being read
  // as JSON.
  const { asked, host, request, phases } = await createRig(t, (_, response) =>
    response.setHeader('content-type', 'application/json; charset=utf-8').setHeader('x-id', 7).end('{"a":1}'),
  );
  assert.deepEqual(await safeHttpFetch(request('/x')), {
    status: 200,
    ok: true,
    headers: { 'content-type': 'application/json; charset=utf-8' },
    text: '{"a":1}',
    json: { a: 1 },
  });
  assert.equal(`${asked[0]?.method} ${asked[0]?.url} HTTP/${asked[0]?.httpVersion}`, 'GET /x HTTP/1.1');
  assert.equal(asked[0]?.headers.host, host);
  assert.deepEqual(phases, ['begin', 'success']);
});

// Each row gives the address, the one approved host and the refusal. The checks run in the order
// credentials, metadata service, scheme, approval, resolved addresses, and the first that fails
// gives the message. That is why the metadata address is refused although it is approved, and why
// `example.org` doesn't cover port 8443: without a port it stands for 443 here.
for (const [url, hosts, message] of [
  ['https://ada:pw@example.org/', '', 'Plugin HTTP fetch credentials are not allowed.'],
  ['http://example.org/', 'example.org', 'Plugin HTTP fetch requires HTTPS (or HTTP with network:local).'],
  ['https://example.org/', 'example.com', 'Plugin HTTP host is not approved.'],
  ['https://example.org:8443/', 'example.org', 'Plugin HTTP host is not approved.'],
  ['https://rebound.example/', 'rebound.example', 'Plugin HTTP host resolves to a restricted address.'],
  ['https://half.example/', 'half.example:443', 'Plugin HTTP host resolves to a restricted address.'],
  ['https://nowhere.example/', 'nowhere.example', 'Plugin HTTP host resolves to a restricted address.'],
  ['https://192.0.2.1/', '192.0.2.1', 'Plugin HTTP host resolves to a restricted address.'],
  [
    'http://169.254.169.254/',
    '169.254.169.254',
    'Plugin HTTP host is unconditionally blocked (metadata service).',
  ],
  ['http://[::ffff:169.254.169.254]/', '', 'Plugin HTTP host is unconditionally blocked (metadata service).'],
] as const)
  test(`${url} is refused before anything is sent`, async t => {
    const { request, phases } = await createRig(t);
    // `half.example` has a public address and a private one, and a single private one is enough
    // for a refusal. A name that is missing here makes the resolver fail, which counts as having
    // no address.
    const names: Record<string, string[]> = {
      'rebound.example': ['169.254.169.254'],
      'half.example': ['93.184.215.14', '10.0.0.1'],
    };
    const policy = { hosts: new Set([hosts]), allowsLocal: true };
    const resolve = async (name: string) => names[name] ?? Promise.reject(new Error('getaddrinfo ENOTFOUND'));
    const asked = request('/', { url, policy, internet: { ...internet, resolve } });
    await assert.rejects(safeHttpFetch(asked), { message });
    // It is `denied` and not `fail`, because the phase changes only after the addresses have been
    // allowed.
    assert.deepEqual(phases, ['begin', 'denied']);
  });

// Without leave no scheme at all is accepted for a local host, so HTTPS is refused with the same
// message as HTTP.
test('without leave for the local network, not even an approved local host is reached', async t => {
  const { asked, request, host } = await createRig(t);
  for (const url of [`http://${host}/`, `https://${host}/`, `http://localhost:${host.split(':')[1]}/`])
    await assert.rejects(
      safeHttpFetch(request('/', { url, policy: { hosts: new Set([host]), allowsLocal: false } })),
      { message: 'Plugin HTTP fetch requires HTTPS (or HTTP with network:local).' },
    );
  assert.deepEqual(asked, []);
});

test('names of this machine lead to it, whatever a resolver says', async t => {
  const { asked, request, host } = await createRig(t);
  const name = host.replace('127.0.0.1', 'app.localhost');
  const options = {
    url: `http://${name}/`,
    policy: { hosts: new Set([name]), allowsLocal: true },
    internet: { ...internet, resolve: async () => ['93.184.215.14'] },
  };
  assert.equal((await safeHttpFetch(request('/', options))).text, 'hello');
  assert.equal(asked[0]?.headers.host, name);
});

// What counts is a 3xx status together with a `location`. The 302 has one and fails; the 304 has
// none and comes back as an ordinary answer that isn't ok.
test('a server can lead nobody elsewhere', async t => {
  const { asked, request } = await createRig(t, ({ url }, response) =>
    response.writeHead(url === '/moved' ? 302 : 304, url === '/moved' ? { location: '/other' } : {}).end(),
  );
  await assert.rejects(safeHttpFetch(request('/moved')), {
    message: 'Plugin HTTP redirects are not allowed.',
  });
  // Still one request, so `/other` was never asked for.
  assert.equal(asked.length, 1);
  const { status, ok } = await safeHttpFetch(request('/same'));
  assert.deepEqual({ status, ok }, { status: 304, ok: false });
});

// The number in the path is how many bytes the server adds to 4 MiB: `/0` meets the limit exactly
// and `/1` exceeds it by one.
test('an answer may have 4 MiB and no byte more', async t => {
  const { request } = await createRig(t, ({ url }, response) =>
    response.end(Buffer.alloc(4 * 1024 * 1024 + Number(url?.slice(1)), 'a')),
  );
  assert.equal((await safeHttpFetch(request('/0'))).text.length, 4 * 1024 * 1024);
  await assert.rejects(safeHttpFetch(request('/1')), { message: 'Plugin HTTP response is too large.' });
  // A stream may have ten.
  const more = 6 * 1024 * 1024;
  assert.ok((await safeHttpStream(request(`/${more}`), () => {})).ok);
  await assert.rejects(
    safeHttpStream(request(`/${more + 1}`), () => {}),
    { message: 'Plugin HTTP stream is too large.' },
  );
});

// The server aborts the plugin when the request arrives, so the first call ends midway. The second
// begins with a signal that is already aborted and must fail with the same message.
test('a plugin that stops takes its requests along', async t => {
  const { request, plugin, phases } = await createRig(t, () => plugin.abort());
  const gone = { message: 'Plugin is no longer active.' };
  await assert.rejects(safeHttpFetch(request()), gone);
  assert.deepEqual(phases, ['begin', 'cancel']);
  await assert.rejects(safeHttpFetch(request()), gone);
});

test('a request ends in time, also while its plugin is slow', async t => {
  const { request } = await createRig(t, ({ url }, response) => void (url === '/now' && response.end('a')));
  // The client raises this to its minimum of 1000 ms, so each of the two calls takes about a
  // second.
  const timeoutMs = 1;
  await assert.rejects(safeHttpFetch(request('/never', { timeoutMs })), {
    message: 'Plugin HTTP fetch timed out.',
  });
  // The server has answered in full here. Only the listener never finishes, and the deadline
  // covers it as well.
  await assert.rejects(
    safeHttpStream(request('/now', { timeoutMs }), () => new Promise(() => {})),
    { message: 'Plugin HTTP stream timed out.' },
  );
});

test('a server that says nothing is given up after ten seconds, and a stream after two minutes', async t => {
  const { request, asked } = await createRig(t, () => {});
  // Only `setTimeout` is mocked. `setImmediate` has to stay real, as the loop below uses it to let
  // pending work run.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  for (const [begin, longestMs] of [
    [() => safeHttpFetch(request()), 10_000],
    [() => safeHttpStream(request(), () => {}), 120_000],
    // Whoever wants to wait for hours doesn't.
    [() => safeHttpFetch(request('/', { timeoutMs: 1e9 })), 120_000],
  ] as const) {
    const before = asked.length;
    let isOver = false;
    const answer = assert.rejects(begin(), /timed out/).finally(() => (isOver = true));
    // The clock may move only once the request has reached the server, when its deadline is
    // already set.
    await until(() => asked.length > before);
    // One millisecond before the limit the call must still be open, and the last tick ends it. For
    // the third case, 1e9 ms is cut to 120,000.
    t.mock.timers.tick(longestMs - 1);
    await new Promise(setImmediate);
    assert.equal(isOver, false);
    t.mock.timers.tick(1);
    await answer;
  }
});

// 0xff and 0xfe aren't valid UTF-8 and would be lost if the body passed through a text. Three
// bytes fit a limit of three, and a 404 is still handed over with its body.
test('sounds come as bytes, up to the size that is asked for', async t => {
  const { request } = await createRig(t, (_, response) =>
    response.writeHead(404, { 'content-type': 'audio/ogg' }).end(Buffer.of(0xff, 0, 0xfe)),
  );
  assert.deepEqual(await safeHttpFetchBytes(request(), 3), {
    status: 404,
    ok: false,
    contentType: 'audio/ogg',
    body: Buffer.of(0xff, 0, 0xfe),
  });
  await assert.rejects(safeHttpFetchBytes(request(), 2), { message: 'Plugin HTTP response is too large.' });
});

test('a stream brings whole letters, one piece after the other, until its listener fails', async t => {
  const { request } = await createRig(t, async ({ url }, response) => {
    // 0xc3 and 0xa9 together are one é, sent in two pieces. The pauses keep the pieces from
    // arriving as one.
    for (const piece of [[0x4f, 0xc3], [0xa9], [0x21]]) {
      response.write(Buffer.from(piece));
      await new Promise(resolve => setTimeout(resolve, 20));
    }
    if (url === '/') response.end();
  });
  const told: string[] = [];
  assert.deepEqual(await safeHttpStream(request(), text => told.push(text)), { status: 200, ok: true });
  assert.equal(told.join(''), 'Oé!');
  // This response never ends by itself, so the call can only finish through the listener's error,
  // which comes out unchanged.
  await assert.rejects(
    safeHttpStream(request('/endless'), () => {
      throw new Error('Enough');
    }),
    { message: 'Enough' },
  );
});

test('a body arrives with every method that may have one', async t => {
  const { request } = await createRig(t, async (asked, response) => {
    let body = '';
    for await (const piece of asked) body += piece;
    response.end(`${asked.method} ${body}`);
  });
  for (const method of ['POST', 'DELETE'])
    assert.equal((await safeHttpFetch(request('/', { method, body: 'é' }))).text, `${method} é`);
});

test('only harmless headers are sent, and only so many', () => {
  // 30 headers are given and the first 24 are kept.
  const many = Object.fromEntries(Array.from({ length: 30 }, (_, at) => [`x-${at}`, 'a']));
  const aboutItself = [
    'Cookie',
    'Cookie2',
    'Host',
    'Origin',
    'Referer',
    'Via',
    'Proxy-Authorization',
    'Expect',
  ];
  const aboutTheLine = ['Connection', 'Content-Length', 'Keep-Alive', 'TE', 'Trailer', 'Transfer-Encoding'];
  const forged = [...aboutItself, ...aboutTheLine, 'Upgrade', 'Sec-Fetch-Mode'].map(name => [name, 'a']);
  // With `Accept` these are 21 headers, fewer than the 24 that are read, so each missing one was
  // dropped for its own sake: a forbidden name or prefix, a line break, a value that is no string,
  // 4097 characters where 4096 are allowed, or a space in the name.
  const headers = {
    Accept: 'text/*',
    ...Object.fromEntries(forged),
    ...{ 'x-break': 'a\nb', 'x-n': 1, 'x-long': 'x'.repeat(4097), 'a b': 'c' },
  };
  assert.deepEqual(validateGetOptions({ headers }), { method: 'GET', headers: { accept: 'text/*' } });
  assert.equal(Object.keys(validateGetOptions({ headers: many }).headers ?? {}).length, 24);
});

test('a plugin that may only read sends nothing', () => {
  const mayWrite = () => {};
  const mayRead = () => {
    throw new Error('Plugin permission is not approved: network:write');
  };
  // A `null` body still counts as a body; only `undefined` means none. The last body has 131,073
  // characters but 262,146 bytes in UTF-8, two more than the 256 KiB allowed, so bytes are what
  // counts.
  for (const [options, require, message] of [
    [{ method: 'head' }, mayWrite, 'Plugin HTTP method is not allowed.'],
    ...['post', 'PUT', 'PATCH', 'DELETE'].map(
      method => [{ method }, mayRead, 'Plugin permission is not approved: network:write'] as const,
    ),
    [{ body: null }, mayWrite, 'Plugin GET requests must not have a body.'],
    [{ method: 'PUT', body: 'é'.repeat(131_073) }, mayWrite, 'Plugin HTTP request body is too large.'],
  ] as const)
    assert.throws(() => validateNetOptions(options, require), { message });
  assert.throws(() => validateGetOptions({ method: 'POST' }), {
    message: 'Plugin HTTP fetch only supports GET.',
  });
  assert.deepEqual(validateNetOptions({ method: 'post', body: 5 }, mayWrite), { method: 'POST', body: '5' });
});
