/** Runs each plugin's code in a hidden page, which can do nothing but call the plugin's SDK. */
import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import timers from 'node:timers/promises';
import { messageOf } from '../../log';
import type { Platform } from '../../platform';
import type { Activation } from '../runtime/activation';
import { PassingFailure } from '../runtime/recovery';
import type { PluginSdkApi, RunPluginCallback } from '../sdk';
import { buildPluginModuleUrl } from './document';
import { type Culprit, exited, hangs, openPluginPage } from './page';
import { createPluginProcesses, type PluginProcess } from './processes';
import { findStrain } from './strain';

export interface PluginCage {
  /**
   * Settles once the plugin has started, and rejects with the reason why it can't. All of it ends with the plugin's signal.
   */
  start(plugin: CagedPlugin): Promise<void>;
  /**
   * How many panels may be open that nobody has asked for. None while somebody is sought who does harm, and few while plugins
   * take several processes.
   */
  mostUninvitedPanels(): number;
}

export interface CagedPlugin extends Pick<Activation, 'record' | 'signal' | 'tell'> {
  entryPath: string;
  openSdk(runCallback: RunPluginCallback): Partial<PluginSdkApi>;
  /** The program couldn't do what the plugin has asked for, and has told it so in these words. */
  excuse(reason: string): void;
  /** Its page is gone, by its own fault. */
  broke(reason: string): void;
  /** Its page is gone, and somebody else may be to blame. */
  lost(reason: string): void;
  /** Its page is gone because of the process that it shared. It starts again at once, in another one. */
  moves(reason: string): void;
  /** It has run alone for a while, and did no harm. */
  runsWell(): void;
  /** Its `start` takes longer than anybody wants to wait for it. It may still end well. */
  takesLong(): void;
}

/** Its process has to start first. On a busy machine that takes a while, and the plugin is not to blame. */
const longestLoadMs = 120_000;
const longestStartMs = 10_000;
const longestRestMs = 10_000;
const stepMs = 1_000;
const patienceMs = 2_000;
/** Whoever doesn't have its turn by then may wait for minutes. */
const patienceForTurnMs = 100;
/** Seconds in which a plugin may have much to do at its start. */
const longestRush = 15;

/** `isMachineBusy` tells whether everything takes long just now. */
export function createPluginCage(
  platform: Pick<Platform, 'windows' | 'bridge'>,
  isMachineBusy: () => boolean,
): PluginCage {
  /** What the user has signed in to with the program's own plugins is in no process of other people's. */
  const official = createPluginProcesses('plugins');
  const foreign = createPluginProcesses('plugins of others');
  const failedProcesses = new WeakSet<PluginProcess>();

  /**
   * Settles when the plugin has had that much time. None passes for it while the machine has none to give, or while this
   * program stands still. At last it has waited too long, whoever is to blame.
   */
  async function allow(longestMs: number, signal: AbortSignal): Promise<'late' | 'never had time'> {
    let leftMs = longestMs;
    for (let waitedMs = 0; waitedMs < longestLoadMs; waitedMs += stepMs) {
      await timers.setTimeout(stepMs, undefined, { ref: false, signal });
      if (!isMachineBusy()) leftMs -= stepMs;
      if (leftMs <= 0) return 'late';
    }
    return 'never had time';
  }

  return {
    mostUninvitedPanels() {
      if (official.isSearching() || foreign.isSearching()) return 0;
      return official.count() > 1 || foreign.count() > 1 ? 1 : 2;
    },
    async start(plugin) {
      const { record, signal, entryPath, tell } = plugin;
      const step = (name: string, fields: Parameters<typeof tell>[2]) =>
        tell('debug', `plugin js host ${name}`, { runtime: 'javascript', ...fields });
      const patiently = (work: Promise<void>, ms = patienceMs) => {
        const patience = setTimeout(plugin.takesLong, ms).unref();
        return work.finally(() => clearTimeout(patience));
      };
      const processes = record.bundled ? official : foreign;
      await patiently(processes.awaitTurn(plugin), patienceForTurnMs);
      step('start', { phase: 'begin' });
      step('entry read', { phase: 'begin', source: basename(entryPath) });
      const moduleUrl = buildPluginModuleUrl(await readFile(entryPath, 'utf8'), entryPath);
      signal.throwIfAborted();

      const process = processes.enter(plugin);
      const failed = (reason: string, culprit: Culprit) => {
        processes.close(process);
        failedProcesses.add(process);
        if (culprit === 'nobody') return plugin.lost(reason);
        if (culprit === 'neighbour') return plugin.moves(reason);
        const isOwn = process.isOwn();
        const suspects = culprit === 'plugin' || isOwn ? [plugin] : [...process.plugins];
        processes.suspect(suspects);
        if (culprit === 'plugin' || (isOwn && culprit === 'process')) plugin.broke(reason);
        else if (isOwn) plugin.lost(reason);
        else for (const suspect of suspects) suspect.moves(reason);
      };
      const page = openPluginPage(platform, plugin, {
        processGroup: process.name,
        failed,
        hasProcessFailed: () => failedProcesses.has(process),
      });

      const within = async (longestMs: number, work: Promise<void>) => {
        const done = new AbortController();
        const time = allow(longestMs, AbortSignal.any([signal, done.signal]));
        const outcome = await Promise.race([work, time]).finally(() => done.abort());
        if (!outcome) return;
        const reason = 'JavaScript plugin startup timed out.';
        // Another one of the same process may keep it from starting.
        if (!process.isOwn()) {
          processes.suspect([plugin]);
          plugin.lost(reason);
        }
        throw outcome === 'late' ? new Error(reason) : new PassingFailure(reason);
      };
      step('load', { phase: 'begin' });
      // None of its code is in there yet.
      await within(longestLoadMs, page.load()).catch(cause => {
        throw new PassingFailure(messageOf(cause), { cause });
      });
      step('load', { phase: 'success' });
      await patiently(within(longestStartMs, page.startPlugin(moduleUrl)));
      tell('info', 'plugin js host registration', { runtime: 'javascript', phase: 'success' });
      const trialMs = processes.trialOf(plugin);
      if (trialMs !== undefined) tryOut(trialMs).catch(() => {});

      async function tryOut(ms: number): Promise<void> {
        const begun = performance.now();
        const secondsSince = (time: number) => (performance.now() - time) / 1_000;
        const pause = () => timers.setTimeout(ms / 2, undefined, { ref: false, signal });
        // What it took for its start it may let go of again, and that would hide what it takes meanwhile.
        await pause();
        for (;;) {
          const before = page.processUse();
          const lookedAt = performance.now();
          await pause();
          // One that hangs is ended before the time is up. Who still gets no rest then has calls waiting without end.
          const late = await Promise.race([page.rest(), allow(longestRestMs, signal)]);
          signal.throwIfAborted();
          if (late === 'late') return failed(hangs, 'process');
          const count = process.plugins.size;
          const strain = findStrain(before, page.processUse(), secondsSince(lookedAt), count);
          if (!strain) break;
          const reason = strain === 'works' ? hangs : exited('out of memory');
          if (strain === 'is full') return failed(reason, 'process');
          if (strain === 'works' || count > 1) {
            // Which of several it is shows when each runs alone.
            if (secondsSince(begun) >= longestRush) return failed(reason, 'process');
          } else if (processes.isSearching()) {
            // It may only leave garbage, so it comes again when the others have had their turn.
            return plugin.lost(reason);
          }
        }
        plugin.runsWell();
        processes.trust(plugin);
      }
    },
  };
}
