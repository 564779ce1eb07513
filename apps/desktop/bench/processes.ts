/** What a program with all its child processes costs. */
import { execFile } from 'node:child_process';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { promisify } from 'node:util';

const ticksPerSecond = 100;

/** A process and everything that it started, directly or not. */
export function familyOf(pid: number): number[] {
  const parents = new Map<number, number>();
  for (const name of readdirSync('/proc')) {
    const fields = /^\d+$/.test(name) && statOf(Number(name));
    if (fields) parents.set(Number(name), Number(fields[1]));
  }
  const family = [pid];
  for (const member of family)
    for (const [child, parent] of parents) if (parent === member) family.push(child);
  return family;
}

export const nameOf = (pid: number): string => read(`/proc/${pid}/comm`).trim();

/** Seconds of processor time that they have used so far. */
export const cpuSeconds = (pids: readonly number[]): number =>
  pids.reduce((sum, pid) => {
    const fields = statOf(pid);
    return sum + (fields ? (Number(fields[11]) + Number(fields[12])) / ticksPerSecond : 0);
  }, 0);

/** How often each of its threads has woken up so far. */
export function wakeUpsOf(pid: number): Map<string, number> {
  const threads = existsSync(`/proc/${pid}/task`) ? readdirSync(`/proc/${pid}/task`) : [];
  return new Map(
    threads.map(thread => {
      const status = read(`/proc/${pid}/task/${thread}/status`);
      return [thread, Number(/^voluntary_ctxt_switches:\s+(\d+)/m.exec(status)?.[1] ?? 0)];
    }),
  );
}

/** Memory in MiB, with what processes share counted once. */
export const memoryOf = (pids: readonly number[]): number => sumOf(pids, /^Pss:\s+(\d+)/gm);

/** Without the engine's own files: a process seems to grow by these whenever another program that has them ends. */
export const ownMemoryOf = (pids: readonly number[]): number => sumOf(pids, /^Pss_(?:Anon|Shmem):\s+(\d+)/gm);

const sumOf = (pids: readonly number[], kib: RegExp): number =>
  pids
    .flatMap(pid => [...read(`/proc/${pid}/smaps_rollup`).matchAll(kib)])
    .reduce((sum, [, found]) => sum + Number(found) / 1024, 0);

/** The fields behind the name, which may hold blanks itself: state, parent, … */
function statOf(pid: number): string[] | undefined {
  const stat = read(`/proc/${pid}/stat`);
  return stat ? stat.slice(stat.lastIndexOf(')') + 2).split(' ') : undefined;
}

/** Empty for a process that has ended meanwhile. */
function read(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return '';
  }
}

/** How long one of the kind that records and plays takes to start and end. */
export async function bareProcess(): Promise<number> {
  const begin = performance.now();
  await promisify(execFile)('gjs', ['-c', '0']);
  return performance.now() - begin;
}
