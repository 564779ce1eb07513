/** A Wayland desktop without a screen, for tests, with somebody who moves its pointer. It is sway, which runs for anybody but root. */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Size } from '../platform';
import { connectToWayland, firstObject, type WaylandClient } from './wayland-client';

export interface WaylandDesktop {
  /** For programs that shall run on it, beside what the process has. */
  readonly env: {
    WAYLAND_DISPLAY: string;
    SWAYSOCK: string;
    XDG_SESSION_TYPE: 'wayland';
    GDK_BACKEND: 'wayland';
  };
  readonly processId: number;
  readonly pointer: Pointer;
  /** Such as `output HEADLESS-1 scale 2`. */
  tell(command: string): void;
  stop(): Promise<void>;
}

export interface Pointer {
  move(x: number, y: number): void;
  hold(button?: 'left' | 'right' | 'middle'): void;
  letGo(button?: 'left' | 'right' | 'middle'): void;
}

const size = { width: 1600, height: 1000 };

/** Its monitors stand side by side. */
export async function startWaylandDesktop({ monitors = 1 } = {}): Promise<WaylandDesktop> {
  // Into the tests' own folder of temporary files nobody else gets.
  const home = mkdtempSync('/tmp/burrowly-sway-');
  const settings = join(home, 'settings');
  writeFileSync(settings, `output * resolution ${size.width}x${size.height}\nxwayland disable\n`);
  const nobody = ['--reuid', 'nobody', '--regid', 'nogroup', '--clear-groups'];
  const isRoot = process.getuid?.() === 0;
  if (isRoot) execFileSync('chown', ['-R', 'nobody:nogroup', home]);
  // Ended by its parent's end as well. What it had set in that respect goes with its user, so it is set after.
  const sway = spawn(
    'setpriv',
    [...(isRoot ? nobody : []), 'setpriv', '--pdeathsig', 'TERM', 'sway', '--config', settings],
    {
      env: {
        PATH: process.env.PATH,
        HOME: home,
        XDG_RUNTIME_DIR: home,
        WLR_BACKENDS: 'headless',
        WLR_HEADLESS_OUTPUTS: `${monitors}`,
        WLR_LIBINPUT_NO_DEVICES: '1',
        WLR_RENDERER: 'pixman',
      },
      stdio: 'ignore',
    },
  );
  const stop = async () => {
    await ended(sway);
    rmSync(home, { recursive: true, force: true, maxRetries: 5 });
  };

  try {
    const display = await socketIn(home, /^wayland-\d+$/, sway);
    const control = await socketIn(home, /^sway-ipc\./, sway);
    return {
      env: {
        WAYLAND_DISPLAY: display,
        SWAYSOCK: control,
        XDG_SESSION_TYPE: 'wayland',
        GDK_BACKEND: 'wayland',
      },
      processId: sway.pid as number,
      pointer: await createPointer(display, { ...size, width: size.width * monitors }),
      tell: command => void execFileSync('swaymsg', ['--socket', control, command]),
      stop,
    };
  } catch (error) {
    await stop();
    throw error;
  }
}

async function socketIn(folder: string, name: RegExp, owner: ChildProcess): Promise<string> {
  for (const end = Date.now() + 60_000; Date.now() < end; await sleep(20)) {
    const found = readdirSync(folder).find(file => name.test(file));
    if (found && existsSync(join(folder, found))) return join(folder, found);
    if (owner.exitCode !== null || owner.signalCode !== null) break;
  }
  throw new Error('Sway did not start');
}

async function ended(child: ChildProcess): Promise<void> {
  if (child.exitCode !== null || child.signalCode !== null || !child.pid) return;
  child.kill('SIGTERM');
  await once(child, 'exit');
}

// Pointer

/** As Linux numbers them. */
const buttons = { left: 0x110, right: 0x111, middle: 0x112 };
const managerName = 'zwlr_virtual_pointer_manager_v1';
const [manager, pointer] = [firstObject, firstObject + 1];

/** A device of its own. */
async function createPointer(path: string, desktop: Size): Promise<Pointer> {
  const send = await new Promise<WaylandClient['send']>((resolve, reject) => {
    const { socket, send } = connectToWayland(path, {
      offered(name, bind) {
        if (name !== managerName) return;
        bind(manager);
        send(manager, 0, 0, pointer);
        resolve(send);
      },
    });
    socket.on('error', reject);
  });

  const now = () => Math.floor(performance.now()) >>> 0;
  const act = (operation: number, ...words: number[]) => {
    send(pointer, operation, now(), ...words);
    send(pointer, 4);
  };
  return {
    move: (x, y) => act(1, x, y, desktop.width, desktop.height),
    hold: (button = 'left') => act(2, buttons[button], 1),
    letGo: (button = 'left') => act(2, buttons[button], 0),
  };
}
