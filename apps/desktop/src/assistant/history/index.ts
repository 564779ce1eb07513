/** What was said before: kept on the disk, and told to the model. */
export { type ConversationArchive, createConversationArchive } from './archive';
export { createPetAssistantMemory, type PetAssistantMemory } from './memory';
