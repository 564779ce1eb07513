/*
 * Runs the machine-watch plugin against a faked processor, disk and battery and checks which
 * toasts appear. A helper in each test lets minutes pass and then empties the list of toasts, so
 * an answer holds only what is new since the last one. The steps build on each other: what has
 * been told stays in the plugin's storage, even over a reload, until the figure lies five points
 * below its limit.
 */
import assert from 'node:assert/strict';
import fs from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import os from 'node:os';
import { type TestContext, test } from 'node:test';
import { runOfficialPlugins } from '../../../apps/desktop/src/plugins/testing';

/** Answers how to set the processor's load from then on. */
function playProcessor(t: TestContext): (percent: number) => void {
  const times = { user: 0, nice: 0, sys: 0, idle: 0, irq: 0 };
  let load = 0;
  // Like real counters, these only grow: a call adds 100 units, of which the load counts as work.
  // At 97, two readings differ by 97 parts work in 100, however many calls lie between them.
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
  // The agent's work must lie more than ten minutes back. The first look after it comes too early
  // for that, but a later one still falls within the 21 minutes.
  assert.deepEqual(await tells(21), [busy]);

  // The plugin keeps no note of the battery and toasts at each low-battery event, so a single
  // toast means that the fall to 11% raised no second event.
  desktop.setMachine({ battery: { percent: 12, isPluggedIn: false } });
  desktop.setMachine({ battery: { percent: 11, isPluggedIn: false } });
  assert.deepEqual(await tells(30), ["Your battery is down to 12%. Where's the charger?"]);
});

test('a full disk is told of as its user wants, and not to an empty chair or in a focus round', async t => {
  let percent = 50;
  t.mock.method(fs, 'statfs', async () => ({ blocks: 100, bfree: 100 - percent }));
  // Whoever wants to hear nothing of the processor doesn't.
  playProcessor(t)(97);
  const { toasts, pass, plugins, desktop } = await runOfficialPlugins(t, 'machine-watch', 'focus-garden');
  await plugins.saveConfig('machine-watch', { diskPercent: 80, processor: false });
  const tells = async (disk: number, minutes = 25) => {
    percent = disk;
    await pass(minutes);
    return toasts.splice(0);
  };
  const full = (disk: number) => [`Your disk is ${disk}% full. Time to tidy up?`];
  assert.deepEqual(await tells(79), []);
  // By what the disk is now, not by what it was at the look before.
  assert.deepEqual([await tells(80, 6), await tells(80, 19)], [full(80), []]);
  // It has hardly got better.
  assert.deepEqual([await tells(78), await tells(81)], [[], []]);
  assert.deepEqual(await tells(70), []);
  desktop.setIdleSeconds(3600);
  await pass(6);
  assert.deepEqual(await tells(90), []);
  desktop.setIdleSeconds(0);
  // With nobody there, the plugin returned before noting anything as told, so the 90% is still
  // news now.
  assert.deepEqual(await tells(90), full(90));
  assert.deepEqual(await tells(60), []);
  await plugins.executeCommand('focus-garden', 'start');
  assert.deepEqual(await tells(95, 24), []);
  assert.deepEqual(await tells(95), full(95));
});
