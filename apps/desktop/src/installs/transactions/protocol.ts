/**
 * What an install transaction leaves on the disk: the names in the pets folder, the journal, and the decision that a
 * start after a crash takes from both. Touches no file.
 */
import { randomUUID } from 'node:crypto';
import { basename, dirname, join } from 'node:path';
import { isRecord } from '../../../protocol/check';
import { assertSafePetId, transactionRootName, trustedPetIdFromTransactionName } from '../../pets';

export const markerName = 'journal.json';
export const maxMarkerBytes = 16_384;
export const zipImportCandidatePrefix = '.burrowly-pet-candidate-__zip-import__-';
export const stagingOwnerSuffix = '.burrowly-pet-staging-owner.json';

const petIdPattern = /^[a-z0-9][a-z0-9_-]{0,63}$/;
export const markerTempPattern = /^journal\.json\.tmp-[a-f0-9]{32}$/;
const tokenPattern = /^[A-Za-z0-9_-]{6,64}$/;
const candidatePattern = /^\.burrowly-pet-candidate-([a-z0-9][a-z0-9_-]{0,63})-([A-Za-z0-9_-]{6,64})$/;
const digestPattern = /^[a-f0-9]{64}$/;

/** In the order in which a transaction passes them. */
const phases = ['prepared', 'backup-created', 'promoted', 'state-mutating', 'committed'] as const;
export type PetInstallPhase = (typeof phases)[number];

const mutationOutcomes = ['rejected', 'succeeded', 'uncertain'] as const;
export type MutationOutcome = (typeof mutationOutcomes)[number];

export interface PetInstallJournal {
  version: 1;
  phase: PetInstallPhase;
  petId: string;
  finalBasename: string;
  candidateBasename: string;
  backupBasename: string;
  hadFinal: boolean;
  /**
   * What the app state held for the pet before its change, as a digest. The change is stored and the journal written
   * one after the other, so that only the state itself can tell a later start which of them a crash allowed.
   */
  stateBefore?: string;
  mutationOutcome?: MutationOutcome;
}

export interface PetInstallTopology {
  finalExists: boolean;
  backupExists: boolean;
  candidateExists: boolean;
}

// Names

/** The built-in pet has no folder, but operations on it take their turn like those on every other. */
export function assertPetLockId(id: string): void {
  if (id !== 'builtin') assertSafePetId(id);
}

/** Makes a name unique. */
export const newToken = () => randomUUID().replaceAll('-', '');

export const candidatePrefix = (petId: string) => `.burrowly-pet-candidate-${petId}-`;
export const backupPrefix = (petId: string) => `.burrowly-pet-backup-${petId}-`;

/** A candidate that may become this pet: its own, or one unpacked before its `pet.json` was read. */
export function isKnownCandidateBasename(name: unknown, petId: string): boolean {
  return hasToken(name, candidatePrefix(petId)) || hasToken(name, zipImportCandidatePrefix);
}

export function isStagingCandidateBasename(name: string): boolean {
  return hasToken(name, zipImportCandidatePrefix) || candidatePetIdFromBasename(name) !== undefined;
}

export function candidatePetIdFromBasename(name: string): string | undefined {
  const petId = candidatePattern.exec(name)?.[1];
  return petId === 'builtin' ? undefined : petId;
}

function hasToken(name: unknown, prefix: string): boolean {
  return typeof name === 'string' && name.startsWith(prefix) && tokenPattern.test(name.slice(prefix.length));
}

// Ownership markers: proof that the installer made a candidate, so that only such folders are ever swept away

export function stagingOwnershipPath(root: string, candidateBasename: string): string {
  return join(root, candidateBasename + stagingOwnerSuffix);
}

export function serializeStagingOwnershipMarker(candidateBasename: string): string {
  return `${JSON.stringify({ version: 1, candidateBasename })}\n`;
}

export function parseStagingOwnershipMarker(text: string, candidateBasename: string): void {
  const marker: unknown = JSON.parse(text);
  const isOwned =
    isRecord(marker) &&
    Object.keys(marker).every(key => key === 'version' || key === 'candidateBasename') &&
    marker.version === 1 &&
    marker.candidateBasename === candidateBasename &&
    isStagingCandidateBasename(candidateBasename);
  if (!isOwned) throw new Error('Pet staging ownership marker is invalid.');
}

// Journals

const journalKeys = [
  'version',
  'phase',
  'petId',
  'finalBasename',
  'candidateBasename',
  'backupBasename',
  'hadFinal',
  'stateBefore',
  'mutationOutcome',
] as const satisfies readonly (keyof PetInstallJournal)[];

export function serializeJournal(journal: PetInstallJournal): string {
  const text = `${JSON.stringify(journal, [...journalKeys])}\n`;
  if (Buffer.byteLength(text) > maxMarkerBytes) throw new Error('Pet installation marker is too large.');
  return text;
}

export function parseJournal(text: string, root: string, transactionDir: string): PetInstallJournal {
  const journal: unknown = JSON.parse(text);
  if (!isRecord(journal) || !Object.keys(journal).every(key => journalKeys.includes(key as never)))
    throw new Error('Pet installation marker has unknown fields.');
  validateJournal(journal, root, transactionDir);
  return journal;
}

/** Every name in a journal becomes a path to move or delete, so each is held to what the installer itself would write. */
export function validateJournal(
  journal: Record<string, unknown> | PetInstallJournal,
  root: string,
  transactionDir: string,
): asserts journal is PetInstallJournal {
  const { version, phase, petId, finalBasename, candidateBasename, backupBasename } = journal;
  const { hadFinal, stateBefore, mutationOutcome } = journal;
  const reject = (what: string) => new Error(`Pet installation marker ${what} is invalid.`);

  if (
    version !== 1 ||
    !phases.includes(phase as never) ||
    typeof petId !== 'string' ||
    !petIdPattern.test(petId)
  )
    throw new Error('Pet installation marker is invalid.');
  if (finalBasename !== petId) throw reject('final path');
  if (!isKnownCandidateBasename(candidateBasename, petId)) throw reject('candidate path');
  if (!hasToken(backupBasename, backupPrefix(petId))) throw reject('backup path');
  if (typeof hadFinal !== 'boolean') throw reject('hadFinal value');
  if (stateBefore !== undefined && !digestPattern.test(String(stateBefore))) throw reject('state digest');
  if (mutationOutcome !== undefined && !mutationOutcomes.includes(mutationOutcome as never))
    throw reject('mutation outcome');
  const isOwnFolder =
    dirname(transactionDir) === join(root, transactionRootName) &&
    trustedPetIdFromTransactionName(basename(transactionDir)) === petId;
  if (!isOwnFolder) throw reject('transaction path');
}

// What the disk says

/** Nothing was promoted yet: the old pet still stands, or waits under its backup name. */
function isPreMutationTopology(journal: PetInstallJournal, disk: PetInstallTopology): boolean {
  const { finalExists, backupExists, candidateExists } = disk;
  if (!journal.hadFinal) return candidateExists && !finalExists && !backupExists;
  return finalExists ? !backupExists && candidateExists : backupExists;
}

export function isPromotedTopology(journal: PetInstallJournal, disk: PetInstallTopology): boolean {
  return disk.finalExists && disk.backupExists === journal.hadFinal;
}

/** Everything is as it was before the transaction. */
function isRestoredTopology(journal: PetInstallJournal, disk: PetInstallTopology): boolean {
  return disk.finalExists === journal.hadFinal && !disk.backupExists && !disk.candidateExists;
}

/**
 * `cleanup` keeps the new pet, `rollback` puts the old state back, and `remove` finds it restored already. Throws where
 * acting could lose a pet.
 */
export function recoveryAction(
  journal: PetInstallJournal,
  disk: PetInstallTopology,
): 'cleanup' | 'remove' | 'rollback' {
  const { phase, mutationOutcome } = journal;
  if (phase === 'committed' || mutationOutcome === 'succeeded') {
    if (!disk.finalExists) throw new Error('committed new pet final is missing');
    return 'cleanup';
  }
  if (mutationOutcome === 'uncertain') throw new Error('state mutation outcome is uncertain');
  if (isRestoredTopology(journal, disk)) return 'remove';
  if (mutationOutcome === 'rejected' || isPreMutationTopology(journal, disk)) return 'rollback';
  if (!isPromotedTopology(journal, disk)) throw new Error('ambiguous asset topology');
  if (phase === 'state-mutating') throw new Error('state mutation outcome is uncertain');
  return 'rollback';
}
