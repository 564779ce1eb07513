/** The real app state for tests of other domains, on a folder of its own. */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { newUserData } from '../files/testing';
import { createTestLog } from '../log/testing';
import type { PetOwner } from './pet-owners';
import { type AppStateDeps, type AppStateStore, createAppState } from './state/store';

export interface TestAppState {
  state: AppStateStore;
  userDataPath: string;
  /** Puts a usable pet folder in place, as an installer does before it records the pet. */
  addPetFiles(petId: string): void;
}

/** Does only what the test watches. */
export const createTestPetOwner = (watched: Partial<PetOwner>): PetOwner => ({
  refresh() {},
  reclamp() {},
  close() {},
  ...watched,
});

/** `stored` is what the state file holds before the start; without it the state is that of a new user. */
export function createTestAppState(options: Partial<AppStateDeps> & { stored?: unknown } = {}): TestAppState {
  const { stored, ...deps } = options;
  const userDataPath = deps.userDataPath ?? newUserData();
  if (stored !== undefined)
    writeFileSync(
      join(userDataPath, 'burrowly-state.json'),
      typeof stored === 'string' ? stored : JSON.stringify(stored),
    );
  const state = createAppState({ appVersion: '4.1.0', log: createTestLog().log, ...deps, userDataPath });
  state.initializeAppState();
  state.releaseStartupInstallLock();
  return {
    state,
    userDataPath,
    addPetFiles(petId) {
      const folder = join(userDataPath, 'pets', petId);
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      const names = { id: petId, displayName: petId, description: 'A pet' };
      writeFileSync(
        join(folder, 'pet.json'),
        JSON.stringify({ ...names, spritesheetPath: 'spritesheet.webp' }),
      );
      writeFileSync(join(folder, 'spritesheet.webp'), 'picture');
    },
  };
}
