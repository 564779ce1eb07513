/** All pets that plugins can reach: the user's own, and those that plugins have brought along. */
import type { PluginPetListing } from '@burrowly/plugin-sdk';
import type { InstalledPet } from '../../../../protocol/state';
import type { PetOwner } from '../../../app';
import type { Log } from '../../../log';
import { restingPositionOf, samePoint } from '../../../motion';
import type { PluginBubbleDescriptor } from '../../../pet-window';
import type { Point } from '../../../platform';
import type { Bubbles, Pets } from '../../capabilities';
import type { PluginEvents } from '../../events';
import { type AddressedPet, notAvailable } from './controls';
import { createSpawnedPet, type SpawnedPet } from './spawned-pet';
import { createUsersPet, type UsersPetDeps } from './users-pet';

/**
 * Reserved for the user's pet. Handles of the others begin with `plugin-pet-`, so the two can't
 * clash.
 */
const usersHandle = 'default';
const tickIntervalMs = 100;

/**
 * Everything the user's pet needs as well, since its controls are made from the same object.
 */
export type PluginPetsDeps = UsersPetDeps & {
  log: Log;
  events: Pick<PluginEvents, 'publishPetEvent'>;
  /** As people know the plugin. */
  nameOf(pluginId: string): string;
  /** The name that stands beside all its words. What comes with the program needs none. */
  signatureOf(pluginId: string): string | undefined;
};

/**
 * Three views of the same pets. What `pets` spawns can be addressed through `bubbles` and is
 * closed through `owner`.
 */
export interface PluginPets {
  /** What plugins can do with them. */
  readonly pets: Pets;
  readonly bubbles: Bubbles;
  /** Those that plugins have brought along, for the rest of the program. */
  readonly owner: PetOwner;
}

/**
 * The user's pet exists once and for good, while the others are held in a map for as long as they
 * are open.
 */
export function createPluginPets(deps: PluginPetsDeps): PluginPets {
  const { state, log, motion } = deps;
  const { screens, company, drags, engine } = motion;
  // In the order of spawning, which is also their order in the list after the user's pet. An entry
  // leaves when its pet closes.
  const spawned = new Map<string, SpawnedPet>();
  const usersPet = createUsersPet(deps, changed);
  const listeners = new Set<(pets: PluginPetListing[]) => void>();
  // Grows and is never turned back, so an old handle can't come to mean a newer pet.
  let lastHandle = 0;

  /** People who type a pet into a plugin's settings know its name. */
  function findInstalled(petId: string): InstalledPet | undefined {
    // The exact id goes first, then the display name regardless of case and surrounding spaces.
    // "Fern" therefore finds a pet called "fern" even if no id is written that way.
    const { installed } = state.getAppStateSnapshot().pets;
    const name = petId.trim().toLowerCase();
    return (
      installed.find(({ id }) => id === petId) ??
      installed.find(({ displayName }) => displayName.toLowerCase() === name)
    );
  }

  // Goes into the cause of a refused spawn. Display names will do, because `findInstalled` accepts
  // them too.
  const listSpawnable = () =>
    state
      .getAppStateSnapshot()
      .pets.installed.filter(({ broken, builtIn }) => !broken && !builtIn)
      .map(({ displayName }) => displayName)
      .join(', ');

  // Gives undefined for a handle whose pet has closed. Callers that can't go on without a pet use
  // `petOf`.
  const find = (handle: string): AddressedPet | undefined =>
    handle === usersHandle ? usersPet : spawned.get(handle);

  // Spread first, so that the sender's name set here wins over anything the bubble brings along
  // under these keys.
  const signed = (bubble: PluginBubbleDescriptor, pluginId: string) => ({
    ...bubble,
    from: deps.nameOf(pluginId),
    isSigned: deps.signatureOf(pluginId) !== undefined,
  });

  function petOf(handle: string): AddressedPet {
    const pet = find(handle);
    if (!pet) throw notAvailable(handle);
    return pet;
  }

  // Built afresh on each call. A pet without a window is listed as not visible.
  const list = (): PluginPetListing[] =>
    [[usersHandle, usersPet] as const, ...spawned].map(([id, { kind, getName, getWindow }]) => {
      return { id, name: getName(), kind, visible: getWindow()?.isVisible() ?? false };
    });

  // Listeners get the whole list, not what has changed, and share one array.
  function changed(): void {
    const pets = list();
    for (const listener of listeners) listener(pets);
  }

  /** In a row from the user's corner to the left, or where the plugin wants it, if no other pet stands there. */
  function firstPosition(wanted: Point | undefined): Point {
    if (!wanted) return company.findRoom(screens.getDefaultPetInitialPosition());
    // Brought onto a screen before it is compared, since the others' places are to be compared
    // with where it will really stand.
    const place = screens.keepOnScreen(wanted);
    // Taken means the very same point. Pets may overlap in part if the plugin wants it so.
    const isTaken = engine
      .petWindows()
      .some(window => samePoint(restingPositionOf(window.getBounds()), place));
    return isTaken ? company.findRoom(place) : place;
  }

  // The methods that pass an order on are async, so an unknown handle gives a rejected promise and
  // not an exception at the call.
  const pets: Pets = {
    list: async () => list(),
    async spawn({ pluginId, signal }, { petId, name, position }, closed) {
      const installed = findInstalled(petId);
      if (!installed || installed.broken || installed.builtIn)
        throw new Error(`Pet is not installed or cannot be spawned: ${petId}`, {
          cause: `These can: ${listSpawnable() || 'none'}.`,
        });
      // Counted after the checks, so a refused spawn uses up no number.
      const handle = `plugin-pet-${++lastHandle}`;
      const pet = createSpawnedPet(deps, {
        handle,
        petId: installed.id,
        name: name ?? installed.displayName,
        position: firstPosition(position),
        changed,
        felt: (...event) => deps.events.publishPetEvent(handle, ...event),
        // Runs once for each pet, however it ends. The pet leaves the map before the listeners are
        // told, so it is no longer in their list.
        closed() {
          signal.removeEventListener('abort', pet.close);
          spawned.delete(handle);
          log.info('plugin', 'plugin pet closed', { petHandleId: handle, pluginId });
          closed();
          changed();
        },
      });
      // Has to come before `appear`, whose show event makes `changed` build the list from this
      // map.
      spawned.set(handle, pet);
      // The plugin's end closes its pet. `closed` takes the listener off again, so a long-running
      // plugin doesn't collect them.
      signal.addEventListener('abort', pet.close);
      log.info('plugin', 'plugin pet spawned', { handleId: handle, petId: installed.id, pluginId });
      const hasAppeared = pet.appear();
      // While nothing may appear, the window might not show for long, so the plugin gets its
      // handle without waiting.
      if (deps.defaultPet.mayAnythingAppear()) await hasAppeared;
      return handle;
    },
    // Closing a pet that is already gone does nothing, and neither does the user's handle, which
    // isn't in the map.
    close: async handle => spawned.get(handle)?.close(),

    show: async handle => petOf(handle).show(),
    hide: async handle => petOf(handle).hide(),
    react: async (handle, ...order) => petOf(handle).react(...order),
    setAnimation: async (handle, ...order) => petOf(handle).setAnimation(...order),
    setScale: async (handle, ...order) => petOf(handle).setScale(...order),
    setStatusReaction: async (handle, ...order) => petOf(handle).setStatusReaction(...order),
    moveBy: async (handle, ...order) => petOf(handle).moveBy(...order),
    wander: async (handle, ...order) => petOf(handle).wander(...order),
    moveToHome: async (handle, ...order) => petOf(handle).moveToHome(...order),
    moveTo: async (handle, ...order) => petOf(handle).moveTo(...order),
    followCursor: async (handle, ...order) => petOf(handle).followCursor(...order),
    physics: async (handle, ...order) => petOf(handle).physics(...order),
    getState: async handle => petOf(handle).getState(),

    // The pet is looked up on each tick, so the timer ends by itself once the pet is gone. An
    // unknown handle isn't refused here.
    onTick(handle, listener) {
      let before = performance.now();
      const timer = setInterval(() => {
        const now = performance.now();
        const pet = find(handle);
        // Another one never gets its handle.
        if (!pet) clearInterval(timer);
        const window = pet?.getWindow();
        // A hidden or dragged pet gets no ticks. The listener hears the measured time, which can
        // differ from the 100 ms asked for.
        if (window?.isVisible() && !drags.isPetWindowDragging(window)) listener(Math.round(now - before));
        // Moved on even when the listener wasn't called, so the first tick after a pause tells one
        // interval and not the whole pause.
        before = now;
      }, tickIntervalMs).unref();
      return () => clearInterval(timer);
    },
    onChange(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };

  return {
    pets,
    bubbles: {
      show({ petId, pluginId, bubble, callbacks }) {
        const pet = petOf(petId);
        const judge = ({ input }: typeof bubble) => {
          // A list can be used with the pointer alone.
          if (input && input.type !== 'select' && !deps.petWindows.hasKeyboardAndRoom(pet.getWindow()))
            throw new Error(`Pet has no keyboard on this desktop: ${petId}`);
        };
        // Judged before it is shown, so that a refused bubble never reaches the pet.
        judge(bubble);
        const handle = pet.bubbles.show(pluginId, signed(bubble, pluginId), callbacks);
        return {
          ...handle,
          // A patch can bring an input of its own and is judged in the same way. One without an
          // input passes.
          update(patch) {
            judge(patch);
            handle.update(patch);
          },
        };
      },
    },
    owner: {
      // Without an id all pets are drawn again. Those whose picture is no longer installed close
      // in either case. A pet leaves the map while the loop runs, which a Map allows without
      // skipping the others.
      refresh(petId) {
        for (const pet of spawned.values())
          if (!findInstalled(pet.petId)) pet.close();
          else if (petId === undefined || pet.petId === petId) pet.render();
      },
      reclamp(reason) {
        for (const pet of spawned.values()) pet.comeBack(reason);
      },
      close() {
        for (const pet of spawned.values()) pet.close();
      },
    },
  };
}
