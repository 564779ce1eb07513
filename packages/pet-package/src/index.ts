export {
  assertPetPackageFiles,
  getPetSpritesheetSpec,
  type PetSpritesheetName,
  type PetSpritesheetSpec,
  petSpritesheetMimeType,
  validatePetSpritesheetPath,
} from './spritesheet';
export { validateSvgSpritesheet } from './svg-spritesheet';
