/** Guided practices in the default pet's window: what they show, and what they play. */
export { type SessionIconName, sessionIconNames, sessionIconPaths } from './icons';
export {
  createPractices,
  type PluginSessionEvent,
  type PluginSessionOverlayHandle,
  type PluginSessionOverlayOptions,
  type PracticeDeps,
  type Practices,
} from './practices';
