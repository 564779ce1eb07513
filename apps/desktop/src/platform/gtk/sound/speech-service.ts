/**
 * The desktop's speech service, in a process of the program's own: what hangs in it ends with it, and a program that is killed
 * falls silent at once. Screen readers have theirs to themselves.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdirSync, rmSync } from 'node:fs';
import { createConnection, type Socket } from 'node:net';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { messageOf } from '../../../log';
import { SoundFailure } from '../../sound-failure';

export interface SpeechService {
  /** It runs until `talk` settles, at least. */
  use<T>(talk: (socket: Socket) => Promise<T>): Promise<T>;
  /** Whatever it says is silent at once. */
  end(): void;
}

/** It starts in a second, and takes 13 MB. */
const idleMs = 60_000;
const longestStartMs = 30_000;

export function createSpeechService(folder: string): SpeechService {
  const address = join(folder, 'socket');
  let service: ChildProcess | undefined;
  let users = 0;
  let idle: NodeJS.Timeout | undefined;

  function start(): ChildProcess {
    // The last one may not be quite gone yet.
    rmSync(folder, { recursive: true, force: true });
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const own = ['--socket-path', address, '--pid-file', join(folder, 'pid'), '--log-dir', folder];
    const quiet = ['--log-level', '1', '--timeout', '0'];
    const command = ['speech-dispatcher', '--run-single', '--communication-method', 'unix_socket'];
    const child = spawn('setpriv', ['--pdeathsig', 'KILL', ...command, ...own, ...quiet], {
      stdio: 'ignore',
    });
    const forget = () => {
      if (service === child) service = undefined;
    };
    child.once('exit', forget).once('error', forget).unref();
    return child;
  }

  function end(): void {
    service?.kill('SIGKILL');
    service = undefined;
  }

  async function connect(): Promise<Socket> {
    service ??= start();
    const current = service;
    const limit = setTimeout(end, longestStartMs);
    try {
      for (;;) {
        const attempt = await connectTo(address).catch((error: Error) => error);
        if (!(attempt instanceof Error)) return attempt;
        if (service !== current) throw new SoundFailure('none', messageOf(attempt));
        await delay(20);
      }
    } finally {
      clearTimeout(limit);
    }
  }

  return {
    async use(talk) {
      users++;
      clearTimeout(idle);
      try {
        return await talk(await connect());
      } finally {
        if (--users === 0) idle = setTimeout(end, idleMs).unref();
      }
    },
    end,
  };
}

function connectTo(address: string): Promise<Socket> {
  return new Promise((resolve, reject) => {
    const socket = createConnection(address);
    socket.once('connect', () => resolve(socket)).once('error', reject);
  });
}
