/**
 * Ends pages that eat up the machine's memory. The engine has a limit of its own, but looking costs it so much that it can't
 * look often, and a script can take gigabytes in a second.
 */
import { readFileSync } from 'node:fs';

export interface MemoryGuard {
  /** Looks every second until it is told to stop. */
  watch(): void;
  stop(): void;
  /** Whether it has ended one just now. */
  hasEndedOne(): boolean;
}

/** No page of ours comes near it. */
const mostBytes = 1024 ** 3;
const everyMs = 1_000;
const pageBytes = 4096;

export function createMemoryGuard(windowProcess: () => number | undefined): MemoryGuard {
  let timer: NodeJS.Timeout | undefined;
  let hasEnded = false;

  function look(): void {
    hasEnded = familyOf(windowProcess()).filter(isGreedy).map(end).includes(true);
  }

  return {
    watch() {
      timer ??= setInterval(look, everyMs).unref();
    },
    stop() {
      clearInterval(timer);
      timer = undefined;
    },
    hasEndedOne: () => hasEnded,
  };
}

/** All that a process has started, and what they have. */
function familyOf(pid: number | undefined): number[] {
  const children = read(`/proc/${pid}/task/${pid}/children`).split(' ').filter(Boolean).map(Number);
  return children.flatMap(child => [child, ...familyOf(child)]);
}

const isGreedy = (pid: number) =>
  Number(read(`/proc/${pid}/statm`).split(' ')[1]) * pageBytes > mostBytes &&
  read(`/proc/${pid}/comm`).startsWith('WebKitWeb');

function end(pid: number): boolean {
  try {
    return process.kill(pid, 'SIGKILL');
  } catch {
    // It has ended by itself.
    return false;
  }
}

/** Empty for a process that has ended meanwhile. */
function read(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return '';
  }
}
