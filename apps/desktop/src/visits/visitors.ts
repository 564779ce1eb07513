/** The pets of other machines that stand on this one's screen. Each is drawn with this machine's own copy of it. */

import type { Reaction } from '../../protocol/reactions';
import type { InstalledPet } from '../../protocol/state';
import type { VisitPet } from '../../protocol/visits';
import type { AppStateStore, PetOwner } from '../app';
import type { DefaultPet } from '../default-pet';
import type { Log } from '../log';
import type { Motion } from '../motion';
import {
  createPetTransientPolicy,
  createPetTransientPresentation,
  type PetTransientPresentation,
  type PetWindows,
} from '../pet-window';
import type { DesktopWindow, Point } from '../platform';

/**
 * Multiplied by the visitor's place in the row: the first is put 48 left of and 28 above the
 * default corner, the third 144 and 84, before clamping and finding room.
 */
const cascadeStep = { x: 48, y: 28 };

export interface Visitors extends PetOwner {
  /** Opens and closes windows until they match. Answers whose pets can't be seen here. */
  syncVisitingPets(localHost: string, pets: readonly VisitPet[]): string[];
  /** Why its pet should be here, but can't be seen: it isn't installed, or this machine's user wants to see none. */
  whyUnseen(ownerHost: string): 'unknown_pet' | 'clean_screen' | undefined;
  getVisitingPetWindow(ownerHost: string): DesktopWindow | undefined;
  /** False: it isn't to be seen here. */
  applyVisitingPetSay(ownerHost: string, message: string, reaction: Reaction): boolean;
}

export interface VisitorDeps {
  state: AppStateStore;
  log: Log;
  motion: Motion;
  petWindows: PetWindows;
  defaultPet: Pick<DefaultPet, 'mayAnythingAppear'>;
}

interface Visitor {
  petId: string;
  window: DesktopWindow;
  presentation: PetTransientPresentation;
}

const handleOf = (ownerHost: string) => `lan:${ownerHost}`;

export function createVisitors({ state, log, motion, petWindows, defaultPet }: VisitorDeps): Visitors {
  const { screens, company, crossings, roaming } = motion;
  // By the owner's host, one visitor each. A pet on its way out is no longer in here, though its
  // window may still be open.
  const visitors = new Map<string, Visitor>();
  /** The user closed them. They stay away until their visit is over. */
  const dismissed = new Set<string>();
  // Doubles as a memory of what was warned about, so a missing pet isn't logged again at every
  // sync.
  const unavailable = new Set<string>();
  const policy = createPetTransientPolicy(() => state.getAppStateSnapshot().preferences);

  /** False: it can't be seen here. */
  function show({ ownerHost, petId, position: leftAt }: VisitPet): boolean {
    // Before everything else, or the next sync would reopen what the user just closed.
    if (dismissed.has(ownerHost)) return false;
    if (!defaultPet.mayAnythingAppear()) {
      leave(ownerHost);
      return false;
    }
    const known = visitors.get(ownerHost);
    const pet = state.getAppStateSnapshot().pets.installed.find(({ id, broken }) => id === petId && !broken);
    // Applies to an uninstalled or broken pet too, as pet?.id is undefined then. The old visitor
    // must be gone before open puts a new one under the same host.
    if (known && known.petId !== pet?.id) leave(ownerHost);
    if (!pet) {
      if (!unavailable.has(ownerHost))
        log.warn('pet.agent', 'lan visiting pet unavailable', { ownerHost, petId });
      unavailable.add(ownerHost);
      return false;
    }
    unavailable.delete(ownerHost);
    // known was read before leave, so after a change from fern to moss its petId still differs and
    // a window opens. The same pet is merely shown again if it was hidden.
    if (known?.petId !== petId) open(ownerHost, pet, leftAt);
    else if (!known.window.isVisible()) petWindows.showPetWindowInactive(known.window);
    return true;
  }

  function open(ownerHost: string, pet: InstalledPet, leftAt: Point | undefined): void {
    const corner = screens.getDefaultPetInitialPosition();
    const step = visitors.size + 1;
    const position = company.findRoom(
      screens.clampToVisibleWorkArea({
        x: corner.x - cascadeStep.x * step,
        y: corner.y - cascadeStep.y * step,
      }),
    );
    const displayName = `${pet.displayName} — ${ownerHost}`;
    const window = petWindows.createAgentPetWindow({
      petId: pet.id,
      displayName,
      menuTitle: displayName,
      position,
      content: {},
      onCloseRequested() {
        dismissed.add(ownerHost);
        leave(ownerHost);
      },
      // Uses visitor, which is declared below, so it must not be called before open has got that
      // far. A token that doesn't match causes no redraw.
      onBubbleDismissed(token) {
        if (visitor.presentation.dismiss(token).matched) render(visitor);
      },
    });
    const visitor: Visitor = {
      petId: pet.id,
      window,
      presentation: createPetTransientPresentation({
        policy,
        onRenderNeeded: () => render(visitor),
        onReactionIdle: () => petWindows.setPetReactionState(window, 'idle'),
      }),
    };
    visitors.set(ownerHost, visitor);
    // Compares identities, since the old window may close after a new visitor has come from the
    // same host, and that one must not be forgotten.
    window.on('closed', () => visitors.get(ownerHost) === visitor && forget(ownerHost));
    crossings.comeIn(window, leftAt);
    petWindows.showPetWindowInactive(window);
    roaming.registerRoamingPet(handleOf(ownerHost), () => visitors.get(ownerHost)?.window);
    log.info('pet.agent', 'lan visiting pet shown', {
      ownerHost,
      requestedPetId: pet.id,
      renderedPetId: pet.id,
      windowId: window.id,
    });
  }

  function render({ petId, window, presentation }: Visitor): void {
    const display = presentation.getDisplay();
    petWindows.loadExplicitPetContent(window, petId, {
      display,
      dismissToken: presentation.getDismissToken(),
    });
  }

  // Ends the bookkeeping but leaves the window alone: leave sends it off through crossings, close
  // destroys it. For an unknown host it returns undefined.
  function forget(ownerHost: string): Visitor | undefined {
    const visitor = visitors.get(ownerHost);
    visitor?.presentation.reset();
    visitors.delete(ownerHost);
    roaming.unregisterRoamingPet(handleOf(ownerHost));
    return visitor;
  }

  // Forgets first, so the host can get a new visitor while the old window is still on its way out.
  function leave(ownerHost: string): void {
    const visitor = forget(ownerHost);
    if (!visitor) return;
    const { window, petId } = visitor;
    log.debug('pet.agent', 'lan visiting pet close', { ownerHost, petId, windowId: window.id });
    crossings.leave(window, () => petWindows.leavePetWindow(window));
  }

  function refresh(petId?: string): void {
    for (const visitor of visitors.values())
      if (petId === undefined || visitor.petId === petId) render(visitor);
  }

  return {
    syncVisitingPets(localHost, pets) {
      // filter makes a new array, so sorting doesn't touch the caller's. Windows open in the order
      // of their owners' names, whatever order the pets arrive in.
      const here = pets
        .filter(({ ownerHost, currentHost }) => ownerHost !== localHost && currentHost === localHost)
        .sort((a, b) => a.ownerHost.localeCompare(b.ownerHost));
      const owners = new Set(here.map(({ ownerHost }) => ownerHost));
      // A visit that ended clears both marks, so the pet may appear on its next one. JavaScript
      // allows deleting from a Set or Map while iterating over it.
      for (const known of [dismissed, unavailable])
        for (const ownerHost of known) if (!owners.has(ownerHost)) known.delete(ownerHost);
      for (const ownerHost of visitors.keys()) if (!owners.has(ownerHost)) leave(ownerHost);
      // The filter also does the work: show opens or closes windows, and its false keeps the host
      // in the answer. With pets of a and b here and b's not installed, that is ['b']; a dismissed
      // one is listed as well.
      return here.filter(pet => !show(pet)).map(({ ownerHost }) => ownerHost);
    },
    whyUnseen(ownerHost) {
      if (unavailable.has(ownerHost)) return 'unknown_pet';
      // A dismissed pet gets no reason although it is unseen.
      return defaultPet.mayAnythingAppear() || dismissed.has(ownerHost) ? undefined : 'clean_screen';
    },
    getVisitingPetWindow: ownerHost => visitors.get(ownerHost)?.window,
    applyVisitingPetSay(ownerHost, message, reaction) {
      const visitor = visitors.get(ownerHost);
      visitor?.presentation.setDisplay({ message, reaction, suppressReactionMessage: true });
      return visitor !== undefined;
    },
    refresh,
    reclamp(reason) {
      for (const { window } of visitors.values()) company.putBack(window);
      // The shape for their clicks depends on the display's scale.
      if (reason === 'display-metrics-changed') refresh();
    },
    close() {
      // The entry goes before the window is destroyed, so the closed handler finds no visitor left
      // to forget. Nothing crosses out here; the windows end at once.
      for (const ownerHost of [...visitors.keys()]) forget(ownerHost)?.window.destroy();
      dismissed.clear();
      unavailable.clear();
    },
  };
}
