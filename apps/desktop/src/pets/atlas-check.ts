/** Whether an atlas is one: its format, its size, and that it decodes. */
import {
  getPetSpritesheetSpec,
  type PetSpritesheetName,
  PictureTooHeavy,
  validateSvgSpritesheet,
} from '@burrowly/pet-package';
import type { Metadata, SharpOptions } from 'sharp';
import type { PetMetadata } from './metadata';
import { pictureLibrary } from './picture-library';
import { isMadeOfPixels } from './svg-pixels';

/** Bounds the memory of a decode. */
const mostPixels = 50_000_000;

/** Of other formats than WebP, which nobody can decode smaller than they are: four times those of a usual atlas. */
const mostOtherPixels = 4 * 1536 * 1872;

const strict = { limitInputPixels: mostPixels, failOn: 'error' } as const;

/** What of a pet's metadata an atlas is measured by. The mere key `spriteVersionNumber` means version 2. */
export type PetAtlasFormat = Pick<PetMetadata, 'spriteVersionNumber' | 'spritesheetPath'>;

export const withAtlasFormat = (pet: PetAtlasFormat, format: PetSpritesheetName): PetAtlasFormat => ({
  ...(pet.spriteVersionNumber && { spriteVersionNumber: pet.spriteVersionNumber }),
  spritesheetPath: format,
});

export async function validateCodexPetSpritesheet(bytes: Uint8Array, pet: PetAtlasFormat): Promise<void> {
  const { version, spritesheetPath, width, height } = getPetSpritesheetSpec(pet);
  if (spritesheetPath === 'spritesheet.svg') return validateSvgSpritesheet(bytes, width, height);
  if (version === 1) return assertIsPicture(bytes);
  await assertDecodableWebpAtlas(bytes, { width, height, label: 'Codex V2 spritesheet', transparent: true });
}

/**
 * Version 1 atlases of other tools vary; they are shown as they are, if they are pictures at all. But a few bytes can
 * stand for one of a gigabyte.
 */
async function assertIsPicture(bytes: Uint8Array): Promise<void> {
  if (!isMadeOfPixels(bytes)) throw new Error('Codex spritesheet must be a picture.');
  const metadata = await readMetadata(bytes, { limitInputPixels: false }).catch(() => undefined);
  const most = metadata?.format === 'webp' ? mostPixels : mostOtherPixels;
  if (metadata && metadata.width * metadata.height > most)
    throw new PictureTooHeavy(`Codex spritesheet is too heavy to draw: it has more than ${most} pixels.`);
}

async function readMetadata(bytes: Uint8Array, options: SharpOptions): Promise<Metadata> {
  // A drawing would be read whole for it, whatever memory that takes.
  if (!isMadeOfPixels(bytes)) throw new Error('The atlas is no picture made of pixels.');
  const sharp = await pictureLibrary();
  return sharp(bytes, options).metadata();
}

/** An outfit is drawn over the base atlas's cells, so it must fit them in every version. */
export async function validateCodexPetOutfitSpritesheet(
  bytes: Uint8Array,
  pet: PetAtlasFormat,
  format: PetSpritesheetName,
): Promise<void> {
  const outfit = withAtlasFormat(pet, format);
  await validateCodexPetSpritesheet(bytes, outfit);
  const { version, width, height } = getPetSpritesheetSpec(outfit);
  if (version === 1 && format === 'spritesheet.webp')
    await assertDecodableWebpAtlas(bytes, { width, height, label: 'Outfit spritesheet', transparent: false });
}

async function assertDecodableWebpAtlas(
  bytes: Uint8Array,
  {
    width,
    height,
    label,
    transparent,
  }: { width: number; height: number; label: string; transparent: boolean },
): Promise<void> {
  const metadata = await readMetadata(bytes, { ...strict, animated: true }).catch(cause => {
    throw new Error(`${label} metadata is invalid.`, { cause });
  });
  if (metadata.format !== 'webp') throw new Error(`${label} must be WebP.`);
  if (transparent && !metadata.hasAlpha) throw new Error(`${label} must include transparency.`);
  if ((metadata.pages ?? 1) !== 1) throw new Error(`${label} must contain exactly one image.`);
  if (metadata.width !== width || metadata.height !== height)
    throw new Error(`${label} must be exactly ${width}x${height}.`);
  await assertDecodable(bytes).catch(cause => {
    throw new Error(`${label} must be fully decodable.`, { cause });
  });
}

export async function assertDecodable(bytes: Uint8Array): Promise<void> {
  await assertIsPicture(bytes);
  const sharp = await pictureLibrary();
  await sharp(bytes, strict).raw().toBuffer();
}
