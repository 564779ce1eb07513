import { readFileSync } from 'node:fs';
import { uptime } from 'node:os';

export { isAlive as isProcessAlive } from '@burrowly/client';

/** As the clock has it now. Nothing when there is no such process. */
export function startTimeOf(pid: number): number | undefined {
  try {
    const status = readFileSync(`/proc/${pid}/stat`, 'utf8');
    // The name before it may hold blanks. Counted in hundredths of a second since the computer's start.
    const started = Number(status.slice(status.lastIndexOf(')') + 2).split(' ')[19]);
    return Date.now() - uptime() * 1000 + started * 10;
  } catch {
    return undefined;
  }
}
