/** Where installed pets lie: one folder a pet, named by its id, below the user-data folder. */
import { dirname, join, resolve, sep } from 'node:path';
import type { InstalledPet } from '../../protocol/state';
import { createPetReplacements, type PetReplacements } from './replacements';

/** Pets that a team delivers have a root of their own. */
export type PetSource = 'personal' | 'team';

export const petSourceOf = (pet: Pick<InstalledPet, 'source'>): PetSource =>
  pet.source?.kind === 'team' ? 'team' : 'personal';

export interface PetFolders extends PetReplacements {
  getPetsRoot(source?: PetSource): string;
  getPetDir(petId: string, source?: PetSource): string;
  getInstalledPetDir(petId: string): string;
  getTeamPetDir(petId: string): string;
}

export function createPetFolders(userDataFolder: string): PetFolders {
  const petsRoot = join(userDataFolder, 'pets');
  const roots: Record<PetSource, string> = {
    personal: petsRoot,
    team: join(dirname(petsRoot), 'team-pets'),
  };
  const getPetDir = (petId: string, source: PetSource = 'personal') => {
    assertSafePetId(petId);
    const root = roots[source] ?? roots.personal;
    const folder = resolve(root, petId);
    assertInsideRoot(root, folder);
    return folder;
  };
  return {
    ...createPetReplacements(Object.values(roots)),
    getPetsRoot: (source = 'personal') => roots[source],
    getPetDir,
    getInstalledPetDir: petId => getPetDir(petId, 'personal'),
    getTeamPetDir: petId => getPetDir(petId, 'team'),
  };
}

/** The built-in pet has no folder, so its id is no folder's name. */
export const isSafePetId = (petId: unknown): petId is string =>
  typeof petId === 'string' && /^[a-z0-9][a-z0-9_-]{0,63}$/.test(petId) && petId !== 'builtin';

export function assertSafePetId(petId: unknown): asserts petId is string {
  if (!isSafePetId(petId)) throw new Error(`Invalid installed pet id: ${petId}`);
}

/** Compares the paths as written, without following links. */
export function assertInsideRoot(root: string, target: string): void {
  const [outer, inner] = [resolve(root), resolve(target)];
  if (inner !== outer && !inner.startsWith(outer.endsWith(sep) ? outer : outer + sep))
    throw new Error('Resolved path escapes Burrowly pets directory.');
}
