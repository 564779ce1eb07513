/** Pets' folders are made, replaced and kept whole here, whatever happens in the middle. */
export {
  createPetInstallCandidate,
  createPetInstallStagingCandidate,
  discardCandidate,
  discardOnFailure,
} from './candidates';
export {
  assertNoUnresolvedPetInstallTransaction,
  getCanonicalInstalledPetDir,
} from './fence';
export { withPetInstallLock } from './lock';
export { recoverPetInstallTransactions } from './recovery';
export { removePetFolder } from './removal';
export { type PetInstallTransactionOptions, runPetInstallTransaction } from './transaction';
