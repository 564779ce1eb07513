/**
 * Pets that an earlier version imported may lack the mark of their atlas's second layout, and then play the wrong rows.
 * They get it back when their atlas is still the very one in the folder that they came from.
 */

import { lstat, realpath } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import type { InstalledPet } from '../../../protocol/state';
import { readBoundedRegularFile, replaceFileInBackground } from '../../files';
import {
  getCodexPetSpriteLayout,
  isSafePetId,
  maxCodexSpritesheetBytes,
  type PetMetadata,
  validateCodexPetMetadata,
  validateCodexPetSpritesheet,
} from '../../pets';
import { readPetJson } from '../pet-package';

type MigrationSkipReason =
  | 'invalid-pet-id'
  | 'local-unavailable'
  | 'local-manifest-invalid'
  | 'already-current'
  | 'source-path-mismatch'
  | 'source-unavailable'
  | 'source-manifest-invalid'
  | 'source-not-v2'
  | 'local-atlas-invalid'
  | 'atlas-hash-mismatch'
  | 'repair-failed';

/**
 * Covers only pets that came from Codex: each has one entry, and repaired plus skipped is the
 * number of entries. Pets from elsewhere count as neither.
 */
export interface LegacyCodexV2MigrationResult {
  repaired: number;
  skipped: number;
  entries: MigrationEntry[];
}

type MigrationEntry =
  { id: string; status: 'repaired' } | { id: string; status: 'skipped'; reason: MigrationSkipReason };

interface MigrationFolders {
  codexPetsRoot: string;
  installedPetsRoot: string;
}

/**
 * Carries the reason for a failed check up to the loop over the pets, with the underlying error as
 * its cause.
 */
class SkipMigration extends Error {
  constructor(
    readonly reason: MigrationSkipReason,
    options?: ErrorOptions,
  ) {
    super(reason, options);
  }
}

export async function migrateLegacyCodexV2Imports(
  pets: readonly InstalledPet[],
  folders: MigrationFolders,
): Promise<LegacyCodexV2MigrationResult> {
  const entries: MigrationEntry[] = [];
  for (const pet of pets) {
    if (pet.source?.kind !== 'codex') continue;
    try {
      await repairImport(pet.id, pet.source.path, folders);
      entries.push({ id: pet.id, status: 'repaired' });
    } catch (error) {
      // One pet's failure doesn't stop the others. An error without a reason of its own, such as a
      // failed write, counts as "repair-failed".
      const reason = error instanceof SkipMigration ? error.reason : 'repair-failed';
      entries.push({ id: pet.id, status: 'skipped', reason });
    }
  }
  const repaired = entries.filter(({ status }) => status === 'repaired').length;
  return { repaired, skipped: entries.length - repaired, entries };
}

/**
 * Returns only after the document was rewritten and read back. Any other end is a throw, and
 * nothing is written until all checks have passed.
 */
async function repairImport(petId: string, sourcePath: string, folders: MigrationFolders): Promise<void> {
  // The id becomes part of two paths below, so it is checked before the first of them is built.
  if (!isSafePetId(petId)) throw new SkipMigration('invalid-pet-id');
  const local = join(folders.installedPetsRoot, petId);
  await orSkip('local-unavailable', assertCanonicalChildDirectory(local));
  const installed = await orSkip('local-manifest-invalid', readMetadataRecord(local, petId));
  if (getCodexPetSpriteLayout(installed.pet).version === 2) throw new SkipMigration('already-current');

  const source = resolve(folders.codexPetsRoot, petId);
  // The recorded path must be the folder of the same id under the current Codex root. Any other
  // place is not even read.
  if (resolve(sourcePath) !== source) throw new SkipMigration('source-path-mismatch');
  await orSkip('source-unavailable', assertCanonicalChildDirectory(source));
  const original = await orSkip('source-manifest-invalid', readMetadataRecord(source, petId));
  if (original.pet.spriteVersionNumber !== 2) throw new SkipMigration('source-not-v2');

  const localAtlas = await orSkip('local-atlas-invalid', readAtlas(local, installed.pet));
  // Checked against the source's metadata, because the local document lacks the mark and would
  // describe the other layout.
  await orSkip('local-atlas-invalid', validateCodexPetSpritesheet(localAtlas, original.pet));
  const sourceAtlas = await orSkip('source-unavailable', readAtlas(source, original.pet));
  // Compares the bytes themselves, so a single appended byte is enough to skip the pet.
  if (!localAtlas.equals(sourceAtlas)) throw new SkipMigration('atlas-hash-mismatch');

  // Spreads the document as it was read rather than the validated metadata, so that fields unknown
  // to the validation survive and only the mark changes.
  await replaceFileInBackground(
    join(local, 'pet.json'),
    `${JSON.stringify({ ...installed.document, spriteVersionNumber: 2 }, null, 2)}\n`,
    { isSecret: true },
  );
  // Read back from the disk, so a pet counts as repaired only when its new document is valid and
  // holds the mark.
  const repaired = await readMetadataRecord(local, petId);
  if (repaired.pet.spriteVersionNumber !== 2) throw new SkipMigration('repair-failed');
}

/**
 * The step is already running when it arrives here; this only swaps its error for one with a
 * reason.
 */
async function orSkip<T>(reason: MigrationSkipReason, step: Promise<T>): Promise<T> {
  return step.catch(cause => {
    throw new SkipMigration(reason, { cause });
  });
}

/**
 * Gives the document twice: raw for writing it back, and validated for the checks.
 */
async function readMetadataRecord(
  folder: string,
  petId: string,
): Promise<{ document: object; pet: PetMetadata }> {
  const document = await readPetJson(folder);
  return { document: document as object, pet: validateCodexPetMetadata(document, petId) };
}

const readAtlas = (folder: string, { spritesheetPath }: PetMetadata) =>
  readBoundedRegularFile(join(folder, spritesheetPath), maxCodexSpritesheetBytes, spritesheetPath);

async function assertCanonicalChildDirectory(folder: string): Promise<void> {
  for (const path of [dirname(folder), folder]) {
    // lstat doesn't follow a link, so a linked folder is no directory here, and realpath also
    // finds links further up. Callers must therefore pass an absolute path in its canonical form.
    const isItself = (await lstat(path)).isDirectory() && (await realpath(path)) === path;
    if (!isItself) throw new Error(`${path} is not a folder of its own.`);
  }
}
