/** The pages of pet windows: what stands where, and the documents that show it. */

export { pictureUrl } from './addresses';
export type { PetBubbleContent } from './bubble';
export { busyDot } from './busy-dot';
export {
  calculatePetInteractiveShape,
  fitPetScale,
  getPetWindowPinnedLift,
  getPetWindowSpriteBottomInset,
  type PetInteractiveShapeOptions,
} from './geometry';
export { drawGroundShadow, groundShadowDepth } from './ground-shadow';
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
export {
  createPetPages,
  type PetDragRegion,
  type PetPageDeps,
  type PetPages,
  type PetRender,
} from './render';
export type { PetRole } from './stage';
export { swing } from './stepped-keyframes';
export { cleanSvgFile } from './svg-cleaning';
export { textSizeOnPets } from './text-size';
