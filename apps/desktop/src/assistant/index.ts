/** The pet's mind: one conversation with its user, in which it answers and gets things done through plugins. */
export { createPetAssistant, type PetAssistant, type PetAssistantDeps } from './assistant';
export { withoutMarks } from './feedback';
export type { PetAssistantRealtimeSession, PetAssistantRealtimeTurn, PetAssistantToolResult } from './turns';
