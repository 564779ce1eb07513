import assert from 'node:assert/strict';
import { syncBuiltinESMExports } from 'node:module';
import os from 'node:os';
import { type TestContext, test } from 'node:test';
import { runOfficialPlugins } from '../../../apps/desktop/src/plugins/testing';

/** Answers how to set the processor's load from then on. */
function playProcessor(t: TestContext): (percent: number) => void {
  const times = { user: 0, nice: 0, sys: 0, idle: 0, irq: 0 };
  let load = 0;
  t.mock.method(os, 'cpus', () => {
    times.user += load;
    times.idle += 100 - load;
    return [{ model: '', speed: 0, times: { ...times } }];
  });
  syncBuiltinESMExports();
  t.after(() => {
    t.mock.restoreAll();
    syncBuiltinESMExports();
  });
  return percent => {
    load = percent;
  };
}

test('each time that the machine needs somebody is told once', async t => {
  const setLoad = playProcessor(t);
  const { toasts, pass, plugins, desktop } = await runOfficialPlugins(t, 'machine-watch');
  const tells = async (minutes: number) => {
    await pass(minutes);
    return toasts.splice(0);
  };
  const busy = 'Something has kept your processor at 97% for ten minutes.';
  assert.deepEqual(await tells(30), []);
  setLoad(97);
  assert.deepEqual(await tells(60), [busy]);
  await plugins.reload('machine-watch');
  assert.deepEqual(await tells(30), []);
  setLoad(10);
  assert.deepEqual(await tells(11), []);

  // Now it is an agent that works.
  setLoad(97);
  const working = setInterval(
    () => plugins.events.publishAgentActivity({ kind: 'react', reaction: 'working' }),
    60_000,
  );
  assert.deepEqual(await tells(30), []);
  clearInterval(working);
  assert.deepEqual(await tells(21), [busy]);

  desktop.setMachine({ battery: { percent: 12, isPluggedIn: false } });
  desktop.setMachine({ battery: { percent: 11, isPluggedIn: false } });
  assert.deepEqual(await tells(30), ["Your battery is down to 12%. Where's the charger?"]);
});
