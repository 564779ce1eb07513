/** Plugins: what they bring along, what they may do, and how they run. */
export * from './package';
export { isPluginCommandId } from './sdk';
export * from './service';
