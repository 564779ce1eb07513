/**
 * Plays weeks of the whole program in minutes: agents with and without pets of their own, chats, outfits, installs, the Control
 * Center, midnights, and nights in which the machine sleeps. Summer time begins, and each Wednesday somebody sets the clock back.
 * Since the end of the first week no process may have grown, ended or begun, and no more files may lie there.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { playTime } from './played-time';
import { samplePets, startProgram } from './program';

const weeks = Number(process.argv[2] ?? 8);
const days = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'] as const;
const sessionsPerDay = 8;
const changesPerDay = 30;
const chatsPerDay = 2;
const mostGrowth = 15;

/** Whoever looks at the clock once a minute does so within this time. */
const untilNoticedMs = 3_000;
/** Pets that leave say goodbye, their windows wait for others, and the pages' processes tidy up, every half minute. */
const untilTidyMs = 35_000;

/** Some of what is kept for good begins late: another log, a look of the season, what a plugin has to store. */
const isKeptForGood = (file: string) =>
  /\/(cache\/pet-frames\/atlases\/.+|logs\/burrowly\.previous\.log|plugin-storage\/[\w-]+\.json)$/.test(file);

// At the end of the fourth week clocks go forward there.
process.env.TZ = 'Europe/Berlin';
const at = (day: number, hour: number, minute = 0, second = 0) =>
  new Date(2027, 2, 1 + day, hour, minute, second).getTime();

const time = await playTime();
time.set(at(0, 8));
const program = await startProgram(undefined, time.environment);
const [guest = '', ...residents] = samplePets;
for (const pet of residents) await program.install(pet);

type Memory = Awaited<ReturnType<typeof program.memory>>;
const sundays: { memory: Memory; files: string[] }[] = [];
let session = 0;
for (let week = 0; week < weeks; week++) {
  for (const [weekday, name] of days.entries()) {
    const day = week * days.length + weekday;
    for (let count = 0; count < sessionsPerDay; count++, session++)
      await program.playSession(residents[session % residents.length] as string, session);
    await program.work(changesPerDay);
    await program.install(guest);
    await program.openPetDetails();
    // Each Sunday the same one.
    await program.chooseOutfit(weekday % 5);
    await program.remove(guest);
    await program.closeControlCenter();
    for (let count = 0; count < chatsPerDay; count++) await program.chat();
    // The first one loads all that the engine has for sounds, 4 MB for good. Else a plugin's comes some week, or never.
    await program.playSound();
    if (name === 'Wednesday') time.set(at(day, 6));
    await program.sleep(() => time.set(at(day, 23, 59, 59)));
    await sleep(untilNoticedMs);
    if (name === 'Saturday') {
      time.set(at(day + 1, 1, 59, 59));
      await sleep(untilNoticedMs);
    }
    if (name === 'Sunday') {
      // What waits for somebody to read it takes its room until then.
      await program.lookOn(untilTidyMs);
      sundays.push({ memory: program.memory(), files: program.files() });
    }
    await program.sleep(() => time.set(at(day + 1, 8)));
  }
  const now = [...(sundays.at(-1)?.memory ?? [])].map(([name, mib]) => `${name} ${mib.toFixed()}`);
  console.log(`week ${week + 1}, ${session} sessions: ${now.join(', ')} MiB`);
}
await program.end();
time.end();

const [first, last] = [sundays[0], sundays.at(-1)];
if (!first || !last) throw new Error('No week was played.');
const faults = [
  ...last.files
    .filter(file => !first.files.includes(file) && !isKeptForGood(file))
    .map(file => `left behind: ${file}`),
  ...[...first.memory.keys()].filter(name => !last.memory.has(name)).map(name => `has ended: ${name}`),
  ...[...last.memory.keys()].filter(name => !first.memory.has(name)).map(name => `has begun: ${name}`),
];
for (const [name, mib] of last.memory) {
  const grown = mib - (first.memory.get(name) ?? mib);
  console.log(`  ${name.padEnd(22)} grew by ${grown.toFixed(1)} MiB`);
  if (grown > mostGrowth) faults.push(`more than ${mostGrowth} MiB: ${name}`);
}
for (const fault of faults) console.log(`  ${fault}`);
process.exit(faults.length === 0 ? 0 : 1);
