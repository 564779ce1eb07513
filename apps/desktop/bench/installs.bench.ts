/**
 * What an install of the largest ZIPs that are accepted costs the running program: 50 MiB of painted atlas, and the same
 * with 150 MiB of drawn outfits, which are text and pack well. Beside them, a process that only reads the larger ZIP and
 * copies its files.
 */
import { fork } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { rmSync, writeFileSync } from 'node:fs';
import { cp, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import { writeZip } from '@burrowly/catalog-server/zip';
import { newFolder, openTestInstalls, writeFiles } from '../src/installs/testing';

const mebibyte = 1024 * 1024;

interface Cost {
  peakMiB: number;
  stallMs: number;
  seconds: number;
}

/**
 * Each key is both a row in the printed table and the argument that tells a forked process what to
 * run, since a function can't be handed to another process. `folder` holds the prepared packages
 * that the runs share, and `user` is a new folder for one run alone.
 */
const tasks: Record<string, (folder: string, user: string) => Promise<unknown>> = {
  idle: () => sleep(1000),
  async copy(folder, user) {
    await readFile(join(folder, 'drawn.zip'));
    await cp(join(folder, 'files'), join(user, 'copy'), { recursive: true });
  },
  'painted pet': (folder, user) =>
    openTestInstalls(user).installs.installPetFromZipFile(join(folder, 'painted.zip')),
  'drawn outfits': (folder, user) =>
    openTestInstalls(user).installs.installPetFromZipFile(join(folder, 'drawn.zip')),
};

/**
 * The program starts itself again: with a task and a folder in its arguments it measures once and
 * sends the result to its parent, without them it is the parent. `process.send` exists only in a
 * process that was forked with a channel.
 */
const [task, packages] = process.argv.slice(2) as [string?, string?];
if (task && packages) process.send?.(await measure(task, packages));
else await compare();

async function compare(): Promise<void> {
  const folder = newFolder('bench');
  prepare(folder);
  const costs = new Map(Object.keys(tasks).map(name => [name, [] as Cost[]]));
  // In turns, so that what else the machine does falls on all of them.
  for (let round = 0; round < 3; round++)
    for (const [name, all] of costs) all.push(await runApart(name, folder));
  rmSync(folder, { recursive: true });

  console.log('median of 3      peak memory   longest stall of the event loop   time');
  for (const [name, all] of costs) {
    // Index 1 is the middle of three sorted figures, so it goes with the three rounds above. `map`
    // makes a new array, which keeps the sorting away from the stored costs.
    const median = (key: keyof Cost) => all.map(cost => cost[key]).sort((a, b) => a - b)[1] as number;
    const [memory, stall, seconds] = [median('peakMiB'), median('stallMs'), median('seconds')];
    console.log(
      `  ${name.padEnd(14)} ${memory.toFixed().padStart(7)} MiB ${stall.toFixed(1).padStart(30)} ms ${seconds.toFixed(1).padStart(6)} s`,
    );
  }
}

function prepare(folder: string): void {
  const petJson = {
    id: 'fern',
    displayName: 'Fern',
    description: 'Large',
    spritesheetPath: 'spritesheet.webp',
  };
  const outfits = [...'abcdefg'].map(id => ({ id, displayName: id, spritesheetPath: `outfits/${id}.svg` }));
  const dressed = { ...petJson, wardrobe: { outfits, schedule: [] } };
  // Random bytes hardly pack, so the ZIP stays about as large as what is in it: 49.5 MiB and the
  // few bytes of the signature.
  const atlas = {
    name: 'spritesheet.webp',
    bytes: Buffer.concat([Buffer.from('GIF89a'), randomBytes(49.5 * mebibyte)]),
  };
  // Seven outfits of 21 MiB make 147 MiB of text, all from this one buffer. With the 49 MiB of
  // atlas, the larger package unpacks to about 196 MiB.
  const drawing = drawingOf(21 * mebibyte);
  const files = [
    { name: 'pet.json', bytes: JSON.stringify(dressed) },
    { ...atlas, bytes: atlas.bytes.subarray(0, 49 * mebibyte) },
    ...outfits.map(({ spritesheetPath }) => ({ name: spritesheetPath, bytes: drawing })),
  ];
  writeFileSync(
    join(folder, 'painted.zip'),
    writeZip([{ name: 'pet.json', bytes: JSON.stringify(petJson) }, atlas]),
  );
  writeFileSync(join(folder, 'drawn.zip'), writeZip(files));
  // `writeFileSync` makes no folders, so `files/outfits` has to be there before the loop below
  // writes into it.
  writeFiles(join(folder, 'files', 'outfits'), {});
  for (const { name, bytes } of files) writeFileSync(join(folder, 'files', name), bytes);
}

function drawingOf(length: number): Buffer {
  const start = '<svg xmlns="http://www.w3.org/2000/svg" width="1536" height="1872">\n';
  const line = `<path d="M10 20h192v208h-192z" fill="#abcdef"><desc>${'A leaf. '.repeat(120)}</desc></path>\n`;
  // Only whole lines are repeated, so the text stays within `length` but for the closing tag. It
  // is plain ASCII, which makes its length in characters the length in bytes.
  return Buffer.from(`${start}${line.repeat(Math.floor((length - start.length) / line.length))}</svg>`);
}

/**
 * Every run needs a process of its own, because the peak that `measure` reads is the highest of
 * the process's whole life and would carry over from one task to the next. Once the message has
 * settled the promise, the later `exit` changes nothing; an end without a message rejects.
 */
function runApart(name: string, folder: string): Promise<Cost> {
  const child = fork(import.meta.filename, [name, folder], { stdio: ['ignore', 'ignore', 'inherit', 'ipc'] });
  return new Promise((resolve, reject) => {
    child.once('message', cost => resolve(cost as Cost));
    child.once('exit', code => reject(new Error(`${name} ended with ${code}`)));
  });
}

async function measure(name: string, folder: string): Promise<Cost> {
  const user = newFolder('bench-user');
  // Loading the modules falls before the clock and the delay monitor start. The peak memory still
  // has it in it, which is why `idle` is there to compare with.
  await sleep(200);
  const delays = monitorEventLoopDelay({ resolution: 1 });
  delays.enable();
  const start = performance.now();
  await tasks[name]?.(folder, user);
  const seconds = (performance.now() - start) / 1000;
  delays.disable();
  rmSync(user, { recursive: true });
  // `maxRSS` comes in KiB and the delays in nanoseconds, so 204,800 becomes 200 MiB and 12,000,000
  // becomes 12 ms.
  return { peakMiB: process.resourceUsage().maxRSS / 1024, stallMs: delays.max / 1e6, seconds };
}
