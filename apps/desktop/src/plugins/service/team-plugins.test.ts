import assert from 'node:assert/strict';
import { existsSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { writeZip } from '@burrowly/catalog-server/zip';
import { createTestPlugins, drinkWater } from '../testing';

test('what an organization has brought only it can change, and it is there again at the next start', async t => {
  const first = createTestPlugins(t);
  await first.plugins.startPluginService();
  const { stage, install } = first.plugins.teamPlugins;
  const zip = writeZip([{ name: 'burrowly.plugin.json', bytes: JSON.stringify(drinkWater) }]);
  const [organizationId, itemId, artifactVersionId, releaseId] = ['o', 'i', 'a', 'r'].map(id => id.repeat(9));
  const teamOwnership = { organizationId, itemId, artifactVersionId, releaseId } as Record<string, string>;
  await install(await stage(zip, String(artifactVersionId)), {
    teamOwnership: teamOwnership as never,
    teamPolicy: 'required',
    enabled: true,
    approvedPermissions: ['pet:speak', 'timer'],
    approvedNetworkHosts: [],
    config: {},
  });
  const { plugins } = first;
  for (const change of [
    plugins.setEnabled('drink.water', false),
    plugins.saveConfig('drink.water', {}),
    plugins.uninstall('drink.water'),
  ])
    assert.match((await change).error ?? '', /organization/);
  plugins.stopPluginService();

  // Of this one a crash has left nothing but the folder.
  const rubbish = join(first.userDataPath, 'team-plugins', 'drink.tea');
  mkdirSync(rubbish);
  const next = createTestPlugins(t, first.userDataPath);
  await next.plugins.startPluginService();
  const [plugin] = (await next.plugins.getSnapshot()).plugins;
  assert.deepEqual([plugin?.name, plugin?.enabled, plugin?.brokenReason], ['Drink Water', true, undefined]);
  assert.equal(existsSync(rubbish), false);
});
