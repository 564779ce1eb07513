/** Turns of the conversation: what the user says, what the model does about it, and its answer. */
export type * from './messages';
export type * from './realtime';
export { createPetAssistantService, type PetAssistantService } from './service';
