/**
 * The pets that the Codex agent keeps in the user's home folder: shown with a preview, and imported on request. Its
 * folder is only ever read.
 */
import { lstat, readdir, realpath } from 'node:fs/promises';
import { basename, dirname, join, resolve, sep } from 'node:path';
import { petSpritesheetMimeType } from '@burrowly/pet-package';
import type { CodexPetEntry, CodexPetsUiState } from '../../../protocol/catalog';
import type { AppState } from '../../../protocol/state';
import { readBoundedRegularFile } from '../../files';
import { messageOf } from '../../log';
import {
  assertPetSpritesheetFiles,
  assertSafePetId,
  getCodexPetSpriteLayout,
  maxCodexPets,
  maxCodexSpritesheetBytes,
  type PetMetadata,
  type PetSpritesheet,
  validateCodexPetMetadata,
  validateCodexPetSpritesheet,
} from '../../pets';
import type { CommitPet } from '../commit-pet';
import { copyPetPackage, readPetJson, validateExtractedPet } from '../pet-package';
import type { PetStateStore } from '../pet-state';
import { createPetInstallCandidate, discardOnFailure, withPetInstallLock } from '../transactions';
import { createCodexThumbnails } from './thumbnails';

export interface CodexPetsDeps {
  /** `.codex/pets` in the user's home folder. */
  codexPetsRoot: string;
  petsRoot: string;
  state: Pick<PetStateStore, 'installPetState'>;
  commitPet: CommitPet;
}

export interface CodexPets {
  /** Never fails: a folder that holds no sound pet is left out. */
  getCodexPetsUiState(): Promise<CodexPetsUiState>;
  /**
   * Unlike the listing, this and the import reject when the pet is missing or unsound.
   */
  readCodexPetSpritesheet(petId: string): Promise<PetSpritesheet>;
  importCodexPet(petId: string): Promise<AppState>;
}

export function createCodexPets({ codexPetsRoot, petsRoot, state, commitPet }: CodexPetsDeps): CodexPets {
  // Made once, so all listings of this instance share it.
  const drawThumbnail = createCodexThumbnails();

  return {
    async getCodexPetsUiState() {
      try {
        const root = await openCodexRoot(codexPetsRoot);
        // A link is not a directory to readdir, so linked and hidden folders drop out without a
        // complaint. Sorting before the cut makes it the same folders each time; broken ones still
        // use up places, since nothing has been read yet.
        const folders = (await readdir(root, { withFileTypes: true }))
          .filter(entry => entry.isDirectory() && !entry.name.startsWith('.'))
          .map(({ name }) => name)
          .sort((a, b) => a.localeCompare(b))
          .slice(0, maxCodexPets);
        const pets: CodexPetEntry[] = [];
        for (const name of folders) {
          // The catch logs and gives undefined, so one broken folder costs only its own entry.
          const pet = await readEntry(root, name).catch(error =>
            console.error(`Skipping invalid Codex pet at ${join(root, name)}.`, error),
          );
          if (pet) pets.push(pet);
        }
        // Sorted again, since the display names may order differently from the folder names.
        return { source: 'codex', pets: pets.sort((a, b) => a.displayName.localeCompare(b.displayName)) };
      } catch (error) {
        // Most people have no such folder.
        if ((error as NodeJS.ErrnoException).code === 'ENOENT') return { source: 'codex', pets: [] };
        // Reached when the root itself can't be used, for example because it is a link. The list
        // is then empty and the message goes along for the user interface.
        return { source: 'codex', pets: [], error: messageOf(error) || 'Codex pets unavailable.' };
      }
    },

    async readCodexPetSpritesheet(petId) {
      // Checked before the disk is touched, so an id such as "../moss" never becomes part of a
      // path.
      assertSafePetId(petId);
      const root = await openCodexRoot(codexPetsRoot);
      const pet = await readCodexPetMetadata(root, petId);
      const bytes = await readAtlas(join(root, petId), pet);
      return { bytes, mimeType: petSpritesheetMimeType(pet.spritesheetPath) };
    },

    async importCodexPet(petId) {
      assertSafePetId(petId);
      const root = await openCodexRoot(codexPetsRoot);
      const source = join(root, petId);
      const pet = await readCodexPetMetadata(root, petId);
      const { id, displayName, description } = pet;
      // Only the making of the candidate runs under this lock; the copy comes after it.
      const candidateDir = await withPetInstallLock(id, () => createPetInstallCandidate(petsRoot, id));
      // Until the commit starts, this step has to clear the candidate away when it fails. From
      // then on commitPet does so.
      await discardOnFailure(candidateDir, () => copyPetPackage(source, pet, candidateDir));
      return commitPet({
        petId: id,
        candidateDir,
        validateCandidate: validateExtractedPet,
        // The source is recorded as the resolved root plus the id. The migration of older imports
        // compares this very path before it repairs a pet.
        mutateState: () =>
          state.installPetState({ id, displayName, description, source: { kind: 'codex', path: source } }),
      });
    },
  };

  // Throws for an unsound pet, and the listing turns that into a gap.
  async function readEntry(root: string, petId: string): Promise<CodexPetEntry> {
    const pet = await readCodexPetMetadata(root, petId);
    const folder = join(root, petId);
    const spriteLayout = getCodexPetSpriteLayout(pet);
    // The atlas is handed over as a function, so it is read only if the thumbnail code asks for
    // it, and is then validated too.
    return {
      id: pet.id,
      displayName: pet.displayName,
      description: pet.description,
      preview: await drawThumbnail(join(folder, pet.spritesheetPath), spriteLayout, () =>
        readAtlas(folder, pet),
      ),
      spritesheet: `burrowly-codex://spritesheet/${encodeURIComponent(pet.id)}`,
      spriteLayout,
    };
  }
}

async function openCodexRoot(codexPetsRoot: string): Promise<string> {
  const root = resolve(codexPetsRoot);
  // lstat looks at the link itself, where stat would report the folder behind it.
  const stats = await lstat(root);
  if (stats.isSymbolicLink()) throw new Error('Codex pets root cannot be a symlink.');
  if (!stats.isDirectory()) throw new Error('Codex pets path is not a directory.');
  // The checks above see only the last part of the path. This one also refuses a link further up,
  // such as a linked ".codex".
  if ((await realpath(root)) !== root) throw new Error('Codex pets root path is not canonical.');
  return root;
}

/**
 * Finds the folder sound first, then its document, then the files that the document names. Each
 * step relies on the one before, and the listing, the reading and the import all pass through
 * here.
 */
async function readCodexPetMetadata(root: string, folderName: string): Promise<PetMetadata> {
  const folder = join(root, folderName);
  await assertCodexPetDirectory(root, folder);
  assertSafePetId(folderName);
  const pet = validateCodexPetMetadata(await readPetJson(folder), folderName);
  await assertPetSpritesheetFiles(folder, pet);
  return pet;
}

async function assertCodexPetDirectory(root: string, folder: string): Promise<void> {
  // The folder must lie directly in the root: for a name like "a/b" the parent would be "a". Names
  // with a leading dot are refused here as in the listing.
  if (dirname(folder) !== root || basename(folder).startsWith('.'))
    throw new Error('Resolved path escapes Codex pets directory.');
  const stats = await lstat(folder);
  if (stats.isSymbolicLink()) throw new Error('Codex pet directory cannot be a symlink.');
  if (!stats.isDirectory()) throw new Error('Codex pet path must be a directory.');
  // The separator matters: without it, a neighbour such as "pets-old" would pass as lying inside
  // "pets".
  if (!(await realpath(folder)).startsWith(root + sep))
    throw new Error('Codex pet directory escapes Codex pets root.');
}

async function readAtlas(folder: string, pet: PetMetadata): Promise<Buffer> {
  const name = pet.spritesheetPath;
  // The size limit applies while reading, before the bytes are decoded and compared with the pet's
  // metadata.
  const bytes = await readBoundedRegularFile(join(folder, name), maxCodexSpritesheetBytes, name);
  await validateCodexPetSpritesheet(bytes, pet);
  return bytes;
}
