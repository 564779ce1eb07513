export { isLightDrawing } from './light-drawing';
export { assertFewPixels, countPixels, mostPicturePixels, PictureTooHeavy } from './picture-cost';
export {
  assertPetPackageFiles,
  getPetSpritesheetSpec,
  type PetSpritesheetName,
  type PetSpritesheetSpec,
  petSpritesheetMimeType,
  validatePetSpritesheetPath,
} from './spritesheet';
export { createSvgExtent } from './svg-extent';
export { cssReachesOutside, isHarmfulSvgAttribute, type SvgAttribute } from './svg-safety';
export { validateSvgSpritesheet } from './svg-spritesheet';
