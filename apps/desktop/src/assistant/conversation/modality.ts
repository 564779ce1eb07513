/** Lets one way of talking at a time have the conversation. */
import type { Stop } from '../../platform';

type PetAssistantModality = 'typed' | 'voice';

export interface PetAssistantModalityCoordinator {
  /** Fails while anybody has it. Answers what lets it go. */
  acquire(modality: PetAssistantModality): Stop;
}

export class PetAssistantModalityBusyError extends Error {
  constructor(
    readonly requested: PetAssistantModality,
    readonly active: PetAssistantModality,
  ) {
    super(`Cannot start a ${requested} Pet Assistant turn while a ${active} turn is active.`);
  }
}

export function createModalityCoordinator(): PetAssistantModalityCoordinator {
  let owner: { modality: PetAssistantModality } | undefined;
  return {
    acquire(modality) {
      if (owner) throw new PetAssistantModalityBusyError(modality, owner.modality);
      const own = { modality };
      owner = own;
      return () => {
        // A late one mustn't take it from whoever came next.
        if (owner === own) owner = undefined;
      };
    },
  };
}
