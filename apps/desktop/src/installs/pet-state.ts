/** What installs ask of the app state. */
import type { AppStateStore } from '../app';

export type PetStateStore = Pick<
  AppStateStore,
  'getAppStateSnapshot' | 'installPetState' | 'upsertPetState' | 'removePetState' | 'setDefaultPet'
>;

/** What an install changes about a pet's record. Its health isn't part of it: that is judged anew at every start. */
export function petRecordReader({ getAppStateSnapshot }: Pick<PetStateStore, 'getAppStateSnapshot'>) {
  return (petId: string) => {
    const pet = getAppStateSnapshot().pets.installed.find(({ id }) => id === petId);
    return pet && [pet.displayName, pet.description, pet.source];
  };
}
