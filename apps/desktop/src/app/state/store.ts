/** Holds the state document and offers every change that the program may make to it. */
import { mergePetAssistantPersonality, type PetAssistantPersonality } from '../../../protocol/personality';
import type {
  AppState,
  DefaultPetPositionState,
  InstalledPet,
  InstalledPetSource,
  Position,
  Preferences,
  TeamOwnership,
} from '../../../protocol/state';
import type { PetWardrobePreference } from '../../../protocol/wardrobe';
import { builtInPet, normalizePetWardrobePreference } from '../../pets';
import { resolveMarkedSeenWhatsNewVersion } from '../whats-new';
import { type BurrowlyActivity, countActivity } from './activity';
import {
  normalizePosition,
  recordDefaultPetPositionState,
  resetDefaultPetPositionState,
} from './default-pet-position';
import { copyOf, createStateKeeper, type StateKeeperDeps } from './keeper';
import { entryOf, togglePetHorizontalFlipMap } from './pet-lists';

/**
 * Everything the state keeper needs comes in through StateKeeperDeps. The one addition is
 * optional, so a store without plugins simply leaves it out.
 */
export interface AppStateDeps extends StateKeeperDeps {
  /** Tells running plugins. It doesn't fail. */
  publishPluginAgentActivity?(activity: BurrowlyActivity): void;
}

export interface PetThrowPhysics {
  gravityEnabled: boolean;
  /** 0 to 1. */
  bounciness: number;
  /** 0 to 1. */
  floorFriction: number;
}

/** A pet as an installer records it. A catalog source may come without its kind. */
export type NewPet = Pick<InstalledPet, 'id' | 'displayName' | 'description'> & {
  source?: InstalledPetSource | Omit<Extract<InstalledPetSource, { kind: 'catalog' }>, 'kind'>;
};

/**
 * Partial reaches one level deeper for the personality alone. Other nested preferences, such as
 * the pinned positions, are replaced whole by what the patch holds.
 */
export type PreferencesPatch = Partial<Omit<Preferences, 'personality'>> & {
  personality?: Partial<PetAssistantPersonality>;
};

/** Changes are on disk when their call returns, counted activity excepted. Snapshots are the caller's own. */
export interface AppStateStore {
  initializeAppState(): void;
  releaseStartupInstallLock(): void;
  /** Writes counted activity that is still waiting. */
  flushActivity(): void;

  /** False while the state file can't be read: changes then last until the end of the program, or until it can. */
  keepsChanges(): boolean;
  getAppStateSnapshot(): AppState;
  getStateFilePath(): string;
  getLastSeenWhatsNewVersion(): string | undefined;
  isOnboardingCompleted(): boolean;
  isPetFlippedHorizontally(petId: string): boolean;
  getPetWardrobePreference(petId: string): PetWardrobePreference | undefined;
  getDefaultPetPositionState(): DefaultPetPositionState;
  getPetGravityEnabled(): boolean;
  getPetBounciness(): number;
  getPetThrowPhysics(): PetThrowPhysics;

  /** A key given as undefined goes back to its default. The personality changes field by field. */
  updatePreferences(patch: PreferencesPatch): AppState;
  setPetGravityEnabled(enabled: boolean): AppState;
  completeOnboarding(): AppState;
  markWhatsNewSeen(currentVersion: string): AppState;
  setDefaultPet(petId: string): AppState;
  /** Answers what is stored afterwards. */
  setPetWardrobePreference(
    petId: string,
    preference: PetWardrobePreference | undefined,
  ): PetWardrobePreference | undefined;
  /** Answers whether the pet is mirrored now. */
  togglePetHorizontalFlip(petId: string): boolean;
  setPetPoolOrder(petIds: readonly string[] | undefined): AppState;
  setPinnedPets(petIds: readonly string[]): AppState;
  setPetPinned(petId: string, pinned: boolean): AppState;
  recordPinnedPetPosition(petId: string, position: Position): AppState;
  recordDefaultPetPosition(position: Position, displayKey: string): AppState;
  resetDefaultPetPosition(position: Position): AppState;

  installPetState(pet: NewPet): AppState;
  /** Replaces a record whole: fields that the new one leaves out are gone. */
  upsertPetState(pet: NewPet): AppState;
  installTeamPetState(pet: NewPet): AppState;
  removeTeamPetState(ownership: TeamOwnership): AppState;
  removePetState(petId: string, allowTeam?: boolean): AppState;
  /** For good: its files were read, and are of no use. */
  markPetBroken(petId: string, brokenReason: string): AppState;
  /** Its files can't be read just now. The pet comes back by itself, and nothing of this is written down. */
  missPetFiles(petId: string, reason: string): void;
  recordBurrowlyActivity(activity: BurrowlyActivity, now?: number): AppState;
}

export function createAppState(deps: AppStateDeps): AppStateStore {
  const keeper = createStateKeeper(deps);
  // Lookups and checks ask state(), while changePreferences and the changes to the installed list
  // start from stored(). Building such a list from state() instead could write down what is only
  // true for now, such as a pet whose files can't be read at the moment.
  const { state, stored } = keeper;

  const unchanged = () => copyOf(state());
  const findPet = (petId: string) => state().pets.installed.find(({ id }) => id === petId);

  // The state is read again after the keeper took the part, so the answer shows what the keeper
  // made of it and not the part as given. The values are typed as unknown, so the compiler doesn't
  // check their shape here.
  function change(part: Partial<Record<keyof AppState, unknown>>): AppState {
    keeper.change(part);
    return copyOf(state());
  }

  // The merge is shallow: a key in the patch replaces the stored value whole, and a key present as
  // undefined covers the stored one too. Callers that change one entry of a map therefore pass the
  // complete map.
  const changePreferences = (patch: Partial<Preferences>) =>
    change({ preferences: { ...stored().preferences, ...patch } });

  /** A default pet that is gone or broken afterwards gives way to the built-in one. */
  const changePets = (installed: readonly unknown[]) => change({ pets: { installed } });

  // The methods written here reach each other through this constant and not through `this`, so
  // they also work when taken off the object and passed on as callbacks.
  const store: AppStateStore = {
    initializeAppState: keeper.load,
    releaseStartupInstallLock: keeper.releaseLock,
    flushActivity: keeper.flush,

    keepsChanges: keeper.keepsChanges,
    getAppStateSnapshot: () => copyOf(state()),
    // Asks for the state first. That is an object and so never falsy, which makes the path the
    // answer.
    getStateFilePath: () => state() && keeper.path,
    getLastSeenWhatsNewVersion: () => state().preferences.lastSeenWhatsNewVersion,
    isOnboardingCompleted: () => state().preferences.onboardingCompleted,
    // Comparing with true turns both a missing map and a missing entry into false.
    isPetFlippedHorizontally: petId => state().preferences.petHorizontalFlip?.[petId] === true,
    getPetWardrobePreference: petId => entryOf(state().preferences.petWardrobePreferences, petId),
    getDefaultPetPositionState: () => copyOf(state().defaultPet),
    getPetGravityEnabled: () => state().preferences.petGravityEnabled,
    getPetBounciness: () => state().preferences.petBounciness,
    getPetThrowPhysics() {
      const { petGravityEnabled, petBounciness, petFloorFriction } = state().preferences;
      return {
        gravityEnabled: petGravityEnabled,
        bounciness: petBounciness,
        floorFriction: petFloorFriction,
      };
    },

    // The personality is taken out of the patch because the shallow merge would drop the fields it
    // doesn't name. Without one, or with undefined, the present personality is sent along and so
    // stays as it is, unlike other keys given as undefined.
    updatePreferences({ personality, ...patch }) {
      const before = state().preferences;
      return changePreferences({
        ...patch,
        personality: personality
          ? mergePetAssistantPersonality(before.personality, personality)
          : before.personality,
      });
    },
    setPetGravityEnabled: petGravityEnabled => changePreferences({ petGravityEnabled }),
    completeOnboarding: () => changePreferences({ onboardingCompleted: true }),
    markWhatsNewSeen(currentVersion) {
      const seen = state().preferences.lastSeenWhatsNewVersion;
      const lastSeenWhatsNewVersion = resolveMarkedSeenWhatsNewVersion(seen, currentVersion);
      // With 4.1.0 seen, a call from 4.0.9 resolves to 4.1.0 again and nothing is written; a call
      // from 4.5.0 stores 4.5.0.
      return lastSeenWhatsNewVersion === seen ? unchanged() : changePreferences({ lastSeenWhatsNewVersion });
    },
    // Both checks come before the change, so a refused pet leaves the earlier default in place.
    setDefaultPet(petId) {
      const pet = findPet(petId);
      if (!pet) throw new Error(`Cannot set unknown pet as default: ${petId}`);
      if (pet.broken) throw new Error(`Cannot set broken pet as default: ${petId}`);
      return changePreferences({ defaultPetId: petId });
    },
    setPetWardrobePreference(petId, preference) {
      // Takes the pet's own entry out and keeps the rest. It is put back below only if normalizing
      // leaves a preference, so undefined clears the entry instead of storing an empty one.
      const { [petId]: _, ...others } = state().preferences.petWardrobePreferences ?? {};
      const chosen = normalizePetWardrobePreference(preference);
      changePreferences({ petWardrobePreferences: chosen ? { ...others, [petId]: chosen } : others });
      return store.getPetWardrobePreference(petId);
    },
    togglePetHorizontalFlip(petId) {
      const { petHorizontalFlip } = state().preferences;
      changePreferences({ petHorizontalFlip: togglePetHorizontalFlipMap(petHorizontalFlip, petId) });
      return store.isPetFlippedHorizontally(petId);
    },
    // Undefined passes through and clears the order, while an empty list is truthy and is stored
    // as an empty order. The copy keeps later changes to the caller's array out of the state.
    setPetPoolOrder: petIds => changePreferences({ petPoolOrder: petIds && [...petIds] }),
    setPinnedPets: petIds => changePreferences({ pinnedPets: [...petIds] }),
    setPetPinned(petId, pinned) {
      const { pinnedPets = [] } = state().preferences;
      // Pinning adds the id at the end and unpinning filters it out: from [a, b], pinning c gives
      // [a, b, c], and unpinning a gives [b].
      return store.setPinnedPets(pinned ? [...pinnedPets, petId] : pinnedPets.filter(id => id !== petId));
    },
    recordPinnedPetPosition(petId, position) {
      const { pinnedPets, pinnedPetPositions } = state().preferences;
      // normalizePosition serves only as a test here; the position is handed on as it came. A
      // position that arrives after its pet was unpinned is dropped, so it leaves no entry behind.
      if (!normalizePosition(position) || !pinnedPets?.includes(petId)) return unchanged();
      return changePreferences({ pinnedPetPositions: { ...pinnedPetPositions, [petId]: position } });
    },
    recordDefaultPetPosition(position, displayKey) {
      if (!normalizePosition(position)) return unchanged();
      // The new position is worked into the present position state under its display key, whereas
      // a reset builds that state from the position alone and carries nothing over.
      return change({
        defaultPet: recordDefaultPetPositionState(state().defaultPet, position, displayKey),
      });
    },
    resetDefaultPetPosition(position) {
      if (!normalizePosition(position)) return unchanged();
      return change({ defaultPet: resetDefaultPetPositionState(position) });
    },

    installPetState(pet) {
      if (findPet(pet.id)) throw new Error(`Pet is already installed: ${pet.id}`);
      return changePets([...stored().pets.installed, recordOf(pet)]);
    },
    upsertPetState(pet) {
      const { installed } = stored().pets;
      const record = recordOf(pet);
      // A known pet keeps its place in the list: with [a, b, c], a new b gives [a, new b, c], and
      // d goes to the end. As NewPet has no broken fields, installing a pet again also takes away
      // its broken mark.
      return changePets(
        findPet(pet.id) ? installed.map(old => (old.id === pet.id ? record : old)) : [...installed, record],
      );
    },
    installTeamPetState(pet) {
      const known = findPet(pet.id);
      // A pet without any source counts as personal too, so its id is refused. An id held by a
      // team pet goes on to the upsert, which replaces that record.
      if (known && known.source?.kind !== 'team')
        throw new Error(`A personal pet already uses this id: ${pet.id}`);
      return store.upsertPetState(pet);
    },
    removeTeamPetState({ organizationId, itemId, artifactVersionId }) {
      // All three ids must match. If the record has meanwhile moved to another artifact version, a
      // request to remove the old one finds nothing and answers the state as it is, without an
      // error.
      const pet = state().pets.installed.find(
        ({ source }) =>
          source?.kind === 'team' &&
          source.organizationId === organizationId &&
          source.itemId === itemId &&
          source.artifactVersionId === artifactVersionId,
      );
      return pet ? store.removePetState(pet.id, true) : unchanged();
    },
    removePetState(petId, allowTeam = false) {
      // The checks run before any change, so an error means that the list is untouched. Team pets
      // pass only with allowTeam, which removeTeamPetState sets.
      if (petId === builtInPet.id) throw new Error('Built-in pet cannot be removed.');
      const pet = findPet(petId);
      if (!pet) throw new Error(`Pet is not installed: ${petId}`);
      if (pet.source?.kind === 'team' && !allowTeam)
        throw new Error(
          'Team pets can only be removed by leaving the organization or by organization policy.',
        );
      return changePets(stored().pets.installed.filter(({ id }) => id !== petId));
    },
    markPetBroken(petId, brokenReason) {
      if (petId === builtInPet.id) return unchanged();
      // What a look at the files finds, too, is found anew each time.
      if (!keeper.hasSoundFiles(petId)) {
        keeper.missPet(petId, brokenReason);
        return unchanged();
      }
      // The spread keeps the source and the other fields, so a broken pet stays in the list and
      // can still be removed or replaced by its id.
      return changePets(
        stored().pets.installed.map(pet => (pet.id === petId ? { ...pet, broken: true, brokenReason } : pet)),
      );
    },
    missPetFiles: keeper.missPet,
    recordBurrowlyActivity(activity, now = Date.now()) {
      // Plugins hear of the activity first; counting then builds on the counts in the present
      // state. It goes through keeper.count and not change, so it may still be waiting when this
      // returns, and flushActivity writes it.
      deps.publishPluginAgentActivity?.(activity);
      keeper.count(countActivity(state().activity, activity, now));
      return unchanged();
    },
  };
  return store;
}

/**
 * The flags come after the spread, so they win over fields of the same name in the given pet. No
 * pet recorded this way can pass as built-in or protected.
 */
const recordOf = (pet: NewPet) => ({ ...pet, builtIn: false, protected: false, installed: true });
