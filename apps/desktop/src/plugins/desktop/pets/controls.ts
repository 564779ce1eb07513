/** What plugins can do with every pet alike. */
import type { PluginMoveToOptions, PluginPetListing, Point } from '@burrowly/plugin-sdk';
import type { Motion } from '../../../motion';
import type { PetBubbleArbiter, PetWindows } from '../../../pet-window';
import type { DesktopWindow, Stop } from '../../../platform';
import type { PluginPet, PluginPetAnimation, PluginStart } from '../../capabilities';
import { createLastingChanges, type LastingChanges } from './lasting-changes';

export interface AddressedPet extends PluginPet {
  readonly kind: PluginPetListing['kind'];
  readonly bubbles: Pick<PetBubbleArbiter, 'show'>;
  getName(): string;
  getWindow(): DesktopWindow | undefined;
}

export interface PetControlDeps {
  motion: Motion;
  petWindows: PetWindows;
}

export interface ControlledPet {
  handle: string;
  getWindow(): DesktopWindow | undefined;
  /** The name of what it plays by itself. */
  animation(): string;
  /** Puts its weight back to what it has without plugins. */
  fallAsUsual: Stop;
}

/**
 * What works for every kind of pet. The methods that change the pet look for its window first and
 * throw before they touch anything, so a pet without one is left with no half-made change.
 */
export interface PetControls
  extends Pick<PluginPet, 'setScale' | 'moveTo' | 'followCursor' | 'physics' | 'getState'> {
  /** Fails when the pet has none. */
  requireWindow(): DesktopWindow;
  /** Settles when the move has ended, with the plugin at the latest. */
  walkTo(plugin: PluginStart, target: Point, options: PluginMoveToOptions): Promise<void>;
  playStrip(plugin: PluginStart, strip: Extract<PluginPetAnimation, { kind: 'sprite' }>): void;
  endStrip(): void;
  /** What a kind of pet changes in its own way. */
  keep: LastingChanges['keep'];
  /** The pet is gone. */
  forget(): void;
}

export const notAvailable = (handle: string): Error => new Error(`Pet is not available: ${handle}`);

/**
 * Each change that lasts is made first and then handed to `keep`, under a name, with its plugin
 * and a function that takes it back.
 */
export function createPetControls(
  { motion, petWindows }: PetControlDeps,
  { handle, getWindow, animation, fallAsUsual }: ControlledPet,
): PetControls {
  const { screens, drags, engine } = motion;
  const changes = createLastingChanges();

  function requireWindow(): DesktopWindow {
    const window = getWindow();
    if (!window) throw notAvailable(handle);
    return window;
  }

  // The engine gets `getWindow` and not a window, so it can look for the current one while the pet
  // walks. `goesOn` turns false once the plugin's signal is aborted, which ends the walk.
  const walkTo: PetControls['walkTo'] = async ({ signal }, target, options) => {
    await engine.motionMoveTo(handle, getWindow, target, { ...options, goesOn: () => !signal.aborted });
  };

  return {
    requireWindow,
    // `spritePath` goes on as `filePath`, `kind` is dropped, and the rest of the strip is passed
    // on as it is.
    playStrip(plugin, { kind, spritePath, ...strip }) {
      const window = requireWindow();
      petWindows.setPetSpriteOverride(window, { filePath: spritePath, ...strip });
      changes.keep('strip', plugin, () => petWindows.setPetSpriteOverride(window, undefined));
    },
    endStrip: () => changes.undo('strip'),
    setScale(plugin, scale) {
      const window = requireWindow();
      petWindows.setPetWindowScale(window, scale);
      changes.keep('scale', plugin, () => petWindows.setPetWindowScale(window, undefined));
    },
    walkTo,
    async moveTo(plugin, point, options) {
      // The target is brought within reach as seen from where the pet stands now, so the position
      // is read first. `walkTo` itself takes its target as given.
      const from = screens.readWindowPosition(requireWindow());
      await walkTo(plugin, screens.withinReach(point, from), options);
    },
    followCursor(plugin, options) {
      // Called just for its error: the engine gets `getWindow` and wouldn't fail here by itself.
      requireWindow();
      const follow = (wanted: typeof options) => engine.motionSetFollowCursor(handle, getWindow, wanted);
      follow(options);
      changes.keep('follow', plugin, () => follow({ enabled: false }));
    },
    physics(plugin, options) {
      requireWindow();
      engine.motionSetPhysics(handle, getWindow, options);
      // Undone by the pet's own `fallAsUsual`, since what is usual differs from pet to pet and
      // isn't known here.
      changes.keep('physics', plugin, fallAsUsual);
    },
    getState() {
      const window = requireWindow();
      return {
        position: screens.readWindowPosition(window),
        bounds: window.getBounds(),
        currentAnimation: changes.has('strip') ? 'sprite' : animation(),
        visible: window.isVisible(),
        dragging: drags.isPetWindowDragging(window),
      };
    },
    keep: changes.keep,
    forget: changes.forget,
  };
}
