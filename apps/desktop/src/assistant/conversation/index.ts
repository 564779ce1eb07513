/** The conversation as people see it, and their way into it. */
export { createConversation, type PetAssistantConversation } from './conversation';
export { createModalityCoordinator, type PetAssistantModalityCoordinator } from './modality';
