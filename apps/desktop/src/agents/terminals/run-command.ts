import { execFile } from 'node:child_process';

/** What a command printed; it fails when the command does. */
export type RunCommand = (program: string, args: readonly string[]) => Promise<string>;

/** A helper of the system that hangs must not hold up what waits for it. */
export const runCommand: RunCommand = (program, args) =>
  new Promise((resolve, reject) =>
    execFile(program, args, { timeout: 3000, killSignal: 'SIGKILL', windowsHide: true }, (error, stdout) =>
      error ? reject(error) : resolve(stdout),
    ),
  );
