export * from '../../protocol/reaction-animations';
export * from './animations';
export {
  assertDecodable,
  type PetAtlasFormat,
  validateCodexPetOutfitSpritesheet,
  validateCodexPetSpritesheet,
  withAtlasFormat,
} from './atlas-check';
export * from './atlas-layout';
export { pickReactionMessage } from './bubble-lines';
export * from './built-in-pet';
export { drawingProcess, megabytesOfAtlas } from './drawing-process';
export * from './folders';
export { createInstalledPets, type InstalledPets, type PetSpritesheet } from './installed-pets';
export * from './metadata';
export { assertPetSpritesheetFiles, getOutfitAtlasFormat, validatePetAtlases } from './package-files';
export { pictureLibrary } from './picture-library';
export {
  petIdFromRemovedName,
  removedName,
  transactionRootName,
  trustedPetIdFromTransactionName,
} from './replacements';
export { createSpriteReader, type ReadSpriteBytes } from './sprite-bytes';
export { asOnePicture, asPixels, asSmallPicture } from './svg-pixels';
export { createWardrobeService, type WardrobeDeps, type WardrobeService } from './wardrobe';
export * from './wardrobe-rules';
