/** What the program does for plugins. */
export * from './capabilities';
export { createDefaultPluginHostCapabilities, unavailable } from './fallback';
export { createPluginFiles, type PluginFiles } from './files';
export { createPluginHostCapabilities, type PluginHostDeps } from './host';
export { createPluginOauthBroker } from './oauth';
