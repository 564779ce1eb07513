/** The user's own pet, as far as plugins may change it. */
import type { AppStateStore } from '../../../app';
import type { DefaultPet } from '../../../default-pet';
import type { PluginPetApi } from '../../runtime/pet-api';
import { type AddressedPet, createPetControls, type PetControlDeps } from './controls';

/**
 * The state serves for the pet's name, `petApi` for reactions and walks that the user's pet
 * already knows.
 */
export interface UsersPetDeps extends PetControlDeps {
  state: Pick<AppStateStore, 'getAppStateSnapshot'>;
  defaultPet: DefaultPet;
  petApi: PluginPetApi;
}

/** `changed` hears when a plugin shows or hides it, not when its user does. */
export function createUsersPet(deps: UsersPetDeps, changed: () => void): AddressedPet {
  const { state, defaultPet, motion, petApi } = deps;
  // The reaction last set through `setAnimation`, for `getState`. One shown through `react` isn't
  // noted here.
  let animation = 'idle';
  const controls = createPetControls(deps, {
    handle: 'default',
    getWindow: defaultPet.getDefaultPetWindow,
    // Being paused comes before any reaction that was set.
    animation: () => (defaultPet.getDefaultPetPaused() ? 'paused' : animation),
    fallAsUsual: motion.roaming.applyRoamingToAllPets,
  });

  return {
    ...controls,
    kind: 'default',
    // Looked up on each call, since the user may choose another pet at any time. If the chosen one
    // isn't installed, a general name is given.
    getName() {
      const { preferences, pets } = state.getAppStateSnapshot();
      const pet = pets.installed.find(({ id }) => id === preferences.defaultPetId);
      return pet?.displayName ?? 'Default pet';
    },
    getWindow: defaultPet.getDefaultPetWindow,
    bubbles: defaultPet.pluginBubbles,
    show() {
      // Returns without an error and without telling `changed`, so the plugin's wish is dropped
      // and not kept for later.
      if (defaultPet.isDefaultPetElsewhere() || !defaultPet.mayAnythingAppear()) return;
      defaultPet.showDefaultPet();
      const window = defaultPet.getDefaultPetWindow();
      // With no window, or one already in sight, no show event needs to be awaited.
      if (!window || window.isVisible()) return changed();
      // It needs a moment to appear.
      const stop = window.on('show', () => {
        // Takes the listener off after the first time. Otherwise later showings by the user would
        // be told as well.
        stop();
        changed();
      });
    },
    hide() {
      defaultPet.hideDefaultPet();
      changed();
    },

    // The signal comes last, so the options can't replace it.
    react: ({ signal }, reaction, options) => petApi.react(reaction, { ...options, signal }),
    setAnimation(plugin, wanted) {
      // A strip belongs to the controls, a reaction to the pet itself, which is why the two take
      // different ways.
      if (wanted.kind === 'sprite') {
        controls.playStrip(plugin, wanted);
        return;
      }
      // Throws for a pet that isn't there, before the reaction is applied or noted.
      controls.requireWindow();
      defaultPet.applyExternalPetReaction(wanted.reaction, { signal: plugin.signal });
      // A strip still playing would otherwise cover the reaction.
      controls.endStrip();
      animation = wanted.reaction;
    },
    // Null from the plugin becomes undefined, which is how no status is passed on.
    setStatusReaction: ({ signal }, reaction) =>
      defaultPet.applyExternalPetStatusReaction(reaction ?? undefined, { signal }),

    // Nobody waits for these.
    moveBy: async ({ signal }, options) => petApi.moveBy({ ...options, signal }),
    // The promise settles without waiting for the walk, so a plugin can't tell from it that the
    // pet has arrived.
    wander: async ({ signal }, options) => petApi.wander({ ...options, signal }),
    moveToHome: async ({ signal }) => petApi.moveToHome({ signal }),
  };
}
