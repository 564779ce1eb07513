/** What the program does for plugins. */
export * from './capabilities';
export { createDefaultPluginHostCapabilities } from './fallback';
