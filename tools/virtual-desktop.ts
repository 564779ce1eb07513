/**
 * A desktop of its own: display, window manager, compositor, session bus and an empty home, which all end with it.
 *
 *     npm run desktop -- xterm
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { randomInt } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import x11 from 'x11';
import { ensureTestPackages } from './setup.mjs';

export interface VirtualDesktop {
  /** The environment for programs that shall run on it. */
  readonly env: NodeJS.ProcessEnv;
  stop(): Promise<void>;
}

export type VirtualDesktopOptions = { width?: number; height?: number; windowManager?: boolean };

export async function startVirtualDesktop({
  width = 1920,
  height = 1080,
  windowManager = true,
}: VirtualDesktopOptions = {}): Promise<VirtualDesktop> {
  const home = mkdtempSync(join(tmpdir(), 'burrowly-desktop-'));
  const running: ChildProcess[] = [];
  const env = environmentIn(home);

  /** Ends with this process, whatever becomes of it. */
  function start(program: string, args: string[]): ChildProcess {
    const child = spawn('setpriv', ['--pdeathsig', 'TERM', program, ...args], {
      env,
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    });
    running.push(child);
    return child;
  }

  /**
   * Desktops look for a free number from 0 on, and take the socket of a server away that has no lock, as one that chooses
   * its number itself. So it gets one far from theirs, and another where that is taken.
   */
  async function startServer(screen: string, triesLeft = 5): Promise<string> {
    const display = `:${randomInt(1_000, 50_000)}`;
    const options = ['-displayfd', '3', '-screen', '0', screen, '-nolisten', 'tcp', '-noreset'];
    try {
      return await firstLine(start('Xvfb', [display, ...options]));
    } catch (error) {
      if (triesLeft === 0) throw error;
      return startServer(screen, triesLeft - 1);
    }
  }

  async function stop(): Promise<void> {
    for (const child of running.reverse()) await ended(child);
    rmSync(home, { recursive: true, force: true, maxRetries: 5 });
  }

  try {
    env.DISPLAY = `:${await startServer(`${width}x${height}x24`)}`;
    const address = `--address=unix:path=${join(home, 'run', 'bus')}`;
    const bus = start('dbus-daemon', ['--session', '--nofork', address, '--print-address=3']);
    env.DBUS_SESSION_BUS_ADDRESS = await firstLine(bus);
    if (windowManager) {
      start('openbox', []);
      start('picom', ['--config', '/dev/null', '--backend', 'xrender']);
      await managedDisplay(env.DISPLAY);
    }
  } catch (error) {
    await stop();
    throw error;
  }
  return { env, stop };
}

function environmentIn(home: string): NodeJS.ProcessEnv {
  const runtime = join(home, 'run');
  mkdirSync(runtime, { mode: 0o700 });
  const env: NodeJS.ProcessEnv = {
    ...process.env,
    HOME: home,
    XDG_RUNTIME_DIR: runtime,
    XDG_SESSION_TYPE: 'x11',
    // Every machine has it, and it knows every sign.
    LC_ALL: 'C.UTF-8',
    // Nothing here reads the screen, and the service would start with the first window.
    NO_AT_BRIDGE: '1',
    GDK_BACKEND: 'x11',
  };
  for (const name of Object.keys(env))
    if (
      /^(XDG_(CONFIG|DATA|CACHE|STATE)_HOME|XDG_CURRENT_DESKTOP|WAYLAND_DISPLAY|XAUTHORITY|LANGUAGE)$/.test(
        name,
      )
    )
      delete env[name];
  return env;
}

function firstLine(child: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    let text = '';
    (child.stdio[3] as Readable).setEncoding('utf8').on('data', (chunk: string) => {
      text += chunk;
      if (text.includes('\n')) resolve(text.slice(0, text.indexOf('\n')));
    });
    const failed = (reason: unknown) => reject(new Error(`${child.spawnargs[3]} did not start: ${reason}`));
    child.once('error', failed).once('exit', failed);
  });
}

/** Waits until windows are managed and may be transparent. */
async function managedDisplay(display: string): Promise<void> {
  for (const owner of ['WM_S0', '_NET_WM_CM_S0'])
    for (const end = Date.now() + 60_000; !(await hasOwner(display, owner)); await sleep(20))
      if (Date.now() > end) throw new Error(`${display} has no ${owner} after a minute`);
}

function hasOwner(display: string, selection: string): Promise<boolean> {
  return new Promise((resolve, reject) => {
    x11.createClient({ display, shm: false }, (error, answer) => {
      if (error) return reject(error);
      const { client } = answer;
      // All connections of a process keep names in one table, yet each display has its own numbers for them.
      client.atoms = { ...client.atoms };
      client.InternAtom(false, selection, (_, atom) =>
        client.GetSelectionOwner(atom, (_, owner) => {
          client.terminate();
          resolve(owner !== 0);
        }),
      );
    });
  });
}

/** The X server takes its socket and its lock along only when it may end by itself. */
function ended(child: ChildProcess): Promise<void> {
  if (child.exitCode !== null || child.signalCode !== null || !child.pid) return Promise.resolve();
  return new Promise(resolve => {
    const patience = setTimeout(() => child.kill('SIGKILL'), 10_000);
    child.once('exit', () => {
      clearTimeout(patience);
      resolve();
    });
    child.kill('SIGTERM');
  });
}

/** Runs a command on a desktop made for it, and answers its exit code. */
export async function runOnVirtualDesktop(
  command: string[],
  options?: VirtualDesktopOptions,
): Promise<number> {
  const [program, ...args] = command as [string, ...string[]];
  await ensureTestPackages();
  const desktop = await startVirtualDesktop(options);
  const child = spawn('setpriv', ['--pdeathsig', 'TERM', program, ...args], {
    env: desktop.env,
    stdio: 'inherit',
  });
  const forward = (signal: NodeJS.Signals) => child.kill(signal);
  process.on('SIGINT', forward).on('SIGTERM', forward);
  const code = await new Promise<number>(resolve => {
    child.once('error', error => {
      console.error(error.message);
      resolve(127);
    });
    child.once('exit', (code, signal) => resolve(code ?? (signal ? 1 : 0)));
  });
  process.off('SIGINT', forward).off('SIGTERM', forward);
  await desktop.stop();
  return code;
}

if (process.argv[1] && import.meta.url === pathToFileURL(process.argv[1]).href) {
  const command = process.argv.slice(2);
  if (command.length === 0) {
    console.error('Usage: npm run desktop -- <command> [arguments]');
    process.exit(2);
  }
  process.exit(await runOnVirtualDesktop(command));
}
