import assert from 'node:assert/strict';
import { test } from 'node:test';
import { runOfficialPlugins } from '../../../apps/desktop/src/plugins/testing';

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
