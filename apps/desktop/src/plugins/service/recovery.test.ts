/*
 * Checks what becomes of a plugin once its process has ended: how long it waits before it starts
 * again, what makes that wait short again, what happens to its schedule meanwhile, and when the
 * pet speaks up. Each test gets one running plugin from runPlugin, reports its process as gone
 * with a reason, moves the clock with pass and then waits with hasStarted. The reason decides the
 * course: "crashed" leads to growing pauses, "ended" to an immediate return and "out of memory" to
 * none at all.
 */
import assert from 'node:assert/strict';
import { rmSync } from 'node:fs';
import { type TestContext, test } from 'node:test';
import { type PluginSdkRoute, pluginSdkCall } from '../../../protocol/plugin-sdk';
import { newFolder } from '../../installs/testing';
import type { PetBubbleArbiter } from '../../pet-window';
import { until } from '../../testing';
import { createTestPlugins, drinkByScript, writePlugin } from '../testing';

const second = 1_000;
const minute = 60 * second;

/** One plugin that runs, on a clock that the test moves. */
async function runPlugin(t: TestContext) {
  const program = createTestPlugins(t);
  const { plugins, platform, desktop, pet, messages } = program;
  const folder = newFolder('recovery');
  t.after(() => rmSync(folder, { recursive: true }));
  await plugins.startPluginService();
  // The clock stands at nine in the morning, local time, which the daily plan below counts on.
  // setImmediate stays real, so pass can still let other work go on.
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'], now: new Date(2027, 0, 4, 9) });
  const said: (string | undefined)[] = [];
  // Nothing is shown; the words of each bubble are only gathered.
  t.mock.method(pet.pluginBubbles as PetBubbleArbiter, 'show', (_: string, { text }: { text?: string }) => {
    said.push(text);
  });
  await program.pick(
    writePlugin(folder, { ...drinkByScript, permissions: ['schedule'] }, { 'main.js': '' }),
    'Load plugin',
  );
  // Counts a line of the log that comes with each start. Loading the plugin has already made it
  // one, so the first return is the second start.
  const starts = () => messages().filter(message => message === 'plugin js host registration').length;
  // Looked up at each call, as a plugin that is back has another window and with it another token.
  const findWindow = () => platform.windows.all().at(-1)!;
  function call(route: PluginSdkRoute, ...args: unknown[]) {
    const window = findWindow();
    const token = String(desktop.optionsOf(window).page.argument);
    return desktop.request(window.page, pluginSdkCall(token), route, args, false);
  }
  return {
    plugins,
    said,
    starts,
    async hasStarted(times: number) {
      await until(() => starts() >= times);
    },
    call,
    remind: (id: string, delayMs: number) => call('schedule.once', id, delayMs, 'cb-1'),
    endProcess: (reason: string) => desktop.emitPage(findWindow().page, 'process-gone', { reason }),
    async pass(ms: number) {
      t.mock.timers.tick(ms);
      // A timer that fires only sets promises going. These turns of the event loop let what hangs
      // on them finish before the test looks.
      for (let round = 0; round < 9; round++) await new Promise(setImmediate);
    },
    problem: async () => (await plugins.getSnapshot()).plugins[0]?.brokenReason,
  };
}

test('a plugin whose process ends starts again, after ever longer pauses', async t => {
  const { endProcess, pass, problem, starts, hasStarted } = await runPlugin(t);
  // The first return is immediate, and the pauses grow up to an hour, where they stay: the last
  // value stands twice to show it.
  for (const pauseMs of [0, 5 * second, 30 * second, 3 * minute, 15 * minute, 60 * minute, 60 * minute]) {
    const before = starts();
    endProcess('crashed');
    if (pauseMs > 0) {
      // One millisecond short of the pause the plugin must still be down; the pass(1) further down
      // completes it.
      await pass(pauseMs - 1);
      assert.equal(await problem(), 'JavaScript plugin renderer exited: crashed', `for ${pauseMs} ms`);
      assert.equal(starts(), before);
    }
    await pass(1);
    await hasStarted(before + 1);
    assert.equal(await problem(), undefined);
  }
  // After it has been well for a while, it comes back at once.
  await pass(9 * minute);
  const before = starts();
  endProcess('crashed');
  await pass(1);
  // Nine minutes without trouble weren't enough: it has to wait the full hour again. After the
  // eleven minutes below, it is back at once.
  assert.equal(starts(), before);
  await pass(60 * minute);
  await hasStarted(before + 1);
  await pass(11 * minute);
  endProcess('crashed');
  await pass(1);
  await hasStarted(before + 2);
});

test('a plugin that its user has switched off and on again is no more suspect than a new one', async t => {
  const { plugins, endProcess, pass, hasStarted } = await runPlugin(t);
  for (const [at, pauseMs] of [0, 5 * second, 30 * second].entries()) {
    endProcess('crashed');
    await pass(pauseMs + 1);
    // The first start was the loading, so the three crashes lead to starts two, three and four.
    // Switching off and on makes the fifth.
    await hasStarted(at + 2);
  }
  await plugins.setEnabled('drink.water', false);
  await plugins.setEnabled('drink.water', true);
  await hasStarted(5);
  endProcess('crashed');
  // A fourth crash in a row would mean three minutes of waiting. One millisecond is enough only
  // because the count began anew.
  await pass(1);
  await hasStarted(6);
});

test('a plugin that loses its process by the fault of another is back at once, however often that happens', async t => {
  const { endProcess, pass, starts, hasStarted } = await runPlugin(t);
  for (let time = 0; time < 4; time++) {
    const before = starts();
    endProcess('ended');
    // No time passes at all. Had these counted as crashes, the second would already wait five
    // seconds.
    await pass(0);
    await hasStarted(before + 1);
  }
});

test('what a plugin should have done each day while it was down, it does as soon as it is back', async t => {
  const { call, endProcess, pass, hasStarted } = await runPlugin(t);
  // Called again after each return, as the plugin's code does when it starts.
  const plan = () => call('schedule.daily', 'tea', '09:10', 'cb-1');
  await plan();
  // Up to 09:09:59. The first crash costs no time; the second costs five seconds, so the plugin is
  // back at 09:10:04 and has missed 09:10.
  await pass(10 * minute - second);
  endProcess('crashed');
  await pass(0);
  await hasStarted(2);
  await plan();
  endProcess('crashed');
  await pass(5 * second);
  await hasStarted(3);
  await plan();
  const [tea] = (await call('schedule.list')) as { nextRunMs: number }[];
  // Due in one second, not at 09:10 of the next day.
  assert.equal(Number(tea?.nextRunMs) - Date.now(), second);
});

test('one that fails by its own fault stays broken, and the pet says once that somebody may be waiting', async t => {
  const { endProcess, remind, pass, plugins, problem, said, starts } = await runPlugin(t);
  await remind('tea', 20 * minute);
  endProcess('out of memory');
  // The reminder is due by now, but the pet holds its words back a little; they come within the
  // two minutes that follow.
  await pass(20 * minute);
  assert.deepEqual(said, []);
  await pass(2 * minute);
  const words = ['I can’t get Drink Water to work again. Something you were counting on may not have come.'];
  await until(() => said.length > 0);
  await pass(600 * minute);
  // Ten more hours bring neither a second bubble nor another start.
  assert.deepEqual([said, starts()], [words, 1]);
  assert.equal(await problem(), 'JavaScript plugin renderer exited: out of memory');

  // Nobody waits for one that is switched off.
  await plugins.reload('drink.water');
  await remind('tea', minute);
  endProcess('out of memory');
  // Switched off before the reminder's minute is over, so the list of words stays as it was.
  await plugins.setEnabled('drink.water', false);
  await pass(600 * minute);
  assert.deepEqual(said, words);
  assert.ok((await plugins.setEnabled('drink.water', true)).ok, 'it may work by now');
});
