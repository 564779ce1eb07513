/**
 * Where pictures from outside are drawn. A few filters keep a computer drawing for days, a few bytes take gigabytes, and a
 * thread that draws can't be stopped: it would hold up all work with files, and even the program's end. So this happens in a
 * process of its own, which the system ends when it takes too much.
 */
import { fileURLToPath } from 'node:url';

/** Beside what Node.js takes for itself: some versions reserve half a gigabyte for their code, and the system counts that. */
const megabytes = 350;
const ownKilobytes = `console.log(/VmData:\\s*(\\d+)/.exec(fs.readFileSync('/proc/self/status', 'utf8'))[1])`;
/** Whoever works at all has used up its seconds long before, however busy the computer is. */
const longestMs = 300_000;

/**
 * The command that runs a script, which may import `sharp`, and where to run it. The seconds are those of work, of all
 * processors together.
 */
export function drawingProcess(
  script: string,
  seconds: number,
  ...args: string[]
): { command: string; args: string[]; cwd: string } {
  const limited = `ulimit -t ${seconds}; ulimit -d $(($("$1" --eval "${ownKilobytes}") + ${megabytes * 1024})); exec "$@"`;
  // It ends itself, so that it doesn't outlive the program either.
  const ending = `setTimeout(() => process.kill(process.pid, 'SIGKILL'), ${longestMs}).unref();`;
  const node = [process.execPath, '--input-type=module', '--eval', `${ending}\n${script}`];
  return {
    command: '/bin/sh',
    args: ['-c', limited, 'sh', ...node, ...args],
    // Its packages are found from there.
    cwd: fileURLToPath(new URL('.', import.meta.url)),
  };
}
