/** The pets and plugins of organizations that are installed here, and how one comes and goes. */
import { randomBytes } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import type { TeamOwnership } from '../../protocol/state';
import type { AppStateStore } from '../app';
import type { TeamPets } from '../installs';
import {
  type PluginStateRecord,
  type StagedTeamPlugin,
  type TeamPlugins,
  validatePluginConfigReplacement,
} from '../plugins';
import type { TeamApiClient } from './api/client';
import type { InstalledTeamItem, StagedTeamItem, TeamItemSteps } from './reconcile';
import type { TeamPackItem, TeamPetItem, TeamPluginItem } from './team-pack';

export interface TeamItemsDeps {
  state: Pick<AppStateStore, 'getAppStateSnapshot'>;
  pets: TeamPets;
  plugins: TeamPlugins;
  client: Pick<TeamApiClient, 'downloadArtifact'>;
}

export interface TeamItems {
  /** Of every organization. Waits until the plugins have started. */
  list(): Promise<InstalledTeamItem[]>;
  remove(item: InstalledTeamItem): Promise<void>;
  /** What it takes to bring an organization's pack here. */
  prepareSteps(organizationId: string, credential: string, signal: AbortSignal): Promise<TeamItemSteps>;
}

const ownershipOf = (
  { itemId, versionId, releaseId }: TeamPackItem,
  organizationId: string,
): TeamOwnership => ({ organizationId, itemId, artifactVersionId: versionId, releaseId });

export function createTeamItems({ state, pets, plugins, client }: TeamItemsDeps): TeamItems {
  const findPlugin = async (wanted: string) => (await plugins.list()).find(({ id }) => id === wanted);

  const remove = ({ type, id, ownership }: InstalledTeamItem) =>
    type === 'pet' ? pets.removeTeamPet(id, ownership) : plugins.remove(id);

  async function stagePet(item: TeamPetItem, ownership: TeamOwnership, zip: Buffer): Promise<StagedTeamItem> {
    const pet = await pets.stageTeamPet(item.id, zip);
    return {
      async apply() {
        await pets.installTeamPet(pet, ownership);
        return { isBlocked: false };
      },
      discard: () => pets.discardTeamPet(pet),
    };
  }

  async function stagePlugin(
    item: TeamPluginItem,
    teamOwnership: TeamOwnership,
    zip: Buffer,
  ): Promise<StagedTeamItem> {
    const { id, policy, config = {} } = item;
    const plugin = await plugins.stage(zip, item.versionId);
    const discard = () => plugins.discard(plugin);
    try {
      refuseOther(plugin, item);
    } catch (error) {
      await discard();
      throw error;
    }
    return {
      async apply() {
        const earlier = await findPlugin(id);
        if (earlier && earlier.source !== 'team')
          throw new Error(`A personal plugin already uses this id: ${id}`);
        const approval = approvalFor(plugin, policy, earlier);
        await plugins.install(plugin, { teamOwnership, teamPolicy: policy, ...approval, config });
        return { isBlocked: 'teamPendingApproval' in approval };
      },
      discard,
    };
  }

  return {
    async list() {
      const { installed } = state.getAppStateSnapshot().pets;
      const teamPets = installed.flatMap(({ id, source }) => {
        if (source?.kind !== 'team') return [];
        const { kind: _, ...ownership } = source;
        return { type: 'pet' as const, id, ownership, isBlocked: false };
      });
      const teamPlugins = (await plugins.list()).flatMap(({ id, teamOwnership, teamPendingApproval }) =>
        teamOwnership
          ? { type: 'plugin' as const, id, ownership: teamOwnership, isBlocked: !!teamPendingApproval }
          : [],
      );
      return [...teamPets, ...teamPlugins];
    },
    remove,

    async prepareSteps(organizationId, credential, signal) {
      const installed = await plugins.list();
      return {
        hasOtherTerms(item) {
          const known = item.type === 'plugin' && installed.find(({ id }) => id === item.id);
          if (!known) return false;
          return known.teamPolicy !== item.policy || !isDeepStrictEqual(known.config, item.config ?? {});
        },
        async stage(item) {
          const ownership = ownershipOf(item, organizationId);
          const zip = await client.downloadArtifact(credential, item, signal);
          return item.type === 'pet' ? stagePet(item, ownership, zip) : stagePlugin(item, ownership, zip);
        },
        remove,
      };
    },
  };
}

function refuseOther({ manifest }: StagedTeamPlugin, { id, version, config = {} }: TeamPluginItem): void {
  if (manifest.id !== id || manifest.version !== version || manifest.manifestVersion !== 3)
    throw new Error('Team plugin manifest does not match the Team Pack.');
  if (!validatePluginConfigReplacement(manifest, config).ok)
    throw new Error('Team plugin configuration does not match its manifest.');
}

/** What an earlier version was allowed holds for this one. If it asks for more, it waits, and so does everything else. */
function approvalFor(
  { manifest: { permissions }, networkHosts }: StagedTeamPlugin,
  policy: TeamPluginItem['policy'],
  earlier: PluginStateRecord | undefined,
) {
  const approvedPermissions = permissions.filter(name => earlier?.approvedPermissions.includes(name));
  const approvedNetworkHosts = networkHosts.filter(host => earlier?.approvedNetworkHosts?.includes(host));
  const approved = { approvedPermissions, approvedNetworkHosts };
  const previousEnabled = earlier?.teamPendingApproval?.previousEnabled ?? earlier?.enabled;
  if (
    approvedPermissions.length === permissions.length &&
    approvedNetworkHosts.length === networkHosts.length
  )
    return { ...approved, enabled: policy === 'required' || previousEnabled === true };
  return {
    ...approved,
    enabled: false,
    teamPendingApproval: {
      permissions,
      networkHosts,
      ...(previousEnabled !== undefined && { previousEnabled }),
    },
    teamApprovalToken: randomBytes(32).toString('base64url'),
  };
}
