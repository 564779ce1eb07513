/** A pet's files on their way into a candidate folder, which must hold exactly one package in the end. */
import { writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { isRecord } from '../../protocol/check';
import { readBoundedRegularFile } from '../files';
import {
  assertSafePetId,
  maxCodexPetJsonBytes,
  maxCodexSpritesheetBytes,
  type PetMetadata,
  validateCodexPetMetadata,
  validatePetAtlases,
} from '../pets';
import { validateZipMagic } from './download';
import { discardOnFailure } from './transactions';
import { extractPetZip } from './zip/unpack';

/**
 * Into a new candidate folder. Nobody who calls this keeps the ZIP: its memory is free again while the pet is checked,
 * which takes longer and needs an atlas at a time.
 */
export async function unpackPet(bytes: Buffer, createCandidate: () => Promise<string>): Promise<string> {
  validateZipMagic(bytes);
  const candidateDir = await createCandidate();
  return discardOnFailure(candidateDir, async () => {
    await extractPetZip(bytes, candidateDir);
    return candidateDir;
  });
}

/** The package may name itself: the folder that it lies in is not its own. */
export async function readPackageMetadata(folder: string): Promise<PetMetadata> {
  const petJson = await readPetJson(folder);
  const ownId = isRecord(petJson) && typeof petJson.id === 'string' ? petJson.id : basename(folder);
  const pet = validateCodexPetMetadata(petJson, ownId);
  assertSafePetId(pet.id);
  return pet;
}

export async function readPetJson(folder: string): Promise<unknown> {
  const bytes = await readBoundedRegularFile(join(folder, 'pet.json'), maxCodexPetJsonBytes, 'pet.json');
  // Leaves out the byte-order mark with which some editors begin.
  return JSON.parse(new TextDecoder().decode(bytes));
}

/** The package's own files alone, one atlas in memory at a time. */
export async function copyPetPackage(source: string, pet: PetMetadata, candidateDir: string): Promise<void> {
  await validatePetAtlases(source, pet, maxCodexSpritesheetBytes, { copyTo: candidateDir });
  await writeFile(join(candidateDir, 'pet.json'), `${JSON.stringify(pet, null, 2)}\n`, {
    flag: 'wx',
    mode: 0o600,
  });
}

export async function validateExtractedPet(folder: string): Promise<PetMetadata> {
  const pet = await readPackageMetadata(folder);
  await validatePetAtlases(folder, pet, maxCodexSpritesheetBytes, { exactPackage: true });
  return pet;
}
