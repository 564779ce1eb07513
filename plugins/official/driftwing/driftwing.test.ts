import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { petFiles, writeFiles } from '../../../apps/desktop/src/installs/testing';
import { runOfficialPlugins } from '../../../apps/desktop/src/plugins/testing';
import { until } from '../../../apps/desktop/src/testing';

const news = { kind: 'react', reaction: 'working' } as const;

test('the pet walks while nobody needs it, and comes back to where it was put', async t => {
  const { pass, plugins, desktop, pet } = await runOfficialPlugins(t, 'driftwing');
  const window = pet.getDefaultPetWindow();
  assert.ok(window);
  desktop.moveWindow(window, { x: 900, y: 300 });
  const place = () => {
    const { x, y } = window.getBounds();
    return [x, y];
  };
  await pass(30);
  assert.deepEqual(place(), [900, 300]);

  desktop.setIdleSeconds(200);
  await pass(2);
  assert.deepEqual(place(), [900, 300]);
  // A plugin's, or a pet's of its own.
  plugins.events.publishAgentActivity({ ...news, petId: 'builtin' });
  await pass(4, 33);
  assert.notDeepEqual(place(), [900, 300]);
  plugins.events.publishAgentActivity(news);
  await pass(1, 33);
  assert.deepEqual(place(), [900, 300]);

  await pass(6, 33);
  assert.notDeepEqual(place(), [900, 300]);
  // What a program that ends then has left behind is put right at its next start.
  await plugins.reload('driftwing');
  await pass(1, 33);
  assert.deepEqual(place(), [900, 300]);
});

test('a companion comes along for the walk, and not home', async t => {
  const program = await runOfficialPlugins(t, 'driftwing');
  const { pass, plugins, desktop, pet, platform, state, userDataPath } = program;
  const status = async () => (await plugins.getSnapshot()).plugins[0]?.status;
  const pets = () => platform.windows.all().filter(window => desktop.optionsOf(window).page.script === 'pet');
  const walk = async () => {
    desktop.setIdleSeconds(200);
    await pass(6, 33);
  };
  const comeBack = async () => {
    desktop.setIdleSeconds(0);
    await pass(1, 33);
  };
  desktop.moveWindow(pet.getDefaultPetWindow()!, { x: 900, y: 300 });
  await plugins.saveConfig('driftwing', { companion: 'Fern' });
  await until(async () => (await status())?.tone === 'warning');
  await walk();
  assert.deepEqual([pets().length, (await status())?.tone], [1, 'warning']);
  await comeBack();

  writeFiles(join(userDataPath, 'pets', 'fern'), petFiles('fern'));
  state.installPetState({ id: 'fern', displayName: 'Fern' });
  await walk();
  const [own, other] = pets().map(window => window.getBounds());
  assert.equal(await status(), undefined);
  assert.ok(own && other && own.x < 700 && other.x < own.x, JSON.stringify([own, other]));
  await comeBack();
  assert.deepEqual(
    pets().map(window => window.getBounds().x),
    [900],
  );
});

test('a pet stays where it is during a focus round', async t => {
  const { pass, plugins, desktop, pet } = await runOfficialPlugins(t, 'driftwing', 'focus-garden');
  const window = pet.getDefaultPetWindow()!;
  desktop.moveWindow(window, { x: 900, y: 300 });
  await plugins.executeCommand('focus-garden', 'start');
  desktop.setIdleSeconds(200);
  await pass(4);
  await pass(0.5, 33);
  assert.equal(window.getBounds().x, 900);
});
