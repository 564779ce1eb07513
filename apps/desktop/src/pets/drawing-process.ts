/**
 * Where pictures from outside are drawn. A few filters keep a computer drawing for days, a few bytes take gigabytes, and a
 * thread that draws can't be stopped: it would hold up all work with files, and even the program's end. So this happens in a
 * process of its own, which the system ends when it takes too much.
 */
import { fileURLToPath } from 'node:url';

/** Beside what Node.js takes for itself: some versions reserve half a gigabyte for their code, and the system counts that. */
const megabytes = 260;

/**
 * The command that runs a script, which may import `sharp`, and where to run it. The seconds are those of work, of all
 * processors together: a busy computer takes longer for the same picture, and that is not the picture's fault.
 */
export function drawingProcess(
  script: string,
  seconds: number,
  ...args: string[]
): { command: string; args: string[]; cwd: string } {
  const limited = `
    const [{ execFileSync }, { readFileSync }] = [await import('node:child_process'), await import('node:fs')];
    const own = Number(/VmData:\\s*(\\d+)/.exec(readFileSync('/proc/self/status', 'utf8'))[1]) * 1024;
    const limits = ['--cpu=${seconds}', '--data=' + (own + ${megabytes * 1024 * 1024})];
    execFileSync('prlimit', ['--pid=' + process.pid, ...limits]);`;
  const node = [process.execPath, '--input-type=module', '--eval', `{${limited}\n}\n${script}`];
  return {
    command: 'setpriv',
    args: ['--pdeathsig', 'KILL', ...node, ...args],
    // Its packages are found from there.
    cwd: fileURLToPath(new URL('.', import.meta.url)),
  };
}
