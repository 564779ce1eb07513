/** Pets that an organization brings. They lie apart from the user's own, and come and go by the same transactions. */
import { readdir } from 'node:fs/promises';
import { assertPetPackageFiles } from '@burrowly/pet-package';
import type { TeamOwnership } from '../../protocol/state';
import type { AppStateStore } from '../app';
import { ensurePrivateDirectory } from '../files';
import type { CommitPet } from './commit-pet';
import { unpackPet, validateExtractedPet } from './pet-package';
import {
  assertNoUnresolvedPetInstallTransaction,
  createPetInstallCandidate,
  discardCandidate,
  discardOnFailure,
  getCanonicalInstalledPetDir,
  removePetFolder,
  withPetInstallLock,
} from './transactions';

export interface StagedTeamPet {
  id: string;
  displayName: string;
  description: string;
  candidateDir: string;
}

export interface TeamPets {
  /** Unpacks a pet and checks it. Nobody sees anything of it yet. */
  stageTeamPet(petId: string, zip: Buffer): Promise<StagedTeamPet>;
  /** Takes the staged pet over, also when it fails. */
  installTeamPet(pet: StagedTeamPet, ownership: TeamOwnership): Promise<void>;
  /** For one that isn't wanted any more. */
  discardTeamPet(pet: StagedTeamPet): Promise<void>;
  removeTeamPet(petId: string, ownership: TeamOwnership): Promise<void>;
}

export interface TeamPetsDeps {
  petsRoot: string;
  state: Pick<AppStateStore, 'installTeamPetState' | 'removeTeamPetState'>;
  commitPet: CommitPet;
  petRemoved(petId: string): void;
}

export function createTeamPets({ petsRoot, state, commitPet, petRemoved }: TeamPetsDeps): TeamPets {
  return {
    async stageTeamPet(petId, zip) {
      const candidateDir = await unpackPet(zip, () => createPetInstallCandidate(petsRoot, petId));
      return discardOnFailure(candidateDir, async () => {
        const { id, displayName, description, spritesheetPath } = await validateExtractedPet(candidateDir);
        if (id !== petId) throw new Error('Team pet does not match the Team Pack.');
        // Without outfits: nobody could choose them.
        assertPetPackageFiles(await readdir(candidateDir), spritesheetPath);
        return { id, displayName, description, candidateDir };
      });
    },
    async installTeamPet({ candidateDir, ...pet }, ownership) {
      await commitPet({
        petId: pet.id,
        candidateDir,
        mutateState: () => state.installTeamPetState({ ...pet, source: { kind: 'team', ...ownership } }),
      });
    },
    discardTeamPet: ({ candidateDir }) => discardCandidate(candidateDir),
    async removeTeamPet(petId, ownership) {
      await withPetInstallLock(petId, async () => {
        await ensurePrivateDirectory(petsRoot, 'pets root');
        await assertNoUnresolvedPetInstallTransaction(petsRoot, petId);
        const folder = await getCanonicalInstalledPetDir(petsRoot, petId);
        return removePetFolder(folder, petId, () => state.removeTeamPetState(ownership));
      });
      petRemoved(petId);
    },
  };
}
