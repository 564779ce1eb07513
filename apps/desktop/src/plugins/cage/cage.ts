/**
 * Runs each plugin's code in a hidden page, which can do nothing but call the plugin's SDK. The plugins that come with the
 * program share a process, since alone a page costs several times the memory. Every other plugin has its own.
 */
import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import timers from 'node:timers/promises';
import type { Platform } from '../../platform';
import type { Activation } from '../runtime/activation';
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
  /** Its page is gone, by its own fault. */
  broke(reason: string): void;
  /** Its page is gone, and somebody else may be to blame. */
  startAgain(): void;
}

/** Its process has to start first. On a busy machine that takes a while, and the plugin is not to blame. */
const longestLoadMs = 120_000;
const longestStartMs = 10_000;

export function createPluginCage(platform: Pick<Platform, 'windows' | 'bridge'>): PluginCage {
  const together = new Set<CagedPlugin>();
  /** Shared a process that ended or hung. Until the program's next start each has its own, so that the guilty one shows. */
  const suspects = new Set<string>();

  function separate(plugins: CagedPlugin[]): void {
    for (const { record } of plugins) suspects.add(record.id);
    for (const plugin of plugins) plugin.startAgain();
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
        failed(reason) {
          if (reason === undefined) plugin.startAgain();
          else if (shares) separate([...together]);
          else plugin.broke(reason);
        },
      });

      const within = async (longestMs: number, work: Promise<void>) => {
        const isLate = timers.setTimeout(longestMs, true, { ref: false, signal });
        if (!(await Promise.race([work, isLate]))) return;
        // Another one of the same process may keep it from starting.
        if (shares) separate([plugin]);
        throw new Error('JavaScript plugin startup timed out.');
      };
      step('load', { phase: 'begin' });
      await within(longestLoadMs, page.load());
      step('load', { phase: 'success' });
      await within(longestStartMs, page.startPlugin(moduleUrl));
      tell('info', 'plugin js host registration', { runtime: 'javascript', phase: 'success' });
    },
  };
}
