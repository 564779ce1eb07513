/** Whether Zed gets its pet, and keeps all else that stands in its settings. */
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { getZedGlobalSettingsPath } from '@burrowly/zed';
import type { ZedSetup } from '../../apps/desktop/protocol/integrations';
import type { SetupRequest } from '../../apps/desktop/src/integrations/integration';
import { zed } from '../../apps/desktop/src/integrations/zed';
import { runSelfCheck } from '../self-check';
import { change, trySetup } from './trial-setup';

async function checkZedDesktop(request: SetupRequest): Promise<void> {
  const { home, environment } = request;
  // Platform and variables are handed over, so the rules of both systems can be checked on any
  // machine. For `linux` the answer has to be `/settings/zed/settings.json`, for `win32` the
  // folder is `Zed`. No file is touched here.
  for (const [platform, variable, folder] of [
    ['win32', 'APPDATA', 'Zed'],
    ['linux', 'XDG_CONFIG_HOME', 'zed'],
  ] as const) {
    const path = getZedGlobalSettingsPath({ [variable]: '/settings' }, home, platform);
    assert.equal(path, join('/settings', folder, 'settings.json'));
  }

  const path = getZedGlobalSettingsPath(environment, home);
  const write = (settings: object) => writeFileSync(path, JSON.stringify(settings, null, 2));
  const read = () => JSON.parse(readFileSync(path, 'utf8'));
  const look = async () => (await zed.getSetup(request)) as ZedSetup;

  // Only the folder is made, without settings in it: this is how Zed looks before anything was set
  // up.
  mkdirSync(dirname(path), { recursive: true });
  assert.equal((await look()).zedStatus.state, 'needs_setup');
  await change(zed, 'zed-install', request);
  // Keeps the entry as the installation wrote it. It has to equal the one in the preview, and the
  // steps below measure against it.
  const { burrowly } = read().context_servers;
  const { zedStatus, zedPreview } = await look();
  assert.deepEqual([zedStatus.state, zedPreview.mcpEntry], ['configured', burrowly]);

  // Another server and a theme stand beside ours, and both must outlast the removal.
  const other = { command: 'other', args: [] };
  write({ theme: 'dark', context_servers: { burrowly, other } });
  await change(zed, 'zed-remove', request);
  assert.deepEqual(read(), { theme: 'dark', context_servers: { other } });

  // An entry that somebody changed counts as outdated, and a plain installation is refused.
  // Replacing must bring back the first entry exactly, so `remote` has to go.
  write({ context_servers: { burrowly: { ...burrowly, enabled: false, remote: true } } });
  const { state, canInstall } = (await look()).zedStatus;
  assert.deepEqual([state, canInstall], ['needs_update', false]);
  await change(zed, 'zed-replace', request);
  assert.deepEqual(read().context_servers, { burrowly });
  // The file was just found equal to this entry, so the server is switched on there as well.
  assert.equal(burrowly.enabled, true);
}

await runSelfCheck('Zed desktop validation passed.', () =>
  trySetup('burrowly-zed-desktop-', checkZedDesktop),
);
