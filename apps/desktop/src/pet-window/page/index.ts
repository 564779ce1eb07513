/** The pages of pet windows: what stands where, and the documents that show it. */
export type { PetBubbleContent } from './bubble';
export {
  calculatePetInteractiveShape,
  fitPetScale,
  getPetWindowPinnedLift,
  getPetWindowSpriteBottomInset,
  type PetInteractiveShapeOptions,
} from './geometry';
export { escapeHtml, pictureUrl } from './markup';
export type { ActiveBubble, HostIconName, PluginBubbleDescriptor, PluginBubbles } from './plugin-bubble';
export { createPetPages, type PetPageDeps, type PetPages, type PetRender } from './render';
export type { PetRole } from './stage';
export type { PetDragRegion } from './stylesheet';
