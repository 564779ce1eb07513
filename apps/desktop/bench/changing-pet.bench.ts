/** What a busy day leaves in memory: a pet that changes thousands of times, beside one that is only spoken to. */
import { setTimeout as sleep } from 'node:timers/promises';
import type { PetBubbleContent } from '../src/pet-window';
import { createPets } from './pets';
import { familyOf, memoryOf, nameOf } from './processes';

const changes = 3000;
const pets = await createPets();
const window = await pets.open(40, 40);
const contents: PetBubbleContent[] = [
  { badge: 'thinking', display: { message: 'One thing after the other', reaction: 'thinking' } },
  { badge: 'working', display: { message: 'On it', reaction: 'working' } },
  {},
];

/** What stays for each of them, in KiB. The first hundreds fill the engine's stores. */
async function leftBy(change: (at: number) => void): Promise<number> {
  let before = 0;
  for (let at = 0; at < changes + 500; at++) {
    if (at === 500) before = pageMemory();
    change(at);
    await sleep(20);
  }
  await sleep(2000);
  return ((pageMemory() - before) * 1024) / changes;
}

const pageMemory = () =>
  memoryOf(familyOf(process.pid).filter(pid => nameOf(pid).startsWith('WebKitWebProces')));

const spokenTo = await leftBy(() => pets.petWindows.setPetReactionState(window, 'idle'));
const changed = await leftBy(at =>
  pets.petWindows.loadExplicitPetContent(window, 'builtin', contents[at % contents.length] ?? {}),
);
console.log(`memory that stays after each of ${changes} changes (aim: below 5 KiB)`);
console.log(
  `  changed  ${changed.toFixed(1).padStart(5)} KiB  spoken to: ${spokenTo.toFixed(1).padStart(5)} KiB`,
);
pets.end();
