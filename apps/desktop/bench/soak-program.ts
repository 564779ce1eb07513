/**
 * Plays weeks of the whole program in minutes: agents' sessions with pets of their own, chats, outfits, installs, the Control
 * Center, and nights. In the weeks that it plays, summer time begins, and now and then somebody sets the clock back. No process may need more memory at the end than at half-time, and no more files may lie there.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { type Part, samplePets, startProgram } from './program';

/** Eight weeks. */
const rounds = Number(process.argv[2] ?? 56);
const sessionsPerRound = 25;
/** What the floor of a healthy process moves by, in MiB. */
const mostGrowth: Record<Part, number> = { host: 10, 'window process': 3, pages: 15, network: 3 };

/**
 * What has closed is collected within a few seconds, and pets of sessions stay for as long to say goodbye. But what they leave
 * in the pages' process goes every half minute, so every other Sunday nobody works.
 */
const untilCollectedMs = 4_000;
const untilTidyMs = 40_000;

/** Some of what is kept for good begins late: another log, a look of the season, what a plugin has to store. */
const isKeptForGood = (file: string) =>
  /\/(cache\/pet-frames\/atlases\/.+|logs\/burrowly\.previous\.log|plugin-storage\/[\w-]+\.json)$/.test(file);

/** In its middle the clocks go forward. */
const firstDay = Date.parse('2027-02-28T12:00Z');
const hoursAt = (day: number) => Math.round((firstDay - Date.now()) / 3_600_000) + day * 24;

const program = await startProgram();
const [guest = '', ...residents] = samplePets;
for (const pet of residents) await program.install(pet);

const samples: Record<Part, number>[] = [];
let filesAtHalfTime: string[] = [];
for (let round = 0; round < rounds; round++) {
  for (let session = 0; session < sessionsPerRound; session++)
    await program.playSession(residents[session % residents.length] as string, round * 1000 + session);
  await program.install(guest);
  await program.openPetDetails();
  await program.chooseOutfit(round % 5);
  await program.remove(guest);
  await program.closeControlCenter();
  await program.chat();
  await program.sleep(hoursAt(round));
  if (round % 7 === 3) program.setClock(hoursAt(round) - 2);
  await sleep(round % 14 === 13 ? untilTidyMs : untilCollectedMs);
  samples.push(program.memory());
  if (round === rounds >> 1) filesAtHalfTime = program.files();
  const now = Object.entries(samples.at(-1) as object).map(([part, mib]) => `${part} ${mib.toFixed()}`);
  console.log(`${(round + 1) * sessionsPerRound} sessions: ${now.join(', ')} MiB`);
}
const left = program.files().filter(file => !filesAtHalfTime.includes(file) && !isKeptForGood(file));
await program.end();

/** Memory goes up and down between two collections; a leak raises the floor. */
const floor = (part: Part, from: number, to: number) =>
  Math.min(...samples.slice(Math.floor(rounds * from), Math.ceil(rounds * to)).map(sample => sample[part]));
let isSound = left.length === 0;
for (const file of left) console.log(`  left behind: ${file}`);
for (const part of Object.keys(mostGrowth) as Part[]) {
  const grown = floor(part, 0.75, 1) - floor(part, 0.25, 0.5);
  isSound &&= grown <= mostGrowth[part];
  console.log(`  ${part.padEnd(15)} grew by ${grown.toFixed(1)} MiB (at most ${mostGrowth[part]})`);
}
process.exit(isSound ? 0 : 1);
