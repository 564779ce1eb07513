/** One instance for each user-data folder. A later one hands its arguments over and leaves. */
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, ftruncateSync, mkdirSync, openSync, readFileSync, rmSync, writeSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { hostname } from 'node:os';
import { basename } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { getSecureXdgRuntimeDir } from '@burrowly/client';
import { isRecord } from '../../../protocol/check';
import { saveOnlyIn } from '../../files';
import type { ReportFailure } from '../emitter';
import type { OtherInstance } from '../platform';

type Deps = { heard(args: string[]): void; report: ReportFailure };

const handOverWithinMs = 5_000;
const glanceMs = 500;
const longestHandOver = 1024 * 1024;

export const instanceLock = (userData: string): string => `${userData}/instance.lock`;

/** Where a home keeps each computer's locks to itself, the shared one names only the instance that started last. */
const computersOwnLock = (userData: string): string =>
  `${userData}/instance-${encodeURIComponent(hostname())}.lock`;

export async function claimInstance(
  userData: string,
  args: readonly string[],
  { heard, report }: Deps,
): Promise<OtherInstance | undefined> {
  mkdirSync(userData, { recursive: true, mode: 0o700 });
  // Through the folder's descriptor, since a socket's path must be short.
  const folder = `/proc/self/fd/${openSync(userData, 'r')}`;
  // A home may be on several computers at once, and none hears what is told to another's socket.
  const places = [`${folder}/instance-${encodeURIComponent(hostname())}.sock`, ...besideHome(userData)];
  const here = { host: hostname(), x11: screenOf(process.env.DISPLAY), wayland: process.env.WAYLAND_DISPLAY };
  if (!lock(instanceLock(userData), here)) {
    const ownLock = computersOwnLock(userData);
    const there = readPlace(isLocked(ownLock) ? ownLock : instanceLock(userData));
    const isOnThisComputer = !there.host || there.host === here.host;
    if (isOnThisComputer && isOtherDesktop(here, there)) return { answers: false, where: 'other desktop' };
    // One that was started before an upgrade.
    const sockets = [...places, `${folder}/instance.sock`];
    try {
      await handOver(sockets, args, isOnThisComputer ? handOverWithinMs : glanceMs);
      return { answers: true };
    } catch (error) {
      report('the running instance does not answer', error);
      return { answers: false, where: isOnThisComputer ? 'here' : { host: there.host as string } };
    }
  }
  lock(computersOwnLock(userData), here);
  saveOnlyIn(userData, basename(instanceLock(userData)));
  const server = createServer(connection => {
    let text = '';
    connection.setEncoding('utf8').on('data', (chunk: string) => {
      text += chunk;
      if (text.length > longestHandOver) connection.destroy();
      if (!text.endsWith('\n')) return;
      connection.end('\n');
      const later: unknown = parsed(text);
      if (Array.isArray(later)) heard(later.map(String));
    });
    connection.on('error', error => report('a later instance left early', error));
  });
  await listenAtFirst(places, server).catch(error => report('later instances are not heard', error));
  server.on('error', error => report('later instances are not heard', error)).unref();
  return undefined;
}

/** For homes that take no sockets, as over sshfs. */
function besideHome(userData: string): string[] {
  const folder = getSecureXdgRuntimeDir();
  const name = createHash('sha256').update(userData).digest('hex').slice(0, 16);
  return folder ? [`${folder}/burrowly-instance-${name}.sock`] : [];
}

async function listenAtFirst([place, ...others]: readonly string[], server: Server): Promise<void> {
  try {
    rmSync(place as string, { force: true });
    await once(server.listen(place), 'listening');
  } catch (error) {
    if (others.length === 0) throw error;
    await listenAtFirst(others, server);
  }
}

/** Where an instance runs. It stands in the lock. */
interface Place {
  host?: string;
  x11?: string | undefined;
  wayland?: string | undefined;
}

/** `:0.1` is the second screen of the desktop `:0`. */
const screenOf = (display: string | undefined) => display?.replace(/\.\d+$/, '');

/**
 * Somebody may be logged in twice: here, and from afar. The X display tells, since the systemd of both logins hands on one
 * `WAYLAND_DISPLAY`, and desktops with different runtime folders call theirs the same.
 */
function isOtherDesktop(here: Place, there: Place): boolean {
  const name = here.x11 && there.x11 ? 'x11' : 'wayland';
  return Boolean(here[name] && there[name]) && here[name] !== there[name];
}

function readPlace(path: string): Place {
  const place = parsed(readFileSync(path, 'utf8'));
  return isRecord(place) ? place : {};
}

/** The kernel frees the lock with this process, however it ends, and lets no two take it at once. */
function lock(path: string, here: Place): boolean {
  const file = openSync(path, 'a', 0o600);
  const { status, error } = spawnSync('flock', ['--nonblock', '3'], {
    stdio: ['ignore', 'ignore', 'ignore', file],
  });
  if (error) throw error;
  if (status !== 0) return false;
  ftruncateSync(file);
  process.once('exit', () => ftruncateSync(file));
  writeSync(file, JSON.stringify(here));
  return true;
}

const isLocked = (path: string): boolean =>
  existsSync(path) && spawnSync('flock', ['--nonblock', path, 'true']).status !== 0;

/** The other one may still be starting. */
async function handOver(sockets: string[], args: readonly string[], withinMs: number): Promise<void> {
  const end = Date.now() + withinMs;
  for (;;)
    try {
      return await Promise.any(sockets.map(socket => send(socket, args, end - Date.now())));
    } catch (error) {
      if (Date.now() >= end) throw (error as AggregateError).errors[0];
      await sleep(50);
    }
}

function send(socket: string, args: readonly string[], withinMs: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const connection = connect(socket);
    connection.setTimeout(Math.max(withinMs, 1), () => connection.destroy(new Error('no answer in time')));
    connection.once('connect', () => connection.write(`${JSON.stringify(args)}\n`));
    connection.once('data', () => {
      connection.destroy();
      resolve();
    });
    connection.once('error', reject);
    connection.once('close', () => reject(new Error('no answer')));
  });
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
