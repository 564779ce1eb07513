import assert from 'node:assert/strict';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { after, afterEach, beforeEach, mock, type TestContext, test } from 'node:test';
import { startTeamsServer, type TeamsServer } from '@burrowly/teams-server';
import { newFolder } from '../files/testing';
import { createTestTeams, type TestOrganization, writeOrganization } from './testing';

mock.method(console, 'log', () => {});
const home = newFolder('teams');
after(() => rmSync(home, { recursive: true }));
let folders = 0;

let organization: string;
let server: TeamsServer;
beforeEach(async () => {
  organization = join(home, String(folders++));
  writeOrganization(organization, {});
  server = await startTeamsServer({ folder: organization });
});
afterEach(() => server.close());

/** From now on. */
function publish(wanted: TestOrganization): void {
  rmSync(organization, { recursive: true });
  writeOrganization(organization, wanted);
}

const asked = () => server.requests.splice(0).map(({ route }) => route.replace('/v1/', ''));
async function enroll(t: TestContext) {
  const program = await createTestTeams(t, server);
  program.teams.handleDeepLink(server.invite());
  const snapshot = await program.teams.submitEnrollment('Lab');
  return { ...program, snapshot };
}

test('one link brings a pet and a plugin, and the next look at them fetches nothing', async t => {
  publish({ pets: { fern: 'Fern' }, plugins: { tea: {} }, terms: { tea: { policy: 'required' } } });
  const { teams, snapshot } = await enroll(t);
  const { lastSyncAt, installationId, appliedRevision, ...told } = snapshot;
  assert.deepEqual([told.organizationName, told.lastError], ['Acme', undefined]);
  assert.deepEqual(told.teamPets, [{ id: 'fern', displayName: 'Fern', source: 'team' }]);
  assert.equal(told.teamPlugins[0]?.enabled, true);
  assert.ok(lastSyncAt && appliedRevision === 1);
  const [enrollment] = server.requests.filter(({ route }) => route.endsWith('/complete'));
  const sent = enrollment?.body as Record<string, string>;
  assert.equal(sent.desktopProof?.length, 43);
  assert.deepEqual([sent.deviceInstallationId, sent.displayName], [installationId, 'Lab']);
  const fetching = ['POST device/artifacts/ID/capability', 'GET device/artifacts/ID'];
  assert.deepEqual(asked(), [
    'GET enrollment/intents/ID/preview',
    'POST enrollment/intents/ID/complete',
    'GET device/team-pack',
    ...fetching,
    ...fetching,
    'POST device/deployment',
  ]);
  await teams.syncNow();
  assert.equal(server.requests[0]?.headers['if-none-match'], '"1"');
  assert.deepEqual(asked(), ['GET device/team-pack', 'POST device/deployment']);
});
