/*
 * Exercises installs, removals, recovery and the per-pet lock against real folders in a temporary
 * home. Each test gets an empty `home` and warning list, which the helpers below share. Most tests
 * fill the pets folder, either through a real install or by writing the leftovers of a crash by
 * hand, then run one operation and compare the folder's whole tree with what should stand there.
 * Comparing whole trees also catches forgotten candidates, backups and journals, and the warnings
 * tell whether something was kept on purpose or quietly put in order.
 */
import assert from 'node:assert/strict';
import { chmodSync, mkdirSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, test } from 'node:test';
import { type Files, newFolder, readFiles } from '../testing';
import {
  assertNoUnresolvedPetInstallTransaction,
  createPetInstallCandidate,
  recoverPetInstallTransactions,
  runPetInstallTransaction,
  withPetInstallLock,
} from './index';
import { removePetFolder } from './removal';
import { PetInstallStateMutationUncertainError, type PetInstallTransactionOptions } from './transaction';

let home: string;
let petsRoot: string;
let warnings: string[];

beforeEach(() => {
  home = newFolder('transactions');
  petsRoot = join(home, 'pets');
  warnings = [];
});
afterEach(() => rmSync(home, { recursive: true }));

const onWarning = ({ message }: { message: string }) => warnings.push(message);

/**
 * Goes the whole way from a fresh candidate to `runPetInstallTransaction`. `options` is spread
 * last, so a test can replace `mutateState` or make a journal write fail.
 */
async function install(content: string, options: Partial<PetInstallTransactionOptions<unknown>> = {}) {
  const candidateDir = await createPetInstallCandidate(petsRoot, 'fern');
  writeFileSync(join(candidateDir, 'pet.json'), content);
  return runPetInstallTransaction({
    petsRoot,
    petId: 'fern',
    candidateDir,
    mutateState: () => 'stored',
    onWarning,
    ...options,
  });
}

/**
 * Throws at once when called, which a transaction takes as a refusal. A function that returned a
 * rejected promise would count as an uncertain outcome instead, and nothing would be rolled back.
 */
const fail = (error: Error) => () => {
  throw error;
};
const pets = (): Files => readFiles(petsRoot);

test('a pet that the app state refuses leaves everything as it was', async () => {
  // With no earlier pet, `hadFinal` is false and the rollback deletes the promoted folder.
  await assert.rejects(install('first', { mutateState: fail(new Error('refused')) }), { message: 'refused' });
  assert.deepEqual(pets(), {});
  assert.equal(await install('old'), 'stored');
  // Now `hadFinal` is true, so the rollback deletes the new folder and renames the backup to
  // `fern` again.
  await assert.rejects(install('new', { mutateState: fail(new Error('refused')) }), { message: 'refused' });
  assert.deepEqual(pets(), { fern: { 'pet.json': 'old' } });
  assert.deepEqual(warnings, []);
});

test('a pet that the app state doesn’t let go stays, and one that it lets go is gone', async () => {
  await install('old');
  const folder = join(petsRoot, 'fern');
  // The folder has already stepped aside when the state throws, so finding it here proves that it
  // was renamed back.
  await assert.rejects(removePetFolder(folder, 'fern', fail(new Error('refused'))), { message: 'refused' });
  assert.deepEqual(pets(), { fern: { 'pet.json': 'old' } });
  assert.equal(await removePetFolder(folder, 'fern', () => 'forgotten'), 'forgotten');
  assert.deepEqual(pets(), {});
});

test('a journal that can no longer be written stops an install before the app state changes, not after', async () => {
  await install('old');
  // Each phase fails at a different point: before any move, after the old pet stepped aside, and
  // twice after the new one took its name. The rounds build on each other, because a transaction
  // left by one would stop the next install with another message than `disk full`.
  for (const phase of ['prepared', 'backup-created', 'promoted', 'state-mutating'])
    await assert.rejects(
      install('new', { journalWriteFailure: at => (at === phase ? new Error('disk full') : undefined) }),
      { message: 'disk full' },
    );
  assert.deepEqual(pets(), { fern: { 'pet.json': 'old' } });

  // Failing the `succeeded` record also skips the `committed` one chained to it, hence a single
  // warning. The state has changed by then, so the new pet stays and its backup is still deleted.
  await install('new', {
    journalWriteFailure: (_, outcome) => (outcome === 'succeeded' ? new Error('disk full') : undefined),
  });
  assert.deepEqual(pets(), { fern: { 'pet.json': 'new' } });
  assert.deepEqual(warnings, [
    'Pet installation committed but its journal could not be finalized: disk full.',
  ]);
});

// The first case throws the uncertain error itself. The second returns a promise, which
// `refuseThenable` turns into the same error, since the transaction doesn't wait for it.
for (const [what, mutateState] of [
  ['says that it cannot know', fail(new PetInstallStateMutationUncertainError())],
  ['answers later', async () => 'stored'],
] as const)
  test(`an app state that ${what} leaves old and new pet, and nobody touches either`, async () => {
    await install('old');
    await assert.rejects(install('new', { mutateState }), { transactionStateUncertain: true });
    // `readState` can't settle the matter here: `learnOutcome` leaves a journal alone that already
    // has an outcome, and this one says `uncertain`.
    await recoverPetInstallTransactions({ petsRoot, onWarning, readState: () => 'stored' });

    const { fern, ...others } = pets();
    assert.deepEqual(fern, { 'pet.json': 'new' });
    // Reversed order puts the transaction folder before the backup, because `t` sorts after `b`.
    const [transactions, backup] = Object.keys(others).sort().reverse();
    assert.deepEqual(others[backup as string], { 'pet.json': 'old' });
    assert.equal(transactions, '.burrowly-pet-transactions');
    assert.match(warnings.join('\n'), /uncertain; preserving .*\n.*state mutation outcome is uncertain\.$/);
    await assert.rejects(
      install('newer'),
      /has an unresolved installation transaction \(tx-fern-.*recover it/,
    );
  });

// The tree is checked before the first journal, so there is nothing to roll back and only the
// candidate has to go.
test('a candidate with a link in it is thrown away', async () => {
  await install('old');
  const candidateDir = await createPetInstallCandidate(petsRoot, 'fern');
  symlinkSync('/etc/passwd', join(candidateDir, 'pet.json'));
  const options = { petsRoot, petId: 'fern', candidateDir, mutateState: () => {} };
  await assert.rejects(runPetInstallTransaction(options), {
    message: 'Pet install candidate cannot contain symlinks.',
  });
  assert.deepEqual(pets(), { fern: { 'pet.json': 'old' } });
});

test('operations on one pet run one after the other, those on others at once', async () => {
  const order: string[] = [];
  const step = (petId: string, name: string) =>
    withPetInstallLock(petId, async () => {
      // Waiting for `setImmediate` between the two entries gives other operations a chance to run,
      // so that a missing lock would show as mixed lines. The error thrown by `a` checks that a
      // failed operation still lets `b` have its turn.
      order.push(`${name} begins`);
      await new Promise(setImmediate);
      order.push(`${name} ends`);
      if (name === 'a') throw new Error('lost');
    }).catch(() => {});
  await Promise.all([step('fern', 'a'), step('fern', 'b'), step('moss', 'c')]);
  assert.deepEqual(
    order.filter(line => !line.startsWith('c')),
    ['a begins', 'a ends', 'b begins', 'b ends'],
  );
  // `moss` has a turn of its own, so `c` needn't wait for `a`.
  assert.ok(order.indexOf('c begins') < order.indexOf('a ends'));
});

// Recovery meets what nobody of ours has left there

const token = 'a'.repeat(32);
/**
 * A valid journal unless `changes` spoils it. `JSON.stringify` drops keys that are undefined, so
 * of `extra` and `more` below only `more` reaches the disk.
 */
const journalOf = (changes: object) =>
  JSON.stringify({
    version: 1,
    phase: 'prepared',
    petId: 'fern',
    finalBasename: 'fern',
    candidateBasename: `.burrowly-pet-candidate-fern-${token}`,
    backupBasename: `.burrowly-pet-backup-fern-${token}`,
    hadFinal: true,
    ...changes,
  });

// Each entry holds what lies in the transaction folder and how the warning must end. The journal
// of the other pet is consistent in itself, and only the folder name `tx-fern-` contradicts it.
// The two journals are each valid, but nobody can tell which one counts.
for (const [what, transactions, reason] of [
  ['an empty journal', { [`tx-fern-${token}`]: { 'journal.json': '' } }, 'Unexpected end of JSON input'],
  [
    'a journal with a path',
    {
      [`tx-fern-${token}`]: {
        'journal.json': journalOf({ backupBasename: '.burrowly-pet-backup-fern-../../x' }),
      },
    },
    'Pet installation marker backup path is invalid.',
  ],
  [
    'a journal that leads to another pet',
    { [`tx-fern-${token}`]: { 'journal.json': journalOf({ finalBasename: 'moss' }) } },
    'Pet installation marker final path is invalid.',
  ],
  [
    "another pet's journal",
    {
      [`tx-fern-${token}`]: {
        'journal.json': journalOf({
          petId: 'moss',
          finalBasename: 'moss',
          candidateBasename: `.burrowly-pet-candidate-moss-${token}`,
          backupBasename: `.burrowly-pet-backup-moss-${token}`,
        }),
      },
    },
    'Pet installation marker transaction path is invalid.',
  ],
  [
    'a journal that knows more than we do',
    { [`tx-fern-${token}`]: { 'journal.json': journalOf({ extra: undefined, more: 1 }) } },
    'Pet installation marker has unknown fields.',
  ],
  [
    'a strange file beside the journal',
    { [`tx-fern-${token}`]: { 'journal.json': journalOf({}), notes: 'mine' } },
    'transaction directory contains unknown entries',
  ],
  [
    'two journals',
    {
      [`tx-fern-${token}`]: { 'journal.json': journalOf({}) },
      [`tx-fern-${'b'.repeat(32)}`]: { 'journal.json': journalOf({}) },
    },
    'more than one journal exists for this pet',
  ],
] satisfies [string, Files, string][])
  test(`${what} is kept, and its pet with it`, async () => {
    writePrivate(petsRoot, {
      fern: { 'pet.json': 'old' },
      '.burrowly-pet-transactions': transactions,
      [`.burrowly-pet-candidate-fern-${token}`]: { 'pet.json': 'new' },
    });
    const before = pets();
    await recoverPetInstallTransactions({ petsRoot, onWarning });
    assert.deepEqual(pets(), before);
    // One warning even for two journals, since the pet is judged once as a whole.
    assert.equal(warnings.length, 1);
    assert.ok(warnings[0]?.endsWith(`: ${reason}.`), warnings[0]);
    await assert.rejects(
      assertNoUnresolvedPetInstallTransaction(petsRoot, 'fern'),
      /^Error: Pet fern has an un/,
    );
    // The block goes by pet: `moss` stays free even where the journal in the folder of `fern`
    // names it.
    await assertNoUnresolvedPetInstallTransaction(petsRoot, 'moss');
  });

test('a pet that came by another way since the crash is kept', async () => {
  const candidate = { [`.burrowly-pet-candidate-fern-${token}`]: { 'pet.json': 'ours' } };
  const fern = { fern: { 'pet.json': 'theirs' } };
  const transactionOf = (changes: object) => ({
    '.burrowly-pet-transactions': { [`tx-fern-${token}`]: { 'journal.json': journalOf(changes) } },
  });
  // The journal says there was no pet, yet `fern` stands beside the candidate. A candidate that
  // still has its own name was never promoted, so the rollback deletes it and the journal but
  // leaves `fern`.
  writePrivate(petsRoot, { ...fern, ...candidate, ...transactionOf({ hadFinal: false }) });
  await recoverPetInstallTransactions({ petsRoot, onWarning });
  assert.deepEqual(pets(), fern);
  assert.deepEqual(warnings, []);

  const backup = { [`.burrowly-pet-backup-fern-${token}`]: { 'pet.json': 'old' } };
  // Here the old pet waits as a backup while `fern` is taken. Restoring it would overwrite the
  // other pet, so the rollback stops with a warning and everything stays, journal included.
  writePrivate(petsRoot, { ...backup, ...candidate, ...transactionOf({}) });
  await recoverPetInstallTransactions({ petsRoot, onWarning });
  assert.deepEqual(pets(), { ...fern, ...backup, ...candidate, ...transactionOf({}) });
  assert.equal(warnings.length, 1);
});

test('only candidates that the installer made are swept away', async () => {
  const ours = await createPetInstallCandidate(petsRoot, 'fern');
  const strange = `.burrowly-pet-candidate-fern-${token}`;
  // The first folder has no marker and is passed over silently. The one of `moss` has a marker
  // that names another candidate, which proves nothing and earns the warning.
  writePrivate(petsRoot, {
    [strange]: { 'pet.json': 'whose?' },
    [`.burrowly-pet-candidate-moss-${token}`]: {},
    [`.burrowly-pet-candidate-moss-${token}.burrowly-pet-staging-owner.json`]: JSON.stringify({
      version: 1,
      candidateBasename: strange,
    }),
  });
  await recoverPetInstallTransactions({ petsRoot, onWarning });
  assert.ok(!readdirSync(petsRoot).some(name => name.startsWith(ours.slice(petsRoot.length + 1))));
  // Left are the two strange folders and the marker that didn't match.
  assert.equal(readdirSync(petsRoot).length, 3);
  assert.equal(warnings.length, 1);
  // Two full stops, because the error's own message ends with one and the warning adds another.
  assert.match(
    warnings.join(),
    /preserved staging candidate .*-moss-.*: Pet staging ownership marker is invalid\.\.$/,
  );
});

test('a pets folder that others can reach, or that leads elsewhere, is left alone', async () => {
  mkdirSync(petsRoot);
  // Set by `chmod`, since the mode given to `mkdir` is subject to the umask.
  chmodSync(petsRoot, 0o755);
  await assert.rejects(createPetInstallCandidate(petsRoot, 'fern'), {
    message: 'pets root must be private.',
  });
  const link = join(home, 'link');
  symlinkSync(petsRoot, link);
  // The missing folder adds no warning, as there is nothing to recover. The link is reported as a
  // link, although its target is open to others too.
  for (const folder of [petsRoot, link, join(home, 'missing')])
    await recoverPetInstallTransactions({ petsRoot: folder, onWarning });
  assert.deepEqual(warnings, [
    'Pet installation recovery skipped: pets root must be private..',
    'Pet installation recovery skipped: pets root cannot be a symlink..',
  ]);
});

/**
 * Recovery refuses folders that aren't private, hence the modes. A folder that exists already is
 * added to, which lets a test write in several steps, and an empty object makes an empty folder.
 */
function writePrivate(folder: string, files: Files): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  for (const [name, content] of Object.entries(files))
    if (typeof content === 'string') writeFileSync(join(folder, name), content, { mode: 0o600 });
    else writePrivate(join(folder, name), content);
}
