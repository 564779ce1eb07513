/** The private folders in which a pet is put together before it takes its place. */
import { lstat, readdir, readFile, realpath, rm, unlink } from 'node:fs/promises';
import { basename, dirname, join, resolve, sep } from 'node:path';
import {
  assertPrivateCanonicalDirectory,
  assertPrivateCanonicalFile,
  createPrivateDirectory,
  createPrivateFile,
  ensurePrivateDirectory,
  flush,
  pathExists,
} from '../../files';
import { messageOf } from '../../log';
import { assertSafePetId } from '../../pets';
import { assertNoUnresolvedPetInstallTransaction } from './fence';
import {
  candidatePrefix,
  isKnownCandidateBasename,
  maxMarkerBytes,
  newToken,
  parseStagingOwnershipMarker,
  serializeStagingOwnershipMarker,
  stagingOwnershipPath,
  zipImportCandidatePrefix,
} from './protocol';
import type { Warn } from './warnings';

export async function createPetInstallCandidate(petsRoot: string, petId: string): Promise<string> {
  assertSafePetId(petId);
  const root = await ensurePrivateDirectory(petsRoot, 'pets root');
  await assertNoUnresolvedPetInstallTransaction(root, petId);
  return createOwnedCandidate(root, candidatePrefix(petId), 'pet candidate');
}

/** For a ZIP, whose pet is known only once it is unpacked. */
export async function createPetInstallStagingCandidate(petsRoot: string): Promise<string> {
  const root = await ensurePrivateDirectory(petsRoot, 'pets root');
  return createOwnedCandidate(root, zipImportCandidatePrefix, 'pet install staging candidate');
}

async function createOwnedCandidate(root: string, prefix: string, label: string): Promise<string> {
  const name = prefix + newToken();
  const marker = stagingOwnershipPath(root, name);
  try {
    // The marker comes first: a candidate without one is never swept away.
    await createPrivateFile(marker, serializeStagingOwnershipMarker(name), 'pet staging ownership marker');
    return await createPrivateDirectory(join(root, name), label);
  } catch (error) {
    await rm(join(root, name), { recursive: true, force: true }).catch(() => {});
    await rm(marker, { force: true }).catch(() => {});
    throw error;
  }
}

export async function assertStagingOwnership(candidate: string, root: string): Promise<void> {
  const name = basename(candidate);
  const marker = stagingOwnershipPath(root, name);
  const { size } = await assertPrivateCanonicalFile(marker, 'pet staging ownership marker');
  if (size > maxMarkerBytes) throw new Error('Pet staging ownership marker is too large.');
  parseStagingOwnershipMarker(await readFile(marker, 'utf8'), name);
}

/** The journal protects the candidate from here on; its marker would only let a later start sweep it away. */
export async function removeStagingOwnershipMarker(
  candidate: string,
  root: string,
  warn: Warn,
): Promise<void> {
  const marker = stagingOwnershipPath(root, basename(candidate));
  try {
    if (!(await pathExists(marker))) return;
    await assertStagingOwnership(candidate, root);
    await unlink(marker);
  } catch (error) {
    warn(`Pet installation staging ownership handoff could not finish: ${messageOf(error)}.`);
  }
}

/**
 * For whoever fills a candidate and hands it on. One that a transaction took over is left to it, and what can't be
 * deleted to the next start.
 */
export async function discardOnFailure<T>(candidate: string, operation: () => Promise<T>): Promise<T> {
  try {
    return await operation();
  } catch (error) {
    await discardCandidate(candidate);
    throw error;
  }
}

export const discardCandidate = (candidate: string): Promise<void> =>
  discardOwnedCandidate(candidate, dirname(candidate), 'pet candidate').catch(() => {});

/** Deletes a candidate that the installer provably made, and the proof after it. */
export async function discardOwnedCandidate(candidate: string, root: string, label: string): Promise<void> {
  const marker = stagingOwnershipPath(root, basename(candidate));
  if (await pathExists(candidate)) {
    await assertStagingOwnership(candidate, root);
    await assertPrivateCanonicalDirectory(candidate, label);
    await rm(candidate, { recursive: true });
    await flush(root);
  } else {
    // A crash may have cut the marker short. Without a candidate it proves nothing anyway.
    await assertPrivateCanonicalFile(marker, 'pet staging ownership marker');
  }
  await unlink(marker);
}

/** The candidate's path, if it may become this pet. */
export async function assertCandidate(root: string, candidateDir: string, petId: string): Promise<string> {
  const candidate = resolve(candidateDir);
  if (dirname(candidate) !== root || candidate === root)
    throw new Error('Pet install candidate must be a direct child of the pets root.');
  if (!isKnownCandidateBasename(basename(candidate), petId))
    throw new Error('Pet install candidate name is not a known private transaction path.');
  return assertPrivateCanonicalDirectory(candidate, 'pet candidate');
}

/** Folders and regular files only, all of them really inside the pets folder. */
export async function validateCandidateTree(folder: string, root: string): Promise<void> {
  for (const name of await readdir(folder)) {
    const path = join(folder, name);
    const stats = await lstat(path);
    if (stats.isSymbolicLink()) throw new Error('Pet install candidate cannot contain symlinks.');
    if ((await realpath(path)) !== path || !path.startsWith(root + sep))
      throw new Error('Pet install candidate escapes the pets root.');
    if (stats.isDirectory()) await validateCandidateTree(path, root);
    else if (!stats.isFile()) throw new Error('Pet install candidate contains a non-regular file.');
  }
}
