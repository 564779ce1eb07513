/** The pets that belong to the user: the default one, and those pinned beside it. */

export type { AnswerOptions } from './answers';
export type { DefaultPetBody } from './body';
export { createDefaultPetChat, type DefaultPetChat, type DefaultPetChatDeps } from './chat';
export { createDefaultPetCheckIns, type DefaultPetCheckIns } from './check-ins';
export {
  createDefaultPet,
  type DefaultPet,
  type DefaultPetDeps,
} from './default-pet';
export type { PetMoveResult } from './moves';
export { createPinnedPets, type PinnedPetDeps, type PinnedPets } from './pinned-pets';
export type { PetApplyResult, PetMedia } from './words';
