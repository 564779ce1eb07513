/**
 * How long agent activity keeps the event loop from moving the pets: 50 installed pets, 20 reactions a second. The idle
 * loop beside it shows what the machine itself adds.
 */
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import { createTestAppState } from '../src/app/testing';

const { state, addPetFiles } = createTestAppState();
for (let pet = 0; pet < 50; pet++) {
  const id = `pet-${pet}`;
  addPetFiles(id);
  state.installPetState({ id, displayName: id, source: { kind: 'codex', path: `/somewhere/${id}` } });
}

const idle: number[] = [];
const reacting: number[] = [];
// In turns, so that what else the machine does falls on both.
for (let round = 0; round < 7; round++) {
  idle.push(await longestStall(() => {}));
  reacting.push(
    await longestStall(() =>
      state.recordBurrowlyActivity({ kind: 'react', reaction: 'testing', petId: 'pet-7', surface: 'agent' }),
    ),
  );
}
console.log(`longest stall of the event loop in a second, median of ${idle.length} (aim: below 4 ms)`);
console.log(`  20 reactions a second  ${median(reacting).toFixed(1)} ms`);
console.log(`  idle                   ${median(idle).toFixed(1)} ms`);

/** In milliseconds, while the action runs 20 times in a little over a second, which holds one save. */
async function longestStall(action: () => void): Promise<number> {
  const delays = monitorEventLoopDelay({ resolution: 1 });
  delays.enable();
  for (let time = 0; time < 21; time++) {
    action();
    await sleep(50);
  }
  delays.disable();
  return delays.max / 1e6;
}

function median(values: number[]): number {
  return values.sort((a, b) => a - b)[values.length >> 1] as number;
}
