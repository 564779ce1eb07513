/** Where the code of plugins runs, and what it can reach from there. */
export { isMachineBusy } from './busy';
export { type CagedPlugin, createPluginCage, type PluginCage } from './cage';
