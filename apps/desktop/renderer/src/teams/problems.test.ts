/*
 * Tests the wording of sync trouble and of unusable invitations from two tables, with one test for
 * each row. Neither function needs a server or a real clock, as the error and the time are passed
 * in.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { invitationProblem } from './invitation-problem';
import { describeTeamSyncIssue } from './sync-issue';

for (const [error, title, canRetry] of [
  ['', undefined, undefined],
  [' stage_failed ', 'teams.issue.stage.title', true],
  ['leave_failed', 'teams.issue.leave.title', false],
  ['Plugin Permissions are pending', 'teams.issue.permission.title', true],
  ['Teams API request failed with HTTP 401.', 'teams.issue.forgotten.title', true],
  ['Teams API request failed with HTTP 500.', 'teams.issue.sync.title', true],
  ['Teams server did not return a Team Pack.', 'teams.issue.other.title', true],
] as const)
  test(`trouble with an organization: "${error}"`, () => {
    const issue = describeTeamSyncIssue(error);
    // Without an issue both values are undefined, which is what the row with the empty error
    // expects.
    assert.deepEqual([issue?.titleKey, issue?.canRetry], [title, canRetry]);
  });

const now = Date.parse('2027-03-01T12:00:00Z');
/**
 * Ends one second after now, so unchanged it has no problem. Each later row changes one field at
 * most.
 */
const invitation = {
  pendingOrganizationId: 'harbour-lane',
  pendingOrganizationName: 'Harbour Lane',
  pendingEnrollmentStatus: 'started',
  pendingEnrollmentExpiresAt: '2027-03-01T12:00:01Z',
} as const;

// The third value is only the end of the key: "expired" is compared as "teams.invitation.expired",
// while undefined stays undefined.
for (const [what, changes, problem] of [
  ['a fresh one', {}, undefined],
  ['one that ends just now', { pendingEnrollmentExpiresAt: '2027-03-01T12:00:00Z' }, 'expired'],
  ['one that somebody has used', { pendingEnrollmentStatus: 'completed' }, 'used'],
  ['one of which nothing is known', { pendingEnrollmentStatus: null }, 'unknown'],
  ['one of nobody', { pendingOrganizationName: ' ' }, 'unknown'],
  ['one without an end', { pendingEnrollmentExpiresAt: null }, 'unknown'],
] as const)
  test(`an invitation: ${what}`, () =>
    assert.equal(
      invitationProblem({ ...invitation, ...changes }, now),
      problem && `teams.invitation.${problem}`,
    ));
