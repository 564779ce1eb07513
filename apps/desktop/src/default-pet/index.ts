/** The pets that belong to the user: the default one, and those pinned beside it. */
export { createDefaultPetChat, type DefaultPetChat, type DefaultPetChatDeps } from './chat';
export { createDefaultPetCheckIns, type DefaultPetCheckIns } from './check-ins';
export {
  type AnswerOptions,
  createDefaultPet,
  type DefaultPet,
  type DefaultPetDeps,
  type PetApplyResult,
  type PetMedia,
} from './default-pet';
export type { PetMoveResult } from './moves';
export { createPinnedPets, type PinnedPetDeps, type PinnedPets } from './pinned-pets';
