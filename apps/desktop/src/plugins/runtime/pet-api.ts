/** The default pet, as plugins reach it. */
import type { PluginMoveByOptions, PluginReactOptions, PluginWanderOptions } from '@burrowly/plugin-sdk';
import type { Reaction } from '../../../protocol/reactions';
import type { AppStateStore, BurrowlyActivity } from '../../app';
import type { DefaultPet } from '../../default-pet';
import { type Log, messageOf } from '../../log';

/** What the pet does for the plugin ends with it. */
type Ending = { signal?: AbortSignal };

/** Nobody waits for what the pet makes of it. */
export interface PluginPetApi {
  /** A reaction goes on as long as the words. */
  speak(message: string, options?: Ending & { reaction?: Reaction }): void;
  react(reaction: Reaction, options?: PluginReactOptions & Ending): void;
  moveBy(options: PluginMoveByOptions & Ending): void;
  wander(options: PluginWanderOptions & Ending): void;
  moveToHome(options?: Ending): void;
}

export interface PluginPetApiDeps {
  log: Log;
  state: Pick<AppStateStore, 'getAppStateSnapshot' | 'recordBurrowlyActivity'>;
  defaultPet: Pick<
    DefaultPet,
    | 'applyExternalPetSay'
    | 'applyExternalPetReaction'
    | 'applyExternalPetMoveBy'
    | 'applyExternalPetWander'
    | 'applyExternalPetMoveToHome'
  >;
}

export function createPluginPetApi({ log, state, defaultPet }: PluginPetApiDeps): PluginPetApi {
  /** The pet has shown it already, so a failure to count it stays in the log. */
  function count(activity: Pick<BurrowlyActivity, 'kind' | 'reaction'>): void {
    try {
      const petId = state.getAppStateSnapshot().preferences.defaultPetId;
      state.recordBurrowlyActivity({ ...activity, petId });
    } catch (error) {
      log.debug('plugin', 'activity record failed', { error: messageOf(error), ...activity });
    }
  }

  return {
    speak(message, { reaction, ...options } = {}) {
      defaultPet.applyExternalPetSay(message, reaction, options);
      count({ kind: 'say' });
    },
    react(reaction, options) {
      defaultPet.applyExternalPetReaction(reaction, options);
      count({ kind: 'react', reaction });
    },
    moveBy: options => void defaultPet.applyExternalPetMoveBy(options),
    wander: options => void defaultPet.applyExternalPetWander(options),
    moveToHome: options => void defaultPet.applyExternalPetMoveToHome(options),
  };
}
