import assert from 'node:assert/strict';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { after, before, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { until } from '../testing';
import {
  createStandInInternet,
  fetchBounded,
  isSameSecret,
  nameCause,
  readBody,
  requestDirectly,
  withDeadline,
} from '.';

const asked: IncomingMessage[] = [];
let closed = 0;
/**
 * The end of the path picks the behaviour: /hangs gets not even headers, /breaks gets a first
 * piece but no end, and anything else gets the host name and the path it asked for.
 */
const server = createServer((request, answer) => {
  asked.push(request);
  // Comes after a finished answer as well as when the client leaves early, so it counts both.
  answer.on('close', () => closed++);
  if (request.url?.endsWith('/hangs')) return;
  answer.write(`${request.headers.host?.split(':')[0]} ${request.url}`);
  if (!request.url?.endsWith('/breaks')) answer.end();
});
let origin: string;
before(async () => {
  await new Promise<void>(done => void server.listen(0, '127.0.0.1', done));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
after(() => {
  server.close();
  server.closeAllConnections();
});

/**
 * The deadline passes in what ended the exchange, and the tests read it back from the message.
 */
const failure = (endedBy: string) => new Error(`Ended by its ${endedBy}.`);
/** Never ends by itself, and tells whether it was told to. */
function hang() {
  let given: AbortSignal | undefined;
  return {
    exchange: (signal: AbortSignal) => {
      given = signal;
      return new Promise<never>(() => {});
    },
    // Undefined if the exchange was never begun, false while it runs, true once its signal is
    // aborted.
    isOver: () => given?.aborted,
  };
}

test('whatever an exchange waits for, it ends with its caller or its time', { timeout: 30_000 }, async () => {
  for (const when of ['before', 'meanwhile']) {
    const caller = new AbortController();
    if (when === 'before') caller.abort();
    const { exchange, isOver } = hang();
    // An hour is far beyond the 30 seconds this test may take, so here only the caller can be what
    // ends it.
    const running = withDeadline({ timeoutMs: 3_600_000, signal: caller.signal, failure }, exchange);
    // Put off until the exchange has begun; an abort right here would be hard to tell from the
    // "before" case.
    if (when === 'meanwhile') setImmediate(() => caller.abort());
    await assert.rejects(running, { message: 'Ended by its caller.' }, when);
    // Nothing is begun for somebody who has gone.
    assert.equal(isOver(), when === 'meanwhile' || undefined);
  }
  const late = hang();
  await assert.rejects(withDeadline({ timeoutMs: 5, failure }, late.exchange), {
    message: 'Ended by its time.',
  });
  assert.equal(late.isOver(), true);
});

test('what belonged to an exchange goes with its end, and its own reason is told', async () => {
  let given: AbortSignal | undefined;
  const answer = withDeadline({ timeoutMs: 60_000, failure }, async signal => {
    given = signal;
    return 5;
  });
  // The answer is awaited first, so the signal is read after the end: it is aborted even though
  // the exchange succeeded.
  assert.deepEqual([await answer, given?.aborted], [5, true]);
  const broken = withDeadline({ timeoutMs: 60_000, failure }, () => Promise.reject(new Error('No route')));
  await assert.rejects(broken, { message: 'No route' });
});

test('an exchange that shows signs of life has as much time again', async () => {
  const slow = withDeadline({ timeoutMs: 150, failure }, async (_, goesOn) => {
    // Ten signs 20 ms apart take at least 200 ms, more than the 150 allowed, but no single pause
    // comes near the limit.
    for (let sign = 0; sign < 10; sign++) {
      await sleep(20);
      goesOn();
    }
    return 'there';
  });
  assert.equal(await slow, 'there');
});

test('a request that nobody waits for any more leaves its server', async t => {
  // Time for the deadline moves only with the tick below, so the 5000 ms pass at once.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const texts = { badStatus: String, tooLarge: '', noBody: '', timedOut: 'Too slow.' };
  const fetching = fetchBounded(`${origin}/hangs`, {
    ...{ maxBytes: 100, timeoutMs: 5000, texts },
    assertFinalUrl() {},
  });
  // The expectation is attached before time moves on, so the rejection already has a handler when
  // it comes.
  const late = assert.rejects(fetching, { message: 'Too slow.' });
  // The request must have reached the server first, or its closing could not be seen there
  // afterwards.
  await until(() => asked.length === 1);
  t.mock.timers.tick(5000);
  await late;
  await until(() => closed === 1);

  const caller = new AbortController();
  const url = new URL(`${origin}/hangs`);
  const sending = requestDirectly(url, { method: 'GET', addresses: ['127.0.0.1'], signal: caller.signal });
  // No deadline wraps this request, so the abort itself is what the caller gets to see.
  const cancelled = assert.rejects(sending, { name: 'AbortError' });
  await until(() => asked.length === 2);
  caller.abort();
  await cancelled;
  await until(() => closed === 2);
});

test('an answer that is cancelled on its way is no shorter answer', async () => {
  const caller = new AbortController();
  const { body } = await fetch(`${origin}/breaks`);
  let pieces = 0;
  // Cancels as soon as the first piece is in. The server never ends this answer, so reading must
  // reject instead of passing off that piece as the whole.
  const received = () => {
    pieces++;
    caller.abort();
  };
  const limits = { signal: caller.signal, maxBytes: 100, tooLarge: 'Too large.', received };
  await assert.rejects(readBody(body as ReadableStream<Uint8Array>, limits), { name: 'AbortError' });
  assert.equal(pieces, 1);
});

test('pieces are put together in their order, as far as they fit', async () => {
  const body = (...pieces: string[]) =>
    new ReadableStream<Uint8Array>({
      start(controller) {
        for (const piece of pieces) controller.enqueue(Buffer.from(piece));
        controller.close();
      },
    });
  // Six bytes is the most that fits: 2 + 1 + 3 is accepted, 2 + 1 + 4 is refused.
  const limits = { signal: new AbortController().signal, maxBytes: 6, tooLarge: 'Too large.' };
  assert.equal(String(await readBody(body('ab', 'c', 'def'), limits)), 'abcdef');
  assert.equal(String(await readBody(body('ab', 'c'), limits)), 'abc');
  await assert.rejects(readBody(body('ab', 'c', 'defg'), limits), { message: 'Too large.' });
});

test('a secure address is never asked in the open', async () => {
  const before = asked.length;
  // The same port, but asked over TLS, which this plain server can't speak. The handshake fails,
  // and the unchanged count shows that no plain request followed.
  const url = new URL(`${origin.replace('http', 'https')}/secret`);
  const options = { method: 'GET', addresses: ['127.0.0.1'], signal: new AbortController().signal };
  await assert.rejects(requestDirectly(url, options));
  assert.equal(asked.length, before);
});

test('a server for trials stands in for all secure ones, and for no other', async () => {
  const internet = createStandInInternet(origin);
  const options = {
    method: 'GET',
    addresses: await internet.resolve('music.example'),
    signal: new AbortController().signal,
  };
  // The secure host becomes the first part of the path on the trial server, which sees its own
  // address as the host.
  const answer = await internet.send(new URL('https://music.example/songs/a?b=c'), options);
  assert.equal((await answer.toArray()).join(''), '127.0.0.1 /music.example/songs/a?b=c');
  // An address that isn't https goes out as it stands, with no host put before its path.
  const other = await internet.send(new URL(`${origin}/own`), { ...options, addresses: ['127.0.0.1'] });
  assert.equal((await other.toArray()).join(''), '127.0.0.1 /own');
  assert.equal(internet.pageAt('https://music.example/login'), `${origin}/music.example/login`);
  assert.equal(internet.pageAt('http://music.example/login'), 'http://music.example/login');
});

test('a failure names its reason', () => {
  // Has an empty message, so its code is the only thing left to name.
  const refused = Object.assign(new AggregateError([]), { code: 'ECONNREFUSED' });
  const fetchFailed = (cause: Error) => new TypeError('fetch failed', { cause });
  const plain = new Error('No', { cause: new Error('because') });
  for (const [error, words] of [
    [fetchFailed(new Error('getaddrinfo EAI_AGAIN')), 'getaddrinfo EAI_AGAIN'],
    [fetchFailed(refused), 'ECONNREFUSED'],
    [refused, 'ECONNREFUSED'],
    [plain, 'No'],
    [new TypeError('fetch failed'), 'fetch failed'],
  ] as const)
    assert.equal((nameCause(error) as Error).message, words);
  // An error with words of its own comes back as the same object, whatever its cause, and a thrown
  // value that is no error passes through.
  assert.equal(nameCause(plain), plain);
  assert.equal(nameCause('words'), 'words');
});

test('a secret is the same to its last letter', () => {
  // The wrong ones differ in the last letter or in length, and a length that differs must give
  // false, not throw.
  for (const [given, isSame] of [
    ['sésame', true],
    ['sésam', false],
    ['sésamE', false],
    ['sésamee', false],
    ['', false],
  ] as const)
    assert.equal(isSameSecret(given, 'sésame'), isSame, given);
});
