/**
 * Brings pets into the user's pet folder and takes them out again. Each package is put together in a private candidate
 * folder, checked there, and handed to the install transaction.
 */
import { lstat, realpath } from 'node:fs/promises';
import { resolve } from 'node:path';
import type { AppState, InstalledPet } from '../../protocol/state';
import { ensurePrivateDirectory, readBoundedRegularFile } from '../files';
import { messageOf } from '../log';
import { assertSafePetId, builtInPet, type PetMetadata } from '../pets';
import type { Catalog } from './catalog/catalog';
import type { CommitPet } from './commit-pet';
import { downloadZip } from './download';
import { copyPetPackage, readPackageMetadata, unpackPet, validateExtractedPet } from './pet-package';
import type { PetStateStore } from './pet-state';
import {
  assertNoUnresolvedPetInstallTransaction,
  createPetInstallCandidate,
  createPetInstallStagingCandidate,
  discardOnFailure,
  getCanonicalInstalledPetDir,
  removePetFolder,
  withPetInstallLock,
} from './transactions';
import { maxZipBytes } from './zip/unpack';

export interface PetInstallerDeps {
  petsRoot: string;
  state: PetStateStore;
  commitPet: CommitPet;
  petRemoved(petId: string): void;
  catalog: Pick<Catalog, 'getCatalogPet' | 'readCatalogZip'>;
}

/**
 * What an install from a ZIP or folder came to. The id and name are those the package gives
 * itself, which the caller can't know beforehand; `state` is the one after the commit.
 */
export interface PetInstallResult {
  state: AppState;
  petId: string;
  displayName: string;
}

export interface PetInstaller {
  installPet(petId: string): Promise<AppState>;
  /** Exchanges a pet of the catalog for its package with outfits. */
  installPetWardrobe(petId: string): Promise<AppState>;
  installPetFromZipBufferWithResult(bytes: Buffer): Promise<PetInstallResult>;
  installPetFromZipFileWithResult(zipPath: string): Promise<PetInstallResult>;
  installPetFromZipFile(zipPath: string): Promise<AppState>;
  installPetFromZipUrlWithResult(
    zipUrl: string,
    options: { maxBytes: number; validateUrl(url: string): void },
  ): Promise<PetInstallResult>;
  installPetFromFolderWithResult(folderPath: string): Promise<PetInstallResult>;
  installPetFromFolder(folderPath: string): Promise<AppState>;
  removePet(petId: string): Promise<AppState>;
  setDefaultInstalledPet(petId: string): Promise<AppState>;
}

/**
 * Pets take one of two ways. For the catalog the id is known at the start, so its lock is held
 * from the first check to the commit. A ZIP or folder tells its id only once it is read, so
 * `installCandidate` takes the id from the finished candidate and leaves the rest to `commitPet`.
 */
export function createPetInstaller(deps: PetInstallerDeps): PetInstaller {
  const { petsRoot, state, commitPet, catalog } = deps;

  // The methods call one another through this constant instead of `this`, so they still work when
  // taken off the object or passed on as callbacks, as happens below.
  const installer: PetInstaller = {
    async installPet(petId) {
      assertSafePetId(petId);
      return withPetInstallLock(petId, async () => {
        await assertNoUnresolvedPetInstallTransaction(petsRoot, petId);
        // Asked under the lock: of two installs of one pet at the same time, the second waits and
        // then finds the pet here.
        if (findPet(petId)) throw new Error(`Pet is already installed: ${petId}`);
        const entry = await catalog.getCatalogPet(petId);
        // The package with outfits goes first, so a pet that has them in the catalog gets them at
        // once.
        const zip = entry.wardrobeZip ?? entry.zip;
        return installFromCatalog(petId, zip, {
          assertPackage(pet) {
            // The files are committed under `petId` and the record is written under `entry.id`. If
            // either id differed, folder and record would no longer belong together.
            if (pet.id !== petId || entry.id !== petId)
              throw new Error('Catalog pet package id does not match the requested pet.');
          },
          // Name and description are the catalog's, not those in the package.
          mutateState: () =>
            state.installPetState({
              id: entry.id,
              displayName: entry.displayName,
              description: entry.description,
              source: { catalogVersion: 2, zip, preview: entry.preview },
            }),
        });
      });
    },

    async installPetWardrobe(petId) {
      assertSafePetId(petId);
      return withPetInstallLock(petId, async () => {
        await assertNoUnresolvedPetInstallTransaction(petsRoot, petId);
        const installed = findPet(petId);
        if (!installed) throw new Error(`Pet is not installed: ${petId}`);
        // A pet from a ZIP, a folder or a team may share its id with one in the catalog and be
        // another pet altogether. It must not be overwritten by the catalog's package.
        if (installed.source?.kind !== 'catalog')
          throw new Error('Only pets installed from the catalog can get outfits from the catalog.');
        const { wardrobeZip, preview } = await catalog.getCatalogPet(petId);
        // There is no falling back to the plain `zip`: that would exchange the pet and bring no
        // outfits.
        if (!wardrobeZip) throw new Error('This pet has no outfits in the catalog.');
        return installFromCatalog(petId, wardrobeZip, {
          assertPackage(pet) {
            if (pet.id !== petId)
              throw new Error('Catalog wardrobe package id does not match the installed pet.');
            if (!pet.wardrobe) throw new Error('Catalog wardrobe package does not contain a wardrobe.');
          },
          // The pet keeps the name and description it was recorded with, even if the catalog has
          // changed them since. The source now points to the package with outfits.
          mutateState: () =>
            state.upsertPetState({
              id: petId,
              displayName: installed.displayName,
              description: installed.description,
              source: { catalogVersion: 2, zip: wardrobeZip, preview },
            }),
        });
      });
    },

    // The id is still inside the ZIP, so it is unpacked into a staging candidate that needs none.
    installPetFromZipBufferWithResult: bytes =>
      unpackPet(bytes, () => createPetInstallStagingCandidate(petsRoot)).then(installCandidate),

    installPetFromZipFileWithResult: zipPath =>
      readBoundedRegularFile(zipPath, maxZipBytes, 'pet zip').then(
        installer.installPetFromZipBufferWithResult,
      ),
    installPetFromZipFile: async zipPath => (await installer.installPetFromZipFileWithResult(zipPath)).state,

    // The caller can lower the limit but not raise it above `maxZipBytes`. The error handler is
    // the second argument of `then`, so it sees failures of the download and not those of the
    // install that follows.
    installPetFromZipUrlWithResult: (zipUrl, { maxBytes, validateUrl }) =>
      downloadZip(zipUrl, { maxBytes: Math.min(maxBytes, maxZipBytes), validateUrl }).then(
        installer.installPetFromZipBufferWithResult,
        error => {
          throw messageOf(error) === 'unexpected redirect'
            ? new Error('Zip download was redirected.')
            : error;
        },
      ),

    async installPetFromFolderWithResult(folderPath) {
      const source = await assertPetFolder(folderPath);
      // Read ahead of the copy, because the lock and the candidate folder both need the id.
      const pet = await readPackageMetadata(source);
      // In turn with other installs of this pet: one that is under way would look like one that a crash cut short.
      const candidateDir = await withPetInstallLock(pet.id, () =>
        createPetInstallCandidate(petsRoot, pet.id),
      );
      // Copying happens outside the lock, so a large folder doesn't hold up other work on this
      // pet.
      await discardOnFailure(candidateDir, () => copyPetPackage(source, pet, candidateDir));
      return installCandidate(candidateDir);
    },
    installPetFromFolder: async folderPath =>
      (await installer.installPetFromFolderWithResult(folderPath)).state,

    async removePet(petId) {
      return withPetInstallLock(petId, async () => {
        if (petId === builtInPet.id) throw new Error('Built-in pet cannot be removed.');
        await ensurePrivateDirectory(petsRoot, 'pets root');
        await assertNoUnresolvedPetInstallTransaction(petsRoot, petId);
        const folder = await getCanonicalInstalledPetDir(petsRoot, petId);
        let isGone = false;
        // Handed to `removePetFolder` to be called in its course. `isGone` is set after
        // `removePetState` returns, so if the state refuses, nobody is told that the pet is gone.
        // The `finally` below leaves the result or the error as it is.
        const forget = () => {
          const newState = state.removePetState(petId);
          isGone = true;
          return newState;
        };
        // Also where its files can't be deleted.
        return removePetFolder(folder, petId, forget).finally(() => isGone && deps.petRemoved(petId));
      });
    },

    async setDefaultInstalledPet(petId) {
      // The built-in pet can't be installed or removed here, so there is no transaction to wait
      // for or to check.
      if (petId === builtInPet.id) return state.setDefaultPet(petId);
      return withPetInstallLock(petId, async () => {
        await assertNoUnresolvedPetInstallTransaction(petsRoot, petId);
        return state.setDefaultPet(petId);
      });
    },
  };
  return installer;

  // The caller must hold the lock of `petId`; `lockAlreadyHeld` passes that on to `commitPet`. The
  // two callbacks are where a first install and an exchange for outfits differ.
  async function installFromCatalog(
    petId: string,
    zip: string,
    { assertPackage, mutateState }: { assertPackage(pet: PetMetadata): void; mutateState(): AppState },
  ): Promise<AppState> {
    // The ZIP is read first: if that fails, no candidate folder has been made yet.
    const candidateDir = await catalog
      .readCatalogZip(zip)
      .then(bytes => unpackPet(bytes, () => createPetInstallCandidate(petsRoot, petId)));
    return commitPet({
      petId,
      candidateDir,
      lockAlreadyHeld: true,
      // The general checks come first, and `assertPackage` gets the metadata they return. If it
      // throws, the candidate counts as invalid.
      validateCandidate: async folder => assertPackage(await validateExtractedPet(folder)),
      mutateState,
    });
  }

  /** In place of the pet of that id, if there is one. */
  async function installCandidate(candidateDir: string): Promise<PetInstallResult> {
    // The id comes from the files that will be installed, not from the place they were copied
    // from. A candidate without readable metadata is discarded here, as `commitPet` doesn't know
    // of it yet.
    const { id, displayName, description } = await discardOnFailure(candidateDir, () =>
      readPackageMetadata(candidateDir),
    );
    const newState = await commitPet({
      petId: id,
      candidateDir,
      validateCandidate: validateExtractedPet,
      // Looks at the record at the moment of the commit, since the pet may have become a team's
      // while its package was being unpacked or copied.
      mutateState() {
        if (findPet(id)?.source?.kind === 'team')
          throw new Error('Team pets can only be replaced by organization policy.');
        return state.upsertPetState({ id, displayName, description });
      },
    });
    return { state: newState, petId: id, displayName };
  }

  // Takes a new snapshot on each call. An answer from before an `await` may be out of date after
  // it.
  function findPet(petId: string): InstalledPet | undefined {
    return state.getAppStateSnapshot().pets.installed.find(({ id }) => id === petId);
  }
}

/** No link anywhere on the way: what is looked at is what gets copied. */
async function assertPetFolder(folderPath: string): Promise<string> {
  // Makes the path absolute and drops `..` and a slash at the end, so `/a/b/../fern/` becomes
  // `/a/fern`. Without that, the comparison with `realpath` would refuse harmless spellings.
  const folder = resolve(folderPath);
  const stats = await lstat(folder);
  if (stats.isSymbolicLink()) throw new Error('Pet folder cannot be a symlink.');
  if (!stats.isDirectory()) throw new Error('Pet folder must be a directory.');
  // `lstat` notices a link in the last part of the path alone. One further up shows here, because
  // the real path then differs.
  if ((await realpath(folder)) !== folder) throw new Error('Pet folder path is not canonical.');
  return folder;
}
