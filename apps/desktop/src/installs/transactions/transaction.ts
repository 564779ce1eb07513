/**
 * The one way in which a pet's folder is made or replaced: the old one steps aside, the new one takes its name, the app
 * state learns of it, and a journal tells of every step, so that a start after a crash can finish or undo it.
 */
import { createHash } from 'node:crypto';
import { rename } from 'node:fs/promises';
import { join } from 'node:path';
import {
  assertPrivateCanonicalDirectory,
  ensurePrivateDirectory,
  flush,
  flushTree,
  pathExists,
  removeManagedDirectory,
  unlessMissing,
} from '../../files';
import { messageOf } from '../../log';
import { assertSafePetId } from '../../pets';
import {
  assertCandidate,
  assertStagingOwnership,
  discardOwnedCandidate,
  removeStagingOwnershipMarker,
  validateCandidateTree,
} from './candidates';
import { assertNoUnresolvedPetInstallTransaction } from './fence';
import {
  createTransactionFolder,
  inspectTopology,
  managedPaths,
  removeTransaction,
  removeUnjournaledTransaction,
  type Transaction,
  writeJournal,
} from './journal';
import { withPetInstallLock } from './lock';
import {
  backupPrefix,
  type MutationOutcome,
  newToken,
  type PetInstallJournal,
  type PetInstallPhase,
} from './protocol';
import { createWarningSink, type OnPetInstallWarning, type Warn } from './warnings';

export interface PetInstallTransactionOptions<R> {
  petsRoot: string;
  petId: string;
  /** A filled candidate folder of this pet. The transaction takes it over. */
  candidateDir: string;
  /** The caller's last look at the candidate, before anything is moved. */
  validateCandidate?: (candidate: string) => Promise<unknown>;
  /**
   * Stores the pet in the app state, before it returns. Throwing means that nothing was changed, unless the error
   * says `transactionStateUncertain`.
   */
  mutateState: () => R;
  /** What the app state holds for this pet. A start after a crash compares it, to learn whether it was changed. */
  readState?: ReadPetState;
  /** The caller holds this pet's lock. */
  lockAlreadyHeld?: boolean;
  onWarning?: OnPetInstallWarning;
  /** Lets a test make a journal write fail. */
  journalWriteFailure?: (phase: PetInstallPhase, outcome?: MutationOutcome) => Error | undefined;
}

export type ReadPetState = (petId: string) => unknown;

/** The app state may or may not hold the change, so that neither keeping nor undoing the install would be right. */
export class PetInstallStateMutationUncertainError extends Error {
  override name = 'PetInstallStateMutationUncertainError';
  readonly transactionStateUncertain = true;

  constructor(message = 'Pet installation state mutation outcome is uncertain.') {
    super(message);
  }
}

export async function runPetInstallTransaction<R>(options: PetInstallTransactionOptions<R>): Promise<R> {
  assertSafePetId(options.petId);
  return options.lockAlreadyHeld
    ? install(options)
    : withPetInstallLock(options.petId, () => install(options));
}

async function install<R>(options: PetInstallTransactionOptions<R>): Promise<R> {
  const { petId } = options;
  const warn = createWarningSink(options.onWarning, petId);
  const root = await ensurePrivateDirectory(options.petsRoot, 'pets root');
  await assertNoUnresolvedPetInstallTransaction(root, petId);
  const candidate = await assertCandidate(root, options.candidateDir, petId);
  try {
    await assertStagingOwnership(candidate, root);
    await unlessMissing(assertPrivateCanonicalDirectory(join(root, petId), 'existing pet'));
    await validateCandidateTree(candidate, root);
    await options.validateCandidate?.(candidate);
    await flushTree(candidate);

    const transaction = await begin(options, root, candidate, warn);
    await promote(transaction, options, warn);
    return await changeState(transaction, options, warn);
  } catch (error) {
    await cleanUpCandidate(candidate, root, warn);
    throw error;
  }
}

/** From its first journal on, the transaction protects the candidate, and its ownership marker has served. */
async function begin(
  options: PetInstallTransactionOptions<unknown>,
  root: string,
  candidate: string,
  warn: Warn,
): Promise<Transaction> {
  const { petId } = options;
  const dir = await createTransactionFolder(root, petId);
  const journal: PetInstallJournal = {
    version: 1,
    phase: 'prepared',
    petId,
    finalBasename: petId,
    candidateBasename: candidate.slice(root.length + 1),
    backupBasename: backupPrefix(petId) + newToken(),
    hadFinal: await pathExists(join(root, petId)),
  };
  const transaction = { root, dir, journal };
  try {
    await record(transaction, options, {});
  } catch (error) {
    await removeUnjournaledTransaction(dir).catch(trouble =>
      warn(`Pet installation unjournaled transaction cleanup could not finish: ${messageOf(trouble)}.`),
    );
    throw error;
  }
  await removeStagingOwnershipMarker(candidate, root, warn);
  return transaction;
}

async function promote(
  transaction: Transaction,
  options: PetInstallTransactionOptions<unknown>,
  warn: Warn,
): Promise<void> {
  const { root, journal } = transaction;
  const { final, backup, candidate } = managedPaths(transaction);
  try {
    if (journal.hadFinal) {
      await move(final, backup, root);
      await record(transaction, options, { phase: 'backup-created' });
    }
    await move(candidate, final, root);
    await record(transaction, options, { phase: 'promoted' });
    const stateBefore = options.readState && digestOf(options.readState(options.petId));
    await record(transaction, options, { phase: 'state-mutating', ...(stateBefore && { stateBefore }) });
  } catch (error) {
    await rollback(transaction, warn);
    throw error;
  }
}

async function changeState<R>(
  transaction: Transaction,
  options: PetInstallTransactionOptions<R>,
  warn: Warn,
): Promise<R> {
  const tryToRecord = (changes: Partial<PetInstallJournal>, trouble: string) =>
    record(transaction, options, changes).catch(error => warn(`${trouble}: ${messageOf(error)}.`));
  let result: R;
  try {
    result = options.mutateState();
    refuseThenable(result);
  } catch (error) {
    if (isUncertain(error)) {
      await tryToRecord(
        { mutationOutcome: 'uncertain' },
        'Pet installation uncertain state journal could not be recorded',
      );
      warn('Pet installation state mutation is uncertain; preserving transaction assets.');
    } else {
      const rejected = { phase: 'promoted', mutationOutcome: 'rejected' } as const;
      await tryToRecord(rejected, 'Pet installation rollback journal could not be recorded');
      await rollback({ ...transaction, journal: { ...transaction.journal, ...rejected } }, warn);
    }
    throw error;
  }
  await record(transaction, options, { mutationOutcome: 'succeeded' })
    .then(() => record(transaction, options, { phase: 'committed' }))
    .catch(error =>
      warn(`Pet installation committed but its journal could not be finalized: ${messageOf(error)}.`),
    );
  await cleanupCommitted(transaction, warn);
  return result;
}

async function record(
  transaction: Transaction,
  { journalWriteFailure }: Pick<PetInstallTransactionOptions<unknown>, 'journalWriteFailure'>,
  changes: Partial<PetInstallJournal>,
): Promise<void> {
  const journal = { ...transaction.journal, ...changes };
  const failure = journalWriteFailure?.(journal.phase, journal.mutationOutcome);
  if (failure) throw failure;
  await writeJournal(transaction.dir, journal);
  transaction.journal = journal;
}

async function move(from: string, to: string, root: string): Promise<void> {
  await rename(from, to);
  await flush(root);
}

/** Tells one state of a pet's record from another. */
export function digestOf(state: unknown): string {
  return createHash('sha256')
    .update(JSON.stringify(state ?? null))
    .digest('hex');
}

function refuseThenable(result: unknown): void {
  const then = (result as PromiseLike<unknown> | undefined)?.then;
  if (typeof then !== 'function') return;
  Promise.resolve(result).catch(() => {});
  throw new PetInstallStateMutationUncertainError(
    'mutateState must return synchronously; its thenable result makes the state mutation outcome uncertain.',
  );
}

function isUncertain(error: unknown): boolean {
  return (error as PetInstallStateMutationUncertainError | undefined)?.transactionStateUncertain === true;
}

/** Puts back what stood there before. Whatever can't be undone stays, with its journal, for the next start. */
export async function rollback(transaction: Transaction, warn: Warn): Promise<void> {
  const { root, journal } = transaction;
  const { final, backup, candidate } = managedPaths(transaction);
  try {
    const { finalExists, backupExists, candidateExists } = await inspectTopology(transaction);
    // A candidate that still has its own name took nobody's place: what stands there came from somewhere else since.
    const isPromoted = finalExists && !candidateExists;
    if (journal.hadFinal) {
      if (backupExists && isPromoted) await removeManagedDirectory(final, root, 'rollback candidate final');
      else if (backupExists && finalExists) throw new Error('another pet has taken the place of the old one');
      if (await pathExists(backup)) await rename(backup, final);
      else if (!(await pathExists(final))) throw new Error('old pet backup is missing');
    } else if (isPromoted) {
      await removeManagedDirectory(final, root, 'rollback first-install final');
    }
    if (candidateExists) await removeManagedDirectory(candidate, root, 'rollback candidate');
  } catch (error) {
    warn(`Pet installation rollback preserved assets: ${messageOf(error)}.`);
    return;
  }
  await removeTransaction(transaction, warn);
}

export async function cleanupCommitted(transaction: Transaction, warn: Warn): Promise<void> {
  const { root } = transaction;
  const { backup, candidate } = managedPaths(transaction);
  try {
    const { finalExists, backupExists, candidateExists } = await inspectTopology(transaction);
    if (!finalExists) throw new Error('committed new pet final is missing');
    if (backupExists) await removeManagedDirectory(backup, root, 'committed backup cleanup');
    if (candidateExists) await removeManagedDirectory(candidate, root, 'committed candidate cleanup');
  } catch (error) {
    warn(`Pet installation cleanup could not finish; the new pet was retained: ${messageOf(error)}.`);
    return;
  }
  await removeTransaction(transaction, warn);
}

/** Only what the installer provably made, and never what a journal took over. */
async function cleanUpCandidate(candidate: string, root: string, warn: Warn): Promise<void> {
  try {
    if (await pathExists(candidate)) await discardOwnedCandidate(candidate, root, 'pet candidate');
  } catch (error) {
    warn(`Pet installation candidate cleanup could not finish: ${messageOf(error)}.`);
  }
}
