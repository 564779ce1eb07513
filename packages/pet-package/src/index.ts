export {
  assertPetPackageFiles,
  getPetSpritesheetSpec,
  type PetSpritesheetName,
  type PetSpritesheetSpec,
  petSpritesheetMimeType,
  validatePetSpritesheetPath,
} from './spritesheet';
export { isHarmfulSvgAttribute, type SvgAttribute } from './svg-safety';
export { validateSvgSpritesheet } from './svg-spritesheet';
