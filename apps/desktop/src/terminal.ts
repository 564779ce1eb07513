/** The terminal that the program was started in. It may be stopped, closed, or read by nobody. */
import { constants, fstatSync, openSync, writeSync } from 'node:fs';

/** Drops what the terminal doesn't take at once. Node.js would wait for it, and all pets with it. */
export function neverWaitForTheTerminal(): void {
  for (const output of [process.stdout, process.stderr]) {
    // Whoever reports that it has closed would write to it again, and so for ever.
    output.on('error', () => {});
    const terminal = openAnew(output.fd);
    if (terminal === undefined) continue;
    output.write = (text: string | Uint8Array) => {
      try {
        writeSync(terminal, text as string);
      } catch {
        // It is full, or gone.
      }
      return true;
    };
  }
}

/** Only an opening of our own can be told not to wait: the old one belongs to the shell too. */
function openAnew(descriptor: number): number | undefined {
  const kind = fstatSync(descriptor);
  if (!kind.isCharacterDevice() && !kind.isFIFO()) return undefined;
  try {
    return openSync(
      `/proc/self/fd/${descriptor}`,
      constants.O_WRONLY | constants.O_NONBLOCK | constants.O_NOCTTY,
    );
  } catch {
    return undefined;
  }
}
