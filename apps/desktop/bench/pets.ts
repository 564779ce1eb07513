/** Real pets on the desktop that a bench runs on, and what they cost. */
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import type { AppStateStore } from '../src/app';
import { createTestAppState } from '../src/app/testing';
import type { Log } from '../src/log';
import { createMotion, type Motion } from '../src/motion';
import { createPetWindows, type PetWindows } from '../src/pet-window';
import { createPlatform, type DesktopWindow, type Platform } from '../src/platform';

export interface Pets {
  readonly state: AppStateStore;
  readonly log: Log;
  readonly platform: Platform;
  readonly motion: Motion;
  readonly petWindows: PetWindows;
  /** Answers when the pet can be seen. */
  open(x: number, y: number): Promise<DesktopWindow>;
  end(): void;
}

export async function createPets(): Promise<Pets> {
  const { state, userDataPath, remove } = createTestAppState();
  // No outfit of the season: every run shows the same pictures.
  state.setPetWardrobePreference('builtin', { outfit: 'default' });
  const log = { debug() {}, info() {}, warn: console.warn, error: console.error };
  const platform = createPlatform({
    name: 'Burrowly',
    version: '0',
    packaged: false,
    application: fileURLToPath(new URL('..', import.meta.url)),
    userData: userDataPath,
    displayBackend: 'x11',
    log,
  });
  await platform.app.whenReady();
  const preferences = () => state.getAppStateSnapshot().preferences;
  const getEffectiveConfinementBounds = () => undefined;
  const motion = createMotion({
    displays: platform.displays,
    log,
    preferences,
    getEffectiveConfinementBounds,
  });
  const petWindows = createPetWindows({
    platform,
    log,
    motion,
    state,
    owners: { refreshDefaultPetContent() {}, refreshPinnedPetContent() {} },
    openControlCenter: async () => {},
    canOpenControlCenter: () => false,
    isFocusActionAvailable: () => false,
  });
  return {
    state,
    log,
    platform,
    motion,
    petWindows,
    async open(x, y) {
      const window = petWindows.createAgentPetWindow({
        petId: 'builtin',
        displayName: 'Quillby',
        position: { x, y },
        content: {},
        onCloseRequested() {},
      });
      petWindows.showPetWindowInactive(window);
      await new Promise<void>(resolve => window.on('ready-to-show', resolve));
      return window;
    },
    end() {
      remove();
      platform.app.exit(0);
    },
  };
}

export interface Cost {
  /** Per cent of one core: this program, its windows and pages, the X server and the compositor. */
  cpu: number;
  /** MiB that the program would free by ending. */
  memory: number;
}

/** Everything that belongs to the desktop of this run is below the process that made it. */
export async function costOf(seconds: number): Promise<Cost> {
  const all = descendantsOf(process.ppid);
  const before = all.map(ticksOf);
  await sleep(seconds * 1000);
  const ticks = all.reduce((sum, pid, at) => sum + ticksOf(pid) - (before[at] as number), 0);
  const own = [process.pid, ...descendantsOf(process.pid)];
  return { cpu: ticks / seconds, memory: own.reduce((sum, pid) => sum + memoryOf(pid), 0) };
}

function descendantsOf(pid: number): number[] {
  const table = execFileSync('ps', ['-eo', 'pid=,ppid='], { encoding: 'utf8' });
  const pairs = table
    .trim()
    .split('\n')
    .map(line => line.trim().split(/\s+/).map(Number) as [number, number]);
  const below = (parent: number): number[] =>
    pairs.filter(([, itsParent]) => itsParent === parent).flatMap(([child]) => [child, ...below(child)]);
  return below(pid);
}

/** A hundredth of a second each; 0 for a process that has ended. */
function ticksOf(pid: number): number {
  try {
    const fields = readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ')[1]?.split(' ') ?? [];
    return Number(fields[11]) + Number(fields[12]);
  } catch {
    return 0;
  }
}

function memoryOf(pid: number): number {
  try {
    return Number(/Pss:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8'))?.[1]) / 1024;
  } catch {
    return 0;
  }
}
