/** Finds the atlas that an installed pet wears now. */
import { statSync } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { PetSpritesheetName } from '@burrowly/pet-package';
import { isSystemFailure, readBoundedRegularFile } from '../../files';
import type { Log } from '../../log';
import {
  assertDecodable,
  assertPetSpritesheetFiles,
  getCodexPetSpriteLayout,
  getOutfitAtlasFormat,
  maxCodexSpritesheetBytes,
  type PetMetadata,
  type PetSpriteLayout,
  validateCodexPetSpritesheet,
  withAtlasFormat,
} from '../../pets';
import { pictureUrl } from './addresses';

export interface Atlas {
  url: string;
  layout: PetSpriteLayout;
  /** Changes with the picture. */
  cacheToken: string;
}

/** The picture itself is broken. */
export class UnreadableAtlas extends Error {}

/** Atlases that pages could not show, each with what a closer look found. */
export type DoubtedAtlases = Map<string, Promise<void>>;

export function doubtAtlas(doubted: DoubtedAtlases, url: string): void {
  if (doubted.has(url)) return;
  const look = readBoundedRegularFile(fileURLToPath(url), maxCodexSpritesheetBytes, 'spritesheet')
    .then(assertDecodable)
    .catch(cause => {
      // The next look may be luckier.
      if (isSystemFailure(cause)) doubted.delete(url);
      throw new UnreadableAtlas('Installed pet spritesheet is damaged.', { cause });
    });
  // Whoever renders the pet hears of it.
  look.catch(() => {});
  doubted.set(url, look);
}

/** Whoever copies a pet back takes a while, and half a picture is no damage. */
const settledAfterMs = 10_000;

/** Whether the pet's files were read as they are going to stay, and are of no use. */
export async function isBeyondHelp(folder: string, failure: unknown): Promise<boolean> {
  if (isSystemFailure(failure)) return false;
  try {
    const files = await readdir(folder);
    const times = await Promise.all(files.map(async name => (await stat(join(folder, name))).mtimeMs));
    return Math.max(...times) < Date.now() - settledAfterMs;
  } catch {
    return false;
  }
}

/** An outfit without a usable atlas is left in the wardrobe; a pet without a usable base atlas fails. */
export async function findRenderableAtlas(
  folder: string,
  pet: PetMetadata,
  outfitId: string,
  doubted: DoubtedAtlases,
  log: Log,
): Promise<Atlas> {
  await assertPetSpritesheetFiles(folder, pet);
  const outfit = pet.wardrobe?.outfits.find(({ id }) => id === outfitId);
  if (outfit)
    try {
      return await readAtlas(folder, pet, outfit.spritesheetPath, getOutfitAtlasFormat(outfit), doubted);
    } catch (error) {
      log.warn('pet.wardrobe', 'outfit atlas unavailable, wearing the default outfit', {
        petId: pet.id,
        outfitId,
        error: error instanceof Error ? error.message : String(error),
      });
    }
  return readAtlas(folder, pet, pet.spritesheetPath, pet.spritesheetPath, doubted);
}

/**
 * An SVG atlas can carry markup and is checked each time. Others were checked on installation, and are looked at again
 * only when a page could not show them.
 */
async function readAtlas(
  folder: string,
  pet: PetMetadata,
  relativePath: string,
  format: PetSpritesheetName,
  doubted: DoubtedAtlases,
): Promise<Atlas> {
  const path = join(folder, relativePath);
  const file = statSync(path);
  if (!file.isFile() || file.size === 0 || file.size > maxCodexSpritesheetBytes)
    throw new Error('Installed pet spritesheet is missing or too large.');
  const url = pictureUrl(path, file);
  if (format === 'spritesheet.svg') {
    const bytes = await readBoundedRegularFile(path, maxCodexSpritesheetBytes, relativePath);
    await validateCodexPetSpritesheet(bytes, withAtlasFormat(pet, format));
  } else await doubted.get(url);
  const layout = getCodexPetSpriteLayout(pet);
  const { x, y } = pet.gazeAnchor ?? { x: 'default', y: 'default' };
  return {
    url,
    layout,
    cacheToken: `${relativePath}:v${layout.version}:gaze${x},${y}:${file.mtimeMs}:${file.size}`,
  };
}
