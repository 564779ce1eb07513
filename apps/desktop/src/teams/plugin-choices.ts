/** What people decide about the plugins that their organization brings: what one may do, and whether an optional one runs. */
import { isDeepStrictEqual } from 'node:util';
import { canonicalizePluginPermissions, type PluginStateRecord, type TeamPlugins } from '../plugins';
import type { TeamStateStore } from './state';

export interface TeamPluginChoices {
  /** The token stands for what the user has read. */
  approve(id: string, approvalToken: string): Promise<void>;
  setEnabled(id: string, enabled: boolean): Promise<void>;
}

export function createTeamPluginChoices(
  state: Pick<TeamStateStore, 'require'>,
  plugins: TeamPlugins,
): TeamPluginChoices {
  /** Fails for a plugin that isn't just what the organization wants now. */
  async function find(id: string): Promise<PluginStateRecord> {
    const { organizationId, desiredPack } = state.require();
    const plugin = (await plugins.list()).find(known => known.id === id);
    const item = desiredPack?.items.find(item => item.type === 'plugin' && item.id === id);
    const isCurrent =
      plugin !== undefined &&
      item?.type === 'plugin' &&
      plugin.teamOwnership?.organizationId === organizationId &&
      plugin.teamOwnership.artifactVersionId === item.versionId &&
      plugin.teamPolicy === item.policy &&
      plugin.version === item.version;
    if (!isCurrent) throw new Error('Team plugin action is unavailable.');
    return plugin;
  }

  return {
    async approve(id, approvalToken) {
      const plugin = await find(id);
      const { teamPendingApproval: asked, teamApprovalToken, teamPolicy } = plugin;
      if (!asked || approvalToken !== teamApprovalToken)
        throw new Error('Team plugin approval is unavailable.');
      const { manifest, networkHosts } = await plugins.readRequest(plugin);
      const permissions = canonicalizePluginPermissions(manifest.permissions);
      if (!isDeepStrictEqual([permissions, networkHosts], [asked.permissions, asked.networkHosts]))
        throw new Error('Team plugin approval is stale.');
      await plugins.change(
        id,
        {
          enabled: teamPolicy === 'required' || asked.previousEnabled === true,
          approvedPermissions: permissions,
          approvedNetworkHosts: networkHosts,
          teamPendingApproval: undefined,
          teamApprovalToken: undefined,
        },
        'permission approval',
      );
    },
    async setEnabled(id, enabled) {
      const { teamPolicy, teamPendingApproval } = await find(id);
      if (teamPolicy !== 'optional' || teamPendingApproval)
        throw new Error('Only fully approved optional Team plugins can be toggled.');
      await plugins.change(id, { enabled }, 'enabled state change');
    },
  };
}
