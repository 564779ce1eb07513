/** Takes a plugin away, with everything that the program keeps for it. */
import { join, resolve } from 'node:path';
import type { PluginSource } from '../../../protocol/plugins';
import { isMissing } from '../../files';
import type { Log } from '../../log';
import { removePluginFolder, resolveSafePluginInstallDir } from '../package';
import type { PluginRuntime } from '../runtime';
import type { PluginStateRecord, PluginStateStore } from '../state';

export interface PluginRemovalDeps {
  log: Log;
  store: PluginStateStore;
  runtime: Pick<PluginRuntime, 'reloadPlugin'>;
  /** The folders in which plugins of each kind are installed. */
  installRoots: Record<PluginSource, string>;
  /** Each forgets one kind of what is kept for a plugin beside its folder. */
  forgetStored: readonly ((id: string) => Promise<void>)[];
}

export interface PluginRemoval {
  /** Fails before anything has changed where the plugin's folder isn't its own, and otherwise once every step was tried. */
  remove(record: PluginStateRecord): Promise<void>;
  /** For a plugin that isn't installed: a step of its removal may have failed, and what stayed is nobody's now. */
  forgetLeftovers(id: string): Promise<void>;
}

export function createPluginRemoval(deps: PluginRemovalDeps): PluginRemoval {
  const { log, store, runtime, installRoots } = deps;
  const forgetStored = (id: string) => deps.forgetStored.map(forget => forget(id));

  async function findFolder(root: string, record: PluginStateRecord): Promise<string | undefined> {
    try {
      return await resolveSafePluginInstallDir(root, record);
    } catch (error) {
      if (!isMissing(error) || resolve(record.installPath) !== join(root, record.id)) throw error;
      log.warn('plugin', 'Removing stale plugin state with missing install directory.', {
        pluginId: record.id,
        source: record.source,
      });
      return undefined;
    }
  }

  return {
    async remove(record) {
      const { id, source } = record;
      const folder = await findFolder(installRoots[source], record);
      store.setEnabled(id, false);
      await runtime.reloadPlugin(id);
      const steps = await Promise.allSettled([
        ...forgetStored(id),
        ...(folder ? [removePluginFolder(folder)] : []),
      ]);
      // Last: whatever cuts this short, the plugin can be removed again, and no other takes its place meanwhile.
      store.removeRecord(id);
      for (const step of steps) if (step.status === 'rejected') throw step.reason;
    },
    async forgetLeftovers(id) {
      await Promise.allSettled(forgetStored(id));
    },
  };
}
