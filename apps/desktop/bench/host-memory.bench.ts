/**
 * What the host takes at rest (aim: at most 35 MiB), and what it keeps after pictures were cut for the Control Center (aim: under
 * 110 MiB after any use). Beside it the same program, started without the allocator's settings.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { startProgram } from './program';

const bootstrap = fileURLToPath(new URL('../dist/host/bootstrap.js', import.meta.url));
for (const [name, command] of [
  ['as npm start does', undefined],
  ['without settings', [process.execPath, bootstrap, '--ozone-platform=x11']],
] as const) {
  const program = await startProgram(command && [...command]);
  const figures = [program.memory().get('host') ?? 0];
  for (let look = 0; look < 3; look++) {
    await program.openPetDetails();
    for (let outfit = 0; outfit < 5; outfit++) await program.chooseOutfit(outfit);
    await program.closeControlCenter();
    await sleep(3_000);
    figures.push(program.memory().get('host') ?? 0);
  }
  const [start, ...later] = figures.map(mib => mib.toFixed());
  console.log(
    `  ${name.padEnd(18)} host ${start} MiB; after each look at a pet's details ${later.join(', ')} MiB`,
  );
  await program.end();
}
process.exit();
