/** One instance for each user-data folder. A later one hands its arguments over and leaves. */
import { spawnSync } from 'node:child_process';
import { mkdirSync, openSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import type { ReportFailure } from '../emitter';

type Deps = { heard(args: string[]): void; report: ReportFailure };

const handOverWithinMs = 5_000;
const longestHandOver = 1024 * 1024;

export const instanceLock = (userData: string): string => `${userData}/instance.lock`;

export async function claimInstance(
  userData: string,
  args: readonly string[],
  { heard, report }: Deps,
): Promise<boolean> {
  mkdirSync(userData, { recursive: true, mode: 0o700 });
  // Through the folder's descriptor, since a socket's path must be short.
  const socket = `/proc/self/fd/${openSync(userData, 'r')}/instance.sock`;
  if (!lock(instanceLock(userData))) {
    await handOver(socket, args).catch(error => report('the running instance does not answer', error));
    return false;
  }
  rmSync(socket, { force: true });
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
  server.on('error', error => report('later instances are not heard', error));
  await new Promise<void>(resolve => {
    server.once('error', () => resolve()).listen(socket, resolve);
  });
  server.unref();
  return true;
}

/** The kernel frees the lock with this process, however it ends, and lets no two take it at once. */
function lock(path: string): boolean {
  const file = openSync(path, 'a', 0o600);
  const { status, error } = spawnSync('flock', ['--nonblock', '3'], {
    stdio: ['ignore', 'ignore', 'ignore', file],
  });
  if (error) throw error;
  return status === 0;
}

/** The other one may still be starting. */
async function handOver(socket: string, args: readonly string[]): Promise<void> {
  const end = Date.now() + handOverWithinMs;
  for (;;)
    try {
      return await send(socket, args, end - Date.now());
    } catch (error) {
      if (Date.now() > end) throw error;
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
