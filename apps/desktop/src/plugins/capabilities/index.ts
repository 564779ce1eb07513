/** What the program does for plugins. */
export * from './capabilities';
export { createDefaultPluginHostCapabilities, unavailable } from './fallback';
export { createPluginFiles, type PluginFiles } from './files';
export { createPluginHostCapabilities } from './host';
export { createPluginOauthBroker } from './oauth';
