/**
 * What an install of the largest ZIP that is accepted costs the running program: 50 MiB, which become 200 MiB. Beside it,
 * a process that only reads the same ZIP and copies the same files.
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

const [task, home] = process.argv.slice(2) as [string?, string?];
if (task && home) process.send?.(await measure(task, home));
else await compare();

async function compare(): Promise<void> {
  const folder = newFolder('bench');
  const packaged = prepare(folder);
  const costs: Record<string, Cost[]> = { idle: [], copy: [], install: [] };
  // In turns, so that what else the machine does falls on all of them.
  for (let round = 0; round < 3; round++)
    for (const [name, all] of Object.entries(costs)) all.push(await runApart(name, folder));
  rmSync(folder, { recursive: true });

  console.log(`a ZIP of ${packaged} MiB with 200 MiB of files, median of 3`);
  for (const [name, all] of Object.entries(costs)) {
    const median = (key: keyof Cost) =>
      all
        .map(cost => cost[key])
        .sort((a, b) => a - b)[1]
        ?.toFixed(1);
    console.log(
      `  ${name.padEnd(8)} peak memory ${median('peakMiB')} MiB, longest stall of the event loop ${median('stallMs')} ms, ${median('seconds')} s`,
    );
  }
}

function prepare(folder: string): string {
  const petJson = {
    id: 'fern',
    displayName: 'Fern',
    description: 'As large as can be',
    spritesheetPath: 'spritesheet.webp',
    wardrobe: {
      outfits: ['a', 'b', 'c'].map(id => ({ id, displayName: id, spritesheetPath: `outfits/${id}.svg` })),
      schedule: [],
    },
  };
  const svg = svgOf(50 * mebibyte - 50_000);
  const contents = [
    { name: 'pet.json', bytes: JSON.stringify(petJson) },
    { name: 'spritesheet.webp', bytes: randomBytes(49 * mebibyte) },
    ...petJson.wardrobe.outfits.map(({ spritesheetPath }) => ({ name: spritesheetPath, bytes: svg })),
  ];
  const zip = writeZip(contents);
  writeFileSync(join(folder, 'fern.zip'), zip);
  writeFiles(join(folder, 'files', 'outfits'), {});
  for (const { name, bytes } of contents) writeFileSync(join(folder, 'files', name), bytes);
  return (zip.length / mebibyte).toFixed(1);
}

function svgOf(length: number): Buffer {
  const start = '<svg xmlns="http://www.w3.org/2000/svg" width="1536" height="1872">\n';
  const line = '<path d="M10 20h192v208h-192z" fill="#abcdef" opacity="0.5"/>\n';
  const lines = Math.floor((length - start.length - 6) / line.length);
  return Buffer.from(`${start}${line.repeat(lines)}</svg>`);
}

function runApart(name: string, folder: string): Promise<Cost> {
  const child = fork(import.meta.filename, [name, folder], { stdio: ['ignore', 'ignore', 'inherit', 'ipc'] });
  return new Promise((resolve, reject) => {
    child.once('message', cost => resolve(cost as Cost));
    child.once('exit', code => reject(new Error(`${name} ended with ${code}`)));
  });
}

async function measure(name: string, folder: string): Promise<Cost> {
  const user = newFolder(`bench-${name}`);
  const { installs } = openTestInstalls(user);
  const zip = join(folder, 'fern.zip');
  const tasks: Record<string, () => Promise<unknown>> = {
    idle: () => sleep(1000),
    copy: async () => [
      await readFile(zip),
      await cp(join(folder, 'files'), join(user, 'copy'), { recursive: true }),
    ],
    install: () => installs.installPetFromZipFile(zip),
  };
  await sleep(200);
  const delays = monitorEventLoopDelay({ resolution: 1 });
  delays.enable();
  const start = performance.now();
  await tasks[name]?.();
  const seconds = (performance.now() - start) / 1000;
  delays.disable();
  rmSync(user, { recursive: true });
  return { peakMiB: process.resourceUsage().maxRSS / 1024, stallMs: delays.max / 1e6, seconds };
}
