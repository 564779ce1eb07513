/** Talks to the pet as people do, and sees to it that there is a model that answers. */
import { providerRoles, providerSupportsRole } from '../../protocol/providers';
import type { CaptureMethodsDeps } from './methods';
import { requireText } from './parameters';
import type { CaptureMethods } from './socket';

/**
 * The narrower type lets `createCaptureMethods` pass all its dependencies on while this code sees
 * just the four that chat needs.
 */
type Deps = Pick<CaptureMethodsDeps, 'log' | 'defaultPet' | 'assistant' | 'providers'>;

/**
 * Maps the word that a caller sends to the pet's own state name, so "compact" becomes
 * "compact-chat".
 */
const panelStates = { collapsed: 'collapsed', compact: 'compact-chat', expanded: 'expanded-chat' } as const;

export function createChatMethods({ log, defaultPet, assistant, providers }: Deps): CaptureMethods {
  const { conversation, archive } = assistant;

  // Reads the settings anew on each call, so an answer given after a selection already shows it.
  // The roles of a profile are worked out from its adapter.
  function describeProviders() {
    const { selections, profiles } = providers.settings.current();
    return {
      selections,
      profiles: Object.values(profiles).map(({ id, label, adapter }) => ({
        id,
        label,
        adapter,
        roles: providerRoles.filter(role => providerSupportsRole(adapter, role)),
      })),
    };
  }

  return {
    'chat.panel'(parameters) {
      const word = requireText(parameters, 'state');
      // An own-property check keeps inherited names out: "toString" gives false here instead of a
      // function from the prototype.
      const state = Object.hasOwn(panelStates, word) && panelStates[word as keyof typeof panelStates];
      if (!state) throw new Error('"state" must be collapsed, compact, or expanded.');
      log.info('capture', 'chat panel', { state: word });
      defaultPet.setDefaultPetPanelState(state);
      return { state: word };
    },

    async 'chat.send'(parameters) {
      const message = requireText(parameters, 'message');
      // Waiting is the default; nothing but an explicit false turns it off.
      const waits = parameters.wait !== false;
      log.info('capture', 'chat send', { characters: message.length, waits });
      const turn = conversation.sendTypedMessage(message);
      if (!waits) {
        // Nobody awaits this turn, so a rejection without a handler would count as unhandled,
        // which ends a Node.js process by default.
        turn.catch(error => log.warn('capture', 'chat turn failed', { error }));
        return { status: 'started' };
      }
      const result = await turn;
      // A failed turn resolves rather than rejects, so its status has to be turned into an error
      // for the caller.
      if (result.status === 'failed') throw new Error(`Chat turn failed: ${result.error}`);
      return result;
    },

    'chat.clear'() {
      archive.clear();
      return { cleared: true };
    },

    providers: describeProviders,

    async 'providers.auto'() {
      for (const role of providerRoles) {
        // Taken again for each role, because the selection made in the round before may have
        // changed the settings.
        const { selections, profiles } = describeProviders();
        const able = profiles.find(({ roles }) => roles.includes(role));
        // A role that is already filled keeps its choice, and one that no profile can fill stays
        // null. Among several able profiles the first in the settings' order wins.
        if (selections[role] !== null || !able) continue;
        await providers.profiles.select(role, able.id);
        log.info('capture', 'provider selected', { role, profileId: able.id });
      }
      return describeProviders();
    },
  };
}
