/*
 * Checks where Zed's settings lie on Linux, with and without `XDG_CONFIG_HOME`, and what entry a
 * server becomes there.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { getZedGlobalSettingsPath, zedMcpSettings } from '.';

test('Zed finds the pet among its context servers, switched on', () => {
  assert.equal(getZedGlobalSettingsPath({}, '/home/ada', 'linux'), '/home/ada/.config/zed/settings.json');
  assert.equal(
    getZedGlobalSettingsPath({ XDG_CONFIG_HOME: '/c' }, '/home/ada', 'linux'),
    '/c/zed/settings.json',
  );
  // It brings no `env`, so the empty one expected below comes from `buildEntry`.
  const server = { command: 'node', args: ['x'] };
  assert.equal(zedMcpSettings.servers, 'context_servers');
  assert.deepEqual(zedMcpSettings.buildEntry(server), { enabled: true, ...server, env: {} });
});
