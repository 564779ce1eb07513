/** A plugin comes from the catalog and goes again, with the program's own plugins around. */
import assert from 'node:assert/strict';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { startCatalogServer } from '@burrowly/catalog-server';
import { until, xdotool } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome, isDialogOpen } from './program';

const home = createHome({ hasOfficialPlugins: true });
const packages = join(import.meta.dirname, '../../../packages');
/**
 * Awaited before the test is registered, because the program is told the server's address through
 * its environment.
 */
const catalog = await startCatalogServer({
  petsFolder: join(packages, 'sample-pets'),
  pluginsFolder: join(packages, 'sample-plugins'),
});
after(async () => {
  await home.remove();
  await catalog.close();
});

test('a plugin of the catalog is installed, works, and is uninstalled', async () => {
  const session = join(home.path, 'session');
  // Set before the launch, so that the new process finds them in its environment.
  Object.assign(process.env, {
    BURROWLY_CAPTURE_SESSION_DIR: session,
    BURROWLY_CATALOG_URL: catalog.origin,
  });
  const program = home.launch();
  await program.says('Burrowly desktop shell ready.');
  const ask = (method: string, params: Record<string, unknown>) => askCaptureSession(session, method, params);
  // Repeats the click until it is accepted, as the page may still be drawing. With `:enabled` in
  // the selector, a button that is disabled doesn't match and is tried again.
  const click = (selector: string) =>
    until(async () => (await ask('ui.click', { window: 'control-center', selector })).ok);
  const installed = () => readdirSync(join(session, 'profile/plugins'));

  await ask('control-center.open', { route: 'plugins' });
  await click('[aria-label="Install Plugin: Lucky Dice"]:enabled');
  // The title is taken as a pattern, so its question mark is escaped. This dialog is answered by a
  // key, not by `ui.click`.
  await until(() => isDialogOpen('Load Burrowly plugin\\?'));
  xdotool('key', 'Return');
  // This button appears when the installation is through, so the command below finds its plugin.
  await click('[aria-label="Configure: Lucky Dice"]:enabled');
  const rolled = await ask('plugin.command', { pluginId: 'lucky-dice', commandId: 'roll' });
  assert.deepEqual(rolled, { ok: true, result: { pluginId: 'lucky-dice', commandId: 'roll' } });
  // The program's own plugins must still be there beside the new one.
  assert.ok(installed().includes('now-playing'));

  await click('.plugin-detail .btn-danger:enabled');
  // The first red button only asks; this one, in the question, confirms.
  await click('[role="alertdialog"] .btn-danger');
  await until(() => !installed().includes('lucky-dice'));
  // Here the click is the check: the catalog has to offer the plugin again.
  await click('[aria-label="Install Plugin: Lucky Dice"]:enabled');
});
