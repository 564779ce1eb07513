/** Where the local socket listens, and what clients are told about it. */
import { randomBytes } from 'node:crypto';
import { chmodSync, existsSync, lstatSync, mkdirSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { getSecureXdgRuntimeDir, type IpcEndpoint, ipv4Bytes, parseIpcEndpoint } from '@burrowly/client';
import { isProcessAlive } from '../../platform';

export interface IpcEndpointConfig {
  bindEndpoint: IpcEndpoint;
  advertisedEndpoint: string;
}

/**
 * A socket file in a folder that only this user can enter, or on Windows a pipe with a random name. TCP is opt-in,
 * for agents in a virtual machine or a container.
 */
export function getIpcEndpointConfig(): IpcEndpointConfig {
  // Read afresh at each call, and an empty variable counts as unset. A bind address decides for
  // TCP before the platform is looked at.
  const { BURROWLY_IPC_BIND: bind, BURROWLY_IPC_ENDPOINT: advertised } = process.env;
  if (bind) return tcpConfig(bind, advertised);
  if (advertised)
    throw new Error(
      'BURROWLY_IPC_ENDPOINT only controls the advertised discovery endpoint. Set BURROWLY_IPC_BIND to opt into TCP IPC listening.',
    );
  // The process id in the socket's name is what removeAbandonedSockets later reads to see whether
  // the owner still runs. For the pipe, 8 random bytes become 16 hex digits.
  const path =
    process.platform === 'win32'
      ? `\\\\.\\pipe\\burrowly-${randomBytes(8).toString('hex')}-${process.pid}`
      : join(privateSocketFolder(), `burrowly-${process.pid}.sock`);
  return { bindEndpoint: { kind: 'path', path }, advertisedEndpoint: path };
}

function tcpConfig(bind: string, advertised: string | undefined): IpcEndpointConfig {
  const bindEndpoint = parseIpcEndpoint(bind, { allowPortZero: true, allowNonLoopback: true });
  if (bindEndpoint.kind !== 'tcp')
    throw new Error(
      'BURROWLY_IPC_BIND only supports TCP endpoints (e.g., tcp://0.0.0.0:37645 or tcp://127.0.0.1:37645).',
    );
  validateBindHost(bindEndpoint.host);

  if (!advertised) {
    if (bindEndpoint.host === '0.0.0.0')
      throw new Error(
        'When BURROWLY_IPC_BIND is set to 0.0.0.0, you must also set BURROWLY_IPC_ENDPOINT to specify the advertised endpoint (e.g., the WSL host IP).',
      );
    return { bindEndpoint, advertisedEndpoint: bind };
  }

  const endpoint = parseIpcEndpoint(advertised, { allowNonLoopback: true });
  if (endpoint.kind !== 'tcp')
    throw new Error('BURROWLY_IPC_ENDPOINT must be a TCP endpoint when used with BURROWLY_IPC_BIND.');
  validateAdvertisedHost(endpoint.host);
  // Port 0 can't be compared, since the real port isn't known yet. Otherwise 37645 against 37645
  // passes and 37645 against 1 doesn't.
  if (bindEndpoint.port !== 0 && endpoint.port !== bindEndpoint.port)
    throw new Error(
      'BURROWLY_IPC_ENDPOINT must use the same port as BURROWLY_IPC_BIND unless BURROWLY_IPC_BIND uses port 0.',
    );
  return { bindEndpoint, advertisedEndpoint: advertised };
}

function validateBindHost(host: string): void {
  if (host !== '0.0.0.0' && !isPrivateOrLocalIpv4(host))
    throw new Error(
      `BURROWLY_IPC_BIND host ${host} is not a private/local IPv4 address. Only 0.0.0.0, loopback (127.0.0.1), private (10.x.x.x, 172.16-31.x.x, 192.168.x.x), or link-local (169.254.x.x) addresses are allowed.`,
    );
}

function validateAdvertisedHost(host: string): void {
  if (host === '0.0.0.0')
    throw new Error(
      'BURROWLY_IPC_ENDPOINT must specify a concrete IPv4 address (not 0.0.0.0) when used as the advertised endpoint.',
    );
  if (!isPrivateOrLocalIpv4(host))
    throw new Error(
      `Advertised endpoint host ${host} is not a private/local IPv4 address. Only loopback (127.0.0.1), private (10.x.x.x, 172.16-31.x.x, 192.168.x.x), or link-local (169.254.x.x) addresses are allowed.`,
    );
}

export function isPrivateOrLocalIpv4(host: string): boolean {
  const [a, b] = ipv4Bytes(host) ?? [0, 0];
  return (
    a === 127 ||
    a === 10 ||
    (a === 172 && b >= 16 && b <= 31) ||
    (a === 192 && b === 168) ||
    (a === 169 && b === 254)
  );
}

/**
 * The order matters: mkdirSync leaves an existing folder as it is, so its owner and mode are
 * checked afterwards, and files are deleted only once the folder is known to be the user's own.
 */
function privateSocketFolder(): string {
  const runtimeFolder = process.platform === 'linux' ? getSecureXdgRuntimeDir() : undefined;
  const folder = runtimeFolder ? join(runtimeFolder, 'burrowly') : `/tmp/burrowly-${process.getuid?.()}`;
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  ensurePrivateRuntimeDir(folder);
  removeAbandonedSockets(folder);
  return folder;
}

/** A program that was killed couldn't take its own along. */
function removeAbandonedSockets(folder: string): void {
  // Names that don't fit the pattern are left alone, and so are the sockets of other running
  // copies.
  for (const name of readdirSync(folder)) {
    const [, pid] = /^burrowly-(\d+)\.sock$/.exec(name) ?? [];
    if (pid && !isProcessAlive(Number(pid))) cleanupUnixSocket(join(folder, name));
  }
}

/** Anyone can make a folder in `/tmp` first, so look at what is really there. */
export function ensurePrivateRuntimeDir(folder: string): void {
  // lstat looks at a link itself rather than at what it leads to, so a link to a folder is refused
  // here.
  const before = lstatSync(folder);
  if (!before.isDirectory()) throw new Error(`Burrowly IPC runtime path is not a safe directory: ${folder}`);
  if (process.getuid && before.uid !== process.getuid())
    throw new Error(`Burrowly IPC runtime directory is not owned by the current user: ${folder}`);
  // Tightens a folder of our own that was too open, say 755. A failed chmod is not reported here:
  // the mode is read again below, and anything but 700 throws.
  attempt(() => chmodSync(folder, 0o700));
  if ((lstatSync(folder).mode & 0o777) !== 0o700)
    throw new Error(`Burrowly IPC runtime directory is not private: ${folder}`);
}

/** A socket file left by a crash would make listening fail. */
export function cleanupUnixSocket(endpoint: string): void {
  if (isSocketFile(endpoint)) attempt(() => rmSync(endpoint, { force: true }));
}

/**
 * Mode 600 leaves reading and writing to the owner. TCP addresses and Windows pipes have no such
 * file and are skipped.
 */
export function protectUnixSocket(endpoint: string): void {
  if (isSocketFile(endpoint)) attempt(() => chmodSync(endpoint, 0o600));
}

/** Nobody can connect any more, though the program listens still. */
export const isSocketGone = (endpoint: string): boolean => isSocketFile(endpoint) && !existsSync(endpoint);

const isSocketFile = (endpoint: string) => process.platform !== 'win32' && !endpoint.startsWith('tcp://');

function attempt(action: () => void): void {
  try {
    action();
  } catch {
    // What follows tells whether it mattered.
  }
}
