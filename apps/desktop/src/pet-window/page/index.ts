export {
  calculatePetInteractiveShape,
  fitPetScale,
  getPetWindowPinnedLift,
  getPetWindowSpriteBottomInset,
  type PetInteractiveShapeOptions,
} from './geometry';
