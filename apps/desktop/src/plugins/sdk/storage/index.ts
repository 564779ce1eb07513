/** Keeps what plugins store. */
export { createStorageCalls } from './calls';
export { createPluginStorage, type PluginStorage } from './plugin-storage';
