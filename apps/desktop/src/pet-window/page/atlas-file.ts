/** Finds the atlas that an installed pet wears now. */
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { PetSpritesheetName } from '@burrowly/pet-package';
import type { Log } from '../../log';
import {
  assertPetSpritesheetFiles,
  getCodexPetSpriteLayout,
  getOutfitAtlasFormat,
  maxCodexSpritesheetBytes,
  type PetMetadata,
  type PetSpriteLayout,
  readBoundedRegularFile,
  validateCodexPetSpritesheet,
  withAtlasFormat,
} from '../../pets';
import { pictureUrl } from './markup';

export interface Atlas {
  url: string;
  layout: PetSpriteLayout;
  /** Changes with the picture. */
  cacheToken: string;
}

/** An outfit without a usable atlas is left in the wardrobe; a pet without a usable base atlas fails. */
export async function findRenderableAtlas(
  folder: string,
  pet: PetMetadata,
  outfitId: string,
  log: Log,
): Promise<Atlas> {
  await assertPetSpritesheetFiles(folder, pet);
  const outfit = pet.wardrobe?.outfits.find(({ id }) => id === outfitId);
  if (outfit)
    try {
      return await readAtlas(folder, pet, outfit.spritesheetPath, getOutfitAtlasFormat(outfit));
    } catch (error) {
      log.warn('pet.wardrobe', 'outfit atlas unavailable, wearing the default outfit', {
        petId: pet.id,
        outfitId,
        error: error instanceof Error ? error.message : String(error),
      });
    }
  return readAtlas(folder, pet, pet.spritesheetPath, pet.spritesheetPath);
}

/** WebP atlases were checked on installation; an SVG atlas can carry markup and is checked each time. */
async function readAtlas(
  folder: string,
  pet: PetMetadata,
  relativePath: string,
  format: PetSpritesheetName,
): Promise<Atlas> {
  const path = join(folder, relativePath);
  const file = await stat(path);
  if (!file.isFile() || file.size === 0 || file.size > maxCodexSpritesheetBytes)
    throw new Error('Installed pet spritesheet is missing or too large.');
  if (format === 'spritesheet.svg') {
    const bytes = await readBoundedRegularFile(path, maxCodexSpritesheetBytes, relativePath);
    await validateCodexPetSpritesheet(bytes, withAtlasFormat(pet, format));
  }
  const layout = getCodexPetSpriteLayout(pet);
  const { x, y } = pet.gazeAnchor ?? { x: 'default', y: 'default' };
  return {
    url: pictureUrl(path, file),
    layout,
    cacheToken: `${relativePath}:v${layout.version}:gaze${x},${y}:${file.mtimeMs}:${file.size}`,
  };
}
