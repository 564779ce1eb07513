/** Plugins that an organization brings: put in place, changed and removed for it. What it may do with them it knows itself. */
import { readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { PluginConfig } from '../../../protocol/plugins';
import {
  type PluginManifest,
  pluginManifestFileName,
  promotePluginFolder,
  readPluginZip,
  removePluginFolder,
  stagePluginFolder,
} from '../package';
import type { PluginRuntime } from '../runtime';
import type { PluginStateRecord, PluginStateStore } from '../state';
import { networkHostsOf } from './consent';
import type { PluginRemoval } from './removal';
import type { SecretSettings } from './secret-settings';

/** The settings are those that the organization gave. */
export type TeamPluginTerms = Pick<
  PluginStateRecord,
  | 'teamPolicy'
  | 'teamPendingApproval'
  | 'teamApprovalToken'
  | 'enabled'
  | 'approvedPermissions'
  | 'approvedNetworkHosts'
>;

export interface StagedTeamPlugin {
  manifest: PluginManifest;
  networkHosts: string[];
  /** Where it waits. */
  folder: string;
}

/** Each waits until the plugins have started. */
export interface TeamPlugins {
  /** Every plugin that is installed, whoever brought it, with its settings as they were given. */
  list(): Promise<PluginStateRecord[]>;
  /** What an installed plugin asks for. */
  readRequest(record: PluginStateRecord): Promise<Pick<StagedTeamPlugin, 'manifest' | 'networkHosts'>>;
  /** Unpacks a plugin and checks it. Nobody sees anything of it yet. */
  stage(zip: Buffer, artifactVersionId: string): Promise<StagedTeamPlugin>;
  /** For one that isn't wanted any more. */
  discard(staged: StagedTeamPlugin): Promise<void>;
  /** In place of its earlier version, which is back if this one can't run. Takes the staged one over. */
  install(
    staged: StagedTeamPlugin,
    terms: TeamPluginTerms & Required<Pick<PluginStateRecord, 'teamOwnership' | 'config'>>,
  ): Promise<void>;
  /** Starts it anew on other terms, and takes them back if it can't run. `cause` names them in the failure. */
  change(id: string, terms: Partial<TeamPluginTerms>, cause: string): Promise<void>;
  remove(id: string): Promise<void>;
}

export interface TeamPluginsDeps {
  store: PluginStateStore;
  runtime: Pick<PluginRuntime, 'reloadPlugin'>;
  removal: PluginRemoval;
  secretSettings: SecretSettings;
  installRoot: string;
  started(): Promise<void>;
  readManifest(record: PluginStateRecord): Promise<PluginManifest>;
  pluginsChanged(): void;
}

/** Tells which artifact a folder came from. Versions of one number may differ. */
const artifactFileName = '.team-artifact';

export const holdsTeamArtifact = async ({
  installPath,
  teamOwnership,
}: PluginStateRecord): Promise<boolean> =>
  (await readFile(join(installPath, artifactFileName), 'utf8')) === teamOwnership?.artifactVersionId;

/** At a start: a crash may have cut the first installation of one short, before anything was known of it. */
export async function removeUnknownTeamPlugins(
  installRoot: string,
  isKnown: (id: string) => boolean,
): Promise<void> {
  for (const id of await readdir(installRoot))
    if (!isKnown(id)) await removePluginFolder(join(installRoot, id));
}

export function createTeamPlugins(deps: TeamPluginsDeps): TeamPlugins {
  const { store, runtime, removal, secretSettings, installRoot, started, readManifest } = deps;

  /** On the disk when it returns, as is what it takes back. */
  async function record(next: PluginStateRecord, cause: string): Promise<void> {
    const earlier = store.getRecord(next.id);
    store.upsertRecord(next);
    await runtime.reloadPlugin(next.id);
    const reason = store.getRecord(next.id)?.brokenReason;
    if (!reason) return;
    if (earlier) store.upsertRecord(earlier);
    else store.removeRecord(next.id);
    throw new Error(`Team plugin failed to reload after ${cause}.`, { cause: reason });
  }

  /** A plugin that has to be taken back runs again as it did before. */
  async function orAsBefore(id: string, change: Promise<void>): Promise<void> {
    try {
      await change;
    } catch (error) {
      await runtime.reloadPlugin(id);
      throw error;
    } finally {
      deps.pluginsChanged();
    }
  }

  return {
    async list() {
      await started();
      return store
        .listRecords()
        .map(plugin => ({ ...plugin, config: secretSettings.open(plugin.config) as PluginConfig }));
    },
    async readRequest(plugin) {
      const manifest = await readManifest(plugin);
      return { manifest, networkHosts: networkHostsOf(manifest) };
    },
    async stage(zip, artifactVersionId) {
      await started();
      const { manifest, files } = await readPluginZip(zip);
      const marked = new Map([...files, [artifactFileName, Buffer.from(artifactVersionId)] as const]);
      const folder = await stagePluginFolder(installRoot, marked);
      return { manifest, networkHosts: networkHostsOf(manifest), folder };
    },
    discard: ({ folder }) => rm(folder, { recursive: true, force: true }),

    async install({ manifest, folder }, { config, ...terms }) {
      const { id, version, manifestVersion, runtime, configSchema } = manifest;
      const earlier = store.getRecord(id);
      if (!earlier) await removal.forgetLeftovers(id);
      const sealed = secretSettings.seal(configSchema, config, earlier?.config);
      const installation = promotePluginFolder({
        root: installRoot,
        id,
        candidate: folder,
        record: installPath =>
          record(
            {
              id,
              version,
              source: 'team',
              installPath,
              manifestPath: join(installPath, pluginManifestFileName),
              manifestVersion,
              runtime,
              ...(manifest.runtime === 'javascript' && { sdkVersion: manifest.sdkVersion }),
              ...terms,
              config: sealed,
            },
            'Team Pack activation',
          ),
      });
      await orAsBefore(id, installation);
    },
    async change(id, terms, cause) {
      await started();
      const known = store.getRecord(id);
      if (!known) throw new Error('Plugin is not installed.');
      await orAsBefore(id, record({ ...known, ...terms }, cause));
    },
    async remove(id) {
      await started();
      const known = store.getRecord(id);
      if (known?.source !== 'team') return;
      await removal.remove(known).finally(deps.pluginsChanged);
    },
  };
}
