/** The default pet, as plugins reach it. */
import type { Reaction } from '../../../protocol/reactions';
import type { AppStateStore, BurrowlyActivity } from '../../app';
import type { DefaultPet } from '../../default-pet';
import { type Log, messageOf } from '../../log';

export interface PluginPetApi {
  speak(message: string): void;
  react(reaction: Reaction): void;
}

export interface PluginPetApiDeps {
  log: Log;
  state: Pick<AppStateStore, 'getAppStateSnapshot' | 'recordBurrowlyActivity'>;
  defaultPet: Pick<DefaultPet, 'applyExternalPetSay' | 'applyExternalPetReaction'>;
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
    speak(message) {
      defaultPet.applyExternalPetSay(message);
      count({ kind: 'say' });
    },
    react(reaction) {
      defaultPet.applyExternalPetReaction(reaction);
      count({ kind: 'react', reaction });
    },
  };
}
