/*
 * Finds the first reason why a pending invitation can't be accepted and returns its message key,
 * or undefined if there is none.
 */
import type { TeamsSnapshot } from '../../../protocol/teams';
import type { MessageKey } from '../../../src/i18n';

type PendingInvitation = Pick<
  TeamsSnapshot,
  | 'pendingOrganizationId'
  | 'pendingOrganizationName'
  | 'pendingEnrollmentStatus'
  | 'pendingEnrollmentExpiresAt'
>;

/** Why nobody can accept the invitation, if that is so. */
export function invitationProblem(invitation: PendingInvitation, now: number): MessageKey | undefined {
  const { pendingEnrollmentStatus: status, pendingEnrollmentExpiresAt: expiresAt } = invitation;
  if (status === 'completed') return 'teams.invitation.used';
  // The very moment of the end counts as expired. A missing or unreadable date gets past this line
  // and ends as unknown below.
  if (expiresAt && Date.parse(expiresAt) <= now) return 'teams.invitation.expired';
  const isKnown =
    status &&
    invitation.pendingOrganizationId?.trim() &&
    invitation.pendingOrganizationName?.trim() &&
    !Number.isNaN(Date.parse(expiresAt ?? ''));
  return isKnown ? undefined : 'teams.invitation.unknown';
}
