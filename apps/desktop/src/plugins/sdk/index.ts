/** What a plugin's code may ask of the program, who allows it, and what happens then. */
export type { PluginSdkApi, RunPluginCallback } from './api';
export { type AssistantCapabilities, createAssistantCapabilities } from './assistant';
export { type PluginSdkStart, pluginHasEnded } from './context';
export { isPluginCommandId } from './reading';
export { createPluginSdk, type PluginPublicState, type PluginSdk } from './sdk';
export { createPluginStorage, type PluginStorage } from './storage';
