import assert from 'node:assert/strict';
import { test } from 'node:test';
import { buildDevinHooks, devinMcpSettings, getDevinPaths } from '.';

test('Devin finds the pet where it keeps its settings, and its hooks in the form of each program', () => {
  const home = '/home/ada';
  assert.equal(getDevinPaths({}, home, 'linux').mcp, '/home/ada/.config/devin/mcp_config.json');
  assert.equal(getDevinPaths({ XDG_CONFIG_HOME: '/c' }, home, 'linux').hooks.cli, '/c/devin/config.json');
  assert.equal(getDevinPaths({}, home, 'linux').hooks.desktop, '/home/ada/.codeium/windsurf/hooks.json');
  const server = { command: 'node', args: ['x'] };
  assert.deepEqual([devinMcpSettings.servers, devinMcpSettings.buildEntry(server)], ['mcpServers', server]);
  const [cli, desktop] = [buildDevinHooks('cli', 'run'), buildDevinHooks('desktop', 'run')];
  assert.deepEqual(cli.PermissionRequest, [{ hooks: [{ type: 'command', command: 'run', timeout: 5 }] }]);
  assert.deepEqual(desktop.pre_run_command, [{ command: 'run', show_output: false }]);
});
