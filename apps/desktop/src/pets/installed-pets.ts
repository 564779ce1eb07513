/** Reads pets that are installed. WebP atlases were checked on installation; SVG atlases are checked on every read. */
import { lstatSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { petSpritesheetMimeType } from '@burrowly/pet-package';
import { readBoundedRegularFile } from '../files';
import { validateCodexPetSpritesheet, withAtlasFormat } from './atlas-check';
import { getCodexPetSpriteLayout, type PetSpriteLayout } from './atlas-layout';
import type { PetFolders, PetSource } from './folders';
import {
  maxCodexPetJsonBytes,
  maxCodexSpritesheetBytes,
  type PetMetadata,
  validateCodexPetMetadata,
} from './metadata';
import { assertPetSpritesheetFiles, getOutfitAtlasFormat } from './package-files';
import { defaultOutfitId } from './wardrobe-rules';

/**
 * Leaving out `source` means the personal root, and leaving out `outfitId` means the base atlas.
 */
export interface InstalledPets {
  readInstalledPetMetadata(petId: string, source?: PetSource): Promise<PetMetadata>;
  readInstalledPetSpriteLayout(petId: string, source?: PetSource): Promise<PetSpriteLayout>;
  readInstalledPetSpritesheet(petId: string, source?: PetSource, outfitId?: string): Promise<PetSpritesheet>;
}

export type PetSpritesheet = { bytes: Buffer; mimeType: 'image/svg+xml' | 'image/webp' };

export function createInstalledPets(folders: Pick<PetFolders, 'getPetDir' | 'readInPlace'>): InstalledPets {
  const { getPetDir, readInPlace } = folders;

  /**
   * By their files. Pets are drawn anew with each thing that their agents do, so whatever looks at these files then does it at
   * once: handing it to another thread wakes that one several times, and takes longer.
   */
  const known = new Map<string, { edition: string; pet: PetMetadata }>();

  const readInstalledPetMetadata = (petId: string, source?: PetSource): Promise<PetMetadata> =>
    readInPlace(petId, async () => {
      // The key is the whole path, so a personal pet and a team's pet of the same id keep separate
      // entries.
      const path = join(getPetDir(petId, source), 'pet.json');
      const { ino, size, mtimeMs, ctimeMs } = lstatSync(path);
      // A file that is replaced or rewritten differs in at least one of these. They are taken
      // before the bytes are read: if the file changes in between, the new content is kept under
      // the old edition, and the next call reads it again.
      const edition = [ino, size, mtimeMs, ctimeMs].join();
      const last = known.get(path);
      // Callers share this object, so none may change it.
      if (last?.edition === edition) return last.pet;
      const bytes = await readBoundedRegularFile(path, maxCodexPetJsonBytes, 'Installed pet metadata');
      // A file that fails here is not remembered, so the next call judges it anew.
      const pet = validateCodexPetMetadata(JSON.parse(new TextDecoder().decode(bytes)), petId);
      known.set(path, { edition, pet });
      return pet;
    });

  return {
    readInstalledPetMetadata,
    readInstalledPetSpriteLayout: (petId, source) =>
      readInPlace(petId, async () => {
        const pet = await readInstalledPetMetadata(petId, source);
        const { mtimeMs } = statSync(join(getPetDir(petId, source), pet.spritesheetPath));
        // The edition follows the base atlas alone; a changed outfit file leaves it as it was.
        return { ...getCodexPetSpriteLayout(pet), edition: Math.round(mtimeMs) };
      }),

    readInstalledPetSpritesheet: (petId, source, outfitId = defaultOutfitId) =>
      readInPlace(petId, async () => {
        const pet = await readInstalledPetMetadata(petId, source);
        const folder = getPetDir(petId, source);
        // Looks only at the names of the base files. A declared outfit whose file is gone fails
        // later, when it is read.
        await assertPetSpritesheetFiles(folder, pet);
        const outfit = outfitId === defaultOutfitId ? undefined : findOutfit(pet, outfitId);
        const path = outfit?.spritesheetPath ?? pet.spritesheetPath;
        // An outfit's format comes from its own ending: a pet with a WebP base may wear an SVG
        // outfit, which is then measured by the pet's version.
        const format = outfit ? getOutfitAtlasFormat(outfit) : pet.spritesheetPath;
        const bytes = await readBoundedRegularFile(join(folder, path), maxCodexSpritesheetBytes, path);
        if (format === 'spritesheet.svg')
          await validateCodexPetSpritesheet(bytes, withAtlasFormat(pet, format));
        return { bytes, mimeType: petSpritesheetMimeType(path) };
      }),
  };
}

/**
 * A pet without a wardrobe ends in the same error as one that lacks this outfit.
 */
function findOutfit(pet: PetMetadata, outfitId: string) {
  const outfit = pet.wardrobe?.outfits.find(({ id }) => id === outfitId);
  if (!outfit) throw new Error(`Installed pet has no outfit: ${outfitId}`);
  return outfit;
}
