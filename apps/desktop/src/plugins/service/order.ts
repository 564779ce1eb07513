/**
 * Puts in order what lies in plugins' folders, before any of them runs: what a crash has cut short, what earlier versions of the
 * program did in another way, and the plugins that come with this one.
 */
import { mkdir } from 'node:fs/promises';
import { isDeepStrictEqual } from 'node:util';
import type { PluginSource } from '../../../protocol/plugins';
import type { Secrets } from '../../platform';
import {
  canonicalizePluginPermissions,
  mendInstalledPictures,
  type PluginManifest,
  recoverPluginFolders,
} from '../package';
import type { PluginStateRecord } from '../state';
import { networkHostsOf } from './consent';
import { type OfficialPluginsDeps, pruneStaleBundledPlugins, seedBundledPlugins } from './official-plugins';
import type { SecretSettings } from './secret-settings';
import { holdsTeamArtifact, removeUnknownTeamPlugins } from './team-plugins';

export interface PluginOrderDeps extends OfficialPluginsDeps {
  /** The folders in which plugins of each kind are installed. */
  installRoots: Record<PluginSource, string>;
  secrets: Pick<Secrets, 'isAvailable'>;
  secretSettings: Pick<SecretSettings, 'seal'>;
  readManifest(record: PluginStateRecord): Promise<PluginManifest>;
}

export interface OfficialPlugins {
  /** Folders that hold the plugins that come with the program. The first that has one counts. */
  officialPluginRoots: readonly string[];
  /** Without it those of earlier starts stay as they are. */
  seedsOfficialPlugins: boolean;
}

export function createPluginOrder(deps: PluginOrderDeps): (official: OfficialPlugins) => Promise<void> {
  const { store, installRoots, secrets, secretSettings, readManifest } = deps;

  /** Whether a folder that an update left behind belongs to the record that is left of it. */
  async function isRecorded(id: string): Promise<boolean> {
    const record = store.getRecord(id);
    if (record?.source === 'team') return holdsTeamArtifact(record);
    const manifest = record && (await readManifest(record).catch(() => undefined));
    return (
      manifest !== undefined &&
      isDeepStrictEqual(canonicalizePluginPermissions(manifest.permissions), record?.approvedPermissions) &&
      isDeepStrictEqual(networkHostsOf(manifest), record?.approvedNetworkHosts ?? [])
    );
  }

  /** Earlier versions of the program wrote them down as they were. */
  async function sealPlainSecrets(): Promise<void> {
    if (!secrets.isAvailable()) return;
    for (const record of store.listRecords()) {
      if (record.manifestVersion !== 3) continue;
      const manifest = await readManifest(record).catch(() => undefined);
      const config = manifest && secretSettings.seal(manifest.configSchema, record.config);
      if (config && !isDeepStrictEqual(config, record.config)) store.replaceConfig(record.id, config);
    }
  }

  /** Pages drew whatever earlier versions of the program had installed, however heavy it was. */
  async function mendPictures(): Promise<void> {
    for (const record of store.listRecords()) {
      if (record.bundled) continue;
      const manifest = await readManifest(record).catch(() => undefined);
      if (manifest) await mendInstalledPictures(manifest, record.installPath);
    }
  }

  return async ({ officialPluginRoots, seedsOfficialPlugins }) => {
    const roots = Object.values(installRoots);
    for (const root of roots) await mkdir(root, { recursive: true });
    for (const root of roots) await recoverPluginFolders(root, isRecorded);
    await removeUnknownTeamPlugins(installRoots.team, id => store.getRecord(id) !== undefined);
    await pruneStaleBundledPlugins(deps);
    if (seedsOfficialPlugins) await seedBundledPlugins(deps, officialPluginRoots);
    await sealPlainSecrets();
    await mendPictures();
  };
}
