/*
 * Puts the desktop's Teams service through joining, keeping up and leaving, against a server
 * started afresh for each test. A test usually joins through `enroll`, then changes what the
 * organization offers with `publish` or bends the server's answers with `server.interfere`, and
 * calls the service again. It then checks the snapshot, the requests that the server recorded, or
 * the files in the user data folder. `organization` and `server` are module variables that the
 * helpers read when called, so the helpers act on the current test's pair. A second program made
 * over the same user data stands for a later start.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, afterEach, beforeEach, mock, type TestContext, test } from 'node:test';
import { type Asked, refuse, startTeamsServer, type TeamsServer } from '@burrowly/teams-server';
import { newFolder } from '../files/testing';
import { t as say } from '../i18n';
import { petFiles, readFiles, writeFiles } from '../installs/testing';
import { answerErrands, drinkByScript, writePlugin } from '../plugins/testing';
import { until } from '../testing';
import { createExchange } from './api/exchange';
import { createTestTeams, type TestOrganization, writeOrganization } from './testing';

// These mocks are made on the module's `mock`, not on a test's context, so they stay for the whole
// run instead of being undone when one test ends.
mock.method(console, 'log', () => {});
mock.method(console, 'error', () => {});
const home = newFolder('teams');
after(() => rmSync(home, { recursive: true }));
/**
 * Each test gets a folder of its own number, so nothing that an earlier one published can turn up
 * in it.
 */
let folders = 0;

let organization: string;
let server: TeamsServer;
beforeEach(async () => {
  organization = join(home, String(folders++));
  // The organization begins with neither pets nor plugins. A test that wants some on joining has
  // to call `publish` before `enroll`.
  writeOrganization(organization, {});
  server = await startTeamsServer({ folder: organization });
});
afterEach(() => server.close());

/** From now on. */
function publish(wanted: TestOrganization): void {
  // The old folder must go first: `writeOrganization` writes just what it is given, so a pet left
  // out of `wanted` would otherwise still lie there and never count as withdrawn.
  rmSync(organization, { recursive: true });
  writeOrganization(organization, wanted);
}

/** Since the last time. */
const asked = () => server.requests.splice(0).map(({ route }) => route.replace('/v1/', ''));
/**
 * The whole list is emptied before it is filtered, so requests of other kinds are gone for a later
 * `asked()` as well, and the reverse holds too. Call it once beforehand to drop reports that don't
 * matter.
 */
const reports = () =>
  server.requests
    .splice(0)
    .filter(({ route }) => route.endsWith('/deployment'))
    .map(({ body }) => (body as { result: string }).result);

type Program = Awaited<ReturnType<typeof createTestTeams>>;

/**
 * Takes an existing program when the test needs to prepare it or join with it twice. The link has
 * to be handled before the submission, which fails without a pending one. The snapshot it returns
 * already shows the outcome of the first sync, including the pets and plugins that came or the
 * issue that kept them out.
 */
async function enroll(t: TestContext, program?: Program) {
  const { teams, ...others } = program ?? (await createTestTeams(t, server));
  teams.handleDeepLink(server.invite());
  const snapshot = await teams.submitEnrollment('Lab');
  return { ...others, teams, snapshot };
}

const storedIn = ({ userDataPath }: Pick<Program, 'userDataPath'>, name: string) =>
  readFileSync(join(userDataPath, name), 'utf8');

// Joining

test('one link brings a pet and a plugin, and the next look at them fetches nothing', async t => {
  publish({ pets: { fern: 'Fern' }, plugins: { tea: {} }, terms: { tea: { policy: 'required' } } });
  const { teams, snapshot } = await enroll(t);
  // These three are taken out because they are checked by other means below; the rest stays in
  // `told`.
  const { lastSyncAt, installationId, appliedRevision, ...told } = snapshot;
  assert.deepEqual([told.organizationName, told.lastError], ['Acme', undefined]);
  assert.deepEqual(told.teamPets, [{ id: 'fern', displayName: 'Fern', source: 'team' }]);
  assert.equal(told.teamPlugins[0]?.enabled, true);
  assert.ok(lastSyncAt && appliedRevision === 1);
  // `find` leaves the list as it is, so that `asked()` below still sees the full sequence from the
  // preview on.
  const sent = server.requests.find(({ route }) => route.endsWith('/complete'))?.body;
  const { desktopProof, deviceInstallationId, displayName } = sent as Record<string, string>;
  assert.equal(desktopProof?.length, 43);
  assert.deepEqual([deviceInstallationId, displayName], [installationId, 'Lab']);
  // Each artifact costs two requests, first for a capability and then for the content. One pet and
  // one plugin make two such pairs.
  const fetching = ['POST device/artifacts/ID/capability', 'GET device/artifacts/ID'];
  assert.deepEqual(asked(), [
    'GET enrollment/intents/ID/preview',
    'POST enrollment/intents/ID/complete',
    'GET device/team-pack',
    ...fetching,
    ...fetching,
    'POST device/deployment',
  ]);

  // The list was just emptied, so its first entry is this look. It names revision 1 that is
  // already applied, fetches no artifact, and still reports the deployment.
  await teams.syncNow();
  assert.equal(server.requests[0]?.headers['if-none-match'], '"1"');
  assert.deepEqual(asked(), ['GET device/team-pack', 'POST device/deployment']);

  // Revision 0 lies below the applied 1. Taking it would roll the computer back, so the sync
  // rejects.
  server.interfere = () => ({ status: 200, content: { version: 1, revision: 0, items: [] } });
  await assert.rejects(teams.syncNow(), /an older Team Pack revision/);
});

test('an invitation isn’t used up while its credential can’t be kept, or its answer is lost', async t => {
  const program = await createTestTeams(t, server);
  const { teams, desktop } = program;
  await assert.rejects(teams.submitEnrollment('Lab'), /No pending Teams enrollment link/);
  teams.handleDeepLink(server.invite());
  // 81 characters are too many, and the refusal leaves the invitation pending for the tries that
  // follow.
  await assert.rejects(teams.submitEnrollment('x'.repeat(81)), /A valid display name is required/);
  // Storage has to be checked before the invitation is completed. Otherwise it would be used up on
  // the server while the credential had nowhere to go; the check below that no `/complete` was
  // sent holds this order in place.
  desktop.setSecretsAvailable(false);
  await assert.rejects(teams.submitEnrollment('Lab'), /Secure Teams credential storage is unavailable/);
  assert.ok(!asked().some(route => route.endsWith('/complete')));

  desktop.setSecretsAvailable(true);
  // Two spoilt answers to `/complete`, used up in turn. `&&` keeps `shift` from running on other
  // routes, and once the list is empty it gives undefined, which spreads to nothing, so the real
  // answer gets through. As `answer()` is awaited first, the server has already completed the
  // invitation when its reply is lost; the later success shows that the same program may complete
  // it again.
  const losses = [{ breaksAfter: 20 }, { content: {} }];
  server.interfere = async ({ route }, answer) => ({
    ...(await answer()),
    ...(route.endsWith('/complete') && losses.shift()),
  });
  await assert.rejects(teams.submitEnrollment('Lab'), /completion timed out/);
  assert.equal((await teams.submitEnrollment('Lab')).enrolled, true);
  await assert.rejects(teams.submitEnrollment('Lab'), /Leave the current organization/);
});

test('an invitation that was withdrawn is gone, and one that can’t be asked for stays', async t => {
  const { teams } = await createTestTeams(t, server);
  const link = server.invite();
  // A 503 says nothing about the invitation itself, so it has to stay pending. The next look, once
  // the server answers, learns the organization's name; after `withdraw`, the same call drops
  // both.
  server.interfere = () => refuse(503, 'busy');
  teams.handleDeepLink(link);
  await assert.rejects(teams.syncNow(), /HTTP 503/);
  assert.equal((await teams.getSnapshot()).pendingEnrollment, true);
  server.interfere = undefined;
  assert.equal((await teams.syncNow()).pendingOrganizationName, 'Acme');
  server.withdraw(link);
  const { pendingEnrollment, pendingOrganizationName } = await teams.syncNow();
  assert.deepEqual([pendingEnrollment, pendingOrganizationName], [false, null]);
  // A link of another kind is turned down with false, so the caller can tell that it was not for
  // Teams.
  assert.equal(teams.handleDeepLink('burrowly://pets/install?id=fern'), false);
});

test('an invitation lasts by the service’s clock', async t => {
  // The service's clock runs one day, 86,400,000 ms, behind. The invitation ends ten minutes after
  // the `date` header, which is nearly 24 hours ago by the local clock. Measured against
  // `Date.now()` it would have expired; measured against the header it is still open.
  const dayBefore = (time: number) => new Date(time - 86_400_000);
  server.interfere = async ({ route }, answer) => {
    const { content, ...reply } = await answer();
    // `content` is put back just when there was some, so a reply without a body doesn't gain an
    // undefined one.
    if (!route.endsWith('/preview')) return { ...reply, ...(content && { content }) };
    return {
      ...reply,
      headers: { date: dayBefore(Date.now()).toUTCString() },
      content: { ...content, expiresAt: dayBefore(Date.now() + 600_000).toISOString() },
    };
  };
  assert.equal((await enroll(t)).snapshot.enrolled, true);
});

test('an invitation that has expired, or that somebody else has accepted, is not accepted', async t => {
  const { teams } = await createTestTeams(t, server);
  // Both cases change nothing but the preview: one ended two minutes ago, the other was completed
  // under another display name. The refusal must therefore come from reading the preview, before
  // `/complete` is sent, as the check after the loop confirms.
  for (const [changes, failure] of [
    [{ expiresAt: new Date(Date.now() - 120_000).toISOString() }, /window has expired/],
    [{ status: 'completed', displayName: 'Another' }, /no longer available/],
  ] as const) {
    server.interfere = async ({ route }, answer) => {
      const { content, ...reply } = await answer();
      return { ...reply, content: { ...content, ...(route.endsWith('/preview') && changes) } };
    };
    // The answers are bent before the link is handled, so the preview is a changed one whichever
    // of the next two calls asks for it.
    teams.handleDeepLink(server.invite());
    await assert.rejects(teams.submitEnrollment('Lab'), failure);
  }
  assert.ok(!asked().some(route => route.endsWith('/complete')));
  assert.equal((await teams.getSnapshot()).enrolled, false);
});

test('a service that takes nobody in for half a minute isn’t asked again', async t => {
  const { teams } = await createTestTeams(t, server);
  teams.handleDeepLink(server.invite());
  // Just `Date` is faked. Real timers go on running, so the requests travel as usual while the
  // test decides how much time seems to have passed.
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  server.interfere = async ({ route }, answer) => {
    if (!route.endsWith('/complete')) return answer();
    // The server runs in this process and shares the faked clock, so the first `/complete` appears
    // to have taken 30 seconds. By then the time for trying again is over, and a single request is
    // counted.
    t.mock.timers.tick(30_000);
    return refuse(503, 'busy');
  };
  await assert.rejects(teams.submitEnrollment('Lab'), /HTTP 503/);
  assert.equal(asked().filter(route => route.endsWith('/complete')).length, 1);
});

test('whoever declines while their computer is joining belongs to nobody', async t => {
  const { teams } = await createTestTeams(t, server);
  teams.handleDeepLink(server.invite());
  // Does nothing until the held request puts its own resolver here. The answer to `/complete` then
  // waits until the test calls it.
  let release = () => {};
  server.interfere = async ({ route }, answer) => {
    if (route.endsWith('/complete')) await new Promise<void>(resolve => (release = resolve));
    return answer();
  };
  // The expectation is attached before `leave` is called, so the rejection finds a handler
  // whenever it comes.
  const joining = assert.rejects(teams.submitEnrollment('Lab'), /cancelled/);
  await until(() => server.requests.some(({ route }) => route.endsWith('/complete')));
  await assert.rejects(teams.submitEnrollment('Lab'), /already in progress/);
  // Leaving has to finish while the answer is still held back. When `release` lets it through, the
  // acceptance arrives too late and must not make the computer a member after all.
  const { enrolled, pendingEnrollment } = await teams.leave();
  release();
  await joining;
  assert.deepEqual([enrolled, pendingEnrollment], [false, false]);
  assert.deepEqual(
    [teams.membership.getOrganization(), (await teams.getSnapshot()).enrolled],
    [undefined, false],
  );
});

// The HTTPS rule is tried on a packaged program. The other addresses are wrong in form and are
// tried on an unpackaged one, so it isn't packaging that gets them refused.
for (const [address, packaged, failure] of [
  ['http://teams.example', true, /must use HTTPS/],
  ['https://me@teams.example', false, /must be an origin/],
  ['https://teams.example/v2', false, /must be an origin/],
  ['https://teams.example/#x', false, /must be an origin/],
  ['teams.example', false, /URL is invalid/],
] as const)
  test(`${packaged ? 'an installed program' : 'nobody'} asks no service at ${address}`, async t => {
    // Any request would fail with this message instead of the expected one, so a match proves that
    // the address was refused before anything was sent, the credential included.
    t.mock.method(globalThis, 'fetch', () => assert.fail('It was asked.'));
    const ask = createExchange({ environment: { BURROWLY_TEAMS_API_URL: address }, packaged });
    await assert.rejects(
      ask('/v1/device', { credential: 'open sesame' }, () => {}),
      failure,
    );
  });

// Keeping up

test('the service is asked again after a quarter of an hour or so, until its organization is left', async t => {
  const { userDataPath } = await enroll(t);
  // Made over the first program's user data, this one starts as a member already and is the one
  // whose schedule is watched.
  const { teams } = await createTestTeams(t, server, userDataPath);
  const looks = () => asked().filter(route => route.endsWith('team-pack')).length;
  // Has to come before `start`, or the timer set there would be a real one that `tick` can't move.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  await teams.start();
  await teams.syncNow();
  // Called for its side effect: it throws away the looks made so far, so the next count starts at
  // zero.
  looks();
  t.mock.timers.tick(11 * 60_000);
  await teams.getSnapshot();
  assert.equal(looks(), 0);
  // 11 minutes brought no look, and 8 more make 19, by which time one must have come. The test
  // pins the wait between these bounds and not to an exact quarter of an hour.
  t.mock.timers.tick(8 * 60_000);
  await until(() => server.requests.length > 0);
  await teams.leave();
  looks();
  // An hour would be time for several looks, so a timer that outlived `leave` would show up here.
  t.mock.timers.tick(60 * 60_000);
  await teams.stop();
  assert.equal(looks(), 0);
});

test('whoever leaves while things are on their way gets none of them', async t => {
  const { teams, userDataPath } = await enroll(t);
  publish({ pets: { fern: 'Fern' }, plugins: { tea: {} }, terms: { tea: { policy: 'required' } } });
  let release = () => {};
  server.interfere = async ({ route }, answer) => {
    // Holds the downloads back but lets the capability requests pass, so `leave` runs while
    // content is on its way.
    if (route.startsWith('GET /v1/device/artifacts')) await new Promise<void>(resolve => (release = resolve));
    return answer();
  };
  const syncing = teams.syncNow();
  await until(() => server.requests.some(({ route }) => route.startsWith('GET /v1/device/artifacts')));
  const left = await teams.leave();
  release();
  // The overtaken sync ends without rejecting, and it must write nothing after `leave` has cleared
  // up. Hence both the snapshot from leaving and a fresh one are compared, and then the disk.
  await syncing;
  for (const { enrolled, teamPets, teamPlugins, lastError } of [left, await teams.getSnapshot()])
    assert.deepEqual([enrolled, teamPets, teamPlugins, lastError], [false, [], [], undefined]);
  // Looks for names that begin with `team-` or contain `credential`. `burrowly-team-state.json`
  // matches neither, so it may remain.
  assert.deepEqual(
    readdirSync(userDataPath).filter(name => /^team-|credential/.test(name)),
    [],
  );
});

test('a silent service is given up after a quarter of a minute', async t => {
  const { teams } = await enroll(t);
  server.interfere = () => new Promise(() => {});
  asked();
  t.mock.timers.enable({ apis: ['setTimeout'] });
  let failure: unknown;
  // The failure is caught into a variable, so the test can see that it is still undefined at
  // 14,999 ms. One more millisecond makes the 15 seconds.
  const syncing = teams.syncNow().catch(error => (failure = error));
  await until(() => server.requests.length > 0);
  t.mock.timers.tick(14_999);
  // Awaited for the turns it takes: a failure that came too early would have reached `failure` by
  // the next line.
  await teams.membership.loadCredential();
  assert.equal(failure, undefined);
  t.mock.timers.tick(1);
  await syncing;
  assert.match(String(failure), /timed out/);
});

test('a pet that is no longer wanted leaves the plugin of the same name', async t => {
  // The package is called `fern-plugin` while its manifest says `fern`. `writeOrganization` keys
  // pets and plugins in one object by package name, so two entries called `fern` would leave just
  // the later one.
  const plugins = { 'fern-plugin': { id: 'fern' } };
  publish({ pets: { fern: 'Fern' }, plugins });
  const { teams, snapshot } = await enroll(t);
  assert.equal(snapshot.teamPets.length, 1);
  publish({ plugins });
  const { teamPets, teamPlugins } = await teams.syncNow();
  assert.deepEqual([teamPets, teamPlugins.map(({ id }) => id)], [[], ['fern']]);
});

test('a plugin whose settings it doesn’t know itself isn’t brought in, and leaves nothing behind', async t => {
  // The manifest declares `cups` as a number and the organization sends the text `two`. Joining
  // itself succeeds; the mismatch shows as `stage_failed` in the snapshot.
  publish({
    plugins: { tea: { configSchema: { cups: { type: 'number' } } } },
    terms: { tea: { config: { cups: 'two' } } },
  });
  const { snapshot, userDataPath } = await enroll(t);
  assert.deepEqual([snapshot.lastError, snapshot.teamPlugins], ['stage_failed', []]);
  assert.deepEqual(readFiles(join(userDataPath, 'team-plugins')), {});
});

test('the service sends nobody elsewhere', async t => {
  const { teams } = await enroll(t);
  // The target is on the same server, so a redirect that was followed would appear in the list of
  // requests below.
  const location = `${server.origin}/elsewhere`;
  server.interfere = async () => ({ status: 307, headers: { location } });
  asked();
  await assert.rejects(teams.syncNow(), /redirect/);
  assert.deepEqual(asked(), ['GET device/team-pack']);
});

/** One byte of the last artifact is another: the time of its first file, which unpackers take as it comes. */
const spoil = async (
  { route }: Asked,
  answer: () => Promise<{ status: number; content?: Buffer | object }>,
) => {
  const reply = await answer();
  const { content } = reply;
  // Capability requests are POSTs and the other replies aren't buffers, so both pass unchanged.
  if (route.startsWith('GET /v1/device/artifacts') && Buffer.isBuffer(content)) {
    // Works on a copy, so the buffer that the server handed over stays whole.
    const spoilt = Buffer.from(content);
    // Exclusive or with 1 flips the lowest bit, so the byte is sure to differ: 4 becomes 5, and 5
    // becomes 4.
    spoilt.writeUInt8(spoilt.readUInt8(10) ^ 1, 10);
    return { ...reply, content: spoilt };
  }
  return reply;
};

test('one wrong byte, and nothing is applied', async t => {
  publish({ pets: { fern: 'Fern' } });
  const { teams, userDataPath } = await enroll(t);
  const installed = () => readFiles(join(userDataPath, 'team-pets'));
  const before = installed();
  publish({ pets: { fern: 'New Fern', moss: 'Moss' } });
  let artifacts = 0;
  // The first download is left whole and later ones are spoilt. With two pets, one arrives intact
  // and one doesn't, and even the intact one must not be applied: revision 1 stays in place and 2
  // stays pending.
  server.interfere = (asked, answer) =>
    asked.route.endsWith('artifacts/ID') && ++artifacts === 1 ? answer() : spoil(asked, answer);
  // Drops the report sent on joining, so that just the one about the failed sync is left to
  // compare.
  reports();
  const { lastError, appliedRevision, pendingRevision } = await teams.syncNow();
  assert.deepEqual([lastError, appliedRevision, pendingRevision], ['stage_failed', 1, 2]);
  assert.deepEqual(reports(), ['error']);
  assert.deepEqual(installed(), before);

  server.interfere = undefined;
  // The failed revision isn't written off: the next look fetches it again and applies both pets.
  const { lastError: none, teamPets } = await teams.syncNow();
  assert.deepEqual([none, teamPets.map(({ displayName }) => displayName)], [undefined, ['New Fern', 'Moss']]);
});

test('a plugin waits for its user’s word, and again when it asks for more', async t => {
  const network = (...hosts: string[]) => ({ permissions: ['network'], network: { hosts } });
  publish({ plugins: { tea: network('one.example') } });
  const { teams, snapshot } = await enroll(t);
  const { approvalToken: first = '', ...told } = snapshot.teamPlugins[0] ?? {};
  assert.deepEqual(told, {
    id: 'tea',
    version: '1.0.0',
    enabled: false,
    policy: 'optional',
    source: 'team',
    permissionBlocked: true,
    requestedPermissions: ['network'],
    requestedNetworkHosts: ['one.example'],
    approvedPermissions: [],
    approvedNetworkHosts: [],
  });
  // A plugin that waits for approval keeps the deployment from counting as current, although
  // nothing failed.
  assert.deepEqual(reports(), ['out_of_date']);
  const approve = (token: string) => teams.approveTeamPluginPermissions('tea', token);
  const noToken = /Team plugin approval is unavailable/;
  await assert.rejects(approve('x'.repeat(43)), noToken);
  await assert.rejects(teams.setTeamPluginEnabled('tea', true), /Only fully approved optional/);
  // Approval allows an optional plugin to run but doesn't start it the first time, so `enabled`
  // stays false until the user switches it on. The report does change to `current`.
  const approved = await approve(first);
  assert.deepEqual([approved.teamPlugins[0]?.enabled, approved.appliedRevision], [false, 1]);
  assert.deepEqual(reports(), ['current']);
  assert.equal((await teams.setTeamPluginEnabled('tea', true)).teamPlugins[0]?.enabled, true);

  // One more host takes the plugin out of service, while the host approved earlier stays on
  // record. The old token no longer fits. After the new approval it runs again without being
  // switched on, because it had been on before.
  publish({ plugins: { tea: { ...network('one.example', 'two.example'), version: '1.1.0' } } });
  const [asksAgain] = (await teams.syncNow()).teamPlugins;
  assert.deepEqual([asksAgain?.enabled, asksAgain?.approvedNetworkHosts], [false, ['one.example']]);
  await assert.rejects(approve(first), noToken);
  assert.equal((await approve(asksAgain?.approvalToken ?? '')).teamPlugins[0]?.enabled, true);

  // Nobody has answered the first of these when the second comes.
  let asked = '';
  // Two updates come in a row without an answer. The token of the later one is enough, and that
  // the plugin had been on is still remembered after both.
  for (const [version, host] of [
    ['1.2.0', 'three.example'],
    ['1.3.0', 'four.example'],
  ] as const) {
    publish({ plugins: { tea: { ...network('one.example', host), version } } });
    const [waiting] = (await teams.syncNow()).teamPlugins;
    assert.deepEqual([waiting?.version, waiting?.enabled], [version, false]);
    asked = waiting?.approvalToken ?? '';
  }
  assert.equal((await approve(asked)).teamPlugins[0]?.enabled, true);
  await assert.rejects(teams.approveTeamPluginPermissions('coffee', first), /action is unavailable/);
});

test('a plugin is its user’s to switch, until the organization wants it to run', async t => {
  const plugins = { tea: {}, water: { version: '2.0.0' } };
  publish({ plugins });
  const { teams, plugins: people } = await enroll(t);
  // The person's own plugin service answers with an `error` instead of rejecting, so the three
  // changes are read for their message.
  for (const change of [
    people.setEnabled('tea', true),
    people.saveConfig('tea', {}),
    people.uninstall('tea'),
  ])
    assert.match((await change).error ?? '', /organization/);
  const told = ({ teamPlugins }: Awaited<ReturnType<typeof teams.getSnapshot>>) =>
    teamPlugins.map(({ id, enabled, policy }) => `${id} ${enabled} ${policy}`);
  const switched = await teams.setTeamPluginEnabled('water', true);
  assert.deepEqual(told(switched), ['tea false optional', 'water true optional']);
  // Requiring `tea` switches it on without its user, while `water` keeps the user's own choice.
  publish({ plugins, terms: { tea: { policy: 'required' } } });
  assert.deepEqual(told(await teams.syncNow()), ['tea true required', 'water true optional']);
  await assert.rejects(teams.setTeamPluginEnabled('tea', false), /Only fully approved optional/);
});

test('settings of a plugin stay off the disk, and it starts anew only for other values', async t => {
  const schema = { configSchema: { key: { type: 'secret' }, team: { type: 'text' } } };
  const publishWith = (config: object) =>
    publish({ plugins: { tea: schema }, terms: { tea: { policy: 'required', config } } });
  publishWith({ key: 'open sesame', team: 'blue' });
  const program = await enroll(t);
  // The value does reach the plugin, but neither state file may contain it. A part of the text is
  // enough to find it.
  for (const name of ['burrowly-team-state.json', 'burrowly-plugin-state.json'])
    assert.ok(!storedIn(program, name).includes('sesame'), name);
  const { messages, plugins } = program;
  const restarts = () => messages().filter(message => message === 'plugin start').length;
  const before = restarts();
  // The organization has nothing new, so it doesn't tell them again.
  await program.teams.syncNow();
  // The same values in another order must not count as a change. Comparing the settings as plain
  // text would restart the plugin here.
  publishWith({ team: 'blue', key: 'open sesame' });
  await program.teams.syncNow();
  assert.equal(restarts(), before);
  publishWith({ team: 'red', key: 'open sesame' });
  await program.teams.syncNow();
  assert.equal(restarts(), before + 1);
  assert.equal((await plugins.getSnapshot()).plugins[0]?.effectiveConfig?.team, 'red');
});

test('what the person has of the same name stays as it is', async t => {
  const program = await createTestTeams(t, server);
  const { installs, plugins, pick, state } = program;
  // The person's own `fern` and `tea` have to be there before the organization brings its own, so
  // that the organization's are the ones refused.
  await installs.installPetFromFolder(writeFiles(join(home, 'fern'), petFiles('fern', 'My Fern')));
  await pick(
    writePlugin(join(home, 'tea'), { ...drinkByScript, id: 'tea' }, { 'main.js': '' }),
    'Load plugin',
  );
  for (const [name, wanted] of [
    ['Fern', { pets: { fern: 'Fern' } }],
    ['tea', { plugins: { tea: {} } }],
  ] as const) {
    publish(wanted);
    // The first round joins and the second, already a member, just syncs. Both must name the one
    // thing that is taken.
    const { lastError } = (await program.teams.getSnapshot()).enrolled
      ? await program.teams.syncNow()
      : (await enroll(t, program)).snapshot;
    assert.equal(lastError, say('teams.issue.taken', { name }));
  }
  publish({});
  await program.teams.syncNow();
  await program.teams.leave();
  // The first entry of the list is the built-in pet, so the person's own is the second.
  assert.equal(state.getAppStateSnapshot().pets.installed[1]?.displayName, 'My Fern');
  assert.equal((await plugins.getSnapshot()).plugins[0]?.source, 'local');
});

test('a plugin that can’t run is taken back, its earlier version runs again, and all others arrive', async t => {
  // `as const` keeps `policy` the literal `required`; widened to a string, it would not fit
  // `TestOrganization`.
  const terms = { tea: { policy: 'required' } } as const;
  publish({ plugins: { tea: {} }, terms });
  const { teams, desktop, plugins, userDataPath } = await enroll(t);
  const installed = () => readFiles(join(userDataPath, 'team-plugins', 'tea'));
  const before = installed();
  publish({ plugins: { tea: { version: '2.0.0' }, water: {} }, terms });
  let failures = 0;
  answerErrands(desktop, name => {
    // `failures` is counted up just for starts, so the first one fails and later ones succeed.
    // That is 2.0.0 failing, 1.0.0 starting again in its place, and 2.0.0 succeeding at the last
    // sync.
    const isFirst = name === 'start' && failures++ === 0;
    return isFirst ? { failure: 'The kettle is cold.' } : { value: null };
  });
  const { lastError, teamPlugins } = await teams.syncNow();
  assert.equal(lastError, 'apply_failed');
  assert.deepEqual(
    teamPlugins.map(({ id, version }) => [id, version]),
    [
      ['tea', '1.0.0'],
      ['water', '1.0.0'],
    ],
  );
  assert.deepEqual(installed(), before);
  assert.equal((await plugins.getSnapshot()).plugins[0]?.brokenReason, undefined);
  assert.equal((await teams.syncNow()).teamPlugins[0]?.version, '2.0.0');
});

// The credential, the state and the end

test('a keyring that is still locked is looked at again every minute', async t => {
  publish({ pets: { fern: 'Fern' } });
  const { userDataPath } = await enroll(t);
  const program = await createTestTeams(t, server, userDataPath);
  const { teams, desktop } = program;
  // Locked before `start`, so the new program never gets hold of its credential. It can then
  // neither sync nor leave, and sends no request until the keyring opens.
  desktop.setSecretsAvailable(false);
  asked();
  t.mock.timers.enable({ apis: ['setTimeout'] });
  await teams.start();
  await until(async () => (await teams.getSnapshot()).lastError === 'secure_storage_unavailable');
  await assert.rejects(teams.leave(), /storage is unavailable/);
  assert.deepEqual(asked(), []);
  desktop.setSecretsAvailable(true);
  t.mock.timers.tick(60_000);
  await until(() => server.requests.some(({ route }) => route.endsWith('/deployment')));
  await teams.stop();
  assert.equal((await teams.getSnapshot()).lastError, undefined);
});

test('only who belongs to an organization is asked for the password of their keyring', async t => {
  const program = await createTestTeams(t, server);
  const unlock = t.mock.method(program.platform.secrets, 'unlock');
  await program.teams.unlock();
  assert.equal(unlock.mock.callCount(), 0);
  const { teams } = await enroll(t, program);
  // Counted after joining, since joining may unlock the keyring by itself; what matters is the one
  // call that `unlock` adds.
  const before = unlock.mock.callCount();
  await teams.unlock();
  assert.equal(unlock.mock.callCount(), before + 1);
  const device = teams.membership.getOrganization();
  assert.deepEqual([device?.id, device?.name, typeof device?.deviceId], ['acme', 'Acme', 'string']);
});

test('whoever has lost their credential hears what to do, and can leave', async t => {
  const { teams, userDataPath } = await enroll(t);
  rmSync(join(userDataPath, 'burrowly-team-credential.bin'));
  await assert.rejects(teams.syncNow(), /credential is unavailable/);
  assert.match((await teams.getSnapshot()).lastError ?? '', /Leave it here, then ask for a new invitation/);
  // Without one, there is nobody to tell.
  server.interfere = () => refuse(503, 'busy');
  assert.equal((await teams.leave()).enrolled, false);
});

test('a silent service holds nobody up, and takes nothing away', async t => {
  publish({ pets: { fern: 'Fern' }, plugins: { tea: {} } });
  const { userDataPath } = await enroll(t);
  server.interfere = () => new Promise(() => {});
  const { teams } = await createTestTeams(t, server, userDataPath);
  await teams.start();
  // The header marks a look that already knows a revision, so this waits for the new program's own
  // request. `stop` must then return although no answer will ever come, and the interrupted look
  // must not be recorded as an error.
  await until(() => server.requests.at(-1)?.headers['if-none-match'] !== undefined);
  await teams.stop();
  const { lastError, teamPets, teamPlugins } = await teams.getSnapshot();
  assert.deepEqual([lastError, teamPets.length, teamPlugins.length], [undefined, 1, 1]);
});

test('whoever leaves keeps what is their own, and everything while nobody can be told', async t => {
  publish({ pets: { fern: 'Fern' }, plugins: { tea: {} } });
  const program = await createTestTeams(t, server);
  const { installs, state, teams, userDataPath } = program;
  await installs.installPetFromFolder(writeFiles(join(home, 'moss'), petFiles('moss')));
  const { installationId, teamPlugins: brought } = (await enroll(t, program)).snapshot;
  // Nobody has switched it on.
  assert.equal(brought[0]?.enabled, false);
  // Makes a pet of the organization the default, so that leaving has to fall back to `builtin`
  // instead of pointing at a pet that is gone.
  await installs.setDefaultInstalledPet('fern');
  // After a 500 the service may still count this computer as a member, so nothing is taken away
  // and leaving can be tried again. A 401 below means that it no longer knows the device, and
  // leaving goes through.
  server.interfere = () => refuse(500, 'busy');
  await assert.rejects(teams.leave(), /HTTP 500/);
  const { lastError, teamPets, teamPlugins } = await teams.getSnapshot();
  assert.deepEqual([lastError, teamPets.length, teamPlugins.length], ['leave_failed', 1, 1]);

  // As when an administrator was faster.
  server.interfere = () => refuse(401, 'unknown_device');
  await assert.rejects(teams.syncNow());
  assert.equal((await teams.getSnapshot()).lastError, 'Teams API request failed with HTTP 401.');
  assert.equal((await teams.leave()).enrolled, false);
  server.interfere = undefined;
  const { pets, preferences } = state.getAppStateSnapshot();
  assert.deepEqual(
    pets.installed.map(({ id }) => id),
    ['builtin', 'moss'],
  );
  assert.equal(preferences.defaultPetId, 'builtin');
  assert.deepEqual(
    readdirSync(userDataPath).filter(name => /^team-|credential/.test(name)),
    [],
  );
  // The installation keeps its id through leaving and joining again.
  assert.equal((await enroll(t, program)).snapshot.installationId, installationId);
  // An answer without a body is as good as any other for leaving.
  server.interfere = () => ({ status: 204 });
  assert.equal((await teams.leave()).enrolled, false);
});

test('what can’t be removed when its organization is left is removed at the next start', async t => {
  publish({ pets: { fern: 'Fern', moss: 'Moss' }, plugins: { tea: {} } });
  const { teams, installs, userDataPath } = await enroll(t);
  // With pets that can't be removed, `leave` rejects halfway: the plugins are gone, both pets are
  // there, and the computer still counts as enrolled, so the rest isn't forgotten.
  const { mock } = t.mock.method(installs, 'removeTeamPet', async () => {
    throw new Error('It is in use.');
  });
  await assert.rejects(teams.leave(), /in use/);
  const { enrolled, teamPets, teamPlugins } = await teams.getSnapshot();
  assert.deepEqual([enrolled, teamPets.length, teamPlugins], [true, 2, []]);
  await teams.stop();
  mock.restore();
  // The next start has to finish the removal without the service's consent. If it asked again and
  // waited for a yes, this 500 would keep the pets, as it does in the test above.
  server.interfere = () => refuse(500, 'busy');
  const later = await createTestTeams(t, server, userDataPath);
  await later.teams.start();
  await later.teams.stop();
  const { enrolled: stillIn, teamPets: left } = await later.teams.getSnapshot();
  assert.deepEqual([stillIn, left], [false, []]);
});

test('a damaged state takes what the organization brought along, an unreadable one nothing', async t => {
  publish({ pets: { fern: 'Fern' }, plugins: { tea: {} } });
  const { userDataPath } = await enroll(t);
  const path = join(userDataPath, 'burrowly-team-state.json');
  const installed = () =>
    ['team-pets', 'team-plugins'].flatMap(name => readdirSync(join(userDataPath, name)));

  // A folder in the file's place makes reading fail with `EISDIR`. That says nothing about
  // membership, so the pet and the plugin must stay.
  renameSync(path, `${path}.kept`);
  mkdirSync(path);
  const locked = await createTestTeams(t, server, userDataPath);
  await locked.teams.start();
  await locked.teams.stop();
  await assert.rejects(locked.teams.getSnapshot(), /EISDIR/);
  assert.deepEqual(installed(), ['fern', 'tea']);
  rmSync(path, { recursive: true });

  // This text can be read but breaks off in the middle, so the membership can't be recovered from
  // it. What the organization brought is removed, and the broken text is kept beside it as
  // `.corrupt`.
  writeFileSync(path, '{"version": 1, "organi');
  const damaged = await createTestTeams(t, server, userDataPath);
  await damaged.teams.start();
  await damaged.teams.stop();
  assert.equal((await damaged.teams.getSnapshot()).enrolled, false);
  assert.deepEqual(installed(), []);
  assert.equal(readFileSync(`${path}.corrupt`, 'utf8'), '{"version": 1, "organi');
});
