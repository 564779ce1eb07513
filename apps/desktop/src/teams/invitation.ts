/** An invitation into an organization, from the link that somebody opens until the service has taken this computer in. */
import { randomBytes } from 'node:crypto';
import { type Log, messageOf } from '../log';
import {
  type EnrollmentPreview,
  type EnrollmentResult,
  isUnknownToTeams,
  type TeamApiClient,
} from './api/client';
import type { TeamCredentialStore } from './credential';
import type { TeamStateStore } from './state';

export interface Invitation {
  /** What the service says of it, once it was asked. */
  getPreview(): EnrollmentPreview | undefined;
  /** Never fails. */
  receive(intentId: string, signal: AbortSignal): Promise<void>;
  /** Asks the service anew. One that it doesn't know any more is gone. */
  refresh(signal: AbortSignal): Promise<void>;
  accept(displayName: string, signal: AbortSignal): Promise<EnrollmentResult>;
  forget(): void;
}

export interface InvitationDeps {
  log: Log;
  state: TeamStateStore;
  credentials: TeamCredentialStore;
  client: TeamApiClient;
  /** There is one to show, or more is known of it. */
  invitationChanged(): void;
}

export function createInvitation(deps: InvitationDeps): Invitation {
  const { log, state, credentials, client, invitationChanged } = deps;
  let preview: EnrollmentPreview | undefined;
  /** Outlives an attempt: if the service's answer was lost, only the same proof gets it again. */
  let proof: { intentId: string; text: string } | undefined;

  async function loadPreview(intentId: string, signal: AbortSignal): Promise<EnrollmentPreview> {
    const loaded = await client.getEnrollmentPreview(intentId, signal);
    // Somebody may have opened another link meanwhile.
    if (state.snapshot().pendingIntent?.intentId === intentId) preview = loaded;
    return loaded;
  }

  const forget = () => {
    preview = undefined;
    proof = undefined;
  };

  return {
    getPreview: () => preview,
    async receive(intentId, signal) {
      try {
        signal.throwIfAborted();
        state.setPendingIntent({ intentId });
        preview = undefined;
        invitationChanged();
        await loadPreview(intentId, signal);
        invitationChanged();
        log.info('teams', 'Teams enrollment link received');
      } catch (error) {
        const reason = messageOf(error).slice(0, 160);
        log.error('teams', 'Teams enrollment link preview could not be loaded', { reason });
      }
    },
    async refresh(signal) {
      const { pendingIntent } = state.snapshot();
      if (!pendingIntent) return;
      try {
        await loadPreview(pendingIntent.intentId, signal);
      } catch (error) {
        if (!isUnknownToTeams(error)) throw error;
        forget();
        state.leave();
        log.info('teams', 'Teams enrollment intent was discarded after expiry');
      }
    },
    async accept(displayName, signal) {
      const { organizationId, pendingIntent, installationId } = state.snapshot();
      if (organizationId) throw new Error('Leave the current organization before re-enrolling this desktop.');
      if (!pendingIntent) throw new Error('No pending Teams enrollment link.');
      const { intentId } = pendingIntent;
      // An invitation is used up by the first who accepts it: make sure that what it brings can be kept.
      await credentials.save('');
      const { status, expiresAt } = preview ?? (await loadPreview(intentId, signal));
      const isNew = proof?.intentId !== intentId;
      if (isNew && status === 'completed')
        throw new Error('This Teams enrollment link is no longer available.');
      if (!proof || isNew) proof = { intentId, text: randomBytes(32).toString('base64url') };
      return client.completeEnrollment(
        { intentId, desktopProof: proof.text, installationId, displayName, expiresAt },
        signal,
      );
    },
    forget,
  };
}
