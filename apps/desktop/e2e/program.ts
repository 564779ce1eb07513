/** Runs the built program as a user would, with a home of its own, on the desktop that the tests run on. */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { type IpcMethod, type IpcParams, request } from '@burrowly/client';

const script = join(import.meta.dirname, '../dist/host/bootstrap.js');

export interface Home {
  readonly path: string;
  /** Where the program keeps its files. */
  readonly userData: string;
  launch(...args: string[]): Program;
  /** Ends what still runs, and removes everything. */
  remove(): Promise<void>;
}

export interface Program {
  readonly process: ChildProcess;
  /** Settles once the program has printed the text; the answer is all that it printed so far. */
  says(text: string): Promise<string>;
  /** Settles with the exit code. */
  readonly ended: Promise<number | null>;
}

/**
 * The plugins that come with the program speak and move the pet, so they stay out unless a test wants them. So does the
 * catalog of plugins.
 */
export function createHome({ hasOfficialPlugins = false } = {}): Home {
  const path = mkdtempSync(join(tmpdir(), 'burrowly-e2e-'));
  const programs: Program[] = [];
  // No test asks for the newest release.
  const env: NodeJS.ProcessEnv = { HOME: path, BURROWLY_GITHUB_REPOSITORY: 'nobody--here/burrowly' };
  if (!hasOfficialPlugins) env.BURROWLY_DEV_PLUGIN_ROOTS = mkdtempSync(join(path, 'no-plugins-'));
  return {
    path,
    userData: join(path, '.config/Burrowly'),
    launch(...args) {
      const program = launch(env, args);
      programs.push(program);
      return program;
    },
    async remove() {
      for (const { process: child, ended } of programs) {
        child.kill('SIGTERM');
        await ended;
      }
      // A picture that is being cut outlives the program for a moment. Only this `rm` lists folders anew.
      await rm(path, { recursive: true, force: true, maxRetries: 9 });
    },
  };
}

function launch(environment: NodeJS.ProcessEnv, args: string[]): Program {
  const { XDG_CONFIG_HOME: _, XDG_DATA_HOME: __, ...env } = process.env;
  const child = spawn(process.execPath, [script, ...args], {
    env: { ...env, ...environment },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  let output = '';
  const waiting = new Set<() => void>();
  for (const stream of [child.stdout, child.stderr])
    stream.setEncoding('utf8').on('data', (text: string) => {
      output += text;
      for (const look of waiting) look();
    });
  const ended = new Promise<number | null>(resolve => child.once('close', resolve));

  return {
    process: child,
    ended,
    says: text =>
      new Promise((resolve, reject) => {
        const look = () => {
          if (!output.includes(text)) return;
          waiting.delete(look);
          resolve(output);
        };
        waiting.add(look);
        look();
        void ended.then(code => reject(new Error(`ended with ${code} before it said "${text}":\n${output}`)));
      }),
  };
}

/** One request over the local socket. An installation takes its time on a busy machine. */
export const askProgram = <M extends IpcMethod>(method: M, params: IpcParams<M>) =>
  request(method, params, { timeoutMs: 120_000 });

/** Gives it the keyboard, too. */
export function isDialogOpen(title: string): boolean {
  try {
    execFileSync('xdotool', ['search', '--onlyvisible', '--name', `^${title}$`, 'windowactivate', '--sync'], {
      stdio: 'ignore',
    });
    return true;
  } catch {
    return false;
  }
}

/** One request to a program that was started with a capture session. */
export async function askCaptureSession(
  session: string,
  method: string,
  params: Record<string, unknown> = {},
): Promise<{ ok: boolean; result?: unknown; error?: string }> {
  const connection = connect(join(session, 'control.sock'));
  connection.write(`${JSON.stringify({ method, params })}\n`);
  return JSON.parse(await text(connection));
}
