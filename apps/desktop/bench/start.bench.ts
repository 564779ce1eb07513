/**
 * From the program's start to the first pixel of its pet, as people have it every morning: with the Node.js that the package
 * carries, everything that is on by default, and the pictures that earlier starts have cut.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { unpackNode } from '../../../tools/packaging/carried-node';
import { startBareView } from './bare-view';
import { median } from './pets';
import { pixelThat } from './pixels';

const rounds = 9;
/** The desktop's, and what the display server shows of a new window for a moment. */
const emptyColours = ['808080', '000000'];
/** What goes on behind the first pixel is over by then. */
const settledMs = 4_000;
const window = { x: 700, y: 400 };
/** Of the pet, as it stands in its window. */
const belly = { x: window.x + 170, y: window.y + 330 };

const home = process.env.HOME as string;
await unpackNode(home);
const userData = join(home, '.config', 'Burrowly');
mkdirSync(userData, { recursive: true });
writeFileSync(
  join(userData, 'burrowly-state.json'),
  JSON.stringify({ version: 1, defaultPet: { position: window } }),
);

await startPet();
const times = { pet: [] as number[], bare: [] as number[] };
for (let round = 0; round < rounds; round++) {
  times.bare.push(await startBareView());
  times.pet.push(await startPet());
}
const [pet, bare] = [median(times.pet), median(times.bare)];
console.log(
  `from the start to the first pixel, median of ${rounds} (aim: at most 300 ms, and 1.7 times the bare view)`,
);
console.log(`  the pet          ${pet.toFixed()} ms, ${(pet / bare).toFixed(1)} times`);
console.log(`  a bare web view  ${bare.toFixed()} ms`);
process.exit();

async function startPet(): Promise<number> {
  const script = fileURLToPath(new URL('../dist/host/bootstrap.js', import.meta.url));
  const begin = performance.now();
  const program = spawn(join(home, 'node'), [script, '--ozone-platform=x11'], { stdio: 'ignore' });
  await pixelThat(belly.x, belly.y, colour => !emptyColours.includes(colour));
  const took = performance.now() - begin;
  await sleep(settledMs);
  program.kill('SIGTERM');
  await once(program, 'exit');
  await pixelThat(belly.x, belly.y, colour => colour === emptyColours[0]);
  return took;
}
