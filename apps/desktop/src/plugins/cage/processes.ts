/**
 * Which plugins share a process: each process takes some thirty megabytes. When a shared one fails, nobody can tell whose fault
 * it is. So whoever may do harm is on trial for a while, with few others: plugins of others that are new here, and after a failure
 * the half of those who were there that has the worse record. The other half goes on together. Who did it is found within a few
 * steps, and whoever has run well for long is hardly ever disturbed.
 */
import type { CagedPlugin } from './cage';

export interface PluginProcesses {
  /**
   * Settles when the plugin may start: at once, unless it has to run alone and others do so already. Rejects when its signal ends
   * it before.
   */
  awaitTurn(plugin: CagedPlugin): Promise<void>;
  /** The process in which the plugin runs until its signal ends it. */
  enter(plugin: CagedPlugin): PluginProcess;
  /** For how long it has to run apart from the others. Nothing for one that is trusted. */
  trialOf(plugin: CagedPlugin): number | undefined;
  /** It has run for so long. */
  trust(plugin: CagedPlugin): void;
  /** It has failed, so nobody enters it any more. */
  close(process: PluginProcess): void;
  /** Any of these may be to blame. Some of them start apart from the others next time. */
  suspect(plugins: Iterable<CagedPlugin>): void;
  /** Whether some wait for their trial, or several were suspected just now. */
  isSearching(): boolean;
  count(): number;
}

export interface PluginProcess {
  /** Pages that name the same one share it. */
  readonly name: string;
  readonly plugins: ReadonlySet<CagedPlugin>;
  /** All that has ever happened in it is the work of one plugin. */
  isOwn(): boolean;
}

type OpenProcess = PluginProcess & { plugins: Set<CagedPlugin>; visitors: Set<string> };

/** Who is on trial in the same process. */
interface Trial {
  plugins: Set<CagedPlugin>;
  begunAt: number;
  most: number;
  process?: OpenProcess;
}

/** With more of them, plugins would take more memory than all the rest of the program. */
const mostProcesses = 3;
/** The others share the third one. Who brings a few plugins along doesn't wait for any. */
const mostTrials = mostProcesses - 1;
const mostTogether = 16;
const usuallyTogether = 4;
/** Most who do harm have begun with it by then. */
const shortestTrialMs = 6_000;
const longestTrialMs = 60_000;
const searchMs = 60_000;
/** Whoever starts later has a trial of its own. */
const momentMs = 1_000;
/** So long after somebody did harm, others are looked at more closely. */
const wariness = 300_000;

const isNew = ({ record }: CagedPlugin) => !record.bundled && record.isUntried === true;

/** Each `family` of plugins keeps to itself. */
export function createPluginProcesses(family: string): PluginProcesses {
  const open = new Map<string, OpenProcess>();
  const enteredAt = new WeakMap<CagedPlugin, number>();
  /** For how long each has run at most. Who always does harm after a while never gets beyond that. */
  const longestRuns = new Map<string, number>();
  /** How often each was there when a shared process failed, since it was last trusted. */
  const failures = new Map<string, number>();
  /** Who has to run apart from the others again, and how many of them together at most. */
  const suspects = new Map<string, number>();
  /** How often each was one. Whoever does harm late isn't found at the first time. */
  const suspicions = new Map<string, number>();
  const trials = new Set<Trial>();
  const waiting = new Map<CagedPlugin, () => void>();
  /** How many have done no harm since somebody did. Where that happens often, each is better off alone. */
  let wellInARow = usuallyTogether;
  let lastNumber = 0;
  let harmedAt = Number.NEGATIVE_INFINITY;
  let suspectedAt = Number.NEGATIVE_INFINITY;

  const longestRunOf = (plugin: CagedPlugin, now = performance.now()) =>
    Math.max(longestRuns.get(plugin.record.id) ?? 0, now - (enteredAt.get(plugin) ?? now));

  function start(): OpenProcess {
    const name = `${family} ${++lastNumber}`;
    const visitors = new Set<string>();
    const process = { name, plugins: new Set<CagedPlugin>(), visitors, isOwn: () => visitors.size === 1 };
    open.set(name, process);
    return process;
  }

  const trialWith = (plugin: CagedPlugin) => [...trials].find(({ plugins }) => plugins.has(plugin));

  /** Those of trusted plugins, the fullest first. */
  const listShared = () =>
    [...open.values()]
      .filter(({ plugins }) => ![...plugins].some(trialWith))
      .sort((one, other) => other.plugins.size - one.plugins.size);

  /** Whoever is trusted runs on alone until somebody else has to. */
  function makeRoom(): void {
    const [, ...others] = listShared();
    if (open.size < mostProcesses) return;
    for (const plugin of [...(others.at(-1)?.plugins ?? [])]) plugin.moves('Plugins share a process again.');
  }

  const isSuspect = ({ record }: CagedPlugin) => suspects.has(record.id);

  /** Suspects run with half as many as when they became that, so the one who did it is soon alone. */
  const mostWith = ({ record }: CagedPlugin) =>
    Math.min(Math.max(suspects.get(record.id) ?? wellInARow, 1), mostTogether);

  /** Those who start in the same moment have one trial together, and each reads its files first. */
  const findNewTrial = (plugin: CagedPlugin) =>
    [...trials].find(
      ({ plugins, begunAt, most }) =>
        performance.now() - begunAt < momentMs &&
        plugins.size < Math.min(most, mostWith(plugin)) &&
        [...plugins].every(other => isSuspect(other) === isSuspect(plugin)),
    );

  /** While new ones and suspects wait, one trial of each is held at a time, so that neither keep the others waiting. */
  function beginTrials(): void {
    const largestFirst = [...waiting].sort(([one], [other]) => mostWith(other) - mostWith(one));
    for (const [plugin, begin] of largestFirst) {
      const isAlike = (other: CagedPlugin) => isSuspect(other) === isSuspect(plugin);
      const hasAlike = [...trials].some(({ plugins }) => [...plugins].some(isAlike));
      let trial = findNewTrial(plugin);
      if (!trial) {
        if (trials.size >= mostTrials || (hasAlike && ![...waiting.keys()].every(isAlike))) continue;
        trial = { plugins: new Set(), begunAt: performance.now(), most: mostWith(plugin) };
        trials.add(trial);
      }
      trial.plugins.add(plugin);
      begin();
    }
  }

  function endTrial(plugin: CagedPlugin): void {
    const trial = trialWith(plugin);
    trial?.plugins.delete(plugin);
    if (trial?.plugins.size !== 0) return;
    trials.delete(trial);
    beginTrials();
  }

  return {
    awaitTurn: plugin =>
      new Promise((resolve, reject) => {
        if (!isNew(plugin) && !isSuspect(plugin)) return resolve();
        waiting.set(plugin, () => {
          waiting.delete(plugin);
          plugin.signal.addEventListener('abort', () => endTrial(plugin), { once: true });
          resolve();
        });
        const giveUp = () => {
          if (waiting.delete(plugin)) reject(plugin.signal.reason);
        };
        plugin.signal.addEventListener('abort', giveUp, { once: true });
        setImmediate(beginTrials);
      }),
    enter(plugin) {
      const trial = trialWith(plugin);
      // Somebody may have failed there while this one was still on its way.
      const common = trial?.process && open.get(trial.process.name);
      if (trial && !common) makeRoom();
      const process = (trial ? common : listShared()[0]) ?? start();
      if (trial) trial.process = process;
      process.plugins.add(plugin);
      process.visitors.add(plugin.record.id);
      enteredAt.set(plugin, performance.now());
      const leave = () => {
        longestRuns.set(plugin.record.id, longestRunOf(plugin));
        process.plugins.delete(plugin);
        if (process.plugins.size === 0) open.delete(process.name);
      };
      plugin.signal.addEventListener('abort', leave, { once: true });
      return process;
    },
    trialOf(plugin) {
      if (!trialWith(plugin)) return undefined;
      const isWary = performance.now() - harmedAt < wariness;
      const times = (suspicions.get(plugin.record.id) ?? 0) + Number(isWary);
      return Math.min(shortestTrialMs * 2 ** times, longestTrialMs);
    },
    trust(plugin) {
      wellInARow++;
      suspects.delete(plugin.record.id);
      failures.delete(plugin.record.id);
      endTrial(plugin);
    },
    close: ({ name }) => void open.delete(name),
    suspect(plugins) {
      const now = performance.now();
      harmedAt = now;
      const failuresOf = ({ record }: CagedPlugin) => failures.get(record.id) ?? 0;
      const all = [...plugins].sort(
        (one, other) =>
          failuresOf(other) - failuresOf(one) || longestRunOf(one, now) - longestRunOf(other, now),
      );
      wellInARow = Math.floor(Math.min(wellInARow, all.length) / 4);
      for (const plugin of all) failures.set(plugin.record.id, failuresOf(plugin) + 1);
      const worse = all.some(trialWith) ? all : all.slice(0, Math.max(mostTrials, Math.ceil(all.length / 2)));
      for (const { record } of worse) {
        suspects.set(record.id, Math.ceil(worse.length / 2));
        suspicions.set(record.id, (suspicions.get(record.id) ?? 0) + 1);
      }
      if (all.length > 1) suspectedAt = now;
    },
    isSearching: () => waiting.size > 0 || performance.now() - suspectedAt < searchMs,
    count: () => open.size,
  };
}
