/*
 * Plays the host to `createPluginProcesses` with made-up plugins and checks who runs together
 * after trust and failures. A helper keeps those that have entered in `running`, where the tests
 * look up a plugin's current process. A failure is acted out as `close`, `suspect` and `moves`, in
 * that order, and `settle` lets the pending starts finish before anything is compared. Where run
 * times decide, `performance.now` is mocked.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { catalogPlugin } from '../testing';
import type { CagedPlugin } from './cage';
import { createPluginProcesses, type PluginProcess } from './processes';

function createTestProcesses() {
  const processes = createPluginProcesses('test');
  const running = new Map<string, { plugin: CagedPlugin; process: PluginProcess; end(): void }>();
  // `awaitTurn` puts off `beginTrials` with `setImmediate`, so this later immediate comes after
  // it, and after the entries that it lets through.
  const settle = () => new Promise(setImmediate);

  async function start(id: string, isNew = false): Promise<void> {
    const controller = new AbortController();
    const end = () => {
      controller.abort();
      running.delete(id);
    };
    const plugin = {
      record: { ...catalogPlugin(id), ...(isNew && { isUntried: true }) },
      signal: controller.signal,
      // The restart leaves out `isNew`, so from then on only suspicion can hold the plugin back
      // for a trial. An aborted signal stays aborted, hence the new plugin object.
      moves() {
        end();
        void start(id);
      },
    } as unknown as CagedPlugin;
    await processes.awaitTurn(plugin);
    running.set(id, { plugin, process: processes.enter(plugin), end });
  }

  /** Who shares a process with whom. */
  const groups = () =>
    [...new Set(Array.from(running.values(), ({ process }) => process))].map(({ plugins }) =>
      Array.from(plugins, ({ record }) => record.id).join(' '),
    );
  return { processes, running, settle, start, groups };
}

test('new plugins run a few together, apart from the others, and alone once one has done harm', async () => {
  const { processes, running, settle, start, groups } = createTestProcesses();
  const trust = (...ids: string[]) => {
    for (const id of ids) processes.trust(running.get(id)!.plugin);
  };
  // Suspicion has to come before the moves: `awaitTurn` looks at it at once, and would otherwise
  // let the plugins in without a trial.
  const fail = (id: string) => {
    const { process } = running.get(id)!;
    processes.close(process);
    const suspects = [...process.plugins];
    processes.suspect(suspects);
    for (const plugin of suspects) plugin.moves('');
  };
  void start('old');
  const all = ['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten'];
  for (const id of all) void start(id, true);
  await settle();
  assert.deepEqual(groups().sort(), ['five six seven eight', 'old', 'one two three four']);

  // This ends a trial, so nine and ten can begin theirs. All three processes are taken by then, so
  // `makeRoom` moves old in with the four.
  trust('one', 'two', 'three', 'four');
  await settle();
  assert.deepEqual(groups().sort(), ['five six seven eight', 'nine ten', 'one two three four old']);

  // Both were on trial, so both become suspects with a limit of ceil(2 / 2) = 1. Five to eight
  // hold the other trial, so ten waits.
  fail('nine');
  await settle();
  assert.deepEqual(groups().sort(), ['five six seven eight', 'nine', 'one two three four old']);
  running.get('nine')!.end();
  await settle();
  assert.deepEqual(groups().sort(), ['five six seven eight', 'one two three four old', 'ten']);

  // While both wait, a new one and a suspect have their turn.
  for (const id of ['eleven', 'twelve', 'thirteen']) void start(id, true);
  fail('old');
  // Ten's place goes to suspects first, as their limit of 2 is above the 1 of new ones. The place
  // of five to eight then goes to new ones, although a third suspect still waits.
  trust('ten', 'five', 'six', 'seven', 'eight');
  await settle();
  const onTrial = [...running.values()].map(({ plugin }) => plugin).filter(processes.trialOf);
  assert.deepEqual(new Set(onTrial.map(({ record }) => record.isUntried)), new Set([true, undefined]));
});

for (const [plugins, guilty] of [
  [2, [0]],
  [8, [7]],
  [8, [0]],
  [8, [0, 1, 2, 3, 4, 5, 6, 7]],
  [30, [3, 9, 12, 18, 29]],
] as const)
  test(`of ${plugins} plugins, ${guilty} are found, and nobody else`, async t => {
    let now = 0;
    // Each reading is one later, so whoever starts earlier has the longer run. Of eight, 4 to 7
    // are suspected at the first failure, while 0 goes on with the better half.
    t.mock.method(performance, 'now', () => now++);
    const { processes, running, settle, start } = createTestProcesses();
    for (let id = 0; id < plugins; id++) await start(String(id));
    const found: number[] = [];
    for (let failures = 0; found.length < guilty.length; failures++) {
      assert.ok(failures < plugins + guilty.length, `after ${failures} failures`);
      const culprit = guilty.find(id => running.has(String(id)));
      if (culprit === undefined) {
        // They wait until others have run alone for long enough.
        for (const { plugin } of [...running.values()]) processes.trust(plugin);
        await settle();
        continue;
      }
      const { process, end } = running.get(String(culprit))!;
      processes.close(process);
      const suspects = [...process.plugins];
      processes.suspect(suspects);
      if (process.isOwn()) {
        found.push(culprit);
        end();
      } else for (const suspect of suspects) suspect.moves('');
      await settle();
      assert.ok(processes.count() <= 3, `${processes.count()} processes`);
    }
    for (const { plugin } of [...running.values()]) processes.trust(plugin);
    await settle();
    assert.deepEqual(
      found.sort((one, other) => one - other),
      guilty,
    );
  });

test('who always does harm after a while is suspected before those who ran for longer', async t => {
  let now = 0;
  t.mock.method(performance, 'now', () => now);
  const { processes, running, settle, start, groups } = createTestProcesses();
  const fail = async () => {
    const { process } = running.get('late')!;
    processes.close(process);
    processes.suspect(process.plugins);
    for (const plugin of [...process.plugins]) plugin.moves('');
    await settle();
  };
  for (const id of ['late', 'a', 'b', 'c']) {
    await start(id);
    now++;
  }
  now += 20_000;
  // The runs go from 20,004 for late down to 20,001 for c, so b and c are suspected, each with a
  // limit of 1.
  await fail();
  assert.deepEqual(groups().sort(), ['b', 'c', 'late a']);
  // 6,000 doubled twice: once for c's one suspicion, once for the recent harm.
  assert.equal(processes.trialOf(running.get('c')!.plugin), 24_000);
  for (const id of ['b', 'c']) processes.trust(running.get(id)!.plugin);
  await fail();
  assert.ok(running.get('late')!.process.isOwn());
});

test('of many that ran together when harm was done, the better half goes on, and the others run with ever fewer', async t => {
  let now = 0;
  t.mock.method(performance, 'now', () => now);
  const { processes, running, settle, start, groups } = createTestProcesses();
  const old = Array.from({ length: 8 }, (_, number) => `old${number}`);
  const recent = Array.from({ length: 8 }, (_, number) => `recent${number}`);
  for (const id of old) await start(id);
  now += 600_000;
  for (const id of recent) await start(id);
  now += 20_000;
  const sizes = [];
  for (let failures = 0; !running.get('recent5')!.process.isOwn(); failures++) {
    assert.ok(failures < 5);
    const { process } = running.get('recent5')!;
    processes.close(process);
    processes.suspect(process.plugins);
    for (const plugin of [...process.plugins]) plugin.moves('');
    await settle();
    assert.ok(groups().some(group => group.startsWith(old.join(' '))));
    for (const { plugin, process: other } of [...running.values()])
      if (other !== running.get('recent5')?.process && processes.trialOf(plugin)) processes.trust(plugin);
    await settle();
    sizes.push(running.get('recent5')?.process.plugins.size);
  }
  // The 8 recent ones ran shortest and are suspected with a limit of 8 / 2 = 4. After that
  // everybody in the failed trial is suspected, so the limit halves to 2, then to 1.
  assert.deepEqual(sizes, [4, 2, 1]);
});
