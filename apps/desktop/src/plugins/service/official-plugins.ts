/** The plugins that come with the program: installed at its start, and removed once it comes without them. */
import { join } from 'node:path';
import { pathExists } from '../../files';
import type { Log } from '../../log';
import {
  pluginManifestFileName,
  readLocalPluginSource,
  removePluginFolder,
  resolveSafePluginInstallDir,
} from '../package';
import type { PluginStateStore } from '../state';
import { safeError } from './failure-texts';
import { installPlugin, isInstalled } from './install';

/** In the order in which they are installed. */
export const bundledOfficialPluginIds: readonly string[] = [
  'driftwing',
  'reminders',
  'focus-garden',
  'calm-corner',
  'machine-watch',
  'pocket',
  'day-ahead',
  'now-playing',
];
/** The others wait for their user to want them. */
const bundledEnabledByDefault = bundledOfficialPluginIds.slice(0, 6);
/** Came with the program once. */
const staleBundledPluginIds: readonly string[] = [];

export interface OfficialPluginsDeps {
  log: Log;
  store: PluginStateStore;
  installRoots: Record<'catalog' | 'local', string>;
  forgetSounds(id: string): Promise<void>;
}

/** A plugin that fails is told of in the log, and tried again at the next start. */
export async function seedBundledPlugins(
  deps: OfficialPluginsDeps,
  sources: readonly string[],
): Promise<void> {
  for (const id of bundledOfficialPluginIds)
    try {
      const folder = await findBundledSourceFolder(sources, id);
      if (folder) await seedBundledPluginFromSource(deps, folder, id);
    } catch (error) {
      deps.log.warn('plugin', 'Bundled plugin seed failed.', { pluginId: id, reason: safeError(error) });
    }
}

async function findBundledSourceFolder(sources: readonly string[], id: string): Promise<string | undefined> {
  for (const source of sources) {
    const folder = join(source, id);
    if (await pathExists(join(folder, pluginManifestFileName))) return folder;
  }
  return undefined;
}

/** Nobody is asked: who trusts the program trusts what comes with it. */
async function seedBundledPluginFromSource(
  { store, installRoots }: OfficialPluginsDeps,
  folder: string,
  expectedId: string,
): Promise<void> {
  const { manifest, files } = await readLocalPluginSource(folder);
  if (manifest.id !== expectedId) throw new Error('Bundled plugin id mismatch.');
  const known = store.getRecord(expectedId);
  // An organization may bring a version of its own.
  if (known?.source === 'team') return;
  if (known?.bundled && (await isInstalled(known, { manifest, files }))) return;
  await installPlugin(store, {
    root: installRoots.catalog,
    manifest,
    files,
    origin: { source: 'catalog', bundled: true },
    startsDisabled: !bundledEnabledByDefault.includes(expectedId),
  });
}

/** Before any plugin runs. What a plugin has stored stays, for whoever gives it back to its user. */
export async function pruneStaleBundledPlugins(
  { log, store, installRoots, forgetSounds }: OfficialPluginsDeps,
  ids = staleBundledPluginIds,
): Promise<void> {
  for (const id of ids) {
    const record = store.getRecord(id);
    if (!record || record.source === 'team') continue;
    try {
      const folder = await resolveSafePluginInstallDir(installRoots[record.source], record);
      store.removeRecord(id);
      await forgetSounds(id).catch(() => {});
      await removePluginFolder(folder);
    } catch (error) {
      log.warn('plugin', 'Refused to prune stale bundled plugin.', {
        pluginId: id,
        reason: safeError(error),
      });
    }
  }
}
