/** The user's own pet, as far as plugins may change it. What lasts is undone when its plugin ends. */
import type { PluginPetListing } from '@burrowly/plugin-sdk';
import type { AppStateStore } from '../../app';
import type { DefaultPet } from '../../default-pet';
import type { Motion } from '../../motion';
import type { PetWindows } from '../../pet-window';
import type { DesktopWindow, Stop } from '../../platform';
import type { PluginPetApi } from '../runtime/pet-api';
import type { Pets } from './capabilities';
import { unavailable } from './fallback';

const handle = 'default';
/**
 * At most about ten ticks a second for each listener.
 */
const tickIntervalMs = 100;

export interface DefaultPetCapabilityDeps {
  state: Pick<AppStateStore, 'getAppStateSnapshot'>;
  defaultPet: DefaultPet;
  motion: Motion;
  petWindows: Pick<PetWindows, 'setPetSpriteOverride' | 'setPetWindowScale'>;
  petApi: PluginPetApi;
}

type LastingChange = 'sprite' | 'scale' | 'follow' | 'physics';

export function createDefaultPetCapability(deps: DefaultPetCapabilityDeps): Pets & {
  clearPlugin(pluginId: string): void;
} {
  const { state, defaultPet, motion, petWindows, petApi } = deps;
  const { screens, drags, engine, roaming } = motion;
  const getWindow = defaultPet.getDefaultPetWindow;
  const listeners = new Set<(pets: PluginPetListing[]) => void>();
  // One entry for each kind of change, whoever made it, with what takes it back.
  const changes = new Map<LastingChange, { pluginId: string; undo: Stop }>();
  // The name that `getState` reports. It follows what is set through `setAnimation`, not what the
  // pet does by itself.
  let animation = 'idle';

  // For orders that need a window: throws for a foreign handle, and also while the default pet has
  // no window. `check` is for the others and compares just the handle, so `show` works without a
  // window.
  function findWindow(pet: string): DesktopWindow {
    const window = pet === handle ? getWindow() : undefined;
    if (!window) throw new Error(`Pet is not available: ${pet}`);
    return window;
  }

  /** The latest plugin that changed a thing is the one that it goes with. */
  const keep = (change: LastingChange, pluginId: string, undo: Stop) =>
    changes.set(change, { pluginId, undo });

  // Does nothing where no such change is recorded, so callers needn't ask first.
  function undo(change: LastingChange): void {
    changes.get(change)?.undo();
    changes.delete(change);
  }

  // One entry, whose id is the handle that plugins pass back and not the id of the installed pet.
  // The fallback name serves when the preferred pet isn't among the installed ones.
  async function list(): Promise<PluginPetListing[]> {
    const { preferences, pets } = state.getAppStateSnapshot();
    const name = pets.installed.find(({ id }) => id === preferences.defaultPetId)?.displayName;
    const visible = defaultPet.isDefaultPetVisible();
    return [{ id: handle, name: name ?? 'Default pet', kind: 'default', visible }];
  }

  /** What plugins do to it, not what its user does. */
  async function tellListeners(): Promise<void> {
    // Listed after the change, so listeners get the new visibility.
    const pets = await list();
    for (const listener of listeners) listener(pets);
  }

  return {
    list,
    spawn: unavailable('pets.spawn'),
    close: unavailable('pets.close'),
    async show(pet) {
      check(pet);
      defaultPet.showDefaultPet();
      await tellListeners();
    },
    async hide(pet) {
      check(pet);
      defaultPet.hideDefaultPet();
      await tellListeners();
    },

    async react(pet, reaction, options) {
      check(pet);
      petApi.react(reaction, options);
    },
    async setAnimation(pet, pluginId, wanted) {
      const window = findWindow(pet);
      if (wanted.kind === 'reaction') {
        defaultPet.applyExternalPetReaction(wanted.reaction);
        // The order matters: undoing a sprite sets `animation` to `idle`, so the reaction's name
        // has to be stored afterwards. The sprite goes whichever plugin had set it.
        undo('sprite');
        animation = wanted.reaction;
        return;
      }
      const { spritePath, fps, loop } = wanted;
      petWindows.setPetSpriteOverride(window, { filePath: spritePath, fps, loop });
      animation = 'sprite';
      keep('sprite', pluginId, () => {
        petWindows.setPetSpriteOverride(window, undefined);
        animation = 'idle';
      });
    },
    async setScale(pet, pluginId, scale) {
      const window = findWindow(pet);
      petWindows.setPetWindowScale(window, scale);
      // `undefined` takes the override away, where a number would set another one.
      keep('scale', pluginId, () => petWindows.setPetWindowScale(window, undefined));
    },
    async setStatusReaction(pet, reaction) {
      check(pet);
      defaultPet.applyExternalPetStatusReaction(reaction ?? undefined);
    },

    // Resolves once the move has been handed over, as do `wander` and `moveToHome`; `moveTo` below
    // waits for the engine.
    async moveBy(pet, options) {
      check(pet);
      petApi.moveBy(options);
    },
    async wander(pet, options) {
      check(pet);
      petApi.wander(options);
    },
    async moveToHome(pet) {
      check(pet);
      petApi.moveToHome();
    },
    async moveTo(pet, point, options) {
      // Called just for its error. The engine gets `getWindow` itself and not the window found
      // here.
      findWindow(pet);
      await engine.motionMoveTo(pet, getWindow, point, options);
    },
    async followCursor(pet, pluginId, options) {
      findWindow(pet);
      engine.motionSetFollowCursor(pet, getWindow, options);
      keep('follow', pluginId, () => engine.motionSetFollowCursor(pet, getWindow, { enabled: false }));
    },
    async physics(pet, pluginId, options) {
      findWindow(pet);
      engine.motionSetPhysics(pet, getWindow, options);
      // Its user may want it to fall.
      keep('physics', pluginId, roaming.applyRoamingToAllPets);
    },

    async getState(pet) {
      const window = findWindow(pet);
      return {
        position: screens.readWindowPosition(window),
        bounds: window.getBounds(),
        currentAnimation: defaultPet.getDefaultPetPaused() ? 'paused' : animation,
        visible: window.isVisible(),
        dragging: drags.isPetWindowDragging(window),
      };
    },
    onTick(pet, listener) {
      let before = performance.now();
      const timer = setInterval(() => {
        const now = performance.now();
        const window = pet === handle ? getWindow() : undefined;
        if (window?.isVisible() && !drags.isPetWindowDragging(window)) listener(Math.round(now - before));
        // Moves on even when the listener was skipped. After five seconds hidden, the first tick
        // tells of about 100 ms and not of 5000.
        before = now;
      }, tickIntervalMs).unref();
      return () => clearInterval(timer);
    },
    onChange(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },

    clearPlugin(pluginId) {
      // `undo` deletes the entry that the loop is at, which a `Map` allows without missing the
      // others.
      for (const [change, owner] of changes) if (owner.pluginId === pluginId) undo(change);
    },
  };
}

function check(pet: string): void {
  if (pet !== handle) throw new Error(`Pet is not available: ${pet}`);
}
