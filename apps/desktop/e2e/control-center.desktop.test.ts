import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { after, test } from 'node:test';
import { type CatalogServer, startCatalogServer } from '@burrowly/catalog-server';
import { until } from '../src/platform/gtk/test-rig';
import { createHome } from './program';

const home = createHome();
const session = join(home.path, 'session');
let catalog: CatalogServer | undefined;
after(async () => {
  await home.remove();
  await catalog?.close();
});

/** Whether the program did it. */
async function ask(method: string, params: Record<string, string>): Promise<boolean> {
  const connection = connect(join(session, 'control.sock'));
  connection.write(`${JSON.stringify({ id: 1, method, params })}\n`);
  return JSON.parse(await text(connection)).ok;
}

/** As soon as the Control Center shows it. */
const click = (selector: string) => until(() => ask('ui.click', { window: 'control-center', selector }));

const stored = () => JSON.parse(readFileSync(join(session, 'profile/burrowly-state.json'), 'utf8'));

test('pets and settings are changed in the Control Center, and stay so', { timeout: 60_000 }, async () => {
  catalog = await startCatalogServer({
    petsFolder: join(import.meta.dirname, '../../../packages/sample-pets'),
  });
  process.env.BURROWLY_CATALOG_URL = catalog.origin;
  process.env.BURROWLY_CAPTURE_SESSION_DIR = session;
  const program = home.launch();
  await program.says('Burrowly desktop shell ready.');

  await ask('control-center.open', { route: 'pets' });
  await click('[aria-label="Install Fern"]');
  await click('[aria-label="Set Fern as default"]');
  await until(() => stored().preferences.defaultPetId === 'fern');

  const gravity = '[data-automation-id="setting-pet-gravity-toggle"]';
  await ask('control-center.open', { route: 'settings' });
  await click(`${gravity}:enabled`);
  await until(() => stored().preferences.petGravityEnabled);

  await ask('quit', {});
  assert.equal(await program.ended, 0);
  await home.launch().says('Burrowly desktop shell ready.');
  await ask('control-center.open', { route: 'settings' });
  await click(`${gravity}:enabled:checked`);
  await until(() => !stored().preferences.petGravityEnabled);
  await ask('control-center.open', { route: 'pets' });
  await click('[aria-label="Remove Fern"]');
  await until(() => stored().preferences.defaultPetId === 'builtin');
});
