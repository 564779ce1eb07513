/**
 * Kills the whole program at random moments while somebody uses it, and the folder with its pets comes and goes as on a
 * mount that fails. Nothing that was saved may be lost.
 *
 *     npm run kills -- 200
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { request } from '@burrowly/client';
import { askCaptureSession } from '../e2e/program';
import { until } from '../src/platform/gtk/test-rig';

const kills = Number(process.argv[2] ?? 200);
const longestAbsenceMs = 1500;

const root = fileURLToPath(new URL('../../..', import.meta.url));
const home = mkdtempSync(join(tmpdir(), 'burrowly-kills-'));
const profile = join(home, 'profile');
/**
 * Both places are below the same temporary home, so one rename takes all pets away or brings them
 * back in a single step, with nothing copied.
 */
const [pets, elsewhere] = [join(profile, 'pets'), join(home, 'elsewhere')];
const readProfile = (name: string) => JSON.parse(readFileSync(join(profile, name), 'utf8'));
const random = (most: number) => Math.random() * most;

// This has to come before the first `launch()`, which hands a copy of this environment to the
// program.
process.env.BURROWLY_DISCOVERY_FILE = join(home, 'ipc.json');

function launch() {
  const child = spawn(join(root, 'tools', 'run.sh'), {
    env: { ...process.env, HOME: home, BURROWLY_CAPTURE_SESSION_DIR: home },
    stdio: 'ignore',
  });
  // The listener is attached right after the spawn, so an exit that comes before anybody awaits
  // `ended` is not missed.
  return { child, ended: new Promise(resolve => child.once('exit', resolve)) };
}

/**
 * `look()` expects these values unchanged after each kill. `choose()` sends other settings only,
 * so a difference here means that a save in between has lost something.
 */
const preferences = { defaultPetId: 'fern', petScale: 1.25, appearanceTheme: 'dark', pinnedPets: ['coral'] };
const switchedOff = 'driftwing';

/** Answers how long a start takes on this machine, in milliseconds. */
async function settleIn(): Promise<number> {
  mkdirSync(pets, { recursive: true, mode: 0o700 });
  const installed = ['fern', 'coral'].map(id => {
    cpSync(join(root, 'packages', 'sample-pets', id), join(pets, id), { recursive: true });
    return { id, displayName: id };
  });
  writeFileSync(join(profile, 'burrowly-state.json'), JSON.stringify({ preferences, pets: { installed } }));
  const launchedAt = Date.now();
  const { child, ended } = launch();
  await until(async () => {
    // Until the program listens, asking fails. That counts as "not ready yet", and `until` asks
    // again.
    const { result } = await askCaptureSession(home, 'status').catch(() => ({ result: undefined }));
    return (result as { pluginsReady?: boolean } | undefined)?.pluginsReady === true;
  });
  const startMs = Date.now() - launchedAt;
  child.kill('SIGTERM');
  await ended;
  const state = readProfile('burrowly-plugin-state.json');
  // The program's first run has to have written this entry. The edit waits for the child's exit,
  // so that it isn't made beneath a running program.
  state.plugins[switchedOff].enabled = false;
  writeFileSync(join(profile, 'burrowly-plugin-state.json'), JSON.stringify(state));
  return startMs;
}

/** It may be away when the program dies, and still be when the next one starts. */
async function comeAndGo(signal: AbortSignal): Promise<void> {
  while (!signal.aborted) {
    await sleep(random(longestAbsenceMs));
    // With `elsewhere` free the pets go away, and with `pets` free they come back. If both exist,
    // the real ones are in `elsewhere`: the other folder is removed, and the next turn can bring
    // them back.
    if (!existsSync(elsewhere)) renameSync(pets, elsewhere);
    else if (!existsSync(pets)) renameSync(elsewhere, pets);
    else rmSync(pets, { recursive: true }); // Something has made an empty one.
  }
}

/**
 * `told` is the last choice that was confirmed, and `choice` is at most one ahead of it, while an
 * answer is awaited. Both go on over all kills, for the saved state does so too.
 */
let choice = 0;
let told = 0;

/** Each choice is on the disk when its answer comes. */
async function choose(signal: AbortSignal): Promise<void> {
  while (!signal.aborted) {
    choice++;
    // The two buttons spell `choice % 4` in binary, chat as 1 and talk as 2. Choice 5 shows chat
    // only, 6 talk only, 7 both and 8 none, so neighbouring choices can be told apart on the disk.
    const buttons = { chat: choice % 2 === 1, talk: choice % 4 > 1 };
    const { ok } = await askCaptureSession(home, 'pet.buttons', buttons).catch(() => ({ ok: false }));
    if (ok) told = choice;
    else choice--;
    await request('pet.react', { reaction: ok ? 'success' : 'thinking' }).catch(() => {});
    await sleep(random(100));
  }
}

function look(): void {
  const { preferences: kept, pets: known } = readProfile('burrowly-state.json');
  for (const [name, value] of Object.entries(preferences)) assert.deepEqual(kept[name], value, name);
  // The pets' folder may be away at this moment or have been during the start. Even so the list
  // must keep its order, and no pet may be marked as broken.
  assert.deepEqual(
    known.installed.map(({ id, broken }: { id: string; broken?: boolean }) => [id, broken]),
    ['builtin', 'fern', 'coral'].map(id => [id, undefined]),
  );
  // Reads the buttons back as the number that `choose()` made them from. After `told` 7 the disk
  // may hold 3, or 0 if choice 8 was saved but its answer was cut off. A 2 would mean that a
  // confirmed choice is gone.
  const stored = Number(kept.showChatButton) + 2 * Number(kept.showTalkButton);
  assert.ok([told % 4, (told + 1) % 4].includes(stored), `choice ${told} was told, ${stored} is stored`);
  const { plugins } = readProfile('burrowly-plugin-state.json');
  assert.equal(plugins[switchedOff].enabled, false);
  assert.equal(Object.keys(plugins).length, 8);
}

const startMs = await settleIn();
const trial = new AbortController();
const absences = comeAndGo(trial.signal);
for (let kill = 1; kill <= kills; kill++) {
  const { child, ended } = launch();
  const life = new AbortController();
  const hands = choose(life.signal);
  // Up to twice the time of a start, so kills hit the start as well as the use after it. With a
  // start of 2,000 ms they come anywhere from 0 to 4,000 ms.
  await sleep(random(2 * startMs));
  child.kill('SIGKILL');
  await ended;
  life.abort();
  // `told` is final only when the last request has settled. Looking earlier would compare the disk
  // with a count that may still change.
  await hands;
  look();
  if (kill % 10 === 0) console.log(`${kill} kills, ${told} choices: nothing is lost`);
}

trial.abort();
// The folder must have stopped moving before it is put back below, or both would rename it at
// once. This can take as long as one absence, since the signal is looked at only between sleeps.
await absences;
if (existsSync(elsewhere)) {
  rmSync(pets, { recursive: true, force: true });
  renameSync(elsewhere, pets);
}
const { child, ended } = launch();
// With the pets back in place, the program must find all of them whole again and still have its
// default pet.
await until(async () => {
  const answer = await request('pets.list', {}).catch(() => undefined);
  return answer?.defaultPetId === 'fern' && answer.pets.every(({ broken }) => !broken);
});
child.kill('SIGTERM');
await ended;
rmSync(home, { recursive: true, force: true, maxRetries: 9 });
