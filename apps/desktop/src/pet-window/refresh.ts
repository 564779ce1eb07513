/** Looks that belong to a pet, not to a window: when they change, every owner renders its windows of that pet anew. */
import type { AppStateStore } from '../app';
import type { Log } from '../log';

/** Those who have pet windows, as far as they exist. Each touches only its own that show the pet. */
export interface PetOwners {
  refreshDefaultPetContent(): void;
  /** All of them without an id. */
  refreshAgentPetContent?(petId?: string): void;
  refreshPinnedPetContent(petId?: string): void;
  refreshPluginPetsForPetId?(petId: string): void;
  refreshLanVisitingPetsForPetId?(petId: string): void;
}

export interface PetRefresh {
  refreshPetWindowsForPetId(petId: string, reason: string): void;
  /** After a change of the size that all pets of the user share. */
  refreshPetSizes(): void;
}

export interface PetRefreshDeps {
  owners: PetOwners;
  log: Log;
  state: Pick<AppStateStore, 'getAppStateSnapshot'>;
}

export function createPetRefresh({ owners, log, state }: PetRefreshDeps): PetRefresh {
  /** One owner's failure must not keep the others from it. */
  function ask(role: string, reason: string, refresh: () => void): void {
    try {
      refresh();
    } catch (error) {
      log.error('pet.window', `refresh ${role} pet on ${reason} failed`, error);
    }
  }
  return {
    refreshPetWindowsForPetId(petId, reason) {
      if (state.getAppStateSnapshot().preferences.defaultPetId === petId)
        ask('default', reason, () => owners.refreshDefaultPetContent());
      ask('agent', reason, () => owners.refreshAgentPetContent?.(petId));
      ask('plugin', reason, () => owners.refreshPluginPetsForPetId?.(petId));
      ask('lan', reason, () => owners.refreshLanVisitingPetsForPetId?.(petId));
      ask('pinned', reason, () => owners.refreshPinnedPetContent(petId));
    },
    refreshPetSizes() {
      ask('default', 'scale change', () => owners.refreshDefaultPetContent());
      ask('agent', 'scale change', () => owners.refreshAgentPetContent?.());
      ask('pinned', 'scale change', () => owners.refreshPinnedPetContent());
    },
  };
}
