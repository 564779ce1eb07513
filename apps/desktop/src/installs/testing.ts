/** The real installs on a folder of their own, with the real app state, as a start of the program opens them. */
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { writeZip } from '@burrowly/catalog-server/zip';
import { type AppStateStore, createAppState } from '../app';
import { createTestLog } from '../log/testing';
import { createInstalls, type Installs } from './index';

export { newFolder } from '../files/testing';

export { type Death, runOnMortalDisk } from './crash/mortal-disk';

export interface TestInstalls {
  state: AppStateStore;
  installs: Installs;
  petsRoot: string;
  home: string;
  /** Pets that were told of as installed. */
  shown: string[];
}

export function openTestInstalls(folder: string, environment: NodeJS.ProcessEnv = {}): TestInstalls {
  const [userData, home] = ['user-data', 'home'].map(name => join(folder, name)) as [string, string];
  for (const path of [userData, home]) mkdirSync(path, { recursive: true, mode: 0o700 });
  const petsRoot = join(userData, 'pets');
  const state = createAppState({
    userDataPath: userData,
    appVersion: '4.1.0',
    log: createTestLog().log,
  });
  state.initializeAppState();
  state.releaseStartupInstallLock();
  const application = { version: '4.1.0', packaged: false, paths: { application: home, userData, home } };
  const shown: string[] = [];
  const petInstalled = (petId: string) => shown.push(petId);
  const installs = createInstalls({ state, application, environment, petInstalled, petRemoved() {} });
  return { state, petsRoot, home, shown, installs };
}

export type Files = { [name: string]: string | Files };

export function writeFiles(folder: string, files: Files): string {
  mkdirSync(folder, { recursive: true });
  for (const [name, content] of Object.entries(files)) {
    const path = join(folder, name);
    if (typeof content === 'string') writeFileSync(path, content);
    else writeFiles(path, content);
  }
  return folder;
}

/** Everything in a folder, down to the last byte. */
export function readFiles(folder: string): Files {
  if (!existsSync(folder)) return {};
  return Object.fromEntries(
    readdirSync(folder, { withFileTypes: true }).map(entry => {
      const path = join(folder, entry.name);
      return [entry.name, entry.isDirectory() ? readFiles(path) : readFileSync(path, 'utf8')];
    }),
  );
}

export const packPet = (files: Files): Buffer =>
  writeZip(Object.entries(files).map(([name, bytes]) => ({ name, bytes: bytes as string })));

/** As an organization that delivers one version after the other. */
export async function installTeamPet({ installs }: TestInstalls, petId: string, zip: Buffer): Promise<void> {
  const artifactVersionId = createHash('sha256').update(zip).digest('hex');
  await installs.installTeamPet(await installs.stageTeamPet(petId, zip), {
    organizationId: 'acme',
    itemId: petId,
    artifactVersionId,
    releaseId: 'r',
  });
}

/** A package that every check accepts: of a version 1 atlas only the first bytes count. */
export function petFiles(id: string, displayName = id): Files {
  const petJson = {
    id,
    displayName,
    description: `A pet named ${displayName}`,
    spritesheetPath: 'spritesheet.webp',
  };
  return {
    'pet.json': `${JSON.stringify(petJson, null, 2)}\n`,
    'spritesheet.webp': `GIF89a: the picture of ${displayName}`,
  };
}
