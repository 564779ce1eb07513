/** The files of a pet's folder: which belong there, and whether its atlases are sound. */
import { readdirSync } from 'node:fs';
import { lstat, mkdir, readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { assertPetPackageFiles, type PetSpritesheetName } from '@burrowly/pet-package';
import type { PetOutfit } from '../../protocol/wardrobe';
import { readBoundedRegularFile } from '../files';
import { validateCodexPetOutfitSpritesheet, validateCodexPetSpritesheet } from './atlas-check';
import type { PetMetadata } from './metadata';
import { asPixels, secondsToJudge } from './svg-pixels';

const outfitsDirectoryName = 'outfits';
const packageFileNames = ['pet.json', 'spritesheet.webp', 'spritesheet.svg'];

/**
 * An installed pet's folder may hold other entries; an exact package holds `pet.json`, the base atlas and the atlases
 * of the declared outfits, and nothing else.
 */
export async function assertPetSpritesheetFiles(
  folder: string,
  pet: PetMetadata,
  exactPackage = false,
): Promise<void> {
  const entries = readdirSync(folder);
  const counted = exactPackage
    ? entries.filter(name => !(pet.wardrobe && name === outfitsDirectoryName))
    : entries.filter(name => packageFileNames.includes(name));
  assertPetPackageFiles(counted, pet.spritesheetPath);
  if (exactPackage && pet.wardrobe) await assertOutfitFiles(folder, pet.wardrobe.outfits);
}

async function assertOutfitFiles(folder: string, outfits: PetOutfit[]): Promise<void> {
  const directory = join(folder, outfitsDirectoryName);
  if (!(await lstat(directory)).isDirectory()) throw new Error('Pet outfits must be a directory.');
  const entries = await readdir(directory);
  const declared = outfits.map(({ spritesheetPath }) =>
    spritesheetPath.slice(outfitsDirectoryName.length + 1),
  );
  if (entries.length !== declared.length || entries.some(name => !declared.includes(name)))
    throw new Error('Pet outfits directory must contain exactly the outfit spritesheets listed in pet.json.');
}

/** The base atlas name whose rules an outfit's atlas follows. */
export const getOutfitAtlasFormat = ({ spritesheetPath }: PetOutfit): PetSpritesheetName =>
  spritesheetPath.endsWith('.svg') ? 'spritesheet.svg' : 'spritesheet.webp';

/**
 * Checks every atlas of a pet, one in memory at a time, and with `copyTo` writes it there. That folder must be new:
 * nothing in it is overwritten, and after a failure the caller throws it away.
 */
export async function validatePetAtlases(
  folder: string,
  pet: PetMetadata,
  maxBytes: number,
  { exactPackage = false, copyTo }: { exactPackage?: boolean; copyTo?: string } = {},
): Promise<void> {
  await assertPetSpritesheetFiles(folder, pet, exactPackage);
  const take = async (path: string, check: (bytes: Buffer) => Promise<void>) => {
    const bytes = await readBoundedRegularFile(join(folder, path), maxBytes, path);
    await check(bytes);
    // Once, before anybody is shown it.
    if (path.endsWith('.svg')) await asPixels(bytes, secondsToJudge);
    if (copyTo) await writeFile(join(copyTo, path), bytes, { flag: 'wx', mode: 0o600 });
  };

  await take(pet.spritesheetPath, bytes => validateCodexPetSpritesheet(bytes, pet));
  const outfits = pet.wardrobe?.outfits ?? [];
  if (copyTo && outfits.length > 0) await mkdir(join(copyTo, outfitsDirectoryName), { mode: 0o700 });
  for (const outfit of outfits)
    await take(outfit.spritesheetPath, bytes =>
      validateCodexPetOutfitSpritesheet(bytes, pet, getOutfitAtlasFormat(outfit)),
    );
}
