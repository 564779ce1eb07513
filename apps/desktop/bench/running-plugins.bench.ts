/**
 * What the code of plugins costs: to start, to have all day, and for each call. Beside it, a page that does nothing, and the
 * window process without any plugin.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { request } from '../protocol/bridge';
import { ownCheck } from '../protocol/check';
import { startRig } from '../src/platform/gtk/test-rig';
import { createPluginCage } from '../src/plugins/cage';
import type { RunPluginCallback } from '../src/plugins/sdk';
import { catalogPlugin } from '../src/plugins/testing';
import { cpuSeconds, familyOf, memoryOf } from './processes';

/**
 * How long processor time is counted for one row of the table.
 */
const restMs = 30_000;
const settleMs = 5_000;
const trips = 100;

const entryPath = join(process.env.HOME as string, 'plugin.js');
// The number of trips is filled in when the file is written. The command awaits each reaction
// before the next and returns the mean: 250 ms for 100 trips would give 2.5.
writeFileSync(
  entryPath,
  `export default () => ({
    async start(sdk) {
      await sdk.commands.register({ id: 'time' }, async () => {
        const start = performance.now();
        for (let trip = 0; trip < ${trips}; trip++) await sdk.pet.react('waving');
        return (performance.now() - start) / ${trips};
      });
    },
  })`,
);

const { platform } = await startRig();
const cage = createPluginCage(platform, () => false);

/**
 * Loads the same contract script as a page that can be timed, but has no content of its own.
 */
async function openBarePage() {
  const bounds = { width: 1, height: 1 };
  const page = { script: 'contract' };
  const window = platform.windows.create({ title: 'Bare', kind: 'ordinary', bounds, page });
  await window.page.loadUrl('data:text/html,<!doctype html>');
  return window;
}

/**
 * Resolves with the function that calls the plugin's commands, and one that stops it by aborting
 * its signal. The "!" on run relies on openSdk being called before the start resolves.
 */
async function startPlugin(id: string, bundled: boolean) {
  const controller = new AbortController();
  let run!: RunPluginCallback;
  await cage.start({
    record: catalogPlugin(id, bundled),
    signal: controller.signal,
    tell() {},
    entryPath,
    openSdk(runCallback) {
      run = runCallback;
      // Both do nothing, so the timed calls measure the way there and back and not the work of a
      // pet.
      return { 'commands.register': () => {}, 'pet.react': () => {} };
    },
    broke: console.error,
    excuse() {},
    lost() {},
    moves() {},
    runsWell() {},
    takesLong() {},
  });
  return { run, stop: () => controller.abort() };
}

/** Memory and processor time of everything but the host. */
async function rest() {
  // Lets the work of starting or stopping die down, so that it does not count as rest.
  await sleep(settleMs);
  // The host is this benchmark itself, so its own work must stay out of the figures.
  const family = familyOf(process.pid).filter(pid => pid !== process.pid);
  const [memory, before] = [memoryOf(family), cpuSeconds(family)];
  await sleep(restMs);
  // Seconds over milliseconds, hence 100,000 for per cent: 0.3 s within 30,000 ms is 1 % of a
  // core.
  return { memory, share: ((cpuSeconds(family) - before) / restMs) * 100_000 };
}

function show(name: string, ms: number, { memory, share }: { memory: number; share: number }): void {
  const figures = [`${ms.toFixed()} ms`, `${memory.toFixed()} MB`, `${share.toFixed(2)} %`];
  console.log(`  ${name.padEnd(26)}${figures.map(figure => figure.padStart(12)).join('')}`);
}

console.log(`  ${''.padEnd(26)}  started in      memory   of a core`);
/**
 * Stays open to the end. It is therefore part of every row, and the last measurement runs in it.
 */
const bare = await openBarePage();
let started = performance.now();
// A second page is opened for its time and destroyed, which leaves the first one alone for the
// figures at rest.
(await openBarePage()).destroy();
show('one bare page, then none', performance.now() - started, await rest());

for (const [name, count, bundled] of [
  ["8 of the program's own", 8, true],
  ["20 of the program's own", 20, true],
  ['8 of others', 8, false],
] as const) {
  started = performance.now();
  const ids = Array.from({ length: count }, (_, at) => `bench.${at}`);
  // All start at once, so the time shown is until the last one is ready, not the sum of single
  // starts.
  const plugins = await Promise.all(ids.map(id => startPlugin(id, bundled)));
  show(name, performance.now() - started, await rest());
  for (const { stop } of plugins) stop();
  // The stopped plugins get time to go before the next row starts its clock.
  await sleep(settleMs);
}

// Gives back what it gets, so a request from the bare page costs nothing but the trip.
platform.bridge.handle(request<unknown>()('bench:echo', ownCheck<[unknown]>()), (_, value) => value);
const { run } = await startPlugin('bench.calls', true);
/**
 * One after the other, so that neither slows down the other. Both results are means over the same
 * number of trips.
 */
const [call, trip] = [
  await run('cb-1', []),
  await bare.page.runScript(`return contract.time('bench:echo', ${trips})`),
];
console.log(
  `  a call from a plugin to the pet: ${Number(call).toFixed(2)} ms; a bare request of a page: ${Number(trip).toFixed(2)} ms`,
);
// The bare page and the last plugin are still open, so the process is ended outright.
process.exit(0);
