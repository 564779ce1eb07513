/** Further pets that the user keeps on the desktop. They come back at every start, where they were left. */
import { codexV1SpriteLayout } from '../../protocol/atlas';
import { maxPinnedPets } from '../../protocol/preferences';
import type { InstalledPet } from '../../protocol/state';
import { type AppStateStore, entryOf, type PetOwner } from '../app';
import type { Log } from '../log';
import { type Motion, samePoint } from '../motion';
import type { PetWindows } from '../pet-window';
import { builtInPet } from '../pets';
import type { DesktopWindow, Point, Rect } from '../platform';

const savePositionAfterMs = 150;

/** The end of the program closes them, and keeps the pins. */
export interface PinnedPets extends PetOwner {
  /** Opens and closes windows until they match the pins. */
  syncPinnedPets(): void;
  getPinnedPetWindowIds(): string[];
  /** Somebody is asked something there. Who came by itself, and was never put anywhere, goes and stands beside it. */
  leaveFree(frame: Rect): void;
  /** The user has had enough of this one. */
  unpinPinnedPet(petId: string): void;
}

export interface PinnedPetDeps {
  state: AppStateStore;
  log: Log;
  motion: Motion;
  petWindows: PetWindows;
  broadcastDashboardRefresh(): void;
  /** The frame of our window in which somebody is at work, such as the one where they pin pets. */
  workedIn?(): Rect | undefined;
}

interface PinnedPet {
  window: DesktopWindow;
  /** By itself. None once somebody has put it elsewhere. */
  cameTo?: Point | undefined;
  /** Runs while a move still waits to be saved. */
  saveTimer?: NodeJS.Timeout | undefined;
}

export interface PinnedPetPlan {
  spawn: string[];
  close: string[];
}

export function planPinnedPets(plan: {
  pinnedPets?: readonly string[] | undefined;
  openPinnedPets: readonly string[];
  eligiblePetIds: readonly string[];
}): PinnedPetPlan {
  const { pinnedPets = [], openPinnedPets, eligiblePetIds } = plan;
  const wanted = pinnedPets.filter(petId => eligiblePetIds.includes(petId));
  return {
    spawn: wanted.filter(petId => !openPinnedPets.includes(petId)),
    close: openPinnedPets.filter(petId => !wanted.includes(petId)),
  };
}

/** Plugins and agents have handles of their own for the same pet. */
const handleOf = (petId: string) => `pinned:${petId}`;

export function createPinnedPets(deps: PinnedPetDeps): PinnedPets {
  const { state, log, motion, petWindows } = deps;
  const { screens, company, roaming } = motion;
  const pets = new Map<string, PinnedPet>();

  function openPinnedPet({ id: petId, displayName }: InstalledPet): void {
    if (pets.size >= maxPinnedPets) {
      log.debug('pet.pinned', 'spawn skipped, cap reached', { petId, cap: maxPinnedPets });
      return;
    }
    const { pinnedPetPositions, petScale } = state.getAppStateSnapshot().preferences;
    const last = entryOf(pinnedPetPositions, petId);
    const remembered = motion.findPlaceAgain(handleOf(petId), last);
    const corner = screens.getDefaultPetInitialPosition();
    // Close beside the user's own, so that they cover few lines and buttons of the windows below.
    const beside = { x: corner.x - codexV1SpriteLayout.frameWidth * petScale, y: corner.y };
    const kept = screens.findAgain(remembered ?? beside);
    // Pets of a lost screen all come to the same edge.
    const frame = remembered ? undefined : deps.workedIn?.();
    const position =
      remembered && samePoint(remembered, kept)
        ? kept
        : ((frame && company.findRoomOutside(frame, kept)) ?? company.findRoom(kept));
    const window = petWindows.createAgentPetWindow({
      petId,
      displayName,
      position,
      content: {},
      onCloseRequested: () => unpinPinnedPet(petId),
    });
    motion.keepPlace(window, position, handleOf(petId));
    const pet: PinnedPet = { window, cameTo: remembered ? undefined : position };
    pets.set(petId, pet);
    window.on('move', () => {
      clearTimeout(pet.saveTimer);
      pet.saveTimer = setTimeout(savePosition, savePositionAfterMs, petId, pet);
    });
    window.on('closed', () => {
      clearTimeout(pet.saveTimer);
      if (pets.get(petId) === pet) forget(petId);
    });
    petWindows.showPetWindowInactive(window);
    roaming.registerRoamingPet(handleOf(petId), () => pets.get(petId)?.window);
    log.info('pet.pinned', 'spawn', {
      petId,
      windowId: window.id,
      position,
      remembered: remembered !== undefined,
      pinned: pets.size,
    });
  }

  function forget(petId: string): void {
    pets.delete(petId);
    roaming.unregisterRoamingPet(handleOf(petId));
  }

  /** It runs in timers and at the end, where nobody could answer a failure; the next move tries again. */
  function savePosition(petId: string, pet: PinnedPet): void {
    pet.saveTimer = undefined;
    try {
      const place = motion.restingPlaceOf(pet.window);
      if (pet.cameTo && samePoint(place, pet.cameTo)) return;
      pet.cameTo = undefined;
      state.recordPinnedPetPosition(petId, place);
    } catch (error) {
      log.error('pet.pinned', 'position not saved', error, { petId });
    }
  }

  function closePinnedPet(petId: string): void {
    const pet = pets.get(petId);
    if (!pet) return;
    // Once the window is gone, nobody knows where it was.
    if (pet.saveTimer) {
      clearTimeout(pet.saveTimer);
      savePosition(petId, pet);
    }
    forget(petId);
    log.info('pet.pinned', 'close', { petId, windowId: pet.window.id });
    pet.window.destroy();
  }

  function unpinPinnedPet(petId: string): void {
    log.info('pet.pinned', 'unpin', { petId });
    state.setPetPinned(petId, false);
    closePinnedPet(petId);
    deps.broadcastDashboardRefresh();
  }

  function refresh(petId?: string): void {
    const { petScale: scale } = state.getAppStateSnapshot().preferences;
    for (const [id, { window }] of pets) {
      if (petId !== undefined && id !== petId) continue;
      log.debug('pet.pinned', 'refresh content', { petId: id, scale });
      petWindows.loadExplicitPetContent(window, id, {});
    }
  }

  return {
    syncPinnedPets() {
      const { preferences, pets: known } = state.getAppStateSnapshot();
      const { pinnedPets, defaultPetId } = preferences;
      // The default pet's window draws it already.
      const eligible = known.installed.filter(
        ({ id, broken }) => !broken && id !== builtInPet.id && id !== defaultPetId,
      );
      const eligiblePetIds = eligible.map(({ id }) => id);
      const plan = planPinnedPets({ pinnedPets, openPinnedPets: [...pets.keys()], eligiblePetIds });
      for (const petId of plan.close) closePinnedPet(petId);
      for (const petId of plan.spawn) openPinnedPet(eligible.find(({ id }) => id === petId) as InstalledPet);
    },
    getPinnedPetWindowIds: () => [...pets.keys()],
    refresh,
    reclamp(reason) {
      for (const [petId, { window }] of pets) {
        const move = company.putBack(window);
        if (move) log.info('pet.pinned', 'reclamp position', { petId, windowId: window.id, ...move });
      }
      // The shape for their clicks depends on the display's scale.
      if (reason === 'display-metrics-changed') refresh();
    },
    leaveFree(frame) {
      for (const pet of pets.values()) {
        const place = pet.cameTo && company.findRoomBeside(frame, pet.window);
        if (!place) continue;
        pet.cameTo = place;
        motion.engine.motionSend(pet.window, place);
      }
    },
    unpinPinnedPet,
    close() {
      for (const petId of [...pets.keys()]) closePinnedPet(petId);
    },
  };
}
