/** The whole program, started as `npm start` does, with hands that use it. */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { request } from '@burrowly/client';
import { askCaptureSession } from '../e2e/program';
import { writeFiles } from '../src/installs/testing';
import { until, xdotool } from '../src/platform/gtk/test-rig';
import { familyOf, nameOf, ownMemoryOf } from './processes';

/**
 * Three folders up from apps/desktop/bench lies the root that holds tools and packages.
 */
const root = fileURLToPath(new URL('../../..', import.meta.url));
/**
 * Each name is both a folder under packages/sample-pets and the id that install and remove look
 * for in the list of pets.
 */
export const samplePets = ['coral', 'fern', 'muffin'];

/** A page that nobody saw leaves less behind. */
const untilSeenMs = 300;
/**
 * The pause after each message in work, so that changes arrive one by one and not as a burst.
 */
const untilReadMs = 50;
/**
 * Lies between the news that the machine goes to sleep and the stop of the processes, so that they
 * can still act on it.
 */
const untilAsleepMs = 300;
const nightMs = 1_000;

export interface RunningProgram {
  /** MiB that belong to each process alone. The host goes by this name. */
  memory(): Map<string, number>;
  openPetDetails(): Promise<void>;
  chooseOutfit(at: number): Promise<void>;
  closeControlCenter(): Promise<void>;
  install(petId: string): Promise<void>;
  remove(petId: string): Promise<void>;
  /** Somebody asks the pet something, in its large panel. */
  chat(): Promise<void>;
  /** A plugin lets people hear something. */
  playSound(): Promise<void>;
  /** The machine is asleep for a moment, in which this happens. */
  sleep(happens: () => void): Promise<void>;
  /** Somebody is there, and only moves the pointer now and then. */
  lookOn(forMs: number): Promise<void>;
  /** All files that it keeps. */
  files(): string[];
  /** An agent tells the user's own pet so many times what it is at. */
  work(changes: number): Promise<void>;
  /** An agent comes, works with a pet of its own, and leaves. */
  playSession(petId: string, number: number): Promise<void>;
  end(): Promise<void>;
}

/**
 * Resolves once the program has answered a first command. It changes the environment of the
 * calling process, so two programs at a time in one process would share the discovery path of the
 * later one.
 */
export async function startProgram(
  command = [join(root, 'tools', 'run.sh')],
  environment: NodeJS.ProcessEnv = {},
): Promise<RunningProgram> {
  const session = mkdtempSync(join(tmpdir(), 'burrowly-soak-'));
  // Must listen before the profile is written, because the system picks its port and the profile
  // holds the whole address.
  const model = await startModel();
  const profile = { id: 'local', label: 'Local', adapter: 'openai-compatible-text', model: 'tiny' };
  writeFiles(join(session, 'profile'), {
    'burrowly-plugin-platform.json': JSON.stringify({
      version: 1,
      profiles: { local: { ...profile, baseUrl: model.address } },
      selections: { text: 'local' },
    }),
  });
  // Set in this process as well, not only for the child, which gets it through the spread of
  // process.env below.
  process.env.BURROWLY_DISCOVERY_FILE = join(session, 'ipc.json');
  const [program = '', ...args] = command;
  // The child takes the session bus for its system bus, and that is where tellSleep emits its
  // signal. The caller's environment comes last and wins over everything above it.
  const child = spawn(program, args, {
    env: {
      ...process.env,
      BURROWLY_CAPTURE_SESSION_DIR: session,
      DBUS_SYSTEM_BUS_ADDRESS: process.env.DBUS_SESSION_BUS_ADDRESS,
      ...environment,
    },
    stdio: 'ignore',
  });
  // Listened for from the start. An exit that came before end() was called would otherwise be
  // missed, and end() would wait forever.
  const ended = new Promise(resolve => child.once('exit', resolve));
  const ask = (method: string, params = {}) => askCaptureSession(session, method, params);
  // Asks again until the answer is ok. A rejected call counts as "not yet", so this also works
  // while the program is still starting or a page has not drawn the element.
  const succeeds = (method: string, params = {}) =>
    until(() =>
      ask(method, params).then(
        ({ ok }) => ok,
        () => false,
      ),
    );
  const click = (selector: string) => succeeds('ui.click', { window: 'control-center', selector });
  const openPets = () => succeeds('control-center.open', { route: 'pets' });
  // The picture itself is not used. Its success shows that the program is up and takes commands.
  await succeeds('shot', { path: join(session, 'pet.png') });

  return {
    // The pid is part of the name, so a process that was replaced by one of its kind appears as
    // one that ended and one that began. The spawned process alone is plain "host".
    memory() {
      const nameIt = (pid: number) => (pid === child.pid ? 'host' : `${nameOf(pid)} ${pid}`);
      return new Map(familyOf(child.pid as number).map(pid => [nameIt(pid), ownMemoryOf([pid])]));
    },
    // Opens the first card that matches. The scroll succeeds only when the outfits are there, so
    // chooseOutfit can follow at once.
    async openPetDetails() {
      await openPets();
      await click('.pet-card button');
      await succeeds('ui.scroll', { window: 'control-center', selector: '.pet-detail .outfit' });
    },
    // Counts from 0, while nth-child counts from 1: 4 picks the fifth outfit.
    chooseOutfit: at => click(`.pet-detail .outfit:nth-child(${at + 1})`),
    // Presses the keys on each attempt and takes the window for closed once scrolling its body no
    // longer succeeds.
    async closeControlCenter() {
      await until(async () => {
        xdotool('key', 'alt+F4');
        return !(await ask('ui.scroll', { window: 'control-center', selector: 'body' })).ok;
      });
    },
    async install(petId) {
      const path = join(root, 'packages', 'sample-pets', petId);
      // A busy machine may take longer than an agent waits.
      await request('pets.install-local', { path, kind: 'folder' }).catch(() => {});
      // Whether the request failed or timed out does not matter; the pet being in the list is what
      // counts.
      await until(async () => (await request('pets.list', {})).pets.some(({ id }) => id === petId));
    },
    async remove(petId) {
      await openPets();
      // The button is found by its label, which has the id with a capital first letter: "fern"
      // gives "Remove Fern".
      await click(`[aria-label="Remove ${petId[0]?.toUpperCase()}${petId.slice(1)}"]`);
      await until(async () => (await request('pets.list', {})).pets.every(({ id }) => id !== petId));
    },
    async chat() {
      await succeeds('chat.panel', { state: 'expanded' });
      await succeeds('chat.send', { message: 'Tell me of the sea' });
      await sleep(untilSeenMs);
      await succeeds('chat.panel', { state: 'collapsed' });
    },
    playSound: () => succeeds('pet.play', { sound: 'chime' }),
    // The order imitates a real night: the news first, then everything stands still, then the
    // callback runs while no process can notice, and only after all go on does the news of waking
    // come.
    async sleep(happens) {
      tellSleep(true);
      await sleep(untilAsleepMs);
      // Listed once, so that the processes that are woken are the very ones that were stopped.
      const family = familyOf(child.pid as number);
      for (const pid of family) signal(pid, 'SIGSTOP');
      await sleep(nightMs);
      happens();
      for (const pid of family) signal(pid, 'SIGCONT');
      tellSleep(false);
    },
    async lookOn(forMs) {
      // The sleep stands in the loop's update, so each round moves the pointer and then waits a
      // second. Going to 100 and on to 110 makes a real movement every time, even if the pointer
      // already rests at 110.
      for (const end = performance.now() + forMs; performance.now() < end; await sleep(1_000))
        xdotool('mousemove', '100', '100', 'mousemove', '110', '100');
    },
    // Folders are listed too, not only files. Both variables must be set, or join throws.
    files: () =>
      [session, process.env.XDG_RUNTIME_DIR as string, process.env.HOME as string].flatMap(folder =>
        readdirSync(folder, { recursive: true }).map(name => join(folder, String(name))),
      ),
    // Without a leaseId, unlike in playSession. Even changes are "thinking" and odd ones
    // "working", so that each differs from the one before in both text and reaction.
    async work(changes) {
      for (let change = 0; change < changes; change++) {
        await request('pet.say', {
          message: `Step ${change}`,
          reaction: change % 2 ? 'working' : 'thinking',
        });
        await sleep(untilReadMs);
      }
    },
    // The number makes the nonce differ from session to session, so callers should not use one
    // twice. The lease that comes back ties the later requests to this session's pet.
    async playSession(requestedPetId, number) {
      const sessionNonce = `session ${number}`;
      const { leaseId } = await request('lease.acquire', {
        requestedPetId,
        clientPid: process.pid,
        sessionNonce,
      });
      await request('pet.say', { message: 'All tests pass', leaseId });
      await sleep(untilSeenMs);
      // Last words would keep the pet there, and the next session would find it.
      await request('pet.react', { reaction: 'working', leaseId });
      await request('lease.release', { leaseId });
    },
    // The folder goes last, since the program may write to it until it has exited, and the model
    // stays up for as long as somebody could ask it.
    async end() {
      child.kill('SIGTERM');
      await ended;
      model.stop();
      rmSync(session, { recursive: true, force: true });
    },
  };
}

/** Answers anything with the same story. */
async function startModel(): Promise<{ address: string; stop(): void }> {
  const content = 'A small hedgehog wanted to see the **sea**, and so it packed its bag. '.repeat(20);
  // The request is not looked at. The answer has just the one path that is read for a chat
  // completion: choices, message, content.
  const server = createServer((_, response) => {
    response.end(JSON.stringify({ choices: [{ message: { content } }] }));
  });
  // Port 0 lets the system choose a free one, which is known only after "listening".
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  return { address: `http://127.0.0.1:${port}`, stop: () => void server.close() };
}

/** Some of the program's processes end within a moment. */
function signal(pid: number, name: NodeJS.Signals): void {
  try {
    process.kill(pid, name);
  } catch (error) {
    // ESRCH means that the process is already gone, which can happen between listing the family
    // and signalling it. Anything else, such as a missing permission, is still thrown.
    if ((error as NodeJS.ErrnoException).code !== 'ESRCH') throw error;
  }
}

/**
 * Emits the signal by which logind announces sleep: true before it, false after it. It blocks
 * until gdbus has ended, so the signal is out before the caller goes on.
 */
function tellSleep(starts: boolean): void {
  const signal = ['--signal', 'org.freedesktop.login1.Manager.PrepareForSleep', `${starts}`];
  execFileSync('gdbus', ['emit', '--session', '--object-path', '/org/freedesktop/login1', ...signal]);
}
