/** Keeps everybody's hands off a pet whose last installation was neither finished nor undone. */
import { readdir } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { assertPrivateCanonicalDirectory, unlessMissing } from '../../files';
import { messageOf } from '../../log';
import { assertSafePetId, transactionRootName, trustedPetIdFromTransactionName } from '../../pets';
import { inspectTopology, readJournal, validateMarkerDirectoryEntries } from './journal';
import { assertPetLockId, isPromotedTopology, type PetInstallJournal } from './protocol';

export async function assertNoUnresolvedPetInstallTransaction(
  petsRoot: string,
  petId: string,
): Promise<void> {
  assertPetLockId(petId);
  if (petId === 'builtin') return;
  const root = resolve(petsRoot);
  const transactions = join(root, transactionRootName);
  const isThere = await unlessMissing(assertPrivateCanonicalDirectory(transactions, 'pet transaction root'));
  if (!isThere) return;
  for (const name of (await unlessMissing(readdir(transactions))) ?? [])
    if (trustedPetIdFromTransactionName(name) === petId) await assertResolved(root, name, petId);
}

async function assertResolved(root: string, name: string, petId: string): Promise<void> {
  const dir = join(root, transactionRootName, name);
  let journal: PetInstallJournal;
  try {
    await assertPrivateCanonicalDirectory(dir, 'pet transaction directory');
    if ((await readdir(dir)).length === 0) return;
    await validateMarkerDirectoryEntries(dir);
    journal = await readJournal(root, dir);
  } catch (error) {
    throw new Error(`Pet ${petId} has an unsafe installation journal (${name}): ${messageOf(error)}.`);
  }
  if (journal.phase === 'state-mutating' && journal.mutationOutcome === undefined) {
    const disk = await inspectTopology({ root, dir, journal }).catch(error => {
      throw new Error(
        `Pet ${petId} has an unsafe installation journal (${name}) that could not be inspected: ${messageOf(error)}.`,
      );
    });
    if (isPromotedTopology(journal, disk))
      throw new Error(
        `Pet ${petId} has an unresolved state-mutating installation journal (${name}); recover it before changing this pet.`,
      );
  }
  throw new Error(
    `Pet ${petId} has an unresolved installation transaction (${name}); recover it before changing this pet.`,
  );
}

/** Where the pet's folder stands or would stand, once nothing about it can lead elsewhere. */
export async function getCanonicalInstalledPetDir(petsRoot: string, petId: string): Promise<string> {
  assertSafePetId(petId);
  const root = await assertPrivateCanonicalDirectory(petsRoot, 'pets root');
  const folder = join(root, petId);
  await unlessMissing(assertPrivateCanonicalDirectory(folder, 'installed pet'));
  return folder;
}
