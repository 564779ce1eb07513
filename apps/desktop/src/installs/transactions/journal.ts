/** A transaction's folder on the disk: its journal, the folders that the journal names, and its removal. */
import { readdir, readFile, rename, rmdir, unlink } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import {
  assertPrivateCanonicalDirectory,
  assertPrivateCanonicalFile,
  createPrivateDirectory,
  createPrivateFile,
  ensurePrivateDirectory,
  flush,
  inTurn,
  pathExists,
  unlessMissing,
} from '../../files';
import { messageOf } from '../../log';
import { transactionRootName } from '../../pets';
import {
  markerName,
  markerTempPattern,
  maxMarkerBytes,
  newToken,
  type PetInstallJournal,
  type PetInstallTopology,
  parseJournal,
  serializeJournal,
  validateJournal,
} from './protocol';
import type { Warn } from './warnings';

export interface Transaction {
  readonly root: string;
  readonly dir: string;
  /** The last one that was written. */
  journal: PetInstallJournal;
}

/** The three names that a pet's folder bears on its way. */
export function managedPaths({ root, journal }: Transaction) {
  return {
    final: join(root, journal.finalBasename),
    backup: join(root, journal.backupBasename),
    candidate: join(root, journal.candidateBasename),
  };
}

/** The pets share this folder, and whoever leaves it empty removes it: one at a time. */
const withTransactionRoot = <T>(operation: () => Promise<T>) => inTurn(transactionRootName, operation);

export function createTransactionFolder(root: string, petId: string): Promise<string> {
  return withTransactionRoot(async () => {
    const parent = await ensurePrivateDirectory(join(root, transactionRootName), 'pet transaction root');
    return createPrivateDirectory(join(parent, `tx-${petId}-${newToken()}`), 'pet transaction directory');
  });
}

/** Replaces the journal in one step; what it says about the disk must be on the disk already. */
export async function writeJournal(dir: string, journal: PetInstallJournal): Promise<void> {
  const text = serializeJournal(journal);
  const path = join(dir, markerName);
  const temporary = `${path}.tmp-${newToken()}`;
  try {
    await createPrivateFile(temporary, text, 'pet transaction marker temp');
    await rename(temporary, path);
  } catch (error) {
    if (await pathExists(temporary)) {
      await assertPrivateCanonicalFile(temporary, 'pet transaction marker temp cleanup');
      await unlink(temporary);
    }
    throw error;
  }
  await flush(dir);
  await assertPrivateCanonicalFile(path, 'pet transaction marker');
}

export async function readJournal(root: string, dir: string): Promise<PetInstallJournal> {
  const path = join(dir, markerName);
  const { size } = await assertPrivateCanonicalFile(path, 'pet transaction marker');
  if (size > maxMarkerBytes) throw new Error('Pet installation marker is too large.');
  return parseJournal(await readFile(path, 'utf8'), root, dir);
}

/** The journal's left-over temporaries. Fails on anything that a transaction doesn't put into its folder. */
export async function validateMarkerDirectoryEntries(
  dir: string,
  isJournalExpected = true,
): Promise<string[]> {
  const names = await readdir(dir);
  if (isJournalExpected && !names.includes(markerName)) throw new Error('pet transaction marker is missing');
  const temporaries = names.filter(name => name !== markerName);
  if (!temporaries.every(name => markerTempPattern.test(name)))
    throw new Error('transaction directory contains unknown entries');
  for (const name of temporaries)
    await assertPrivateCanonicalFile(join(dir, name), 'pet transaction marker temp');
  return temporaries;
}

/** Runs before anything that a journal names is looked at, moved or deleted. */
async function assertManagedNamePaths({ root, dir, journal }: Transaction): Promise<void> {
  validateJournal(journal, root, dir);
  await assertPrivateCanonicalDirectory(root, 'pets root');
}

export async function inspectTopology(transaction: Transaction): Promise<PetInstallTopology> {
  await assertManagedNamePaths(transaction);
  const { final, backup, candidate } = managedPaths(transaction);
  const stands = async (path: string, label: string) =>
    (await unlessMissing(assertPrivateCanonicalDirectory(path, label))) !== undefined;
  return {
    finalExists: await stands(final, 'existing pet'),
    backupExists: await stands(backup, 'pet backup'),
    candidateExists: await stands(candidate, 'pet candidate'),
  };
}

/** The end of a transaction. The moves and deletions before it must be on the disk, or nothing would finish them. */
export async function removeTransaction({ root, dir, journal }: Transaction, warn: Warn): Promise<void> {
  try {
    await flush(root);
    await assertPrivateCanonicalFile(join(dir, markerName), 'pet transaction marker');
    for (const name of await validateMarkerDirectoryEntries(dir)) await unlink(join(dir, name));
    await unlink(join(dir, markerName));
    await removeEmptyTransaction(dir);
  } catch (error) {
    warn(`Pet installation marker cleanup could not finish for ${journal.petId}: ${messageOf(error)}.`);
  }
}

/** Removes a folder without a journal: its transaction has moved nothing yet, or nothing is left to finish. */
export async function removeUnjournaledTransaction(dir: string): Promise<void> {
  await assertPrivateCanonicalDirectory(dir, 'pet transaction directory');
  for (const name of await validateMarkerDirectoryEntries(dir, false)) await unlink(join(dir, name));
  await removeEmptyTransaction(dir);
}

function removeEmptyTransaction(dir: string): Promise<void> {
  return withTransactionRoot(async () => {
    await assertPrivateCanonicalDirectory(dir, 'pet transaction directory');
    if ((await readdir(dir)).length > 0) throw new Error('transaction directory contains unknown entries');
    await rmdir(dir);
    await removeIfEmpty(dirname(dir));
  });
}

export async function removeIfEmpty(folder: string): Promise<void> {
  await rmdir(folder).catch(error => {
    if (!['ENOTEMPTY', 'EEXIST', 'ENOENT'].includes(error.code)) throw error;
  });
}
