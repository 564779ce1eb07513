/** What the program does for plugins. */
export * from './capabilities';
export { createDefaultPluginHostCapabilities, unavailable } from './fallback';
