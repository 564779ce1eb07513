/** Puts a plugin in place of its earlier version, together with what the program knows of it. */
import { join } from 'node:path';
import {
  holdsPluginFiles,
  type PluginPackage,
  pluginManifestFileName,
  replacePluginFolder,
} from '../package';
import type { PluginStateRecord, PluginStateStore } from '../state';
import { asksForMore, networkHostsOf } from './consent';

export interface PluginInstallation extends PluginPackage {
  /** The folder in which all plugins of a kind are installed. */
  root: string;
  /** Where it came from. */
  origin: Pick<PluginStateRecord, 'source' | 'sourcePath' | 'bundled' | 'catalogStatusReason' | 'sdkVersion'>;
  /** An earlier version's user has decided. */
  startsDisabled?: boolean;
}

/** Whatever its manifest asks for is granted: ask the user before. */
export function installPlugin(
  store: PluginStateStore,
  { root, manifest, files, origin, startsDisabled = false }: PluginInstallation,
): Promise<void> {
  const { id, version, manifestVersion, runtime, permissions } = manifest;
  return replacePluginFolder({
    root,
    id,
    files,
    record(installPath) {
      const earlier = store.getRecord(id);
      store.upsertRecord({
        id,
        version,
        manifestPath: join(installPath, pluginManifestFileName),
        installPath,
        ...origin,
        manifestVersion,
        runtime,
        ...(manifest.runtime === 'javascript' && { sdkVersion: manifest.sdkVersion }),
        enabled: earlier?.enabled ?? !startsDisabled,
        approvedPermissions: permissions,
        approvedNetworkHosts: networkHostsOf(manifest),
        config: earlier?.config ?? {},
        isUntried: true,
      });
    },
  });
}

/** Whether nothing would change. */
export async function isInstalled(
  known: PluginStateRecord,
  { manifest, files }: PluginPackage,
): Promise<boolean> {
  if (asksForMore(manifest, known)) return false;
  return holdsPluginFiles(known.installPath, files);
}
