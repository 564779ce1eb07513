/** A pet's window: its page, and everything between the window and the people before it. */
export * from './bubble-arbiter';
export type { ControlCenterTarget } from './context-menu';
export { createPetWindows, type PetWindowDeps } from './create-pet-windows';
export type { PetCarrierSurface } from './input-shape';
export * from './page';
export type { PetSpriteOverride } from './page-pushes';
export { cutPicture } from './painted/cut-picture';
export type * from './pet-windows';
export type { PetMenuPlugins } from './plugin-menu';
export { createSeenTime, type PetWords } from './seen-time';
export type { PetTtsOptions, PetWindowSpeechCompletion } from './speech';
export {
  createPetTransientPolicy,
  type PetTransientDisplay,
  type PetTransientPolicy,
} from './transient-display';
export {
  createPetTransientPresentation,
  type PetStatus,
  type PetTransientPresentation,
  type PetTransientPresentationOptions,
} from './transient-presentation';
