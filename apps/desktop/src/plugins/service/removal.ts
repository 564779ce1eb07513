/** Takes a plugin away, with everything that the program keeps for it. */
import { join, resolve } from 'node:path';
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
  installRoots: Record<'catalog' | 'local', string>;
  /** Each forgets one kind of what is kept for a plugin beside its folder. */
  forgetStored: readonly ((id: string) => Promise<void>)[];
}

export interface PluginRemoval {
  /** Fails before anything has changed where the plugin's folder isn't its own, and otherwise once every step was tried. */
  remove(record: PluginStateRecord): Promise<void>;
  /** For a plugin that isn't installed: a removal that was cut short may have left something, which is nobody's now. */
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
      const folder = await findFolder(installRoots[source === 'local' ? 'local' : 'catalog'], record);
      store.removeRecord(id);
      await runtime.reloadPlugin(id);
      const steps = await Promise.allSettled([
        ...forgetStored(id),
        ...(folder ? [removePluginFolder(folder)] : []),
      ]);
      for (const step of steps) if (step.status === 'rejected') throw step.reason;
    },
    async forgetLeftovers(id) {
      await Promise.allSettled(forgetStored(id));
    },
  };
}
