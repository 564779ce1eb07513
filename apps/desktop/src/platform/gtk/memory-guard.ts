/**
 * Ends pages that eat up the machine's memory. The engine has a limit of its own for each, but looking costs it so much that it
 * can't look often, a script can take gigabytes in a second, and several pages together take more than any of them may.
 */
import { readFileSync } from 'node:fs';

export interface MemoryGuard {
  /** Looks until it is told to stop, and closely for a while: there is a new page. */
  watch(): void;
  stop(): void;
  /** Whether it has ended one just now. */
  hasEndedOne(): boolean;
}

const megabyte = 1024 ** 2;
/** No page of ours comes near it. */
const most = 1024 * megabyte;
/** What the engine takes for any page, however little there is on it, and for the network. */
const usual = 40 * megabyte;
/** All pages of other people's, beside that. When it is more, the heaviest process goes first. */
const mostTogether = 80 * megabyte;
/** What each of them takes, empty as it may be. */
const perPage = 1.5 * megabyte;

const everyMs = 1_000;
/** While they take so much that a second could be too long. */
const closelyMs = 50;
/** Most who take much begin with it soon. */
const closelyForMs = 20_000;
const toldWithinMs = 10_000;
const pageBytes = 4096;

/** `countForeign` tells how many pages of other people's there are. */
export function createMemoryGuard(
  windowProcess: () => number | undefined,
  countForeign: () => number,
): MemoryGuard {
  let timer: NodeJS.Timeout | undefined;
  let watchedAt = 0;
  let endedAt = Number.NEGATIVE_INFINITY;

  function look(): void {
    const pages = listPages(windowProcess());
    const foreign = pages
      .filter(({ isForeign, bytes }) => isForeign && bytes > usual)
      .sort((one, other) => other.bytes - one.bytes);
    let together = foreign.reduce((sum, { bytes }) => sum + bytes - usual, 0);
    const allowed = countForeign() * perPage + mostTogether;
    const isClose = together > allowed - 0.75 * mostTogether || performance.now() - watchedAt < closelyForMs;
    const greedy = pages.filter(({ bytes }) => bytes > most);
    for (const page of foreign) {
      if (together <= allowed) break;
      together -= page.bytes - usual;
      greedy.push(page);
    }
    for (const { pid } of greedy) if (end(pid)) endedAt = performance.now();
    timer = setTimeout(look, isClose ? closelyMs : everyMs).unref();
  }

  return {
    watch() {
      watchedAt = performance.now();
      timer ??= setTimeout(look, closelyMs).unref();
    },
    stop() {
      clearTimeout(timer);
      timer = undefined;
    },
    hasEndedOne: () => performance.now() - endedAt < toldWithinMs,
  };
}

interface PageProcess {
  pid: number;
  /** That nobody shares with it. */
  bytes: number;
  /**
   * Locked up, as all pages of other people's are where the system allows it. So is, for this, each process for the
   * network: what pages store lies there, and they only lose that with it.
   */
  isForeign: boolean;
}

function listPages(windowProcess: number | undefined): PageProcess[] {
  const own = childrenOf(windowProcess);
  return [...own, ...own.flatMap(below)].flatMap(pid => {
    const name = read(`/proc/${pid}/comm`);
    if (!name.startsWith('WebKit')) return [];
    const [, resident, shared] = read(`/proc/${pid}/statm`).split(' ').map(Number);
    const isForeign = !own.includes(pid) || name.startsWith('WebKitNetwork');
    return { pid, isForeign, bytes: ((resident ?? 0) - (shared ?? 0)) * pageBytes };
  });
}

const childrenOf = (pid: number | undefined): number[] =>
  read(`/proc/${pid}/task/${pid}/children`).split(' ').filter(Boolean).map(Number);

const below = (pid: number): number[] => childrenOf(pid).flatMap(child => [child, ...below(child)]);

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
