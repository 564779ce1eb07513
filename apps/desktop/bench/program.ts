/** The whole program, started as `npm start` does, with hands that use it. */
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { request } from '@burrowly/client';
import { askCaptureSession } from '../e2e/program';
import { until, xdotool } from '../src/platform/gtk/test-rig';
import { familyOf, memoryOf, nameOf } from './processes';

const root = fileURLToPath(new URL('../../..', import.meta.url));
export const samplePets = ['coral', 'fern', 'muffin'];

/** A page that nobody saw leaves less behind. */
const untilSeenMs = 300;

export type Part = 'host' | 'window process' | 'pages' | 'network';

export interface RunningProgram {
  /** MiB of each kind of process. */
  memory(): Record<Part, number>;
  openPetDetails(): Promise<void>;
  chooseOutfit(at: number): Promise<void>;
  closeControlCenter(): Promise<void>;
  install(petId: string): Promise<void>;
  remove(petId: string): Promise<void>;
  /** An agent comes, works with a pet of its own, and leaves. */
  playSession(petId: string, number: number): Promise<void>;
  end(): Promise<void>;
}

export async function startProgram(command = [join(root, 'tools', 'run.sh')]): Promise<RunningProgram> {
  const session = mkdtempSync(join(tmpdir(), 'burrowly-soak-'));
  process.env.BURROWLY_DISCOVERY_FILE = join(session, 'ipc.json');
  const [program = '', ...args] = command;
  const child = spawn(program, args, {
    env: { ...process.env, BURROWLY_CAPTURE_SESSION_DIR: session },
    stdio: 'ignore',
  });
  const ended = new Promise(resolve => child.once('exit', resolve));
  const ask = (method: string, params = {}) => askCaptureSession(session, method, params);
  const succeeds = (method: string, params = {}) =>
    until(() =>
      ask(method, params).then(
        ({ ok }) => ok,
        () => false,
      ),
    );
  const click = (selector: string) => succeeds('ui.click', { window: 'control-center', selector });
  const openPets = () => succeeds('control-center.open', { route: 'pets' });
  await succeeds('shot', { path: join(session, 'pet.png') });

  return {
    memory() {
      const memory = { host: 0, 'window process': 0, pages: 0, network: 0 };
      for (const pid of familyOf(child.pid as number)) memory[partOf(pid, child.pid)] += memoryOf([pid]);
      return memory;
    },
    async openPetDetails() {
      await openPets();
      await click('.pet-card button');
      await succeeds('ui.scroll', { window: 'control-center', selector: '.pet-detail .outfit' });
    },
    chooseOutfit: at => click(`.pet-detail .outfit:nth-child(${at + 1})`),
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
      await until(async () => (await request('pets.list', {})).pets.some(({ id }) => id === petId));
    },
    async remove(petId) {
      await openPets();
      await click(`[aria-label="Remove ${petId[0]?.toUpperCase()}${petId.slice(1)}"]`);
      await until(async () => (await request('pets.list', {})).pets.every(({ id }) => id !== petId));
    },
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
    async end() {
      child.kill('SIGTERM');
      await ended;
      rmSync(session, { recursive: true, force: true });
    },
  };
}

function partOf(pid: number, host: number | undefined): Part {
  if (pid === host) return 'host';
  const name = nameOf(pid);
  if (name.startsWith('WebKitWeb')) return 'pages';
  return name.startsWith('WebKitNet') ? 'network' : 'window process';
}
