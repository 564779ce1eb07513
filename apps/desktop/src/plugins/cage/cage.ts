/**
 * Runs each plugin's code in a hidden page, which can do nothing but call the plugin's SDK. The plugins that come with the
 * program share a process, since alone a page costs several times the memory. Every other plugin has its own.
 */
import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import timers from 'node:timers/promises';
import { messageOf } from '../../log';
import type { Platform } from '../../platform';
import type { Activation } from '../runtime/activation';
import { PassingFailure } from '../runtime/recovery';
import type { PluginSdkApi, RunPluginCallback } from '../sdk';
import { buildPluginModuleUrl } from './document';
import { openPluginPage } from './page';

export interface PluginCage {
  /**
   * Settles once the plugin has started, and rejects with the reason why it can't. All of it ends with the plugin's signal.
   */
  start(plugin: CagedPlugin): Promise<void>;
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
}

/** Its process has to start first. On a busy machine that takes a while, and the plugin is not to blame. */
const longestLoadMs = 120_000;
const longestStartMs = 10_000;
const stepMs = 1_000;

/** `isMachineBusy` tells whether everything takes long just now. */
export function createPluginCage(
  platform: Pick<Platform, 'windows' | 'bridge'>,
  isMachineBusy: () => boolean,
): PluginCage {
  const together = new Set<CagedPlugin>();
  /** Shared a process that ended or hung. Until the program's next start each has its own, so that the guilty one shows. */
  const suspects = new Set<string>();

  function separate(plugins: CagedPlugin[], reason: string): void {
    for (const { record } of plugins) suspects.add(record.id);
    for (const plugin of plugins) plugin.lost(reason);
  }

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
    async start(plugin) {
      const { record, signal, entryPath, tell } = plugin;
      const step = (name: string, fields: Parameters<typeof tell>[2]) =>
        tell('debug', `plugin js host ${name}`, { runtime: 'javascript', ...fields });
      step('start', { phase: 'begin' });
      step('entry read', { phase: 'begin', source: basename(entryPath) });
      const moduleUrl = buildPluginModuleUrl(await readFile(entryPath, 'utf8'), entryPath);
      signal.throwIfAborted();

      const shares = record.bundled === true && !suspects.has(record.id);
      if (shares) together.add(plugin);
      signal.addEventListener('abort', () => together.delete(plugin), { once: true });
      const page = openPluginPage(platform, plugin, {
        processGroup: shares ? 'plugins' : undefined,
        isMachineBusy,
        failed(reason, culprit) {
          if (shares && culprit !== 'nobody') separate([...together], reason);
          else if (culprit === 'plugin') plugin.broke(reason);
          else plugin.lost(reason);
        },
      });

      const within = async (longestMs: number, work: Promise<void>) => {
        const done = new AbortController();
        const time = allow(longestMs, AbortSignal.any([signal, done.signal]));
        const outcome = await Promise.race([work, time]).finally(() => done.abort());
        if (!outcome) return;
        const reason = 'JavaScript plugin startup timed out.';
        // Another one of the same process may keep it from starting.
        if (shares) separate([plugin], reason);
        throw outcome === 'late' ? new Error(reason) : new PassingFailure(reason);
      };
      step('load', { phase: 'begin' });
      // None of its code is in there yet.
      await within(longestLoadMs, page.load()).catch(cause => {
        throw new PassingFailure(messageOf(cause), { cause });
      });
      step('load', { phase: 'success' });
      await within(longestStartMs, page.startPlugin(moduleUrl));
      tell('info', 'plugin js host registration', { runtime: 'javascript', phase: 'success' });
    },
  };
}
