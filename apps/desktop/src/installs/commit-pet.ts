/** The last step of every install: a filled candidate folder becomes the pet. */
import type { AppState } from '../../protocol/state';
import { type PetStateStore, petRecordReader } from './pet-state';
import {
  discardOnFailure,
  type PetInstallTransactionOptions,
  runPetInstallTransaction,
} from './transactions';

export interface CommitPetDeps {
  petsRoot: string;
  state: Pick<PetStateStore, 'getAppStateSnapshot'>;
  /** Whoever shows this pet shows its old look until now. */
  petInstalled(petId: string): void;
}

/** Whatever fails, the candidate doesn't stay behind. */
export type CommitPet = (
  pet: Pick<
    PetInstallTransactionOptions<AppState>,
    'petId' | 'candidateDir' | 'validateCandidate' | 'mutateState' | 'lockAlreadyHeld'
  >,
) => Promise<AppState>;

export function createCommitPet({ petsRoot, state, petInstalled }: CommitPetDeps): CommitPet {
  const readState = petRecordReader(state);
  return async pet => {
    const newState = await discardOnFailure(pet.candidateDir, () =>
      runPetInstallTransaction({ ...pet, petsRoot, readState }),
    );
    petInstalled(pet.petId);
    return newState;
  };
}
