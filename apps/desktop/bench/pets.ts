/** Real pets on the desktop that a bench runs on, and what they cost. */
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import type { AppStateStore } from '../src/app';
import { createTestAppState } from '../src/app/testing';
import type { Log } from '../src/log';
import { createMotion, type Motion } from '../src/motion';
import { createPetWindows, type PetWindows } from '../src/pet-window';
import { createPlatform, type DesktopWindow, type Platform } from '../src/platform';
import { createLayerShell, isLayerShellBackendRequested } from '../src/wayland';
import { cpuSeconds, familyOf, memoryOf, nameOf, wakeUpsOf } from './processes';

export interface Pets {
  readonly state: AppStateStore;
  readonly log: Log;
  readonly platform: Platform;
  readonly motion: Motion;
  readonly petWindows: PetWindows;
  readonly userDataPath: string;
  /** Answers when the pet can be seen. */
  open(x: number, y: number): Promise<DesktopWindow>;
  end(): void;
}

/** With `BURROWLY_NATIVE_WAYLAND=1` as the program would show them then. */
export async function createPets(): Promise<Pets> {
  const isOnWayland = isLayerShellBackendRequested(process.platform, process.env);
  const { state, userDataPath } = createTestAppState();
  // No outfit of the season: every run shows the same pictures.
  state.setPetWardrobePreference('builtin', { outfit: 'default' });
  const log = { debug() {}, info() {}, warn: console.warn, error: console.error };
  const platform = createPlatform({
    name: 'Burrowly',
    version: '0',
    packaged: false,
    application: fileURLToPath(new URL('..', import.meta.url)),
    userData: userDataPath,
    displayBackend: isOnWayland ? 'wayland' : 'x11',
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
    mayPetsWalk: () => true,
  });
  const petWindows = createPetWindows({
    platform,
    log,
    motion,
    state,
    layerShell: isOnWayland
      ? createLayerShell({ paths: platform.app.paths, environment: process.env, log })
      : undefined,
    owners: {},
    openControlCenter: async () => {},
    isFocusActionAvailable: () => false,
  });
  return {
    state,
    log,
    platform,
    motion,
    petWindows,
    userDataPath,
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
      platform.app.exit(0);
    },
  };
}

export interface Cost {
  /** Per cent of one core: this program, its windows and pages, the X server and the compositor. */
  cpu: number;
  /** The part of each of them, by name. */
  cpuOf: Map<string, number>;
  /** MiB that the program would free by ending. */
  memory: number;
  /** The same of the window process alone. */
  windowProcess: number;
  /** Wake-ups a second of this program's processes, by name. */
  wakeUps: Map<string, number>;
}

/**
 * Everything that belongs to the desktop of this run is below the process that made it. A bench that only plays the people and
 * agents around the program is no part of that.
 */
export async function costOf(
  seconds: number,
  { desktop = process.ppid, isPlayer = false }: { desktop?: number; isPlayer?: boolean } = {},
): Promise<Cost> {
  const counts = (pid: number) => nameOf(pid) !== 'esbuild' && !(isPlayer && pid === process.pid);
  const all = familyOf(desktop).filter(counts);
  const own = familyOf(process.pid).filter(counts);
  const wokenBefore = own.map(wakeUpsOf);
  const before = all.map(pid => cpuSeconds([pid]));
  const start = performance.now();
  await sleep(seconds * 1000);
  const took = (performance.now() - start) / 1000;
  const cpuOf = new Map<string, number>();
  for (const [at, pid] of all.entries()) {
    const share = ((cpuSeconds([pid]) - (before[at] as number)) / took) * 100;
    // One that has ended can't tell any more.
    if (share > 0) cpuOf.set(nameOf(pid), (cpuOf.get(nameOf(pid)) ?? 0) + share);
  }
  const cpu = sum(cpuOf);
  const wakeUps = new Map<string, number>();
  for (const [at, pid] of own.entries())
    for (const [thread, count] of wakeUpsOf(pid)) {
      const woken = (count - (wokenBefore[at]?.get(thread) ?? 0)) / took;
      wakeUps.set(nameOf(pid), (wakeUps.get(nameOf(pid)) ?? 0) + woken);
    }
  const family = familyOf(process.pid);
  const windowProcess = memoryOf(family.filter(pid => nameOf(pid) === 'gjs'));
  return { cpu, cpuOf, memory: memoryOf(family), windowProcess, wakeUps };
}

export const sum = (values: Map<string, number>): number =>
  [...values.values()].reduce((total, value) => total + value, 0);

export const median = (values: number[]): number =>
  values.sort((a, b) => a - b)[values.length >> 1] as number;
