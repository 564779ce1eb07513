import assert from 'node:assert/strict';
import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, describe, mock, test } from 'node:test';
import { isDeepStrictEqual } from 'node:util';
import { startTeamsServer } from '@burrowly/teams-server';
import { type Death, newFolder, readFiles, runOnMortalDisk } from '../../installs/testing';
import { createTestTeams, writeOrganization } from '../testing';

const home = newFolder('teams-crash');
after(() => rmSync(home, { recursive: true }));
mock.method(console, 'log', () => {});

const organization = join(home, 'organization');
const required = { policy: 'required' } as const;
writeOrganization(organization, {
  pets: { fern: 'Fern', moss: 'Moss' },
  plugins: { tea: {}, coffee: {} },
  terms: { tea: required, coffee: required },
});
const server = await startTeamsServer({ folder: organization });
after(() => server.close());
// Else it would know none of the copies once the first has left.
server.interfere = ({ route }, answer) => (route === 'DELETE /v1/device' ? { status: 204 } : answer());

/** Where no service listens. */
const nowhere = { origin: 'http://127.0.0.1:9' };

const before = join(home, 'before');
mkdirSync(before, { mode: 0o700 });
const { teams, installs } = await createTestTeams({ after() {} }, server, before);
teams.handleDeepLink(server.invite());
await teams.submitEnrollment('Lab');
await installs.setDefaultInstalledPet('fern');
await teams.stop();

rmSync(organization, { recursive: true });
writeOrganization(organization, {
  pets: { elm: 'Elm', fern: 'New Fern' },
  plugins: { milk: {}, tea: { name: 'Better tea' } },
  terms: { milk: required, tea: required },
});

let copies = 0;
function copyOf(userData: string): string {
  const copy = join(home, `copy-${copies++}`);
  cpSync(userData, copy, { recursive: true });
  mkdirSync(`${copy}.trash`);
  // It tells where each plugin lies.
  const state = join(copy, 'burrowly-plugin-state.json');
  writeFileSync(state, readFileSync(state, 'utf8').replaceAll(userData, copy));
  return copy;
}

async function run(action: 'syncNow' | 'leave', userData: string, death?: Death) {
  const { teams, plugins } = await createTestTeams({ after() {} }, server, userData);
  async function stop() {
    plugins.stopPluginService();
    await teams.stop();
  }
  return runOnMortalDisk({ run: () => teams[action](), stop, trash: `${userData}.trash` }, death);
}

/** Every pet and plugin with its files and what is known of it, as the next start finds them without a network. */
async function startAgain(userData: string): Promise<Record<string, unknown>> {
  const { teams, plugins, state } = await createTestTeams({ after() {} }, nowhere, userData);
  await teams.start();
  await teams.stop();
  const pets = state
    .getAppStateSnapshot()
    .pets.installed.map(({ id, displayName, source, broken }) => [
      id,
      { known: [displayName, source, broken], files: readFiles(join(userData, 'team-pets', id)) },
    ]);
  const installed = (await plugins.teamPlugins.list()).map(({ id, enabled, teamOwnership, brokenReason }) => [
    id,
    { known: [enabled, teamOwnership, brokenReason], files: readFiles(join(userData, 'team-plugins', id)) },
  ]);
  plugins.stopPluginService();
  const found = Object.fromEntries([...pets, ...installed]);
  for (const folder of ['team-pets', 'team-plugins'])
    for (const id of Object.keys(readFiles(join(userData, folder))))
      assert.ok(id in found, `${id} is nobody's`);
  return found;
}

const [asItWas, asItShouldBecome] = [copyOf(before), copyOf(before)];
// Before the first test, for there is one mortal disk at a time.
const { changes } = await run('syncNow', asItShouldBecome);
const { changes: farewell } = await run('leave', copyOf(before));
const outcomes = [await startAgain(asItWas), await startAgain(asItShouldBecome)];

/** Nobody sees anything of what is still being written, nor whose turn it is. */
const visible = (changes: string[]) =>
  [...changes.entries()]
    .filter(([, change]) => /^(rename|delete)/.test(change) && !change.includes('.lock'))
    .map(([index, change]) => ({
      afterChange: index + 1,
      name: `after "${change.replace(/[a-f0-9]{32}|\d+(?=\.tmp)/g, '…')}"`,
    }));

for (const death of ['crash', 'power cut'])
  describe(`a ${death} leaves each pet and plugin as it was or as it should become`, () => {
    for (const { afterChange, name } of visible(changes))
      test(name, async () => {
        const victim = copyOf(before);
        const byPowerCut = death === 'power cut';
        assert.ok((await run('syncNow', victim, { afterChange, byPowerCut })).hasDied);
        const found = await startAgain(victim);
        for (const id of ['elm', 'fern', 'moss', 'coffee', 'milk', 'tea'])
          assert.ok(
            outcomes.some(outcome => isDeepStrictEqual(outcome[id], found[id])),
            `${id} is ${JSON.stringify(found[id])}`,
          );
      });
  });

describe('a crash while leaving keeps nothing of what the organization has brought', () => {
  for (const { afterChange, name } of visible(farewell))
    test(name, async () => {
      const victim = copyOf(before);
      assert.ok((await run('leave', victim, { afterChange, byPowerCut: false })).hasDied);
      assert.deepEqual(Object.keys(await startAgain(victim)), ['builtin']);
    });
});
