/*
 * Turns the stored team state, the invitation preview and the lists of installed pets and plugins
 * into one plain snapshot. describeTeams keeps just those pets and plugins that the current
 * organization owns, and swaps a stored error code for readable text through explainIssue, which
 * may look for a name clash with findTakenName. Nothing here reads a file or changes its input, so
 * a snapshot is as current as the TeamsNow it was made from.
 */
import type { InstalledPet } from '../../protocol/state';
import type { TeamPluginEntry, TeamsSnapshot } from '../../protocol/teams';
import { explainFailure } from '../app';
import { t } from '../i18n';
import type { PluginStateRecord } from '../plugins';
import type { EnrollmentPreview } from './api/client';
import type { TeamState } from './state';
import type { TeamPackItem } from './team-pack';

export interface TeamsNow {
  state: TeamState;
  /**
   * While undefined, the snapshot's pending organization, status and expiry are null, yet
   * pendingEnrollment can still be true because that comes from the state.
   */
  preview: EnrollmentPreview | undefined;
  /** Nothing proves to the organization any more which computer this is. */
  isCredentialLost: boolean;
  pets: readonly InstalledPet[];
  plugins: readonly PluginStateRecord[];
}

/** What people may see of their organization. */
export function describeTeams(now: TeamsNow): TeamsSnapshot {
  const { state, preview, pets, plugins } = now;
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
    ...(lastError && { lastError: explainIssue(lastError, now) }),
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

function explainIssue(lastError: string, now: TeamsNow): string {
  // The state holds just the code, so the clash is looked up anew. If the user has removed their
  // item since, no name is found and the general texts below apply.
  const name = lastError === 'apply_failed' && findTakenName(now);
  if (name) return t('teams.issue.taken', { name });
  if (now.isCredentialLost) return t('teams.issue.unknownDevice');
  // What the service has answered says more on the Teams screen than anywhere else.
  return /^Teams API /.test(lastError) ? lastError : explainFailure(lastError);
}

/** The user has something of their own where the organization wants to put the same. */
function findTakenName({ state: { desiredPack }, pets, plugins }: TeamsNow): string | undefined {
  const isTaken = ({ type, id }: TeamPackItem) =>
    type === 'pet'
      ? pets.some(pet => pet.id === id && pet.source?.kind !== 'team')
      : plugins.some(plugin => plugin.id === id && plugin.source !== 'team');
  // The first clash in pack order. With a wanted pet `fern` called Fern and an installed `fern`
  // without a team source, this gives "Fern".
  return desiredPack?.items.find(isTaken)?.name;
}

function describePlugin(plugin: PluginStateRecord): TeamPluginEntry {
  const { id, version, enabled, teamPolicy, teamPendingApproval, teamApprovalToken } = plugin;
  // describeTeams has filtered by ownership already, so `source` can be fixed. A token goes out
  // only along with a pending request.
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
