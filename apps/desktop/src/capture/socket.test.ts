/*
 * Drives the control socket over a live connection in a fresh temporary folder, with four small
 * methods registered under it. The listener opened in `before` and its log are shared, so the
 * refusal test can read the warnings in the order its requests were made. The tests on folder
 * rights and long paths open listeners of their own and close them at once. The last test needs no
 * socket and checks how the session folder is read from the environment.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { chmodSync, existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { text } from 'node:stream/consumers';
import { after, before, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { resolveCaptureSessionDir } from '../capture-folder';
import { createTestLog } from '../log/testing';
import { optionalNumber, requireText } from './parameters';
import { listenForRequests } from './socket';

const parent = mkdtempSync(join(tmpdir(), 'burrowly-capture-'));
/**
 * Not created here: `listenForRequests` makes it, and the first test reads the rights it was
 * given.
 */
const sessionDir = join(parent, 'session');
const socketPath = join(sessionDir, 'control.sock');
const { log, lines } = createTestLog();
let stop: () => void;

before(() => {
  stop = listenForRequests({
    sessionDir,
    log,
    methods: {
      echo: parameters => parameters,
      // Replies only after 20 ms, by which time the client in the half-open test has closed its
      // side.
      wait: () => sleep(20, 5),
      word: parameters => requireText(parameters, 'word'),
      size: parameters => optionalNumber(parameters, 'size', { usual: 5, min: 0, max: 10 }),
    },
  });
});
after(() => {
  stop();
  // `stop` removes the file before it returns, so this can be checked without waiting.
  assert.ok(!existsSync(socketPath));
  rmSync(parent, { recursive: true });
});

/** Writes the pieces one by one, and answers all that comes back. */
async function send(...pieces: (string | Buffer)[]): Promise<string> {
  const connection = connect(socketPath);
  await once(connection, 'connect');
  // Otherwise small writes may be held back and joined, and a split character would arrive whole.
  connection.setNoDelay();
  for (const piece of pieces) await new Promise(done => connection.write(piece, done));
  // Resolves only when the server ends the connection, so a reply without a close would hang here.
  return text(connection);
}

/**
 * Spaces after the JSON change its length but not its meaning. The newline added by the caller
 * counts too: 65,535 + 1 is exactly the limit of 65,536 and passes, 65,536 + 1 is refused.
 */
const padded = (length: number) => {
  const request = JSON.stringify({ method: 'word', params: { word: 'x' } });
  return request + ' '.repeat(length - request.length);
};

test('the socket is for its owner alone', () => {
  assert.equal(statSync(sessionDir).mode & 0o777, 0o700);
  // The mask covers the owner's execute bit and all bits of group and others, so at most reading
  // and writing by the owner remain.
  assert.equal(statSync(socketPath).mode & 0o177, 0);
});

test('a folder of others is shut to them, but not one that everybody shares', () => {
  for (const [name, before, after] of [
    ['open', 0o755, 0o700],
    ['shared', 0o1777, 0o1777],
  ] as const) {
    const folder = join(parent, name);
    mkdirSync(folder);
    // `mkdirSync` would have its mode narrowed by the umask; `chmodSync` sets it exactly, sticky
    // bit included.
    chmodSync(folder, before);
    listenForRequests({ sessionDir: folder, log, methods: {} })();
    assert.equal(statSync(folder).mode & 0o7777, after, name);
    rmSync(folder, { recursive: true });
  }
});

test('each request gets one line', async () => {
  const refuse = (error: string) => ({ ok: false, error });
  for (const [request, reply] of [
    ['{"method":"word","params":{"word":" hi "}}', { ok: true, result: ' hi ' }],
    ['{"method":"word","params":{"word":"  "}}', refuse('"word" must be a non-empty string.')],
    ['{"method":"size"}', { ok: true, result: 5 }],
    ['{"method":"size","params":{"size":"5"}}', refuse('"size" must be a number from 0 to 10.')],
    ['{"method":"nope","params":5}', refuse('Unknown capture method: nope')],
    ['{"method":"toString"}', refuse('Unknown capture method: toString')],
    ['{"method":"echo","params":5}', refuse('"params" must be an object.')],
    ['{"method":"echo","params":[]}', { ok: true, result: [] }],
    ['5', refuse('Request must be {"method": string, "params"?: object}.')],
    ['null', refuse('Request must be {"method": string, "params"?: object}.')],
    [padded(65_535), { ok: true, result: 'x' }],
    [padded(65_536), refuse('Request is too large.')],
  ] as const)
    assert.deepEqual(JSON.parse(await send(`${request}\n`)), reply, request.slice(0, 80));
  // Eight requests are refused but seven are logged: the one that is too large is answered before
  // anything is parsed or logged. A request that is no object is logged as `unknown`, since no
  // name was read from it.
  const refused = lines.flatMap(({ level, fields }) => (level === 'warn' ? [fields?.method] : []));
  assert.deepEqual(refused, ['word', 'size', 'nope', 'toString', 'echo', 'unknown', 'unknown']);
});

test('a character may arrive in two pieces', async () => {
  const request = Buffer.from('{"method":"word","params":{"word":"ü"}}\n');
  // In UTF-8 "ü" is the two bytes C3 BC, so the cut falls between them.
  const middle = request.indexOf(0xc3) + 1;
  const reply = await send(request.subarray(0, middle), request.subarray(middle));
  assert.deepEqual(JSON.parse(reply), { ok: true, result: 'ü' });
});

test('who has asked may stop sending, and who never asks is let go', async () => {
  // The first request is complete, so its reply comes although the client has ended its side. The
  // second lacks the newline, so the server just closes.
  for (const [request, reply] of [
    ['{"method":"wait"}\n', '{"ok":true,"result":5}\n'],
    ['{"method":"wait"}', ''],
  ] as const) {
    const connection = connect({ path: socketPath, allowHalfOpen: true });
    connection.end(request);
    assert.equal(await text(connection), reply);
  }
});

test('a folder with too long a name gets no socket, here or elsewhere', () => {
  const { log, lines } = createTestLog();
  // The name alone has 120 bytes, more than the 107 a whole socket path may have.
  const deep = join(parent, 'deep'.repeat(30));
  listenForRequests({ sessionDir: deep, log, methods: {} })();
  assert.match(JSON.stringify(lines), /too long for a socket/);
  assert.deepEqual(readdirSync(deep), []);
  // A path cut off by the system would have left a stray socket beside these two folders.
  assert.deepEqual(readdirSync(parent).sort(), [basename(deep), 'session']);
});

test('only a start from the source tree listens, in a folder named in full', () => {
  const environment = { BURROWLY_CAPTURE_SESSION_DIR: ' /tmp/session ' };
  assert.equal(resolveCaptureSessionDir(environment, false), '/tmp/session');
  assert.equal(resolveCaptureSessionDir(environment, true), undefined);
  assert.equal(resolveCaptureSessionDir({}, false), undefined);
  assert.throws(() => resolveCaptureSessionDir({ BURROWLY_CAPTURE_SESSION_DIR: 'session' }, false), {
    message: 'BURROWLY_CAPTURE_SESSION_DIR must be an absolute path.',
  });
});
