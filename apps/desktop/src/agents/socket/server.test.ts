/*
 * Runs the local IPC server against real sockets and files. The socket tests start an echo server
 * in a fresh temporary runtime folder, find its endpoint through the discovery file as a client
 * would, and compare all that it said before the connection closed. Folder, environment and server
 * are shared variables, so the tests must run one after another, as node:test does by default
 * within a file. What isAcceptedPeer decides is checked by plain calls, without a connection.
 */
import assert from 'node:assert/strict';
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { connect, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, test } from 'node:test';
import { type IpcDiscoveryFile, type IpcResponse, parseIpcEndpoint } from '@burrowly/client';
import type { Log } from '../../log';
import { okResponse } from './envelopes';
import { createLocalIpcServer, isAcceptedPeer, type LocalIpcServer } from './server';

const log: Log = { debug() {}, info() {}, warn() {}, error() {} };
/**
 * A copy, since process.env itself changes with each test.
 */
const environment = { ...process.env };
let folder: string;
let server: LocalIpcServer | undefined;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'burrowly-ipc-'));
  process.env.XDG_RUNTIME_DIR = folder;
  // If set outside, it would win over the runtime folder, and the tests would write their
  // discovery file there.
  delete process.env.BURROWLY_DISCOVERY_FILE;
});

afterEach(() => {
  // Comes before the environment is restored, because stop() looks up the discovery path again.
  // After a test that has stopped the server itself, this second call finds nothing left to
  // remove.
  server?.stop();
  process.env = { ...environment };
  rmSync(folder, { recursive: true, force: true });
});

/** Answers every line with itself, after a while if wanted. */
async function startEcho({ patienceMs = 3000, answerAfterMs = 0 } = {}): Promise<void> {
  const handleRawRequest = async (line: string): Promise<IpcResponse> => {
    if (answerAfterMs) await new Promise(resolve => setTimeout(resolve, answerAfterMs));
    return okResponse(line, {});
  };
  // Assigned before start() is awaited, so after a failed start the test can try the same server
  // again.
  server = createLocalIpcServer({ appVersion: '4.1.0', log, handleRawRequest, patienceMs });
  await server.start();
}

const discoveryPath = () => join(folder, 'burrowly', 'ipc.json');
const readDiscovery = (path = discoveryPath()) => JSON.parse(readFileSync(path, 'utf8')) as IpcDiscoveryFile;

/** What the server says until it hangs up. */
function talk(write: (socket: Socket) => void): Promise<string> {
  const endpoint = parseIpcEndpoint(readDiscovery().endpoint);
  const socket = connect(endpoint.kind === 'tcp' ? endpoint : { path: endpoint.path });
  let said = '';
  socket.setEncoding('utf8').on('data', piece => {
    said += piece;
  });
  // An error without a listener would be thrown in the test process. 'close' follows it anyway,
  // and the promise then resolves with what had arrived.
  socket.on('error', () => {});
  socket.on('connect', () => write(socket));
  return new Promise(resolve => socket.on('close', () => resolve(said)));
}

const echoOf = (line: string) => `${JSON.stringify(okResponse(line, {}))}\n`;
/**
 * Written out as it goes over the wire, so a change of format shows up here.
 */
const tooLarge =
  '{"id":null,"ok":false,"error":{"code":"invalid_request","message":"IPC request is too large."}}\n';

test('clients find the socket through a private file, which is gone after the end', async () => {
  await startEcho();
  const { token, endpoint, ...rest } = readDiscovery();
  // 32 random bytes make 43 characters of base64url, which has no padding.
  assert.match(token, /^[\w-]{43}$/);
  assert.deepEqual(rest, {
    protocolVersion: 1,
    protocol: 'burrowly-ipc',
    appVersion: '4.1.0',
    pid: process.pid,
    platform: process.platform,
  });
  for (const path of [discoveryPath(), endpoint]) assert.equal(statSync(path).mode & 0o777, 0o600);

  await server?.start();
  assert.equal(readDiscovery().token, token, 'a second start changes nothing');

  server?.stop();
  for (const path of [discoveryPath(), endpoint]) assert.ok(!existsSync(path));
});

test('one line is answered, whatever the pieces and whatever follows', async () => {
  await startEcho();
  assert.equal(await talk(socket => socket.write('first\nsecond\n')), echoOf('first'));

  // The hedgehog takes four bytes, and the cut after two goes through the middle of the character.
  // A server that decoded each piece by itself would echo replacement characters.
  const bytes = Buffer.from('🦔\n');
  const inPieces = talk(socket => {
    socket.setNoDelay().write(bytes.subarray(0, 2));
    setTimeout(() => socket.write(bytes.subarray(2)), 20);
  });
  assert.equal(await inPieces, echoOf('🦔'));
});

// The newline counts: 16,383 characters and a newline are exactly 16,384 bytes. 8193 'é' are
// 16,386 bytes and are refused before any newline comes, and 'line' with its newline is 5 bytes,
// which 16,380 more bring to 16,385.
for (const [name, text, expected] of [
  ['16,384 bytes pass', `${'x'.repeat(16_383)}\n`, echoOf('x'.repeat(16_383))],
  ['16,385 bytes are refused', `${'x'.repeat(16_384)}\n`, tooLarge],
  ['bytes count, not characters', 'é'.repeat(8193), tooLarge],
  ['what follows the line counts too', `line\n${'x'.repeat(16_380)}`, tooLarge],
] as const)
  test(`length of a request: ${name}`, async () => {
    await startEcho();
    assert.equal(await talk(socket => socket.write(text)), expected);
  });

test('a silent client is dropped, one that waits for a slow answer is not', async () => {
  // The answer takes 500 ms longer than the patience lasts, so the third client gets it only if
  // the clock stops once its line is complete. Half a line doesn't stop it.
  await startEcho({ patienceMs: 2000, answerAfterMs: 2500 });
  assert.deepEqual(
    await Promise.all([
      talk(() => {}),
      talk(socket => socket.write('half a line')),
      talk(socket => socket.write('slow\n')),
    ]),
    ['', '', echoOf('slow')],
  );
});

test('a client that never stops sending is dropped', async () => {
  await startEcho({ patienceMs: 50 });
  const answer = await talk(socket => {
    const flood = setInterval(() => socket.write('x'.repeat(1000)), 5);
    socket.on('close', () => clearInterval(flood));
  });
  // Either end will do. At 1000 bytes every 5 ms about 10,000 are sent within 50 ms, so patience
  // usually runs out first, but uneven timing may let the size limit win.
  assert.ok(['', tooLarge].includes(answer));
});

test('a start that fails leaves no socket behind, and the next one works', async () => {
  // A folder stands where the file should go, so the start fails late, when the socket is already
  // listening and has to be taken back.
  process.env.BURROWLY_DISCOVERY_FILE = folder;
  await assert.rejects(startEcho());
  assert.ok(!existsSync(join(folder, 'burrowly', `burrowly-${process.pid}.sock`)));
  // The temporary file would lie beside the test's folder, not in it, so afterEach wouldn't remove
  // it.
  assert.ok(!existsSync(`${folder}.${process.pid}.tmp`), 'the token lies about');
  delete process.env.BURROWLY_DISCOVERY_FILE;
  await server?.start();
  assert.equal(await talk(socket => socket.write('hello\n')), echoOf('hello'));
});

test('a discovery file in a shared folder leaves that folder as it is', async () => {
  const shared = join(folder, 'shared');
  mkdirSync(shared);
  // Set apart from mkdirSync, whose mode would be cut down by the umask.
  chmodSync(shared, 0o777);
  process.env.BURROWLY_DISCOVERY_FILE = join(shared, 'ipc.json');
  await startEcho();
  assert.equal(statSync(shared).mode & 0o777, 0o777);
  assert.equal(statSync(join(shared, 'ipc.json')).mode & 0o777, 0o600);
});

// Without its socket file the server must listen anew under the old token; without the discovery
// file alone it just writes that again.
for (const [what, lose] of [
  [
    'its content',
    () => readdirSync(join(folder, 'burrowly')).map(name => rmSync(join(folder, 'burrowly', name))),
  ],
  ['itself', () => rmSync(join(folder, 'burrowly'), { recursive: true })],
  ['the discovery file alone', () => rmSync(discoveryPath())],
] as const)
  test(`a runtime folder that loses ${what} gets back what clients need`, async () => {
    await startEcho();
    const before = readDiscovery();
    let connected!: Socket;
    const served = talk(socket => {
      connected = socket;
    });
    // Once this later client has its answer, the silent one before it has been accepted too, so it
    // is a connection in service when the files go.
    await talk(socket => socket.write('next\n'));
    lose();
    await server?.assureReachable();
    assert.deepEqual(readDiscovery(), before, 'agents that know the token may go on using it');
    assert.equal(await talk(socket => socket.write('hello\n')), echoOf('hello'));
    // Closing a listener only turns away newcomers, so the old connection must still get its
    // answer.
    connected.write('early\n');
    assert.equal(await served, echoOf('early'));
    server?.stop();
    await server?.assureReachable();
    assert.deepEqual(readdirSync(join(folder, 'burrowly')), [], 'nothing comes back after the end');
  });

test('the file of another run stays', async () => {
  await startEcho();
  const ours = readDiscovery();
  // Only the token differs, so stop() can't tell the files apart by pid or endpoint.
  writeFileSync(discoveryPath(), JSON.stringify({ ...ours, token: 'theirs' }));
  server?.stop();
  assert.equal(readDiscovery().token, 'theirs');
});

for (const [address, bindHost, accepted] of [
  ['127.0.0.1', '127.0.0.1', true],
  ['::1', '127.0.0.1', true],
  ['::ffff:127.0.0.1', '127.0.0.1', true],
  ['192.168.1.7', '127.0.0.1', false],
  ['192.168.1.7', '0.0.0.0', true],
  ['::ffff:172.20.0.2', '172.20.0.1', true],
  ['172.32.0.1', '0.0.0.0', false],
  ['8.8.8.8', '0.0.0.0', false],
  ['fe80::1', '0.0.0.0', false],
  [undefined, '0.0.0.0', false],
] as const)
  test(`bound to ${bindHost}, ${address} ${accepted ? 'may' : 'may not'} talk`, () =>
    assert.equal(isAcceptedPeer(address, bindHost), accepted));

test('clients are told the port that the system gave', async () => {
  // Port 0 asks the system for any free port, so the discovery file must name the one it gave.
  process.env.BURROWLY_IPC_BIND = 'tcp://127.0.0.1:0';
  await startEcho();
  const endpoint = parseIpcEndpoint(readDiscovery().endpoint);
  assert.ok(endpoint.kind === 'tcp' && endpoint.port > 0);
  // Here end() closes the client's sending side right after the line, and the answer must still
  // arrive.
  assert.equal(await talk(socket => socket.end('{}\n')), echoOf('{}'));
});
