/**
 * How long a plugin that has stored 5 MiB keeps the event loop from moving the pets when it stores one small value more.
 * Beside it, what turning all of it into text would cost.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import { newFolder } from '../src/installs/testing';
import { createTestLog } from '../src/log/testing';
import { createPluginStorage } from '../src/plugins/sdk/storage/plugin-storage';

const rounds = 9;
const folder = newFolder('bench-storage');
const { log } = createTestLog();

console.log(`longest stall of the event loop, median of ${rounds} (aim: none above 8 ms)`);
// Five texts of 1,048,000 characters make 5,240,000, just under the 5,242,880 bytes of 5 MiB. Both
// cases hold about as much, so what differs is how many values it is spread over.
for (const [what, count, size] of [
  ['5 MiB in 5 values', 5, 1_048_000],
  ['5 MiB in 5,000 values', 5_000, 1_000],
] as const) {
  const entry = (at: number) => [`key-${at}`, { at, text: 'x'.repeat(size) }];
  const stored = Object.fromEntries(Array.from({ length: count }, (_, at) => entry(at)));
  // The second case overwrites the file of the first, and the values in memory are kept to be
  // turned into text below.
  writeFileSync(join(folder, 'a.json'), JSON.stringify(stored, null, 2));
  const stalls: Record<string, number[]> = {
    'first change': [],
    'next change': [],
    'all as text': [],
    idle: [],
  };
  for (let round = 0; round < rounds; round++) {
    // A new storage in each round, so that `first change` meets one that has not been written to
    // since it was opened. `next change` then uses the same one.
    const values = createPluginStorage({ folder, log }).open('a', new AbortController().signal);
    stalls['first change']?.push(await longestStall(() => values.set('small', round)));
    stalls['next change']?.push(await longestStall(() => values.set('small', -round)));
    stalls['all as text']?.push(await longestStall(async () => JSON.stringify(stored, null, 2)));
    stalls.idle?.push(await longestStall(() => sleep(50)));
  }
  console.log(`  ${what}`);
  for (const [name, all] of Object.entries(stalls))
    console.log(`    ${name.padEnd(14)} ${median(all).toFixed(1).padStart(5)} ms`);
}
rmSync(folder, { recursive: true });

/**
 * The monitor notices a stall only when its own timer fires late. The pause before the action lets
 * that timer get going, and the one after it lets the late tick be counted. An action that blocks
 * throughout, such as `JSON.stringify`, would otherwise end before any tick had recorded it.
 */
async function longestStall(action: () => Promise<unknown>): Promise<number> {
  const delays = monitorEventLoopDelay({ resolution: 1 });
  delays.enable();
  await sleep(5);
  await action();
  await sleep(5);
  delays.disable();
  return delays.max / 1e6;
}

function median(values: number[]): number {
  // Sorts the given array itself. For nine rounds the index is 4, the fifth value.
  return values.sort((a, b) => a - b)[values.length >> 1] as number;
}
