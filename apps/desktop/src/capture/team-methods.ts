/** Joins an organization as people do, and lets its plugins run. */
import type { TeamsSnapshot } from '../../protocol/teams';
import type { CaptureMethodsDeps } from './methods';
import { requireText } from './parameters';
import type { CaptureMethods } from './socket';
import { waitUntil } from './wait-until';

export function createTeamMethods({
  log,
  teams,
  managerCheckIns,
}: Pick<CaptureMethodsDeps, 'log' | 'teams' | 'managerCheckIns'>): CaptureMethods {
  // The summary comes from the Teams snapshot alone, so a failed check-in sync shows only as a
  // rejected call.
  async function sync() {
    const snapshot = await teams.syncNow();
    await managerCheckIns.syncNow();
    return summarize(snapshot);
  }

  return {
    async 'teams.enroll'(parameters) {
      const intentId = requireText(parameters, 'intentId');
      const displayName = requireText(parameters, 'displayName');
      // Encoding keeps a character such as `&` or `#` in the id from ending the query value early.
      if (!teams.handleDeepLink(`burrowly://teams/enroll?intent=${encodeURIComponent(intentId)}`))
        throw new Error('The enrollment intent was rejected.');
      // An accepted link doesn't mean that the preview is there yet, so the snapshot is polled
      // before the name is submitted.
      await waitUntil(
        async () => (await teams.getSnapshot()).pendingEnrollmentStatus !== null,
        'the Teams enrollment preview',
      );
      const { enrolled, organizationId, lastError } = await teams.submitEnrollment(displayName);
      if (!enrolled) throw new Error(lastError ?? 'Teams enrollment did not complete.');
      log.info('capture', 'teams enrolled', { organizationId });
      return sync();
    },

    async 'teams.approve'() {
      let snapshot = await teams.getSnapshot();
      // The loop runs over the list of the first snapshot, even as `snapshot` is replaced by each
      // approval. A blocked plugin without a token is passed over, and with nothing to approve the
      // first snapshot is summed up.
      for (const { id, permissionBlocked, approvalToken } of snapshot.teamPlugins)
        if (permissionBlocked && approvalToken)
          snapshot = await teams.approveTeamPluginPermissions(id, approvalToken);
      return summarize(snapshot);
    },

    'teams.sync': sync,
  };
}

/**
 * Approval tokens are left out of the reply. `lastError` becomes null because JSON would drop an
 * undefined field.
 */
const summarize = (snapshot: TeamsSnapshot) => ({
  enrolled: snapshot.enrolled,
  organizationName: snapshot.organizationName,
  installationId: snapshot.installationId,
  appliedRevision: snapshot.appliedRevision,
  pendingRevision: snapshot.pendingRevision,
  teamPets: snapshot.teamPets.map(({ id }) => id),
  teamPlugins: snapshot.teamPlugins.map(({ id, enabled, permissionBlocked }) => ({
    id,
    enabled,
    blocked: permissionBlocked,
  })),
  lastError: snapshot.lastError ?? null,
});
