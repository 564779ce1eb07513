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
import { type Culprit, exited, openPluginPage } from './page';
import { createPluginProcesses, type PluginProcess } from './processes';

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
const longestRestMs = 20_000;
const stepMs = 1_000;
const patienceMs = 2_000;
/** Whoever doesn't have its turn by then may wait for minutes. */
const patienceForTurnMs = 100;
const megabyte = 1024 ** 2;
/** Whoever takes so much more during a trial would sooner or later fill the process that it shares. Others stay within 0.3, and those who come a moment later bring 1.3 along. */
const mostGrowth = megabyte;
/** While others wait for theirs. */
const mostRounds = 3;
/** With the thirty of its process. Then not even those who share one later would have room for it. */
const mostHeld = 64 * megabyte;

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
        for (let rounds = 1; ; rounds++) {
          const heldBefore = page.heldMemory();
          await timers.setTimeout(ms, undefined, { ref: false, signal });
          // One that hangs is ended before the time is up.
          await Promise.race([page.rest(), allow(longestRestMs, signal)]);
          signal.throwIfAborted();
          if (page.heldMemory() > mostHeld) return failed(exited('out of memory'), 'process');
          if (page.heldMemory() - heldBefore <= mostGrowth * process.plugins.size) break;
          // It may only leave garbage, so it comes again when the others have had their turn.
          if (rounds >= mostRounds && processes.isSearching()) return plugin.lost(exited('out of memory'));
        }
        plugin.runsWell();
        processes.trust(plugin);
      }
    },
  };
}
