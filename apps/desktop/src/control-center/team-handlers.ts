/** The page's way into an organization, and out of it. */
import type { TeamService } from '../teams';
import type { Handlers } from './handlers';

export type TeamHandlers = Pick<
  Handlers,
  | 'getTeamsSnapshot'
  | 'submitTeamsEnrollment'
  | 'syncTeamsNow'
  | 'approveTeamPluginPermissions'
  | 'setTeamPluginEnabled'
  | 'leaveTeams'
>;

export function createTeamHandlers(teams: TeamService): TeamHandlers {
  return {
    getTeamsSnapshot: teams.getSnapshot,
    submitTeamsEnrollment(displayName) {
      if (typeof displayName !== 'string' || displayName.length > 120 || !displayName.trim())
        throw new Error('Invalid Teams display name.');
      return teams.submitEnrollment(displayName.trim());
    },
    syncTeamsNow: teams.syncNow,
    approveTeamPluginPermissions(id, approvalToken) {
      if (!isTeamPluginId(id) || typeof approvalToken !== 'string' || !/^[\w-]{43}$/.test(approvalToken))
        throw new Error('Invalid Team plugin approval request.');
      return teams.approveTeamPluginPermissions(id, approvalToken);
    },
    setTeamPluginEnabled(id, enabled) {
      if (!isTeamPluginId(id) || typeof enabled !== 'boolean')
        throw new Error('Invalid Team plugin enabled state request.');
      return teams.setTeamPluginEnabled(id, enabled);
    },
    leaveTeams: teams.leave,
  };
}

const isTeamPluginId = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z0-9][a-z0-9._-]{1,62}[a-z0-9]$/.test(value);
