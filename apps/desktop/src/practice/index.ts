/** Guided practices in the default pet's window: what they show, and what they play. */
export { type SessionIconName, sessionIconNames, sessionIconPaths } from './icons';
export { createInfoWindow } from './info-window';
export { createSessionMedia, type DownloadMedia, type SessionMedia } from './media-cache';
export {
  createPractices,
  type PluginSessionOverlayHandle,
  type PluginSessionOverlayOptions,
  type PracticeDeps,
  type Practices,
  type SessionSounds,
} from './practices';
