/** Finds the program that shows pets on the layer shell, and starts one for each of them. */
import { type ChildProcess, spawn } from 'node:child_process';
import { accessSync, constants, existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Log } from '../log';
import {
  type ApplicationPaths,
  isProcessAlive,
  type OffscreenWindow,
  type Point,
  type Size,
} from '../platform';
import { type LayerShellSurface, startLayerShellSurface } from './layer-shell-surface';

export interface LayerShell {
  isLayerShellHelperAvailable(): boolean;
  /** Before its page loads anything. Throws where no helper can be started. */
  adoptPetWindowForLayerShell(offscreen: OffscreenWindow, position: Point): LayerShellSurface;
}

type Deps = {
  paths: Pick<ApplicationPaths, 'application' | 'resources'>;
  environment: NodeJS.ProcessEnv;
  log: Log;
};

const name = 'burrowly-wayland-helper';
const socketPrefix = 'burrowly-wayland-';

/**
 * The folder and the last socket number live in this closure, so all pets adopted through one
 * layer shell share them.
 */
export function createLayerShell({ paths, environment, log }: Deps): LayerShell {
  let runtimeDir: string | undefined;
  let lastSocket = 0;

  function resolveHelperBinaryPath(): string | undefined {
    // A path set in the environment replaces both usual places. If nothing exists there, the
    // helper counts as missing and no other place is tried.
    const candidates = environment.BURROWLY_WAYLAND_HELPER
      ? [environment.BURROWLY_WAYLAND_HELPER]
      : [join(paths.application, 'native', name, 'target', 'release', name), join(paths.resources, name)];
    return candidates.find(existsSync);
  }

  /** Two pets may come in one millisecond. */
  function nextSocketPath(): string {
    // The folder is looked up for the first socket and then kept, so asking whether a helper is
    // available neither creates nor tidies anything.
    runtimeDir ??= resolveRuntimeDir(environment);
    // If the clock reads 1000 twice, the first socket gets 1000 and the second 1001. The number
    // also keeps rising when the clock is set back.
    lastSocket = Math.max(Date.now(), lastSocket + 1);
    return join(runtimeDir, `${socketPrefix}${process.pid}-${lastSocket}.sock`);
  }

  function spawnHelper(
    helperPath: string,
    socketPath: string,
    { width, height }: Size,
    { x, y }: Point,
  ): ChildProcess | undefined {
    const options = { socket: socketPath, width, height, x, y };
    const args = Object.entries(options).flatMap(([option, value]) => [`--${option}`, `${value}`]);
    let helper: ChildProcess;
    try {
      // The program started below is setpriv, so a helper that cannot be executed would not make
      // spawn itself fail. This check finds that out beforehand.
      accessSync(helperPath, constants.X_OK);
      // The kernel ends it with this process, also when it hangs and hears nothing.
      helper = spawn('setpriv', ['--pdeathsig', 'KILL', helperPath, ...args], {
        env: environment,
        stdio: ['ignore', 'ignore', 'pipe'],
      });
    } catch (error) {
      log.error('pet.wayland', 'failed to spawn helper', error);
      return undefined;
    }
    // A missing setpriv is reported by this event after spawn has returned. Without a listener,
    // Node would throw it as an uncaught exception.
    helper.on('error', error => log.error('pet.wayland', 'helper process error', error));
    helper.once('exit', (code, signal) => log.info('pet.wayland', 'helper process exited', { code, signal }));
    helper.stderr?.setEncoding('utf8').on('data', (chunk: string) => {
      for (const line of chunk.split('\n'))
        if (line.trim()) log.debug('pet.wayland', 'helper stderr', { line: line.trim() });
    });
    // No pid means that the process never started. The caller gets undefined, and the reason is
    // logged by the listener above.
    return helper.pid === undefined ? undefined : helper;
  }

  return {
    isLayerShellHelperAvailable: () => resolveHelperBinaryPath() !== undefined,
    adoptPetWindowForLayerShell(offscreen, position) {
      const helperPath = resolveHelperBinaryPath();
      if (!helperPath) throw new Error(`${name} binary not found`);
      const socketPath = nextSocketPath();
      const surface = startLayerShellSurface({
        offscreen,
        position,
        socketPath,
        log,
        isOwnHelper: !environment.BURROWLY_WAYLAND_HELPER,
        // Program and socket are settled here; size and place come from whoever calls this.
        spawnHelper: (size, place) => spawnHelper(helperPath, socketPath, size, place),
      });
      if (!surface) throw new Error(`failed to spawn ${helperPath}`);
      const { width, height } = offscreen.window.getBounds();
      log.debug('pet.wayland', 'layer-shell surface adopted', {
        window: offscreen.window.id,
        ...position,
        width,
        height,
        socketPath,
      });
      return surface;
    },
  };
}

/** Where the sockets lie. What a killed program has left there goes. */
function resolveRuntimeDir({ XDG_RUNTIME_DIR }: NodeJS.ProcessEnv): string {
  if (!XDG_RUNTIME_DIR) {
    const folder = mkdtempSync(join(tmpdir(), socketPrefix));
    // Exit listeners cannot wait for anything asynchronous, hence the synchronous removal.
    process.once('exit', () => rmSync(folder, { recursive: true, force: true }));
    return folder;
  }
  for (const file of readdirSync(XDG_RUNTIME_DIR)) {
    // parseInt stops at the hyphen: "burrowly-wayland-4711-1000.sock" gives 4711. Foreign files
    // give 0, and a name without a number gives NaN; neither is greater than 0, so both stay.
    const pid = file.startsWith(socketPrefix) ? Number.parseInt(file.slice(socketPrefix.length), 10) : 0;
    if (pid > 0 && !isProcessAlive(pid)) rmSync(join(XDG_RUNTIME_DIR, file), { force: true });
  }
  return XDG_RUNTIME_DIR;
}
