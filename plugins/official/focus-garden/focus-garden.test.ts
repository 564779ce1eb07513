import assert from 'node:assert/strict';
import { test } from 'node:test';
import { runOfficialPlugins } from '../../../apps/desktop/src/plugins/testing';

test('a round grows a bud, and the others keep quiet until it is over', async t => {
  const program = await runOfficialPlugins(t, 'focus-garden', 'reminders');
  const { said, pass, plugins, shownInPanel, sayInPanel } = program;
  const run = async (command: string) => {
    const { ok, error } = await plugins.executeCommand('focus-garden', command);
    assert.ok(ok, error);
  };
  const told = () => said.flatMap(({ text, pluginId }) => (text ? pluginId : []));
  await pass(110);
  await run('start');
  await pass(10);
  // Whoever starts the program anew goes on where they were.
  await plugins.reload('focus-garden');
  await pass(14);
  assert.deepEqual(told(), []);
  await pass(2);
  assert.deepEqual(told().sort(), ['focus-garden', 'reminders']);

  await run('garden');
  const { plants, round } = shownInPanel() as { plants: number[]; round?: object };
  assert.deepEqual([plants, round], [[new Date(2027, 0, 4, 10, 50).getTime()], undefined]);

  await sayInPanel('start');
  await pass(10);
  await sayInPanel('stop');
  await pass(60);
  assert.equal(told().length, 2);
});
