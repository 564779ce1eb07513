/**
 * What pets cost all day: at rest and busy, one and eight of them, beside an empty window of the same kind. With
 * `BURROWLY_PETS_IN_PAGE=1` their pages show them, which is the baseline for the painted ones.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { PetBubbleContent } from '../src/pet-window';
import { costOf, createPets } from './pets';

const seconds = 10;
const pets = await createPets();

async function measure(name: string): Promise<void> {
  // What was just opened or changed still settles.
  await sleep(3000);
  const { cpu, memory, wakeUps } = await costOf(seconds);
  const woken = [...wakeUps].map(([process, count]) => `${process} ${count.toFixed(1)}`).join(', ');
  console.log(
    `  ${name.padEnd(14)} ${cpu.toFixed(1).padStart(6)} %  ${memory.toFixed(0).padStart(5)} MiB  ${woken}`,
  );
}

console.log(
  `CPU share of all processes, in per cent of a core over ${seconds} s; the program's memory, and its wake-ups a second`,
);
const empty = pets.platform.windows.create({
  title: 'empty',
  kind: 'companion',
  bounds: { x: 40, y: 40, width: 340, height: 420 },
  page: { script: 'pet', processGroup: 'pets' },
});
await empty.page.loadUrl('data:text/html,<!doctype html><title>empty</title>');
empty.showInactive();
await measure('empty window');
empty.destroy();

const windows = [await pets.open(40, 40)];
await measure('1 resting');
show({ badge: 'working' });
await measure('1 busy');
show({});
while (windows.length < 8) {
  const at = windows.length;
  windows.push(await pets.open(40 + (at % 4) * 380, at < 4 ? 40 : 500));
}
await measure('8 resting');
show({ badge: 'working' });
await measure('8 busy');
pets.end();

function show(content: PetBubbleContent): void {
  for (const window of windows) pets.petWindows.loadExplicitPetContent(window, 'builtin', content);
}
