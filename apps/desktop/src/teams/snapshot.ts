import type { InstalledPet } from '../../protocol/state';
import type { TeamPluginEntry, TeamsSnapshot } from '../../protocol/teams';
import { explainFailure } from '../app';
import type { PluginStateRecord } from '../plugins';
import type { EnrollmentPreview } from './api/client';
import type { TeamState } from './state';

export interface TeamsNow {
  state: TeamState;
  preview: EnrollmentPreview | undefined;
  pets: readonly InstalledPet[];
  plugins: readonly PluginStateRecord[];
}

/** What people may see of their organization. */
export function describeTeams({ state, preview, pets, plugins }: TeamsNow): TeamsSnapshot {
  const { organizationId, lastSyncAt, lastError } = state;
  const enrolled = organizationId !== '';
  return {
    enrolled,
    organizationId: organizationId || null,
    organizationName: state.organizationName ?? null,
    pendingEnrollment: state.pendingIntent !== undefined,
    pendingOrganizationId: preview?.organization.id ?? null,
    pendingOrganizationName: preview?.organization.name ?? null,
    pendingEnrollmentStatus: preview?.status ?? null,
    pendingEnrollmentExpiresAt: preview?.expiresAt ?? null,
    installationId: enrolled ? state.installationId : null,
    pendingRevision: state.pendingRevision,
    appliedRevision: state.appliedRevision,
    ...(lastSyncAt && { lastSyncAt }),
    // What the service has answered says more on the Teams screen than anywhere else.
    ...(lastError && { lastError: /^Teams API /.test(lastError) ? lastError : explainFailure(lastError) }),
    teamPets: pets.flatMap(({ id, displayName, source }) =>
      source?.kind === 'team' && source.organizationId === organizationId
        ? { id, displayName, source: source.kind }
        : [],
    ),
    teamPlugins: plugins
      .filter(({ teamOwnership }) => teamOwnership?.organizationId === organizationId)
      .map(describePlugin),
  };
}

function describePlugin(plugin: PluginStateRecord): TeamPluginEntry {
  const { id, version, enabled, teamPolicy, teamPendingApproval, teamApprovalToken } = plugin;
  return {
    id,
    version,
    enabled,
    policy: teamPolicy ?? 'optional',
    source: 'team',
    permissionBlocked: teamPendingApproval !== undefined,
    requestedPermissions: teamPendingApproval?.permissions ?? [],
    requestedNetworkHosts: teamPendingApproval?.networkHosts ?? [],
    approvedPermissions: plugin.approvedPermissions,
    approvedNetworkHosts: plugin.approvedNetworkHosts ?? [],
    ...(teamPendingApproval && teamApprovalToken && { approvalToken: teamApprovalToken }),
  };
}
