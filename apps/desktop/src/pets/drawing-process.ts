/**
 * Where pictures from outside are drawn. A few filters keep a computer drawing for days, a few bytes take gigabytes, and a
 * thread that draws can't be stopped: it would hold up all work with files, and even the program's end. So this happens in a
 * process of its own, which the system ends when it takes too much.
 */
import { fileURLToPath } from 'node:url';
import { drawingProcessName } from '../platform';

export interface DrawingLimits {
  /**
   * Of work, of all processors together: a busy computer takes longer for the same picture, and that is not the picture's fault.
   */
  seconds: number;
  /** Of memory that is used, beside the 30 of Node.js and the library. */
  megabytes: number;
}

/** For a whole atlas. A pet with a soft shadow in each of its frames needs 100. */
export const megabytesOfAtlas = 170;
/** That is asked for: threads ask for far more than they use. It holds where the process can't look at itself. */
const mostReservedMegabytes = 450;
const megabyte = 1024 ** 2;

/**
 * Filters take and leave layers as large as the whole picture, hundreds of times. Asking the system anew for each takes three
 * times as long as drawing, so those of an atlas stay with the process. Each thread would keep some of its own.
 */
const keepLayers = {
  MALLOC_ARENA_MAX: '1',
  MALLOC_MMAP_THRESHOLD_: `${12 * megabyte}`,
  MALLOC_TRIM_THRESHOLD_: `${96 * megabyte}`,
  UV_THREADPOOL_SIZE: '1',
  RAYON_NUM_THREADS: '1',
};

/** The command that runs a script, which may import `sharp`, and where to run it. */
export function drawingProcess(
  script: string,
  { seconds, megabytes }: DrawingLimits,
  ...args: string[]
): { command: string; args: string[]; cwd: string; env: NodeJS.ProcessEnv } {
  const limited = `
    process.title = '${drawingProcessName}';
    const [{ execFileSync }, { readFileSync }] = [await import('node:child_process'), await import('node:fs')];
    const own = Number(/VmData:\\s*(\\d+)/.exec(readFileSync('/proc/self/status', 'utf8'))[1]) * 1024;
    const limits = ['--cpu=${seconds}', '--data=' + (own + ${mostReservedMegabytes * megabyte})];
    execFileSync('prlimit', ['--pid=' + process.pid, ...limits]);
    const most = process.memoryUsage.rss() + ${megabytes * megabyte};
    setInterval(() => process.memoryUsage.rss() > most && process.kill(process.pid, 'SIGKILL'), 5).unref();`;
  const node = [process.execPath, '--input-type=module', '--eval', `{${limited}\n}\n${script}`];
  return {
    command: 'setpriv',
    args: ['--pdeathsig', 'KILL', ...node, ...args],
    // Its packages are found from there.
    cwd: fileURLToPath(new URL('.', import.meta.url)),
    env: { ...process.env, ...keepLayers },
  };
}
