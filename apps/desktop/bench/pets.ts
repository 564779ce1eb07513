/** Real pets on the desktop that a bench runs on, and what they cost. */
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import type { AppStateStore } from '../src/app';
import { createTestAppState } from '../src/app/testing';
import type { Log } from '../src/log';
import { createMotion, type Motion } from '../src/motion';
import { createPetWindows, type PetWindows } from '../src/pet-window';
import { createPlatform, type DesktopWindow, type Platform } from '../src/platform';
import { cpuSeconds, familyOf, memoryOf, nameOf } from './processes';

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

export async function createPets(): Promise<Pets> {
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
  /** MiB that the program would free by ending. */
  memory: number;
}

export async function costOf(seconds: number): Promise<Cost> {
  // Everything that belongs to the desktop of this run is below the process that made it.
  const all = familyOf(process.ppid).filter(pid => nameOf(pid) !== 'esbuild');
  const before = cpuSeconds(all);
  const start = performance.now();
  await sleep(seconds * 1000);
  const cpu = ((cpuSeconds(all) - before) / (performance.now() - start)) * 100_000;
  return { cpu, memory: memoryOf(familyOf(process.pid)) };
}

export const median = (values: number[]): number =>
  values.sort((a, b) => a - b)[values.length >> 1] as number;
