/** The page's way into an organization, and out of it; and what it asks of its people. */
import type { ManagerCheckInService } from '../check-ins';
import type { TeamService } from '../teams';
import type { Handlers } from './handlers';

export function createTeamHandlers(teams: TeamService, checkIns: ManagerCheckInService) {
  return {
    getTeamsSnapshot: teams.getSnapshot,
    async submitTeamsEnrollment(displayName) {
      // Length counts before trimming, so 121 characters fail even if some are blanks, while '
      // Noor ' passes and goes on as 'Noor'.
      if (typeof displayName !== 'string' || displayName.length > 120 || !displayName.trim())
        throw new Error('Invalid Teams display name.');
      const snapshot = await teams.submitEnrollment(displayName.trim());
      // Nobody waits for this sync, and its failure is dropped: by now the person has joined, and
      // the snapshot is theirs either way.
      checkIns.syncNow().catch(() => {});
      return snapshot;
    },
    async syncTeamsNow() {
      await teams.unlock();
      return teams.syncNow();
    },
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
    async leaveTeams() {
      // If `unlock` rejects, check-ins have not been stopped yet and simply go on.
      await teams.unlock();
      await checkIns.stop();
      // `finally` starts check-ins again whether leaving succeeds or fails, and the caller still
      // gets the failure of `leave`.
      return teams.leave().finally(checkIns.start);
    },

    getManagerCheckInsSnapshot: checkIns.getSnapshot,
    syncManagerCheckIns: checkIns.syncNow,
    getManagerCheckInsHistory(cursor) {
      // No cursor at all is fine, but an empty one is refused, since the pattern wants 1 to 256
      // characters.
      if (cursor !== undefined && (typeof cursor !== 'string' || !/^[\w-]{1,256}$/.test(cursor)))
        throw new Error('Invalid manager check-in history cursor.');
      return checkIns.getHistory(cursor);
    },
    setManagerCheckInDevicePaused(paused) {
      if (typeof paused !== 'boolean') throw new Error('Invalid manager check-in pause request.');
      return checkIns.setDevicePaused(paused);
    },
  } satisfies Partial<Handlers>;
}

/**
 * One character, 1 to 62 in the middle and one at the end make 3 to 64 in all; dots, dashes and
 * underscores can't stand at either end.
 */
const isTeamPluginId = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z0-9][a-z0-9._-]{1,62}[a-z0-9]$/.test(value);
