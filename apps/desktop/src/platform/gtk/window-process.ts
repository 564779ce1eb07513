/**
 * Starts the window process, talks to it, and starts it again when it ends or falls silent. Whoever uses it keeps what
 * the process must know, and tells it anew in `started`.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { readdirSync, rmSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { Duplex } from 'node:stream';
import {
  answered,
  type Order,
  ping,
  type Question,
  type Report,
  type StartOptions,
  windowsReady,
} from '../../../protocol/window-process';
import { isDisplayThere } from '../../display-socket';
import { type Log, messageOf } from '../../log';
import { withoutLostRuntimeFolder } from '../../session-folders';
import { gjsScript } from './gjs-script';
import { hasGraphicsCard } from './graphics-card';

export interface WindowProcess {
  /** The display backend that it really uses. */
  backend(): 'x11' | 'wayland';
  processId(): number | undefined;
  /** Counts the starts. Numbers that a process gave out mean nothing to the next one. */
  run(): number;
  /** Dropped while no process runs. */
  order<P extends readonly unknown[]>(order: Order<P>, ...params: P): void;
  ask<P extends readonly unknown[], R>(question: Question<P, R>, ...params: P): Promise<R>;
  on<P extends readonly unknown[]>(report: Report<P>, listener: (...params: P) => void): void;
  /** Settles when the process has reported for the first time. */
  start(): Promise<void>;
  stop(): void;
}

type Deps = {
  script: string;
  options: StartOptions;
  displayBackend: string | undefined;
  log: Log;
  /** Every time the process runs: the moment to tell it everything. */
  started(): void;
  /** It ended by itself, and a new one is on its way. */
  lost(reason: string): void;
  /** The display is gone for good. */
  gaveUp(reason: string): void;
};

class WindowProcessGone extends Error {
  constructor() {
    super('The window process is gone');
  }
}

/** A dialog or menu goes with its process, and nobody has chosen anything then. */
export function nobodyChose(error: unknown): null {
  if (error instanceof WindowProcessGone) return null;
  throw error;
}

const pingEveryMs = 5_000;
const longestSilenceMs = 10_000;
/** Slow machines take a few seconds. */
const longestStartMs = 30_000;
/** How long each new try waits while the last ones did not live. The last pause stays. */
const retryAfterMs = [0, 250, 1_000, 3_000, 6_000, 15_000, 30_000];
/** Whoever starts the program doesn't wait for ever. */
const firstTries = 5;

/** The exit code of a window process that found no display. */
const noDisplay = 3;

type Call = {
  resolve(value: unknown): void;
  reject(error: Error): void;
  answerFits(value: unknown): boolean;
};

export function createWindowProcess(deps: Deps): WindowProcess {
  const { log } = deps;
  const listeners = new Map<string, (params: unknown) => void>();
  const calls = new Map<number, Call>();
  let child: ChildProcess | undefined;
  let pipe: Duplex | undefined;
  let pinger: NodeJS.Timeout | undefined;
  let startLimit: NodeJS.Timeout | undefined;
  let backend: 'x11' | 'wayland' = 'x11';
  let waiting = '';
  let lastCall = 0;
  let run = 0;
  let failedStarts = 0;
  let isReady = false;
  let stopped = false;
  /** The desktop still names a bus for screen readers that went with the runtime folder. */
  let isReadersBusLost = false;
  let firstStart: { resolve(): void; reject(error: Error): void } | undefined;

  function launch(): void {
    run++;
    try {
      startProcess();
      deps.started();
    } catch (error) {
      // No file descriptor is free, or the disk refuses.
      const unfinished = child;
      ended(unfinished, messageOf(error));
      unfinished?.kill('SIGKILL');
    }
  }

  function startProcess(): void {
    // The kernel ends it with this process, also when it hangs and hears nothing.
    const command = [
      '--pdeathsig',
      'KILL',
      'gjs',
      '-m',
      gjsScript(deps.script),
      JSON.stringify(deps.options),
    ];
    const started = spawn('setpriv', command, {
      env: {
        // The caches of its compiler keep the first functions that they met, and with them pages that closed long ago.
        GJS_DISABLE_JIT: '1',
        ...plainCollecting,
        ...(hasGraphicsCard() ? {} : plainRendering),
        ...withoutLostRuntimeFolder(process.env),
        // The engine would end its process at each plugin. On this bus it finds no screen reader, and goes on.
        ...(isReadersBusLost && { AT_SPI_BUS_ADDRESS: process.env.DBUS_SESSION_BUS_ADDRESS }),
        ...(deps.displayBackend && { GDK_BACKEND: deps.displayBackend }),
      },
      stdio: ['ignore', 'ignore', 'pipe', 'pipe'],
    });
    child = started;
    started.once('error', error => ended(started, error.message));
    started.once('exit', (code, signal) =>
      ended(started, code === noDisplay ? 'no display answers' : (signal ?? `exit code ${code}`), code),
    );
    // Without a free descriptor it has none, and `error` follows.
    if (!started.stdio) return;
    startLimit = setTimeout(() => started.kill('SIGKILL'), longestStartMs);
    pipe = started.stdio[3] as Duplex;
    // Its end is told by `exit`.
    pipe.on('error', () => {});
    readLines(pipe, hear);
    if (started.stderr)
      readLines(started.stderr, line => {
        if (line) log.debug('platform', 'window process', { line });
        // Its last words, and the only sign.
        isReadersBusLost ||= line.includes('Failed to fully launch dbus-proxy');
      });
  }

  async function ended(which: ChildProcess | undefined, reason: string, code?: number | null): Promise<void> {
    if (which !== child) return;
    removeCageNotes(which?.pid);
    child = pipe = undefined;
    waiting = '';
    clearInterval(pinger);
    clearTimeout(startLimit);
    for (const { reject } of calls.values()) reject(new WindowProcessGone());
    calls.clear();
    if (stopped) return;

    log.warn('platform', 'window process ended', { reason, run });
    if (isReady) deps.lost(reason);
    isReady = false;
    // The display goes with the person's session, and the next one is somebody else's. One that has no room for another
    // window, or stands still, is there all the same.
    if (code === noDisplay && !(await isDisplayThere(process.env, deps.displayBackend))) {
      if (stopped) return;
      if (firstStart) firstStart.reject(new Error(`The window process does not start: ${reason}`));
      else deps.gaveUp(reason);
      return;
    }
    if (firstStart && failedStarts === firstTries)
      return firstStart.reject(new Error(`The window process does not start: ${reason}`));
    const pause = retryAfterMs[Math.min(failedStarts++, retryAfterMs.length - 1)] as number;
    setTimeout(() => stopped || launch(), pause);
  }

  function hear(line: string): void {
    try {
      const [name, params] = JSON.parse(line) as [string, unknown];
      listeners.get(name)?.(params);
    } catch (error) {
      log.error('platform', 'unreadable report', error, { line: line.slice(0, 200) });
    }
  }

  function on<P extends readonly unknown[]>(report: Report<P>, listener: (...params: P) => void): void {
    listeners.set(report.name, params => {
      if (report.fits(params)) listener(...params);
      else log.error('platform', 'unfit report', { name: report.name });
    });
  }

  /** All that one task orders leaves in one write, with what it settles, so that the other side wakes once. */
  function write(line: unknown[]): void {
    if (!pipe) return;
    if (!waiting)
      setImmediate(() => {
        pipe?.write(waiting);
        waiting = '';
      });
    waiting += `${JSON.stringify(line)}\n`;
  }

  function ask<P extends readonly unknown[], R>(question: Question<P, R>, ...params: P): Promise<R> {
    if (!pipe) return Promise.reject(new WindowProcessGone());
    const call = ++lastCall;
    write([question.name, params, call]);
    return new Promise((resolve, reject) => {
      calls.set(call, {
        resolve: value => resolve(value as R),
        reject,
        answerFits: question.answerFits,
      });
    });
  }

  on(answered, (number, fine, value) => {
    const call = calls.get(number);
    calls.delete(number);
    if (!call) return;
    if (!fine) call.reject(new Error(String(value)));
    else if (call.answerFits(value)) call.resolve(value);
    else call.reject(new Error('The window process gave an unfit answer'));
  });

  on(windowsReady, used => {
    backend = used;
    isReady = true;
    clearTimeout(startLimit);
    firstStart?.resolve();
    firstStart = undefined;
    pinger = setInterval(() => watchOver(child as ChildProcess), pingEveryMs);
  });

  /** A window process that hangs shows dead windows for ever, so it is ended. */
  function watchOver(watched: ChildProcess): void {
    const silence = setTimeout(() => {
      // This process may have been the busy one: let it read what has come meanwhile.
      setImmediate(() =>
        setImmediate(() => {
          if (!answeredInTime && watched === child) watched.kill('SIGKILL');
        }),
      );
    }, longestSilenceMs);
    let answeredInTime = false;
    ask(ping)
      .then(
        () => {
          failedStarts = 0;
        },
        () => {},
      )
      .finally(() => {
        answeredInTime = true;
        clearTimeout(silence);
      });
  }

  return {
    backend: () => backend,
    processId: () => child?.pid,
    run: () => run,
    order: (order, ...params) => write([order.name, params]),
    ask,
    on,
    start: () =>
      new Promise((resolve, reject) => {
        firstStart = { resolve, reject };
        launch();
      }),
    stop() {
      stopped = true;
      child?.kill('SIGKILL');
      removeCageNotes(child?.pid);
    },
  };
}

/** For each page's cage the engine makes a folder, by which the desktop would know it, and leaves it behind. */
function removeCageNotes(pid: number | undefined): void {
  const folder = join(process.env.XDG_RUNTIME_DIR ?? join(homedir(), '.cache'), '.flatpak');
  try {
    for (const name of readdirSync(folder))
      if (name.startsWith(`webkit-${pid}-`)) rmSync(join(folder, name), { recursive: true, force: true });
  } catch {
    // There are none, or they aren't ours to remove.
  }
}

/**
 * Where a graphics card is only emulated, pages are drawn for less without one: animated ones for a quarter less. The layers of
 * companions are still put together by the emulation. Their windows are small: threads cost more than they bring, here and there.
 * Each that paints keeps memory of its own.
 */
const plainRendering = {
  WEBKIT_SKIA_ENABLE_CPU_RENDERING: '1',
  WEBKIT_SKIA_CPU_PAINTING_THREADS: '0',
  LP_NUM_THREADS: '0',
};

/**
 * What pages have in memory is little. Each of the engine's collections would wake eight threads for it, over and over. And they would
 * come only when scripts have made objects of 32 MB, and pages would need more until then. Most would only look at what is new, while
 * messages and bubbles that have gone stay with all their styles.
 */
const plainCollecting = {
  JSC_numberOfGCMarkers: '1',
  JSC_largeHeapSize: '4000000',
  JSC_useGenerationalGC: '0',
};

function readLines(stream: NodeJS.ReadableStream, heard: (line: string) => void): void {
  let rest = '';
  stream.setEncoding('utf8').on('data', (chunk: string) => {
    // Only the new part is searched, or a long line would cost its length with every chunk.
    const [first = '', ...others] = chunk.split('\n');
    const lines = [rest + first, ...others];
    rest = lines.pop() ?? '';
    for (const line of lines) heard(line);
  });
}
