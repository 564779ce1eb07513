/** What a window costs: to start, to talk to, to move, and to have all day. */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { request } from '../protocol/bridge';
import { ownCheck } from '../protocol/check';
import type { DesktopWindow } from '../src/platform';
import { startRig } from '../src/platform/gtk/test-rig';
import { startBareView } from './bare-view';
import { pixelOnScreen } from './pixels';
import { cpuSeconds, familyOf, memoryOf, nameOf } from './processes';

const show = (name: string, figure: string, baseline = '') =>
  console.log(`  ${name.padEnd(44)} ${figure.padStart(12)}  ${baseline}`);
const ms = (value: number) => `${value < 10 ? value.toFixed(2) : value.toFixed()} ms`;
/**
 * Sorts the caller's array in place. An even count gives the upper of the two middle values, so
 * 2000 figures give the one at index 1000, and five give the one at index 2.
 */
const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1] as number;

const folder = process.env.HOME as string;
const write = (name: string, body: string) => {
  const path = join(folder, name);
  writeFileSync(path, `<!doctype html><style>body { margin: 0 }</style>${body}`);
  return path;
};

// Start

const red = write('red.html', '<body style="background: rgb(200, 0, 0)">');
const bare = await startBareView();
/**
 * The clock starts only once the bare view is measured, so that the baseline does not count
 * towards the start of the rig.
 */
let started = performance.now();
const rig = await startRig();
const { platform } = rig;
const first = open(red, 100, 'pets');
// The window stands at 100, 100, so this point lies 10 px within it, and c80000 is the page's
// rgb(200, 0, 0) in hex. The page has no margin that could leave the point unpainted.
await pixelOnScreen(110, 110, 'c80000');
show('start to first painted pixel', ms(performance.now() - started), `a bare web view in gjs: ${ms(bare)}`);

const more: Record<string, number[]> = { pets: [], alone: [] };
// Both kinds take turns within each round, so a machine that gets slower or faster meanwhile
// affects them alike.
for (let round = 0; round < 5; round++)
  for (const group of ['pets', 'alone']) {
    started = performance.now();
    const window = open(red, 600, group === 'pets' ? 'pets' : undefined);
    await pixelOnScreen(610, 110, 'c80000');
    more[group]?.push(performance.now() - started);
    window.destroy();
    // The old window's red has to be gone first, or the next round would find it and stop its
    // clock at once.
    await pixelOnScreen(610, 110, '808080');
  }
show(
  'one more window',
  ms(median(more.pets ?? [])),
  `in a process of its own: ${ms(median(more.alone ?? []))}`,
);

// Talk

platform.bridge.handle(request<unknown>()('bench:echo', ownCheck<[unknown]>()), (_, value) => value);
const trip = (await first.page.runScript('return contract.time("bench:echo", 2000)')) as number;
const lines: number[] = [];
// Each call is awaited before the next, so a figure is one round trip and holds no time spent in a
// queue.
for (let trip = 0; trip < 2000; trip++) {
  started = performance.now();
  await first.nativeId();
  lines.push(performance.now() - started);
}
show("round trip of a page's request", ms(trip), `host and window process alone: ${ms(median(lines))}`);

// Motion

const dozen = Array.from({ length: 12 }, (_, at) => open(red, at * 130, 'pets'));
await sleep(2000);
/**
 * Listed once the dozen windows are there, and used for both measurements, so rest and motion
 * count the same processes.
 */
const everything = programAndDesktop();
const still = await cpuShare(everything, 4);
/**
 * Each window goes right by one pixel a step and jumps back after 96, as step 97 gives 0 again.
 * That is less than the 130 px between neighbours, so they keep their order.
 */
const moving = await cpuShare(everything, 4, step => {
  for (const [at, window] of dozen.entries()) window.setPosition({ x: at * 130 + (step % 97), y: 150 });
});
show('12 windows moved 60 times a second', `${moving.toFixed(1)} % CPU`, `at rest: ${still.toFixed(1)} %`);

started = performance.now();
const moves = 12_000;
// All windows climb from y 1000 to 0, one pixel a round, without waiting for the screen.
for (let move = 0; move <= moves; move += dozen.length)
  for (const [at, window] of dozen.entries()) window.setPosition({ x: at * 130, y: (moves - move) / 12 });
// The first window covers this point only from y 10 upwards, in its last rounds. So the clock also
// counts the time until the moves sent have reached the screen.
await pixelOnScreen(10, 10, 'c80000');
show('moves a second, as fast as they go', `${Math.round(moves / ((performance.now() - started) / 1000))}`);
// They have to go before the next part, which should measure a single window.
for (const window of dozen) window.destroy();
await sleep(1000);

// All day

const sprite = write(
  'sprite.html',
  `<style>
    div { position: absolute; left: 98px; bottom: 28px; width: 144px; height: 156px; background: linear-gradient(90deg,
      #d35400 0 12.5%, #e67e22 0 25%, #f39c12 0 37.5%, #f1c40f 0 50%, #e67e22 0 62.5%, #d35400 0 75%, #c0392b 0 87.5%,
      #a04000 0) 0 0 / 1152px 156px; border-radius: 60px; animation: cells steps(8) infinite }
    @keyframes cells { to { background-position-x: -1152px } }
  </style><div></div>`,
);
const empty = write('empty.html', '');
const costs: [name: string, cpu: number, memory: number][] = [];
// The animation has eight steps, so 5.6 s a round makes 0.7 s a cell, and 1 s makes eight cells a
// second.
for (const [name, path, seconds] of [
  ['an empty transparent window', empty, 0],
  ['a sprite at rest, a cell in 0.7 s', sprite, 5.6],
  ['a busy sprite, 8 cells a second', sprite, 1],
] as const) {
  await first.page.loadFile(path);
  // The empty page has no div, so nothing is set there and its 0 has no effect.
  await first.page.runScript(
    `const sprite = document.querySelector('div'); if (sprite) sprite.style.animationDuration = '${seconds}s'`,
  );
  await sleep(2000);
  const family = programAndDesktop();
  // The processor figure includes the display server and the rest of the desktop, the memory
  // figure only this process's own family.
  costs.push([name, await cpuShare(family, 10), memoryOf(familyOf(process.pid))]);
}
for (const [name, cpu, memory] of costs)
  show(name, `${cpu.toFixed(1)} % CPU`, `${memory.toFixed()} MiB with host`);

await rig.stop();
process.exit();

/**
 * Returns before the page is loaded, so callers wait for a pixel or sleep. A failed load is only
 * logged. Without a process group the key is left out altogether. It reads `platform`, so the rig
 * must have started.
 */
function open(path: string, x: number, processGroup: string | undefined): DesktopWindow {
  const window = platform.windows.create({
    title: 'Bench',
    kind: 'companion',
    bounds: { x, y: 100, width: 340, height: 420 },
    page: { script: 'contract', ...(processGroup && { processGroup }) },
  });
  window.showInactive();
  window.page.loadFile(path).catch(error => console.error(error));
  return window;
}

/** This program's processes, the display server, the window manager and the compositor; not the tools beside them. */
function programAndDesktop(): number[] {
  const tools = new Set(
    familyOf(process.pid)
      .filter(pid => nameOf(pid) === 'esbuild')
      .concat(process.ppid),
  );
  return familyOf(process.ppid).filter(pid => !tools.has(pid));
}

/** Per cent of one core, display server and compositor included, while something is done 60 times a second or nothing. */
async function cpuShare(family: number[], seconds: number, act?: (step: number) => void): Promise<number> {
  const start = performance.now();
  const before = cpuSeconds(family);
  if (!act) await sleep(seconds * 1000);
  else
    for (let step = 1; performance.now() - start < seconds * 1000; step++) {
      act(step);
      // Each step is due at a time counted from the start, step 60 at 1000 ms, so delays do not
      // add up. After a late step the wait is negative, hence as short as can be, and the loop
      // catches up.
      await sleep(start + step * (1000 / 60) - performance.now());
    }
  // Processor seconds over elapsed milliseconds: 0.4 s used within 4000 ms gives 10 per cent. Work
  // on several cores can exceed 100.
  return ((cpuSeconds(family) - before) / (performance.now() - start)) * 100_000;
}
