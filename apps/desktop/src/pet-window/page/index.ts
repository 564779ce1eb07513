/** The pages of pet windows: what stands where, and the documents that show it. */

export { pictureUrl } from './addresses';
export type { PetBubbleContent } from './bubble';
export { busyDot } from './bubble-styles';
export {
  calculatePetInteractiveShape,
  fitPetScale,
  getPetWindowPinnedLift,
  getPetWindowSpriteBottomInset,
  type PetInteractiveShapeOptions,
} from './geometry';
export { drawGroundShadow, groundShadowDepth } from './ground-shadow';
export { textSizeOnPets } from './growing';
export {
  type ActiveBubble,
  type HostIconName,
  namedHostIconGlyphs,
  type PluginBubbleAction,
  type PluginBubbleDescriptor,
  type PluginBubbleInput,
  type PluginBubbles,
  type PluginHudItem,
  type PluginIndicator,
} from './plugin-bubble';
export { createPetPages, type PetPageDeps, type PetPages, type PetRender } from './render';
export type { PetRole } from './stage';
export { swing } from './stepped-keyframes';
export type { PetDragRegion } from './stylesheet';
export { cleanSvgFile } from './svg-cleaning';
