import assert from 'node:assert/strict';
import { test } from 'node:test';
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
