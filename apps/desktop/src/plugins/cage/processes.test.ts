import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { catalogPlugin } from '../testing';
import type { CagedPlugin } from './cage';
import { createPluginProcesses, type PluginProcess } from './processes';

/** Plugins whose processes fail, one after the other, as long as a guilty one is in any of them. */
function findGuilty(plugins: number, guilty: number[], latecomers = 0) {
  const processes = createPluginProcesses('test');
  const running = new Map<string, { process: PluginProcess; stop(): void }>();
  const found: string[] = [];
  let most = 0;

  function start(id: string): void {
    const controller = new AbortController();
    const plugin = { record: catalogPlugin(id), signal: controller.signal } as CagedPlugin;
    running.set(id, { process: processes.enter(plugin), stop: () => controller.abort() });
    most = Math.max(most, new Set([...running.values()].map(({ process }) => process)).size);
  }
  function stop(id: string): void {
    running.get(id)?.stop();
    running.delete(id);
  }

  for (let id = 0; id < plugins - latecomers; id++) start(String(id));
  let failures = 0;
  for (;;) {
    if (running.size + found.length < plugins && failures > 0) start(String(running.size + found.length));
    const process = guilty.map(id => running.get(String(id))?.process).find(Boolean);
    if (!process) return { found: found.map(Number).sort(), failures, most, running: running.size };
    failures++;
    processes.close(process);
    const suspects = processes.suspect(process.plugins).map(({ record }) => record.id);
    if (process.isOwn()) found.push(...suspects);
    for (const id of suspects) stop(id);
    if (!process.isOwn()) for (const id of suspects) start(id);
  }
}

for (const [plugins, guilty, longest] of [
  [2, [0], 2],
  [8, [7], 3],
  [8, [0], 8],
  [8, [0, 1, 2, 3, 4, 5, 6, 7], 24],
  [30, [3, 9, 12, 18, 29], 60],
] as const)
  test(`of ${plugins} plugins, ${guilty} are found, and nobody else`, () => {
    const { found, failures, most, running } = findGuilty(plugins, [...guilty]);
    assert.deepEqual(found, [...guilty].sort());
    assert.equal(running, plugins - guilty.length);
    assert.ok(most <= 3, `${most} processes`);
    assert.ok(failures <= longest, `after ${failures} failures`);
  });

test('who comes during a search is found, too, and takes no further process', () => {
  const { found, most, running } = findGuilty(12, [0, 1, 2, 9], 4);
  assert.deepEqual([found, running], [[0, 1, 2, 9], 8]);
  assert.ok(most <= 3, `${most} processes`);
});

test('of many suspects few start at a time, while ordinary ones wait for nobody', async t => {
  mock.timers.enable({ apis: ['setTimeout'] });
  t.after(() => mock.timers.reset());
  const processes = createPluginProcesses('test');
  const begun: number[] = [];
  const plugins = Array.from({ length: 20 }, (_, number) => {
    const controller = new AbortController();
    const plugin = { record: catalogPlugin(String(number)), signal: controller.signal } as CagedPlugin;
    const begin = () =>
      processes.awaitTurn(plugin).then(
        () => void begun.push(number),
        () => {},
      );
    return { plugin, begin, end: () => controller.abort() };
  });
  const settle = () => new Promise(setImmediate);

  for (const { begin } of plugins) begin();
  await settle();
  assert.equal(begun.splice(0).length, 20);

  processes.suspect(plugins.map(({ plugin }) => plugin));
  for (const { begin } of plugins) begin();
  await settle();
  assert.deepEqual(begun.splice(0), [0, 1, 2, 3, 4, 5, 6, 7]);

  // One has done harm, and the next in line was switched off meanwhile.
  plugins[8]?.end();
  plugins[3]?.end();
  await settle();
  assert.deepEqual(begun.splice(0), [9]);

  mock.timers.tick(10_000);
  await settle();
  assert.deepEqual(begun, [10, 11, 12, 13, 14, 15, 16, 17]);
});

test('after a search its plugins share one process again, and each further search takes longer', async t => {
  mock.timers.enable({ apis: ['setTimeout'] });
  t.after(() => mock.timers.reset());
  const processes = createPluginProcesses('test');
  let moves = 0;
  async function start(id: string): Promise<void> {
    const controller = new AbortController();
    const plugin = {
      record: catalogPlugin(id),
      signal: controller.signal,
      moves() {
        moves++;
        controller.abort();
        void start(id);
      },
    } as unknown as CagedPlugin;
    await processes.awaitTurn(plugin);
    running.set(id, { plugin, process: processes.enter(plugin) });
  }
  const running = new Map<string, { plugin: CagedPlugin; process: PluginProcess }>();
  const settle = () => new Promise(setImmediate);
  for (const id of ['a', 'b', 'c', 'd']) await start(id);
  assert.equal(processes.count(), 1);

  for (const waitMs of [60_000, 120_000]) {
    const { process } = running.get('a')!;
    processes.close(process);
    for (const suspect of processes.suspect(process.plugins)) suspect.moves('');
    await settle();
    assert.equal(processes.count(), 3);
    mock.timers.tick(waitMs - 1);
    await settle();
    assert.equal(processes.count(), 3);
    moves = 0;
    mock.timers.tick(1);
    await settle();
    assert.deepEqual([processes.count(), moves], [1, 2]);
  }
});
