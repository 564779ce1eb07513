import type { DefaultPet } from '../default-pet';

/** The default pet as agents use it: whatever they have for it calls it to work first, and is told there. */
export function createPetOfAgents(defaultPet: DefaultPet, callToWork: () => boolean): DefaultPet {
  const called =
    <A extends unknown[], R>(show: (...what: A) => R) =>
    (...what: A): R => {
      if (callToWork()) defaultPet.tellOnceHome(() => show(...what));
      return show(...what);
    };
  return {
    ...defaultPet,
    applyExternalPetReaction: called(defaultPet.applyExternalPetReaction),
    applyExternalPetSay: called(defaultPet.applyExternalPetSay),
    applyExternalPetShowMedia: called(defaultPet.applyExternalPetShowMedia),
  };
}
