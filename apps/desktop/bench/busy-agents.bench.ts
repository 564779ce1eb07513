/**
 * What eight agents at work cost that share three pets, with the plugins that everybody has (aim: at most 6 % of a core, and
 * 300 wake-ups a second). Beside it the same program while its agents are silent.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { request } from '@burrowly/client';
import { costOf, sum } from './pets';
import { samplePets, startProgram } from './program';

const agents = 8;
const newsEveryMs = 370;
const seconds = 20;
const settlingMs = 35_000;
/** On a busy machine. */
const patience = { timeoutMs: 60_000 };
const reactions = ['thinking', 'editing', 'running', 'testing', 'working'] as const;

const program = await startProgram();
const pets = samplePets.slice(0, 3);
for (const pet of pets) await program.install(pet);
const leases: string[] = [];
for (let agent = 0; agent < agents; agent++) {
  const requestedPetId = pets[agent % pets.length] as string;
  const session = { requestedPetId, clientPid: process.pid, sessionNonce: `agent ${agent}` };
  leases.push((await request('lease.acquire', session)).leaseId);
}
// Whoever says nothing for long loses its pet.
const pulse = setInterval(() => {
  for (const leaseId of leases) void request('lease.heartbeat', { leaseId }, patience);
}, 5_000);
await sleep(settlingMs);
await tell('silent');

let news = 0;
const timer = setInterval(() => {
  const reaction = reactions[news % reactions.length] as (typeof reactions)[number];
  void request('pet.react', { reaction, leaseId: leases[news++ % agents] as string }, patience);
}, newsEveryMs);
await sleep(2 * newsEveryMs * agents);
await tell('at work');
clearInterval(pulse);
clearInterval(timer);
await program.end();
process.exit();

async function tell(name: string): Promise<void> {
  const { cpu, cpuOf, wakeUps } = await costOf(seconds, { isPlayer: true });
  const parts = [...cpuOf].map(([process, share]) => `${process} ${share.toFixed(1)}`).join(', ');
  console.log(
    `  ${name.padEnd(8)} ${cpu.toFixed(1).padStart(5)} % of a core, ${sum(wakeUps).toFixed()} wake-ups a second  (${parts})`,
  );
}
