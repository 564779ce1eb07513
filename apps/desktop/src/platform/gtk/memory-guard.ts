/**
 * Ends pages of other people's that eat up the machine's memory. The engine has a limit for each process, but looking costs it so
 * much that it can't look often, and a script can take gigabytes in a second. What people notice is the program as a whole: so
 * all pages of others together have what the program's own processes leave them.
 */
import { readFileSync } from 'node:fs';
import type { ProcessUse } from '../platform';

export interface MemoryGuard {
  /** Looks until it is told to stop, and closely for a while: there is a new page. */
  watch(): void;
  stop(): void;
  /** Whether it has ended this process. */
  hasEnded(pid: number | undefined): boolean;
}

export interface GuardedProcess {
  pid: number;
  /** That nobody shares with it. */
  bytes: number;
  /** What it takes at least, for the engine and for the pages that it has. */
  needs: number;
  pages: number;
}

/** How many pages of other people's there are. */
export interface ForeignPages {
  /** Those that are only loading, too. */
  countIn(pid: number): number;
  /** Of processes that have loaded none yet, so nobody knows whose they are. */
  countElsewhere(): number;
}

interface ForeignProcess extends GuardedProcess {
  isNetwork: boolean;
}

/** By this name whoever draws strangers' pictures is known. The system takes 15 letters. */
export const drawingProcessName = 'burrowly-draws';

const megabyte = 1024 ** 2;
/** All processes of the program, which share another 50. */
const mostOfAll = 425 * megabyte;
/** Whatever the program takes itself: a panel with photographs has room in it. */
const leastForOthers = 145 * megabyte;
/** What a page may well hold beyond that. So one that grows slowly in a process of its own is blamed before twenty ordinary ones. */
const usualPerPage = 1.5 * megabyte;
/** Beyond what they need, for whoever has dozens. */
const leastToSpare = 12 * megabyte;
/** No process comes near it. */
const mostOfOne = 1024 * megabyte;
/** What the engine takes for a process of others, and for each page in it. */
const perProcess = 30 * megabyte;
const perPage = 1.5 * megabyte;
/** For the network. What pages store lies there, too, so each counts as one of others: our own pages only lose what they load. */
const perNetwork = 11 * megabyte;

/** Beyond its needs, while nobody sends it much. */
const usualInNetwork = 5 * megabyte;
/** By the engine itself, before a page does anything. */
const touchedAtStart = 20_000;
/** 30 MB. Others touch a hundred a second. */
const touchedBySender = 7_500;
/** So long the network's process takes to let go of what a page has left there. */
const lettingGoMs = 1_000;

const everyMs = 1_000;
/** While they take so much that a second could be too long. */
const closelyMs = 50;
const closeToLimit = 60 * megabyte;
/** Most who take much begin with it soon. */
const closelyForMs = 20_000;
/** Whoever has lost a page asks within moments, and the system gives the number to another process one day. */
const rememberedMs = 60_000;
const pageBytes = 4096;

/** Who has to end so that the rest gets by with what is allowed: first who takes most beyond what its pages usually do. */
export function findGreedy<P extends GuardedProcess>(processes: readonly P[], allowed: number): P[] {
  const beyond = ({ bytes, needs }: GuardedProcess) => bytes - needs;
  const unusual = (process: GuardedProcess) => beyond(process) - process.pages * usualPerPage;
  let together = sum(processes.map(({ bytes }) => bytes));
  return processes
    .filter(process => beyond(process) > 0)
    .sort((one, other) => unusual(other) - unusual(one))
    .filter(({ bytes }) => {
      if (together <= allowed) return false;
      together -= bytes;
      return true;
    });
}

/**
 * Who has filled the process for the network, where blobs lie: whoever hands them over touches as much memory. Takes how many
 * pages of memory each process has touched, now and before the network began to grow.
 */
export function findSender(
  touched: ReadonlyMap<number, number>,
  before: ReadonlyMap<number, number>,
): number | undefined {
  const since = ([pid, pages]: [number, number]) => pages - (before.get(pid) ?? touchedAtStart);
  const [busiest] = [...touched].sort((one, other) => since(other) - since(one));
  return busiest && since(busiest) >= touchedBySender ? busiest[0] : undefined;
}

export function createMemoryGuard(
  windowProcess: () => number | undefined,
  foreignPages: ForeignPages,
): MemoryGuard {
  let timer: NodeJS.Timeout | undefined;
  let watchedAt = 0;
  const ended = new Set<number>();
  let touchedBefore = new Map<number, number>();
  let senderEndedAt = Number.NEGATIVE_INFINITY;

  function look(): void {
    const { own, foreign, excessive } = listProcesses(windowProcess(), foreignPages);
    const needed = sum(foreign.map(({ needs }) => needs));
    const together = sum(foreign.map(({ bytes }) => bytes));
    const allowed = Math.max(mostOfAll - own, leastForOthers, needed + leastToSpare);
    for (const pid of [...excessive, ...blame(foreign, allowed)])
      if (end(pid)) {
        ended.add(pid);
        setTimeout(() => ended.delete(pid), rememberedMs).unref();
      }
    const isClose =
      performance.now() - watchedAt < closelyForMs ||
      together > Math.max(allowed - closeToLimit, needed + leastToSpare);
    timer = setTimeout(look, isClose ? closelyMs : everyMs).unref();
  }

  /** Without the network's process all pages would lose what they are loading, so it ends only when nobody has filled it. */
  function blame(foreign: readonly ForeignProcess[], allowed: number): number[] {
    const pages = foreign.filter(({ isNetwork }) => !isNetwork);
    const touched = new Map(pages.map(({ pid }) => [pid, touchedBy(pid)]));
    const isFilled = foreign.some(
      ({ isNetwork, bytes, needs }) => isNetwork && bytes > needs + usualInNetwork,
    );
    if (!isFilled) touchedBefore = touched;
    const isLettingGo = performance.now() - senderEndedAt < lettingGoMs;
    const greedy = findGreedy(isLettingGo ? pages : foreign, allowed);
    const sender = greedy.some(({ isNetwork }) => isNetwork) && findSender(touched, touchedBefore);
    if (!sender) return greedy.map(({ pid }) => pid);
    senderEndedAt = performance.now();
    touchedBefore = touched;
    return [sender];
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
    hasEnded: pid => pid !== undefined && ended.has(pid),
  };
}

/** The host, what draws pictures for it, the window process, and all that this has started. */
function listProcesses(windowProcess: number | undefined, { countIn, countElsewhere }: ForeignPages) {
  const nameOf = (pid: number) => read(`/proc/${pid}/comm`);
  const drawing = childrenOf(process.pid).filter(pid => nameOf(pid).startsWith(drawingProcessName));
  let own = sum([process.pid, windowProcess, ...drawing].map(bytesOf));
  const excessive: number[] = [];
  const foreign: ForeignProcess[] = [];
  const children = childrenOf(windowProcess);
  for (const pid of [...children, ...children.flatMap(below)]) {
    const name = nameOf(pid);
    if (!name.startsWith('WebKit')) continue;
    const bytes = bytesOf(pid);
    // Where the system allows it, pages of other people's are locked up, and those that only begin are known by that.
    const pages = countIn(pid) || (children.includes(pid) ? 0 : Math.max(1, countElsewhere()));
    const isNetwork = name.startsWith('WebKitNetwork');
    if (isNetwork) foreign.push({ pid, bytes, needs: perNetwork, pages: 0, isNetwork });
    else if (pages > 0) foreign.push({ pid, bytes, needs: perProcess + pages * perPage, pages, isNetwork });
    else own += bytes;
    if (bytes > mostOfOne) excessive.push(pid);
  }
  return { own, foreign, excessive };
}

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);

/** That nobody shares with it. 0 for one that isn't there. */
function bytesOf(pid: number | undefined): number {
  const [, resident = 0, shared = 0] = read(`/proc/${pid}/statm`).split(' ').map(Number);
  return (resident - shared) * pageBytes;
}

/** Zeros for one that isn't there. */
export function useOf(pid: number | undefined): ProcessUse {
  // Of its main thread, in nanoseconds.
  const [worked = 0, waited = 0] = read(`/proc/${pid}/schedstat`).split(' ').map(Number);
  return {
    heldBytes: bytesOf(pid),
    takenBytes: touchedBy(pid) * pageBytes,
    workMs: (worked + waited) / 1_000_000,
  };
}

/** How many pages of memory it has asked the system for so far. */
const touchedBy = (pid: number | undefined): number =>
  Number(read(`/proc/${pid}/stat`).split(') ').at(-1)?.split(' ')[7]) || 0;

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
