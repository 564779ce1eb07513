/*
 * Drives the Teams screen by the words on it, with a made-up host behind it, and checks both what
 * people read and what the host is asked to do. `open` draws the screen from a snapshot and
 * default answers, which a test may replace. Requests whose names don't begin with `get` or `on`
 * queue up in order, and `nextAsked` takes the oldest, so a test has to take or clear earlier ones
 * before it checks a later one. Most actions answer with a snapshot, which the screen then shows
 * in place of the one before.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { until } from '../../../src/testing';
import {
  type Answers,
  askedSince,
  host,
  nextAsked,
  offers,
  press,
  show,
  shows,
  text,
  type,
} from '../testing';

const { TeamsScreen } = await import('./TeamsScreen');

/**
 * Holds the four fields that `isTeamsSnapshot` checks. An action answered without them would fail
 * instead of showing the new state.
 */
const nobody = { enrolled: false, pendingEnrollment: false, teamPets: [], teamPlugins: [] };
/**
 * The invitation ends an hour after the tests start, so it is still open while they run. The test
 * of an expired one puts a past time over it.
 */
const invited = {
  ...nobody,
  pendingEnrollment: true,
  pendingOrganizationId: 'acme',
  pendingOrganizationName: 'Acme',
  pendingEnrollmentStatus: 'started',
  pendingEnrollmentExpiresAt: new Date(Date.now() + 3_600_000).toISOString(),
};
const plugin = {
  ...{ id: 'standup', version: '1', policy: 'optional', enabled: true, permissionBlocked: false },
  ...{
    requestedPermissions: [],
    requestedNetworkHosts: [],
    approvedPermissions: ['timer'],
    approvedNetworkHosts: [],
  },
};
/**
 * Later spreads win: this keeps the version and the approved `timer` of `plugin`, but waits for
 * `clipboard` and a network host as well. The token has to come back unchanged with the approval.
 */
const blocked = {
  ...plugin,
  ...{
    id: 'reviews',
    policy: 'required',
    enabled: false,
    permissionBlocked: true,
    approvalToken: 'for-these',
  },
  ...{ requestedPermissions: ['clipboard'], requestedNetworkHosts: ['git.acme.example'] },
};
const acme = {
  ...nobody,
  ...{
    enrolled: true,
    organizationId: 'acme',
    organizationName: 'Acme',
    appliedRevision: 1,
    pendingRevision: 1,
  },
  teamPlugins: [plugin, blocked],
};

const answer = {
  id: 'a1',
  ...{ feelingCode: 'good', note: 'All well', submittedAt: '2027-01-01T12:00:00Z', scheduleRevision: 1 },
  scheduleSnapshot: {
    title: 'How are you?',
    acknowledgement: 'Read by Ada',
    labels: { good: 'Good', steady: 'So-so' },
  },
};
const checkIns = {
  availability: 'available',
  visibilityNotice: { version: 1, text: 'Ada reads it.' },
  submissions: [answer],
  devicePaused: false,
};

function open(t: TestContext, snapshot: object, answers: Answers = {}, isCalled = false) {
  // The same snapshot answers loading, syncing, approving and switching, so none of these changes
  // the screen's state unless a test brings its own answer.
  const known = () => snapshot;
  show(t, <TeamsScreen api={host} isCalled={isCalled} />, {
    getTeamsSnapshot: known,
    getPetsState: () => ({ pets: { installed: [] } }),
    // Only `standup` has a name here. `nameOf` falls back to the id for the other plugin, hence
    // “Enable: reviews” further down.
    getPluginsSnapshot: () => ({ plugins: [{ id: 'standup', name: 'Standup' }] }),
    getManagerCheckInsSnapshot: () => ({ availability: 'unenrolled' }),
    submitTeamsEnrollment: () => acme,
    syncTeamsNow: known,
    approveTeamPluginPermissions: known,
    setTeamPluginEnabled: known,
    leaveTeams: () => nobody,
    ...answers,
  });
}

test('an invitation is accepted under a name, or refused', async t => {
  open(t, invited);
  await shows('Acme');
  assert.ok(!offers('Accept & Enroll'));
  // The spaces have to be gone when the host is asked. `enroll` passes the name on as it gets it,
  // so they are cut before that.
  await type('Device Display Name', ' Laptop ');
  await press('Accept & Enroll');
  assert.deepEqual(await nextAsked(), ['submitTeamsEnrollment', 'Laptop']);
  await shows('Enrolled successfully in Acme!');
});

test('an invitation that has expired can only be put away', async t => {
  open(t, { ...invited, pendingEnrollmentExpiresAt: '2026-01-01T00:00:00Z' });
  await type('Device Display Name', 'Laptop');
  await shows('This invitation has expired.');
  assert.ok(!offers('Accept & Enroll'));
  // Discarding asks the host for the same thing as leaving an organization; here only the words of
  // success tell the two apart.
  await press('Discard Invitation');
  assert.deepEqual(await nextAsked(), ['leaveTeams']);
  await shows('Invitation discarded.');
});

test('whoever belongs to an organization hears why another one’s invitation does nothing', async t => {
  // `useTeams` raises this message only if the user was called to the screen, is enrolled and has
  // an invitation pending, so all three are set.
  open(t, { ...acme, pendingEnrollment: true }, {}, true);
  await shows('This computer already belongs to Acme.');
});

test('an organization’s plugin gets no right that its user hasn’t read and given', async t => {
  open(t, acme);
  await shows('git.acme.example');
  await shows('Sensitive');
  await press('Approve & Activate');
  assert.deepEqual(await nextAsked(), ['approveTeamPluginPermissions', 'reviews', 'for-these']);
  await press('Disable: Standup');
  assert.deepEqual(await nextAsked(), ['setTeamPluginEnabled', 'standup', false]);
  // The approval was answered with the unchanged snapshot, so `reviews` is still blocked and must
  // not be offered for switching on.
  assert.ok(!offers('Enable: reviews'));
});

test('an organization is left after a question, and a failure is told where people look', async t => {
  let isOffline = true;
  open(t, acme, {
    leaveTeams() {
      // The host calls this inside a promise, so the throw arrives as a rejection. The snapshot
      // has no `leave_failed` in `lastError`, so the error's own message is shown.
      if (isOffline) throw new Error('No network.');
      return nobody;
    },
  });
  await press('Leave Organization');
  await shows('Leave Organization?');
  await press('Cancel');
  assert.deepEqual(askedSince(), []);
  await press('Leave Organization');
  await press('Yes, Leave Organization');
  await shows('No network.');
  isOffline = false;
  // The question is still open after the failure, so it can be answered again without a new “Leave
  // Organization”.
  await press('Yes, Leave Organization');
  await shows('Successfully disconnected');
  assert.ok(text().includes('Have an invitation'));
});

test('the pet asks how people are only while they let it, and they find what they have answered', async t => {
  const older = { ...answer, id: 'a2', note: 'Tired' };
  const oldest = { ...answer, id: 'a3', note: 'Curious' };
  open(t, acme, {
    getManagerCheckInsSnapshot: () => checkIns,
    // Without a cursor comes the page that leads to `c1`; `c1` repeats the first answer beside an
    // older one and leads to `c2`, whose null cursor ends the list. The repeat is there to show
    // that answers aren't listed twice.
    getManagerCheckInsHistory: (cursor?: string) =>
      ({
        c1: { submissions: [answer, older], nextCursor: 'c2' },
        c2: { submissions: [oldest], nextCursor: null },
      })[cursor ?? ''] ?? { submissions: [answer], nextCursor: 'c1' },
    setManagerCheckInDevicePaused: (devicePaused: boolean) => ({ ...checkIns, devicePaused }),
  });
  await shows('All well');
  for (const paused of [true, false]) {
    await press(`${paused ? 'Pause' : 'Resume'} Weekly Offers`);
    assert.deepEqual(await nextAsked(), ['setManagerCheckInDevicePaused', paused]);
  }
  for (const note of ['Tired', 'Curious']) {
    await press('Load older reflections');
    await shows(note);
  }
  assert.ok(text().includes('Tired'), 'a further page takes none away');
  // Splitting at one occurrence gives two pieces; a second occurrence would give three.
  assert.equal(text().split('All well').length, 2, 'each answer stands there once');
  assert.ok(!offers('Load older reflections'));
});

test('trouble with an organization is told, and tried again', async t => {
  let snapshot: object = { ...acme, lastError: 'stage_failed' };
  open(t, nobody, { getTeamsSnapshot: () => snapshot, syncTeamsNow: () => snapshot });
  await shows('Download & Verification Failed');
  await until(() => offers('Retry Sync'));
  // With `lastError` set, `useTeams` syncs by itself. Those requests are cleared here, or the
  // check below could pass without the button having done anything.
  askedSince();
  snapshot = acme;
  await press('Retry Sync');
  assert.deepEqual(await nextAsked(), ['syncTeamsNow']);
  await shows('Team Pack synchronized successfully.');
  assert.ok(!offers('Retry Sync'));
});

test('a screen that knows nothing yet asks again', async t => {
  let isAway = true;
  open(t, nobody, {
    getTeamsSnapshot() {
      // A failed first load leaves `known` undefined, so the screen has only the error and a way
      // to ask again.
      if (isAway) throw new Error('Not now.');
      return nobody;
    },
  });
  await shows('Not now.');
  isAway = false;
  await press('Retry');
  await shows('Have an invitation from your team?');
});
