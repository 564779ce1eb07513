/**
 * Which plugins share a process: each process takes some thirty megabytes. When a shared one fails, nobody can tell whose fault
 * it is. So its plugins start again, each in a process of its own while there may be more of them, and sooner or later the guilty
 * one fails where nobody else has ever been.
 */
import type { CagedPlugin } from './cage';

export interface PluginProcesses {
  /**
   * Settles when the plugin may start: at once, unless many others are suspected as well. Rejects when its signal ends it before.
   */
  awaitTurn(plugin: CagedPlugin): Promise<void>;
  /** The process in which the plugin runs until its signal ends it. */
  enter(plugin: CagedPlugin): PluginProcess;
  /** It has failed, so nobody enters it any more. */
  close(process: PluginProcess): void;
  /** Any of these may be to blame. Answers them in the order in which they shall start again. */
  suspect(plugins: Iterable<CagedPlugin>): CagedPlugin[];
  /** Whether several were suspected just now. */
  isSearching(): boolean;
  /** Since a search, its plugins run in several. */
  count(): number;
}

export interface PluginProcess {
  /** Pages that name the same one share it. */
  readonly name: string;
  readonly plugins: ReadonlySet<CagedPlugin>;
  /** All that has ever happened in it is the work of one plugin. */
  isOwn(): boolean;
}

type OpenProcess = PluginProcess & {
  plugins: Set<CagedPlugin>;
  visitors: Set<string>;
  /** Those who never gave trouble don't meet those who may have. */
  isForSuspects: boolean;
};

/** With more of them, plugins would take more memory than all the rest of the program. */
const mostProcesses = 3;
/** Most who do harm do it again by then, also on a busy machine. */
const searchMs = 60_000;
const longestWaitMs = 3_600_000;

/** Suspects that start together. Of dozens, all would begin anew whenever one does harm, and take far more memory than ever. */
const mostOnTrial = 8;
/** Most who do harm have done it by then. */
const trialMs = 10_000;

/** Each `family` of plugins keeps to itself. */
export function createPluginProcesses(family: string): PluginProcesses {
  const open = new Map<string, OpenProcess>();
  /** How often each was there when a process failed. */
  const failures = new Map<string, number>();
  const onTrial = new Set<CagedPlugin>();
  const waiting = new Set<() => void>();
  let lastNumber = 0;
  let suspectedAt = Number.NEGATIVE_INFINITY;
  let joining: NodeJS.Timeout | undefined;
  let joinAfterMs = searchMs;

  const failuresOf = ({ record: { id, brokenReason } }: CagedPlugin) =>
    failures.get(id) ?? (brokenReason === undefined ? 0 : 1);

  const mostFailures = ({ plugins }: PluginProcess) => Math.max(...Array.from(plugins, failuresOf));

  function start(isForSuspects: boolean): OpenProcess {
    const name = `${family} ${++lastNumber}`;
    const visitors = new Set<string>();
    const isOwn = () => visitors.size === 1;
    const process: OpenProcess = { name, plugins: new Set(), visitors, isForSuspects, isOwn };
    open.set(name, process);
    return process;
  }

  /**
   * The search is over, and whoever is left can do with one process. Should one of them do harm again, it hadn't had the time
   * for it, so the next search gives twice as much.
   */
  function join(): void {
    joinAfterMs = Math.min(2 * joinAfterMs, longestWaitMs);
    const [fullest, ...others] = [...open.values()].sort(
      (one, other) => other.plugins.size - one.plugins.size,
    );
    if (!fullest) return;
    fullest.isForSuspects = false;
    for (const id of failures.keys()) failures.set(id, 0);
    for (const { plugins } of others)
      for (const plugin of [...plugins]) plugin.moves('Plugins share a process again.');
  }

  function tryOut(plugin: CagedPlugin): void {
    clearTimeout(joining);
    joining = setTimeout(join, joinAfterMs).unref();
    onTrial.add(plugin);
    const end = () => {
      clearTimeout(timer);
      if (!onTrial.delete(plugin)) return;
      const [next] = waiting;
      next?.();
    };
    const timer = setTimeout(end, trialMs).unref();
    plugin.signal.addEventListener('abort', end, { once: true });
  }

  return {
    awaitTurn: plugin =>
      new Promise((resolve, reject) => {
        if (failuresOf(plugin) === 0) return resolve();
        const begin = () => {
          waiting.delete(begin);
          tryOut(plugin);
          resolve();
        };
        if (onTrial.size < mostOnTrial) return begin();
        waiting.add(begin);
        const giveUp = () => {
          if (waiting.delete(begin)) reject(plugin.signal.reason);
        };
        plugin.signal.addEventListener('abort', giveUp, { once: true });
      }),
    enter(plugin) {
      const isSuspect = failuresOf(plugin) > 0;
      const mayBeAnother = open.size < mostProcesses;
      const all = [...open.values()].reverse();
      const alike = all.filter(({ isForSuspects }) => isForSuspects === isSuspect);
      const [fullest] = (alike.length > 0 || mayBeAnother ? alike : all).sort(
        (one, other) => other.plugins.size - one.plugins.size || mostFailures(one) - mostFailures(other),
      );
      const mayBeAlone = isSuspect && mayBeAnother;
      const process = fullest && !mayBeAlone ? fullest : start(isSuspect);
      process.plugins.add(plugin);
      process.visitors.add(plugin.record.id);
      const leave = () => {
        process.plugins.delete(plugin);
        if (process.plugins.size === 0) open.delete(process.name);
      };
      plugin.signal.addEventListener('abort', leave, { once: true });
      return process;
    },
    close: ({ name }) => void open.delete(name),
    suspect(plugins) {
      // Among equals whoever came last: the others ran well before.
      const suspects = [...plugins].reverse().sort((one, other) => failuresOf(other) - failuresOf(one));
      if (suspects.length > 1) suspectedAt = performance.now();
      for (const plugin of suspects) failures.set(plugin.record.id, failuresOf(plugin) + 1);
      return suspects;
    },
    isSearching: () => performance.now() - suspectedAt < searchMs,
    count: () => open.size,
  };
}
