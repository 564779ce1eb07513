/**
 * Brings the pets folder back in order after a crash, before anything else touches it: finishes or undoes every
 * interrupted install that it can judge, keeps what it can't, sweeps up half-filled candidates, and ends removals.
 */
import { readdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { assertPrivateCanonicalDirectory, isMissing, pathExists } from '../../files';
import { messageOf } from '../../log';
import { petIdFromRemovedName, transactionRootName, trustedPetIdFromTransactionName } from '../../pets';
import { discardOwnedCandidate } from './candidates';
import {
  inspectTopology,
  readJournal,
  removeIfEmpty,
  removeTransaction,
  removeUnjournaledTransaction,
  type Transaction,
  validateMarkerDirectoryEntries,
  writeJournal,
} from './journal';
import {
  candidatePetIdFromBasename,
  isPromotedTopology,
  isStagingCandidateBasename,
  markerName,
  recoveryAction,
  stagingOwnerSuffix,
  stagingOwnershipPath,
} from './protocol';
import { finishRemovals } from './removal';
import { cleanupCommitted, digestOf, type ReadPetState, rollback } from './transaction';
import { createWarningSink, type OnPetInstallWarning, type Warn } from './warnings';

export interface PetInstallRecoveryOptions {
  petsRoot: string;
  /** The same question that the transactions asked before they changed the app state. */
  readState?: ReadPetState;
  onWarning?: OnPetInstallWarning;
}

/** What the sweep must leave alone, because a transaction that stays needs it. */
interface Kept {
  candidates: Set<string>;
  petIds: Set<string>;
}

export async function recoverPetInstallTransactions(options: PetInstallRecoveryOptions): Promise<void> {
  const warn = createWarningSink(options.onWarning);
  const kept: Kept = { candidates: new Set(), petIds: new Set() };
  let root: string;
  let names: string[];
  try {
    root = await assertPrivateCanonicalDirectory(options.petsRoot, 'pets root');
  } catch (error) {
    if (!isMissing(error)) warn(`Pet installation recovery skipped: ${messageOf(error)}.`);
    return;
  }
  const transactionRoot = join(root, transactionRootName);
  try {
    await assertPrivateCanonicalDirectory(transactionRoot, 'pet transaction root');
  } catch (error) {
    if (isMissing(error)) await sweep(root, kept, options, warn);
    else warn(`Pet installation recovery skipped: ${messageOf(error)}.`);
    return;
  }
  try {
    names = await readdir(transactionRoot);
  } catch (error) {
    warn(`Pet installation recovery could not inspect its transaction root: ${messageOf(error)}.`);
    return;
  }
  for (const [petId, folders] of groupByPet(names))
    await recoverPet(root, petId, folders, options, kept, warn);
  await removeIfEmpty(transactionRoot).catch(() => {});
  await sweep(root, kept, options, warn);
}

function groupByPet(names: string[]): Map<string, string[]> {
  const groups = new Map<string, string[]>();
  for (const name of names) {
    const petId = trustedPetIdFromTransactionName(name);
    if (petId !== undefined) groups.set(petId, [...(groups.get(petId) ?? []), name]);
  }
  return groups;
}

async function recoverPet(
  root: string,
  petId: string,
  folders: string[],
  { readState }: PetInstallRecoveryOptions,
  kept: Kept,
  warn: Warn,
): Promise<void> {
  const { transactions, unbegun, areReadable } = await readTransactions(root, petId, folders, warn);
  const finish = areReadable ? await planRecovery(petId, transactions, readState, warn) : undefined;
  if (finish) {
    for (const dir of unbegun)
      await removeUnjournaledTransaction(dir).catch(error =>
        warn(
          `Pet installation recovery preserved completed transaction directory ${basename(dir)}: ${messageOf(error)}.`,
        ),
      );
    await finish();
  } else {
    kept.petIds.add(petId);
  }
  for (const { dir, journal } of transactions)
    if (await pathExists(dir)) kept.candidates.add(journal.candidateBasename);
}

async function readTransactions(root: string, petId: string, folders: string[], warn: Warn) {
  const transactions: Transaction[] = [];
  const unbegun: string[] = [];
  let areReadable = true;
  for (const folder of folders) {
    const dir = join(root, transactionRootName, folder);
    try {
      if (await hasBegun(dir)) transactions.push({ root, dir, journal: await readJournal(root, dir) });
      else unbegun.push(dir);
    } catch (error) {
      areReadable = false;
      warnPreserved(dir, petId, error, warn);
    }
  }
  return { transactions, unbegun, areReadable };
}

/**
 * A transaction moves nothing before its first journal has its name, and nothing takes that name away before the end:
 * without a journal, the folder is a beginning or an end.
 */
async function hasBegun(dir: string): Promise<boolean> {
  await assertPrivateCanonicalDirectory(dir, 'pet transaction directory');
  await validateMarkerDirectoryEntries(dir, false);
  return pathExists(join(dir, markerName));
}

/** What brings the pet back in order, or none where nobody can tell. */
async function planRecovery(
  petId: string,
  transactions: Transaction[],
  readState: ReadPetState | undefined,
  warn: Warn,
): Promise<(() => Promise<void>) | undefined> {
  if (transactions.length > 1) {
    warn(
      `Pet installation recovery preserved all transactions for ${petId}: more than one journal exists for this pet.`,
    );
    return undefined;
  }
  const [transaction] = transactions;
  if (!transaction) return async () => {};
  try {
    const disk = await inspectTopology(transaction);
    if (readState && isPromotedTopology(transaction.journal, disk))
      await learnOutcome(transaction, readState);
    const finish = {
      cleanup: cleanupCommitted,
      remove: removeTransaction,
      rollback,
    }[recoveryAction(transaction.journal, disk)];
    return () => finish(transaction, warn);
  } catch (error) {
    warnPreserved(transaction.dir, petId, error, warn);
    return undefined;
  }
}

function warnPreserved(dir: string, petId: string, error: unknown, warn: Warn): void {
  warn(`Pet installation recovery preserved transaction ${basename(dir)} for ${petId}: ${messageOf(error)}.`);
}

/** A crash around the app state's change leaves the state alone to tell whether it was made. The journal keeps the answer. */
async function learnOutcome(transaction: Transaction, readState: ReadPetState): Promise<void> {
  const { dir, journal } = transaction;
  if (journal.phase !== 'state-mutating' || journal.mutationOutcome || !journal.stateBefore) return;
  const isUnchanged = digestOf(readState(journal.petId)) === journal.stateBefore;
  transaction.journal = { ...journal, mutationOutcome: isUnchanged ? 'rejected' : 'succeeded' };
  await writeJournal(dir, transaction.journal);
}

async function sweep(
  root: string,
  kept: Kept,
  { readState }: PetInstallRecoveryOptions,
  warn: Warn,
): Promise<void> {
  let names: string[];
  try {
    names = await readdir(root);
  } catch (error) {
    warn(`Pet installation recovery could not inspect staging candidates: ${messageOf(error)}.`);
    return;
  }
  await sweepStagingCandidates(root, names, kept, warn);
  const removed = names.filter(name => !kept.petIds.has(petIdFromRemovedName(name) ?? ''));
  if (readState) await finishRemovals(root, removed, readState, warn);
}

async function sweepStagingCandidates(root: string, names: string[], kept: Kept, warn: Warn): Promise<void> {
  // A candidate and its marker stand side by side.
  const candidates = new Set(names.map(name => name.replace(stagingOwnerSuffix, '')));
  for (const candidate of candidates) {
    if (!isStagingCandidateBasename(candidate) || kept.candidates.has(candidate)) continue;
    if (kept.petIds.has(candidatePetIdFromBasename(candidate) ?? '')) continue;
    try {
      // Without its marker nothing proves that the installer made the folder.
      if (await pathExists(stagingOwnershipPath(root, candidate)))
        await discardOwnedCandidate(join(root, candidate), root, 'owned pet staging candidate');
    } catch (error) {
      warn(`Pet installation recovery preserved staging candidate ${candidate}: ${messageOf(error)}.`);
    }
  }
}
