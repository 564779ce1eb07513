import { readFileSync } from 'node:fs';
import { availableParallelism, loadavg } from 'node:os';

/** Whether far more wants the processor or the disk than they can do at once, so that nobody is to blame for being slow. */
export function isMachineBusy(): boolean {
  const [, running] = /(\d+)\/\d+/.exec(readFileSync('/proc/loadavg', 'utf8')) ?? [];
  return Math.max(Number(running), ...loadavg().slice(0, 1)) > 2 * availableParallelism();
}
