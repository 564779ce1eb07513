/*
 * Checks getIpcEndpointConfig through environment variables and real folders on disk. A table of
 * bind and advertise settings covers TCP: each row gives either the whole config or the error
 * message to match. A longer test then takes the socket path through a series of folder states,
 * where each step starts from what the one before left behind. Both kinds change process.env, so
 * it is put back after each test.
 */
import assert from 'node:assert/strict';
import { chmodSync, existsSync, mkdtempSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, test } from 'node:test';
import { getIpcEndpointConfig } from './endpoint-config';

/**
 * A copy, because process.env itself changes with every assignment and could not serve as its own
 * backup.
 */
const environment = { ...process.env };
afterEach(() => {
  process.env = { ...environment };
});

const bound = (host: string, port: number, advertisedEndpoint: string) => ({
  bindEndpoint: { kind: 'tcp', host, port },
  advertisedEndpoint,
});

// With bind port 0 the advertised port is free, here 1; with bind port 37645 the same advertised
// port 1 is refused.
for (const [BURROWLY_IPC_BIND, BURROWLY_IPC_ENDPOINT, expected] of [
  ['tcp://127.0.0.1:0', '', bound('127.0.0.1', 0, 'tcp://127.0.0.1:0')],
  ['tcp://0.0.0.0:37645', 'tcp://10.0.0.2:37645', bound('0.0.0.0', 37645, 'tcp://10.0.0.2:37645')],
  ['tcp://0.0.0.0:0', 'tcp://10.0.0.2:1', bound('0.0.0.0', 0, 'tcp://10.0.0.2:1')],
  ['tcp://0.0.0.0:37645', '', /must also set BURROWLY_IPC_ENDPOINT/],
  ['tcp://0.0.0.0:37645', 'tcp://0.0.0.0:37645', /concrete IPv4 address \(not 0\.0\.0\.0\)/],
  ['tcp://0.0.0.0:37645', 'tcp://10.0.0.2:1', /same port/],
  ['tcp://0.0.0.0:37645', 'tcp://8.8.8.8:37645', /^Advertised endpoint host 8\.8\.8\.8 is not/],
  ['tcp://0.0.0.0:37645', '/run/pipe', /must be a TCP endpoint/],
  ['', 'tcp://127.0.0.1:37645', /only controls the advertised discovery endpoint/],
  ['/run/burrowly.sock', '', /only supports TCP endpoints/],
  ['tcp://8.8.8.8:1', '', /BURROWLY_IPC_BIND host 8\.8\.8\.8 is not/],
  ['tcp://127.0.0.1', '', /port is invalid/],
  ['tcp://localhost:1', '', /host must be a valid IPv4 address/],
  ['tcp://127.0.0.01:1', '', /host must be a valid IPv4 address/],
  ['tcp://me:pw@127.0.0.1:1', '', /no credentials/],
  ['x'.repeat(241), '', /length is invalid/],
] as const)
  test(`bind ${BURROWLY_IPC_BIND.slice(0, 30)}, advertise ${BURROWLY_IPC_ENDPOINT}`, () => {
    Object.assign(process.env, { BURROWLY_IPC_BIND, BURROWLY_IPC_ENDPOINT });
    // Given as `message`, the pattern is held against the message alone, so `^Advertised` can
    // match at its start.
    if (expected instanceof RegExp) assert.throws(getIpcEndpointConfig, { message: expected });
    else assert.deepEqual(getIpcEndpointConfig(), expected);
  });

test('the socket lies in the runtime folder only when that is private', () => {
  const runtime = mkdtempSync(join(tmpdir(), 'burrowly-run-'));
  const socketPath = () => getIpcEndpointConfig().advertisedEndpoint;
  process.env.XDG_RUNTIME_DIR = runtime;
  assert.equal(socketPath(), join(runtime, 'burrowly', `burrowly-${process.pid}.sock`));

  // No process gets so high a number.
  const [abandoned, used] = [2 ** 30, process.ppid].map(pid =>
    join(runtime, 'burrowly', `burrowly-${pid}.sock`),
  );
  // Only now, as the first call to socketPath made the folder these go into. The parent process is
  // sure to be running, so its file must stay.
  for (const path of [abandoned, used] as string[]) writeFileSync(path, '');
  socketPath();
  assert.deepEqual(
    [abandoned, used].map(path => existsSync(path as string)),
    [false, true],
  );

  // Once others can enter the runtime folder, it is passed over for the one in `/tmp` named after
  // the user id.
  chmodSync(runtime, 0o755);
  assert.equal(socketPath(), `/tmp/burrowly-${process.getuid?.()}/burrowly-${process.pid}.sock`);

  chmodSync(runtime, 0o700);
  chmodSync(join(runtime, 'burrowly'), 0o755);
  socketPath();
  assert.equal(statSync(join(runtime, 'burrowly')).mode & 0o777, 0o700, 'others are shut out');
  rmSync(join(runtime, 'burrowly'), { recursive: true });
  // The link leads to a real folder, yet must be refused, since a link could point anywhere.
  symlinkSync(tmpdir(), join(runtime, 'burrowly'));
  assert.throws(socketPath, /not a safe directory/);
  rmSync(runtime, { recursive: true });
});
