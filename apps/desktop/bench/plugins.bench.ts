/**
 * What the Plugins screen waits for with 100 plugins installed, each with a picture and texts of its own, and how long
 * that holds up the pets. Beside it, reading the same manifests and nothing else.
 */
import { rmSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import { newFolder } from '../src/installs/testing';
import { createTestPlugins, drinkByScript, writePlugin } from '../src/plugins/testing';

const rounds = 15;
const ids = Array.from({ length: 100 }, (_, at) => `drink.water-${at}`);
/**
 * Gives every plugin four settings, one of each type, labelled `A text`, `A number` and so on.
 */
const configSchema = Object.fromEntries(
  ['text', 'number', 'boolean', 'time'].map(type => [type, { type, label: `A ${type}` }]),
);

const root = newFolder('bench-plugins');
const picture = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><path d="M0 0h9v9z"/></svg>';
for (const id of ids)
  writePlugin(
    join(root, id),
    { ...drinkByScript, id, name: '$t:name', configSchema, assets: { icons: { drop: 'drop.svg' } } },
    { 'main.js': '', 'drop.svg': picture, locales: { 'en.json': '{"name":"Drink"}' } },
  );
/**
 * Stands in for a test's own clean-up: what the helper wants to have stopped is gathered here and
 * run after the last round.
 */
const stops: (() => void)[] = [];
const { plugins, userDataPath } = createTestPlugins({ after: stop => stops.push(stop) });
await plugins.startPluginService();
await plugins.loadLocalPlugins({ roots: [root], paths: [] });

/**
 * The methods are handed over without their object and called as plain functions, so they must
 * work without `this`. The first task reads the manifests from the user's `plugins-dev` folder and
 * not from `root`.
 */
const tasks = {
  'the manifests alone': () =>
    Promise.all(
      ids.map(async id =>
        JSON.parse(await readFile(join(userDataPath, 'plugins-dev', id, 'burrowly.plugin.json'), 'utf8')),
      ),
    ),
  'the whole snapshot': plugins.getSnapshot,
  'the pet’s menu': plugins.petMenu.getDefaultPetPluginCommands,
};

/**
 * One entry for each task, found by its position. The loops below rely on `Object.values` and
 * `Object.keys` having the same order.
 */
const costs = Object.values(tasks).map(() => ({ ms: [] as number[], stalls: [] as number[] }));
for (let round = 0; round < rounds; round++)
  for (const [at, task] of Object.values(tasks).entries()) {
    // A pause before each task, so that work left over from the one before has time to end outside
    // the measurement.
    await sleep(50);
    const delays = monitorEventLoopDelay({ resolution: 1 });
    delays.enable();
    const start = performance.now();
    await task();
    // The time is taken before the monitor is stopped and read, so neither of these counts as part
    // of the task.
    costs[at]?.ms.push(performance.now() - start);
    delays.disable();
    costs[at]?.stalls.push(delays.max / 1e6);
  }
// The plugins are stopped first, while the folder they were loaded from still exists.
for (const stop of stops) stop();
rmSync(root, { recursive: true });

console.log(`median of ${rounds}              time   longest stall of the event loop`);
for (const [at, name] of Object.keys(tasks).entries()) {
  // Puts both lists in order and takes the middle: index 7 of 15. A list that is missing or empty
  // shows as 0.
  const [ms, stall] = [costs[at]?.ms, costs[at]?.stalls].map(
    all => all?.sort((a, b) => a - b)[Math.floor(rounds / 2)] ?? 0,
  ) as [number, number];
  console.log(`  ${name.padEnd(20)} ${ms.toFixed(1).padStart(6)} ms ${stall.toFixed(1).padStart(30)} ms`);
}
