/** The user's own pet, by the handle `default`, and those that plugins have spawned. */

import { validateReaction } from '@burrowly/client';
import type { PluginMoveToOptions, PluginReactOptions, Point } from '@burrowly/plugin-sdk';
import type { PluginSdkCalls } from '../api';
import { resolveSprite } from '../assets';
import type { PluginSdkContext } from '../context';
import {
  asNumber,
  asRecord,
  asText,
  check,
  clampNumber,
  given,
  ifGiven,
  isRecord,
  validatePetHandleId as petOf,
  readNumber,
  readWord,
} from '../reading';

/**
 * At a time, not in total: a closed pet makes room for another.
 */
const mostSpawnedPets = 4;

/** Bubbles have a room of their own. */
export type PetCalls = Omit<PluginSdkCalls<'pet' | 'pets'>, 'pet.speak'>;

/**
 * Two things are kept about spawned pets: `spawnedPets` decides which handles the plugin may
 * close, and `standing` decides whether it may spawn another. They can differ, since a pet closed
 * by somebody else lowers the count but leaves its handle in the set.
 */
export function createPetCalls(context: PluginSdkContext): PetCalls {
  const { needs, listenerOf, state } = context;
  const { pets } = context.host;
  const { subscriptions } = state;
  const spawnedPets = new Set<string>();
  /** How many of them nobody has closed, with those on their way. */
  let standing = 0;

  return {
    'pet.react'(pet, reaction, options) {
      needs('pet:reaction', 'petActions');
      // Options are read before the host is called, so a misspelt one is an error and not a
      // reaction without its option.
      const wishes = readReactOptions(options);
      return pets.react(petOf(pet), context, validateReaction(reaction), wishes);
    },
    'pet.setAnimation'(pet, animation) {
      needs(undefined, 'petActions');
      // A text names a reaction and an object brings a sprite of the plugin's own. Each way has
      // its own permission, asked for once it is clear which one is meant.
      if (typeof animation === 'string') {
        needs('pet:reaction');
        const reaction = validateReaction(animation);
        return pets.setAnimation(petOf(pet), context, { kind: 'reaction', reaction });
      }
      needs('pet:animate');
      // An empty object ends here. A sprite that is there but wrong gets its more exact error from
      // `resolveSprite`.
      check(isRecord(animation) && animation.sprite !== undefined, 'Invalid pet animation state.');
      return pets.setAnimation(petOf(pet), context, {
        kind: 'sprite',
        ...resolveSprite(context, animation.sprite),
        fps: readNumber(animation.fps ?? 8, 'Invalid sprite animation fps.', 1, 30),
        loop: animation.loop !== false,
      });
    },
    'pet.setScale'(pet, scale) {
      needs('pet:animate');
      // Refused rather than clamped: 2 passes, 2.01 throws.
      const size = readNumber(scale, 'Pet scale must be between 0.5 and 2.', 0.5, 2);
      return pets.setScale(petOf(pet), context, size);
    },
    'pet.setStatusReaction'(pet, reaction) {
      needs('pet:reaction', 'petActions');
      // Both `null` and `idle` take the status reaction away, and the host gets `null` for either.
      const isOver = reaction === null || reaction === 'idle';
      return pets.setStatusReaction(petOf(pet), context, isOver ? null : validateReaction(reaction));
    },

    'pet.moveBy'(pet, options) {
      needs('pet:move', 'petActions');
      check(isRecord(options), 'Invalid pet movement options.');
      // Both numbers are needed, so `{ x: 1 }` is refused. Numeric text counts as a number: `{ x:
      // '12', y: 3 }` moves by 12 and 3.
      const distance = readPoint(options, 'Invalid pet movement distance.');
      return pets.moveBy(
        petOf(pet),
        context,
        given({ ...distance, durationMs: ifGiven(options.durationMs, asNumber) }),
      );
    },
    'pet.wander'(pet, options) {
      needs('pet:move', 'petActions');
      // Without options this gives an empty record, and the host is handed an empty object.
      const { distance, durationMs } = asRecord(options);
      return pets.wander(
        petOf(pet),
        context,
        given({ distance: ifGiven(distance, asNumber), durationMs: ifGiven(durationMs, asNumber) }),
      );
    },
    'pet.moveToHome'(pet) {
      needs('pet:move', 'petActions');
      return pets.moveToHome(petOf(pet), context);
    },
    'pet.moveTo'(pet, point, options) {
      needs('pet:move', 'petActions');
      const target = validatePoint(point);
      return pets.moveTo(petOf(pet), context, target, readMoveToOptions(options));
    },
    'pet.followCursor'(pet, options) {
      needs('pet:move');
      // Following is on unless `enabled` is exactly `false` within the options. A bare `false` in
      // place of the options counts as none, and so it turns following on.
      const { enabled, lag } = asRecord(options);
      return pets.followCursor(
        petOf(pet),
        context,
        given({ enabled: enabled !== false, lag: readShare(lag, 'followCursor lag must be 0..1.') }),
      );
    },
    'pet.physics'(pet, options) {
      needs('pet:move');
      // The other way round from `pet.followCursor`: gravity and climbing are off unless they are
      // exactly `true`.
      const { gravity, bounce, climbEdges } = asRecord(options);
      return pets.physics(
        petOf(pet),
        context,
        given({
          gravity: gravity === true,
          bounce: readShare(bounce, 'physics bounce must be 0..1.'),
          climbEdges: climbEdges === true,
        }),
      );
    },

    'pet.onTick'(pet, listener) {
      needs('events');
      // The host is subscribed to inside the function given to `subscriptions.add`, which hands
      // out the subscription that `pet.offTick` later ends.
      return subscriptions.add('tick', () => pets.onTick(petOf(pet), listenerOf(listener)));
    },
    'pet.offTick'(subscription) {
      needs();
      subscriptions.end(subscription);
    },
    'pet.getState'(pet) {
      needs('pets:read');
      return pets.getState(petOf(pet));
    },
    'pet.show'(pet) {
      needs('pets:manage');
      return pets.show(petOf(pet));
    },
    'pet.hide'(pet) {
      needs('pets:manage');
      return pets.hide(petOf(pet));
    },
    async 'pet.close'(pet) {
      needs('pets:manage');
      const handle = petOf(pet);
      // The user's own pet, `default`, isn't in the set, so a plugin can hide it but not close it.
      check(spawnedPets.has(handle), 'Plugins may only close pets they spawned.');
      // The handle is forgotten after the host has closed the pet, so the plugin can try again if
      // that fails. The count isn't lowered here: the host's callback does that.
      await pets.close(handle);
      spawnedPets.delete(handle);
    },

    'pets.list'() {
      needs('pets:read');
      return pets.list();
    },
    async 'pets.spawn'(spec) {
      needs('pets:manage');
      check(standing < mostSpawnedPets, 'Plugin spawned pet quota exceeded.');
      check(isRecord(spec) && typeof spec.petId === 'string', 'Invalid pet spawn spec.');
      const { petId } = spec;
      // Read before the pet is counted, so a bad position throws without using up a place. A long
      // name is cut to 60 characters.
      const wishes = given({
        name: ifGiven(spec.name, name => asText(name).slice(0, 60)),
        position: ifGiven(spec.position, validatePoint),
      });
      // Counted before the host is awaited. With three pets standing and two spawns at once, the
      // first makes it four and the second is refused.
      standing++;
      // Given to the host for the day the pet closes, and called here if it never came to be. Each
      // call lowers the count, so a pet must report its closing once.
      const closed = () => void standing--;
      const petHandleId = await pets.spawn(context, { petId, ...wishes }, closed).catch(error => {
        closed();
        throw error;
      });
      // From here on `pet.close` accepts the handle.
      spawnedPets.add(petHandleId);
      return { petHandleId };
    },
    'pets.onChange'(listener) {
      needs('pets:read');
      return subscriptions.add('event', () => pets.onChange(listenerOf(listener)));
    },
    'pets.offChange'(subscription) {
      needs();
      subscriptions.end(subscription);
    },
  };
}

/**
 * A missing value stays undefined, so that `given` can leave it out; one outside 0 to 1, such as
 * 2, throws with the caller's message.
 */
const readShare = (value: unknown, message: string) =>
  ifGiven(value, share => readNumber(share, message, 0, 1));

function readPoint({ x, y }: Record<string, unknown>, message: string): Point {
  return { x: readNumber(x, message), y: readNumber(y, message) };
}

/**
 * What is no record becomes an empty one and then fails for its missing `x`, so every bad point
 * gets the same message.
 */
function validatePoint(value: unknown): Point {
  return readPoint(asRecord(value), 'Invalid point.');
}

/**
 * Stricter than the other option readers here: unknown fields throw instead of being ignored.
 */
function readReactOptions(options: unknown): PluginReactOptions | undefined {
  if (options === undefined) return undefined;
  check(isRecord(options), 'Invalid pet reaction options.');
  // Whatever is left over in `others` is unknown, so `{ loud: true }` is refused.
  const { showMessage, ...others } = options;
  check(Object.keys(others).length === 0, 'Invalid pet reaction option.');
  // `null` is refused as well, as its type is `object`.
  check(['undefined', 'boolean'].includes(typeof showMessage), 'Invalid pet reaction showMessage option.');
  return given({ showMessage: showMessage as boolean | undefined });
}

/**
 * A duration is clamped, so 50 ms becomes 100, but an unknown easing throws, since it has no
 * nearest match.
 */
const readMoveToOptions = (options: unknown): PluginMoveToOptions => {
  const { durationMs, easing } = asRecord(options);
  return given({
    durationMs: ifGiven(durationMs, ms => clampNumber(ms, 100, 10_000)),
    easing: ifGiven(easing, word =>
      readWord(word, ['linear', 'ease-in', 'ease-out', 'ease-in-out'], 'Invalid easing.'),
    ),
  });
};
