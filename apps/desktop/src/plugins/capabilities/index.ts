/** What the program does for plugins. */
export { type AudioCapabilityDeps, createAudioCapability, readSoundFile } from './audio';
export * from './capabilities';
export { createDefaultPluginHostCapabilities, unavailable } from './fallback';
export { createPluginFiles, type PluginFiles } from './files';
export { createPluginOauthBroker, type PluginOauthBroker } from './oauth';
export { createPluginSystem, type PluginSystemDeps } from './system';
