/*
 * Runs the plugin service on a real folder and checks the life of a team plugin: staged from a
 * zip, installed on the organization's terms, and kept or taken back. The first test restarts over
 * the same user data, the second makes the first installation fail.
 */
import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { writeZip } from '@burrowly/catalog-server/zip';
import { createTestPlugins, drinkWater } from '../testing';

const zip = writeZip([{ name: 'burrowly.plugin.json', bytes: JSON.stringify(drinkWater) }]);
/**
 * Gives ids such as `ooooooooo`, nine letters each.
 */
const [organizationId, itemId, artifactVersionId, releaseId] = ['o', 'i', 'a', 'r'].map(id => id.repeat(9));
const teamOwnership = { organizationId, itemId, artifactVersionId, releaseId } as Record<string, string>;
const terms = {
  teamOwnership: teamOwnership as never,
  teamPolicy: 'required',
  enabled: true,
  approvedPermissions: ['pet:speak', 'timer'],
  approvedNetworkHosts: [],
  config: {},
} as const;

test('what an organization has brought only it can change, and it is there again at the next start', async t => {
  const first = createTestPlugins(t);
  await first.plugins.startPluginService();
  const { stage, install } = first.plugins.teamPlugins;
  await install(await stage(zip, String(artifactVersionId)), {
    ...terms,
    approvedPermissions: [...terms.approvedPermissions],
    approvedNetworkHosts: [],
  });
  const { plugins } = first;
  // All three calls begin as the array is built. Each resolves with an `error` text instead of
  // rejecting, hence the check on the result.
  for (const change of [
    plugins.setEnabled('drink.water', false),
    plugins.saveConfig('drink.water', {}),
    plugins.uninstall('drink.water'),
  ])
    assert.match((await change).error ?? '', /organization/);
  // Ends the first service before another opens the same folder.
  plugins.stopPluginService();

  // Of this one a crash has left nothing but the folder.
  const rubbish = join(first.userDataPath, 'team-plugins', 'drink.tea');
  // A folder that no record names, which the next start has to delete.
  mkdirSync(rubbish);
  const next = createTestPlugins(t, first.userDataPath);
  await next.plugins.startPluginService();
  const [plugin] = (await next.plugins.getSnapshot()).plugins;
  assert.deepEqual([plugin?.name, plugin?.enabled, plugin?.brokenReason], ['Drink Water', true, undefined]);
  assert.equal(existsSync(rubbish), false);
});

test('what an organization brings and can’t run leaves nothing, and can come again', async t => {
  const { plugins, userDataPath } = createTestPlugins(t);
  await plugins.startPluginService();
  const { stage, install } = plugins.teamPlugins;
  const bring = async (approvedPermissions: readonly (typeof terms.approvedPermissions)[number][]) =>
    install(await stage(zip, String(artifactVersionId)), {
      ...terms,
      approvedPermissions: [...approvedPermissions],
      approvedNetworkHosts: [],
    });
  // Without approvals the plugin can't run, so its new record is removed again and the reason
  // thrown.
  await assert.rejects(bring([]), /failed to reload after Team Pack activation/);
  assert.deepEqual((await plugins.getSnapshot()).plugins, []);
  assert.deepEqual(readdirSync(join(userDataPath, 'team-plugins')), []);
  // Stages the zip afresh, as `install` takes over the folder it is given.
  await bring(terms.approvedPermissions);
  assert.equal((await plugins.getSnapshot()).plugins.length, 1);
});
