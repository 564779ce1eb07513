/*
 * Runs the plugin cage on a fake platform and checks who is blamed when something goes wrong. Each
 * test makes its own cage, starts plugins through `start`, lets the fake desktop report a failure
 * or a call, and compares what the cage told through its callbacks. Starts in one cage have to
 * follow one another, because a plugin's window is recognised as the one that wasn't there before.
 * Where time matters, setTimeout is mocked, and turns of setImmediate let pending promises go on
 * between ticks.
 */
import assert from 'node:assert/strict';
import { mock, type TestContext, test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { pluginSdkCall } from '../../../protocol/plugin-sdk';
import { createFakePlatform } from '../../platform/testing';
import { until } from '../../testing';
import { PassingFailure } from '../runtime/recovery';
import type { PluginSdkApi } from '../sdk';
import { answerErrands, catalogPlugin } from '../testing';
import { createPluginCage } from './cage';

function createTestCage(answer?: Parameters<typeof answerErrands>[1]) {
  const { platform, desktop } = createFakePlatform();
  answerErrands(desktop, answer);
  let isBusy = false;
  const cage = createPluginCage(platform, () => isBusy);

  /** Starts a plugin as the runtime does, and notes what becomes of it. */
  async function start(
    t: TestContext,
    id: string,
    { bundled = false, isNew = false, api = {} as Partial<PluginSdkApi> } = {},
  ) {
    // Stands for the plugin's life. `lost` and `moves` abort it as well, which ends whatever the
    // cage still does for this start.
    const controller = new AbortController();
    t.after(() => controller.abort());
    const told: string[] = [];
    const excuses: string[] = [];
    const warnings: string[] = [];
    const before = platform.windows.all();
    const started = cage.start({
      record: { ...catalogPlugin(id, bundled), ...(isNew && { isUntried: true }) },
      signal: controller.signal,
      tell: (level, message) => void (level === 'warn' && warnings.push(message)),
      entryPath: fileURLToPath(import.meta.url),
      openSdk: () => api,
      broke: reason => void told.push(reason),
      excuse: reason => void excuses.push(reason),
      lost() {
        told.push('starts again');
        controller.abort();
      },
      moves() {
        told.push('moves');
        controller.abort();
      },
      runsWell: () => void told.push('runs well'),
      takesLong() {},
    });
    // Keeps a rejection that a test doesn't look at from failing the run as unhandled. Whoever
    // awaits `started` still gets it.
    started.catch(() => {});
    // Returns as soon as the window is there, not when the plugin has started, so a test can let
    // its process fail halfway.
    await until(() => platform.windows.all().length !== before.length);
    const window = platform.windows.all().find(other => !before.includes(other))!;
    const { argument, processGroup } = desktop.optionsOf(window).page;
    return {
      started,
      told,
      excuses,
      warnings,
      window,
      page: window.page,
      token: String(argument),
      processGroup,
    };
  }
  // The cage was given a function and asks it again at each step, so a change takes effect in the
  // middle of a start.
  const setBusy = (busy: boolean) => {
    isBusy = busy;
  };
  return { platform, desktop, start, setBusy };
}

test('what a plugin calls is found, and what fails there reaches it by its message and its code', async t => {
  const { desktop, start } = createTestCage();
  const fails = (message: string, code?: string) => () => {
    throw Object.assign(new Error(message), { code });
  };
  const api: Partial<PluginSdkApi> = {
    'storage.get': async key => `value of ${key}`,
    'i18n.t': key => `text of ${key}`,
    'pet.react': fails('Invalid pet reaction.', 'invalid_params'),
    'files.read': fails('No such file', 'ENOENT'),
    'pet.show': fails(' '),
  };
  const { page, token, excuses } = await start(t, 'one', { api });
  // Its page uses the first plugin's token below: the token alone doesn't open the SDK, the sender
  // has to fit too.
  const other = await start(t, 'two');
  const failure = (message: string, code?: string) => ({
    __burrowlyError: { message, ...(code && { code }) },
  });

  // Each row is caller, route, arguments, whether the caller waits, and the answer. Both oversized
  // calls matter: one is a string of 18 MiB, the other 250,000 zeros, which make only about half a
  // megabyte of JSON. A blank message is replaced by a general one, and ENOENT isn't passed on as
  // a code.
  for (const [caller, route, args, waits, answer] of [
    [page, 'storage.get', ['a'], false, 'value of a'],
    [page, 'i18n.t', ['a'], false, 'text of a'],
    [page, 'i18n.t', ['a'], true, 'text of a'],
    [other.page, 'storage.get', ['a'], false, failure('Invalid plugin SDK sender.')],
    [page, 'storage.get', ['a'], true, failure('Plugin SDK call is not synchronous.')],
    [page, 'storage.take', [], false, failure('Invalid plugin SDK call.')],
    [page, 'storage.get', 'a', false, failure('Invalid plugin SDK call.')],
    [page, 'storage.set', [], false, failure('Unknown plugin SDK call.')],
    [page, 'storage.get', ['a'.repeat(18 * 1024 * 1024)], false, failure('Plugin SDK call is too large.')],
    [page, 'storage.get', [Array(250_000).fill(0)], false, failure('Plugin SDK call is too large.')],
    [page, 'pet.react', [], false, failure('Invalid pet reaction.', 'invalid_params')],
    [page, 'files.read', [], false, failure('No such file')],
    [page, 'pet.show', [], false, failure('Plugin SDK call failed.')],
  ] as const)
    assert.deepEqual(await desktop.request(caller, pluginSdkCall(token), route, args, waits), answer);
  // Only there was it the system that failed.
  assert.deepEqual(excuses, ['No such file']);
});

test('calls that fail hundreds of times a second fill no log', async t => {
  const { desktop, start } = createTestCage();
  const { page, token, warnings } = await start(t, 'one');
  for (let call = 0; call < 1000; call++)
    await desktop.request(page, pluginSdkCall(token), 'storage.set', [], false);
  // A thousand failed calls leave 201 warnings, the last of which says that it happens too often;
  // the rest are silent.
  assert.equal(warnings.length, 201);
  assert.match(warnings.at(-1) ?? '', /too often/);
});

test('when a process fails that plugins share, each starts again elsewhere, and only one that fails alone is to blame', async t => {
  const { desktop, start } = createTestCage();
  const one = await start(t, 'one');
  const two = await start(t, 'two');
  const official = await start(t, 'official', { bundled: true });
  assert.equal(two.processGroup, one.processGroup);
  assert.notEqual(official.processGroup, one.processGroup);
  await Promise.all([one.started, two.started]);
  desktop.emitPage(one.page, 'unresponsive');
  // With two plugins in the process nobody can tell which one hung, so both move and neither is
  // called broken. The bundled one lives in another process and hears nothing.
  assert.deepEqual([one.told, two.told, official.told], [['moves'], ['moves'], []]);
  await new Promise(setImmediate);
  assert.ok(one.window.isDestroyed() && two.window.isDestroyed());
  assert.doesNotMatch(JSON.stringify(desktop.sentTo(two.page)), /"stop"/, 'nobody there would hear it');

  // Both are suspects now, so each gets a process of its own: with the one they left that makes
  // three names. The next failure can then be pinned on one plugin.
  const again = [await start(t, 'one'), await start(t, 'two')] as const;
  assert.equal(new Set([one, ...again].map(({ processGroup }) => processGroup)).size, 3);
  desktop.emitPage(again[0].page, 'unresponsive');
  assert.deepEqual(
    again.map(({ told }) => told),
    [['JavaScript plugin renderer became unresponsive.'], []],
  );
});

test('one that keeps the program from its work is to blame at once, also in a process that it shares', async t => {
  const { desktop, start } = createTestCage();
  const [innocent, guilty] = [await start(t, 'innocent'), await start(t, 'guilty')];
  desktop.emitPage(innocent.page, 'process-gone', { reason: 'ended' });
  // Unlike a hang, this reason points at the page it is reported for, so the guilty one is broken
  // although it had company.
  desktop.emitPage(guilty.page, 'process-gone', { reason: 'restless' });
  assert.deepEqual(
    [innocent.told, guilty.told],
    [['moves'], ['JavaScript plugin renderer became unresponsive.']],
  );
  // Shows who is under suspicion: the innocent one may share with a newcomer again, the guilty one
  // may not.
  const newcomer = await start(t, 'newcomer');
  assert.equal((await start(t, 'innocent')).processGroup, newcomer.processGroup);
  assert.notEqual((await start(t, 'guilty')).processGroup, newcomer.processGroup);
});

// Each plugin is alone in its process here. A crash is still excused and leads to a new start,
// while running out of memory and hanging count as its own fault.
for (const [what, event, details, told] of [
  ['ends', 'process-gone', [{ reason: 'crashed' }], 'starts again'],
  [
    'takes too much memory',
    'process-gone',
    [{ reason: 'out of memory' }],
    'JavaScript plugin renderer exited: out of memory',
  ],
  ['hangs', 'unresponsive', [], 'JavaScript plugin renderer became unresponsive.'],
] as const)
  test(`when a plugin’s process ${what}: ${told}`, async t => {
    const { desktop, start } = createTestCage();
    const plugin = await start(t, 'alone');
    desktop.emitPage(plugin.page, event, ...(details as never));
    assert.deepEqual(plugin.told, [told]);
  });

test('when all pages go, plugins start again, and none is to blame', async t => {
  const { desktop, start } = createTestCage();
  const plugins = [await start(t, 'one', { bundled: true }), await start(t, 'two')];
  desktop.replaceWindowProcess();
  assert.deepEqual(
    plugins.map(({ told }) => told),
    [['starts again'], ['starts again']],
  );
  assert.ok((await start(t, 'one', { bundled: true })).processGroup);
});

test('a plugin is not to blame for a module that the engine could not load', async t => {
  for (const mayPass of [true, undefined]) {
    const { started } = await createTestCage(() => ({ failure: 'No', ...(mayPass && { mayPass }) })).start(
      t,
      'a',
    );
    // The comparison gives true in both rounds: a PassingFailure is expected if the answer says
    // that it may pass, and any other error if it doesn't.
    await assert.rejects(started, error => error instanceof PassingFailure === (mayPass === true));
  }
});

test('a plugin that takes too long to start has failed, unless nothing had time for it', async t => {
  const { desktop, start, setBusy } = createTestCage();
  mock.timers.enable({ apis: ['setTimeout'] });
  t.after(() => mock.timers.reset());
  // Listens before the start, so that the push can't be missed. Time may pass only once the plugin
  // has been asked to start; before that the longer limit for loading would be running.
  const asked = new Promise<void>(done => desktop.hearPushes(() => done()));
  const { started } = await start(t, 'slow');
  const failures: Error[] = [];
  started.catch(error => failures.push(error));
  await asked;
  // Goes second by second, because the cage sets its next timer only after the last one has
  // settled. One tick of many seconds would count as a single step.
  const pass = async (seconds: number) => {
    for (let second = 0; second < seconds; second++) {
      await new Promise(setImmediate);
      mock.timers.tick(1_000);
    }
    await new Promise(setImmediate);
  };
  await pass(5);
  setBusy(true);
  await pass(60);
  // The whole program may have stood still.
  mock.timers.tick(60_000);
  setBusy(false);
  // Five of the ten seconds are used up, the sixty busy ones cost nothing, and the jump took one
  // step at most. Three more leave at least one.
  await pass(3);
  assert.deepEqual(failures, []);
  // Now the rest is used up, and as the machine had time for it, the plugin itself has failed.
  await pass(3);
  assert.deepEqual(failures, [new Error('JavaScript plugin startup timed out.')]);
});

test('a new plugin shares no process before it has run well for a while', async t => {
  mock.timers.enable({ apis: ['setTimeout'] });
  t.after(() => mock.timers.reset());
  const { desktop, start } = createTestCage();
  const old = await start(t, 'old');
  const plugin = await start(t, 'new', { isNew: true });
  await plugin.started;
  assert.notEqual(plugin.processGroup, old.processGroup);
  // Ends the first pause, which the cage lets pass before it measures anything.
  mock.timers.tick(3_000);
  await new Promise(setImmediate);
  mock.timers.tick(2_999);
  await new Promise(setImmediate);
  assert.deepEqual(plugin.told, []);
  // Falls between the two looks at the process, one millisecond before the second, so the cage
  // sees the memory grow and begins another round.
  desktop.setProcessUse(plugin.page, { heldBytes: 5_000_000 });
  mock.timers.tick(1);
  await new Promise(setImmediate);
  assert.deepEqual(plugin.told, [], 'it takes more and more memory');
  // This round begins and ends with the same 5,000,000 bytes, so there is no strain left and the
  // trial is over.
  mock.timers.tick(3_000);
  await until(() => plugin.told.length > 0);
  assert.deepEqual([old.told, plugin.told], [[], ['runs well']]);
});
