/** What is kept of plugins from one start to the next, but for their files. */
export type { PluginStateRecord } from './record';
export { createPluginStateStore, type PluginStateStore } from './store';
