/** Lets the assistant use what plugins can do. */
export { type AssistantCapabilities, createAssistantCapabilities } from './capabilities';
