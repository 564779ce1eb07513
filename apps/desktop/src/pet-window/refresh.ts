/** Looks that belong to a pet, not to a window: when they change, every owner renders its windows of that pet anew. */
import { type PetOwnerName, type PetOwners, petOwnersInOrder } from '../app';
import type { Log } from '../log';

const refreshOrder = petOwnersInOrder('default', 'agent', 'plugin', 'visits', 'pinned');
/** Those whose pets have the size and looks of the user's preferences. */
const usersOwners: readonly PetOwnerName[] = ['default', 'agent', 'plugin', 'pinned'];

export interface PetRefresh {
  refreshPetWindowsForPetId(petId: string, reason: string): void;
  /** After a change of the looks that all pets of the user share. */
  refreshUsersPets(reason: string): void;
  /** After a change that visitors show, too. */
  refreshAllPets(reason: string): void;
}

export function createPetRefresh(owners: PetOwners, log: Log): PetRefresh {
  /** One owner's failure must not keep the others from it. */
  function ask(names: readonly PetOwnerName[], reason: string, petId?: string): void {
    for (const name of names)
      try {
        owners[name]?.refresh(petId);
      } catch (error) {
        log.error('pet.window', `refresh ${name} pet on ${reason} failed`, error);
      }
  }
  return {
    refreshPetWindowsForPetId: (petId, reason) => ask(refreshOrder, reason, petId),
    refreshUsersPets: reason => ask(usersOwners, reason),
    refreshAllPets: reason => ask(refreshOrder, reason),
  };
}
