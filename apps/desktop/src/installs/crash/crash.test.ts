/*
 * Cuts the adding, replacing and removing of a pet short after each change to the disk, and checks
 * that the next start ends with either the old pets or the new ones. A first run without a death
 * records the changes of an errand. For each change, one crash and one power cut then repeat the
 * errand on a fresh copy of the same user folder. Recoveries are cut short in the same way, as
 * errands of their own.
 */
import assert from 'node:assert/strict';
import { cpSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, describe, mock, test } from 'node:test';
import { isDeepStrictEqual } from 'node:util';
import { writeZip } from '@burrowly/catalog-server/zip';
import { type Files, newFolder, openTestInstalls, petFiles, readFiles, writeFiles } from '../testing';
import { type Death, runOnMortalDisk } from './mortal-disk';

const home = newFolder('crash');
after(() => rmSync(home, { recursive: true }));
mock.method(console, 'log', () => {});

/**
 * Carries a display name of its own, so that old and new files can be told apart after a
 * replacement.
 */
const newFern = petFiles('fern', 'New Fern');
const folder = writeFiles(join(home, 'packages', 'fern'), newFern);
const zip = join(home, 'fern.zip');
writeFileSync(
  zip,
  writeZip(Object.entries(newFern).map(([name, bytes]) => ({ name, bytes: bytes as string }))),
);

interface Errand {
  when: string;
  task: string;
  user: string;
  outcomes: Files[];
  /** What it changes on the disk, one after the other. */
  changes: string[];
}

// All before the first test, for there is one mortal disk at a time.
const errands: Errand[] = [];
for (const [action, task, before, fern] of [
  ['added', folder, await userWith('moss'), { fern: newFern }],
  ['replaced', zip, await userWith('moss', 'fern'), { fern: newFern }],
  ['removed', 'remove', await userWith('moss', 'fern'), {}],
] as const) {
  // What may stand afterwards: the pets from before, or moss with what the action makes of fern.
  // For a removal that is moss and fern, or moss alone.
  const outcomes = [petsOf(before), { moss: petFiles('moss'), ...fern }];
  const changes = await addErrand(`while a pet is ${action}`, task, before, outcomes);

  // From these a start goes different ways: back to the old pets, or on to the new ones.
  for (const [index, change] of changes.entries())
    if (/^rename .*( to fern|-removed-fern-.*|burrowly-state.json)$/.test(change)) {
      // The cut run leaves its half-done work in this copy, and recovering exactly that becomes a
      // new errand. Deaths count from 1, so the change at index 2 is the third.
      const cutShort = copyOf(before);
      await runBurrowly(task, cutShort, { afterChange: index + 1, byPowerCut: false });
      await addErrand(`while a start recovers from "${nameOf(change)}"`, 'recover', cutShort, outcomes);
    }
}

for (const { when, task, user, outcomes, changes } of errands)
  for (const death of ['crash', 'power cut'])
    describe(`a ${death} ${when}`, () => {
      for (const [index, change] of changes.entries())
        test(`after "${nameOf(change)}"`, async () => {
          const victim = copyOf(user);
          const byPowerCut = death === 'power cut';
          // If the run made fewer changes than the recorded one, the death would never come and
          // the test would prove nothing, so the death itself is asserted.
          assert.ok((await runBurrowly(task, victim, { afterChange: index + 1, byPowerCut })).hasDied);
          await assertOneOf(outcomes, victim);
        });
    });

async function addErrand(when: string, task: string, user: string, outcomes: Files[]): Promise<string[]> {
  // Runs on a copy and without a death, so the list is complete and the user folder stays as it
  // was for the tests to copy.
  const { changes } = await runBurrowly(task, copyOf(user));
  errands.push({ when, task, user, outcomes, changes });
  return changes;
}

function nameOf(change: string): string {
  // Ids of 32 hex digits and the number before ".tmp" may differ between runs; without them a test
  // keeps its name. "a.4194305.tmp" becomes "a.….tmp".
  return change.replace(/[a-f0-9]{32}|\d+(?=\.tmp)/g, '…');
}

/** On the disk and in the app state alike. */
async function assertOneOf(outcomes: Files[], user: string): Promise<void> {
  // Opening the folder anew plays the next start of the app, which knows only what reached the
  // disk.
  const { state, installs, petsRoot } = openTestInstalls(user);
  const warnings: unknown[] = [];
  await installs.recoverPetInstallTransactions({ petsRoot, onWarning: warning => warnings.push(warning) });
  assert.deepEqual(warnings, []);

  const { pets, preferences } = state.getAppStateSnapshot();
  const installed = pets.installed.filter(({ builtIn }) => !builtIn);
  // The expected files are built from the names in the state, so a state that says "New Fern" over
  // the old files fails here, although those files alone would be an allowed outcome.
  const listed = installed.map(({ id, displayName }) => [id, petFiles(id, displayName)]);
  assert.deepEqual(readFiles(petsRoot), Object.fromEntries(listed));
  assert.ok(outcomes.some(outcome => isDeepStrictEqual(outcome, readFiles(petsRoot))));
  assert.ok(installed.every(({ broken }) => !broken));
  // Fern was on the desktop, if there was one.
  const onDesktop = outcomes[0] && 'fern' in outcomes[0] ? 'fern' : 'moss';
  // After a finished removal the choice falls back to the built-in pet; otherwise it must have
  // survived.
  const isGone = !installed.some(({ id }) => id === onDesktop);
  assert.equal(preferences.defaultPetId, isGone ? 'builtin' : onDesktop);
}

function petsOf(user: string) {
  return readFiles(join(user, 'user-data', 'pets'));
}

function copyOf(user: string): string {
  const copy = newFolder('crash-run');
  after(() => rmSync(copy, { recursive: true }));
  cpSync(user, copy, { recursive: true });
  // A folder that was cut short brings its trash along. The mortal disk names what it throws away
  // by the number of changes so far, which starts again at 0, so old leftovers could get in the
  // way.
  rmSync(join(copy, 'trash'), { recursive: true, force: true });
  mkdirSync(join(copy, 'trash'));
  return copy;
}

/** The last of the pets is the one on the desktop. */
async function userWith(...petIds: string[]): Promise<string> {
  const user = newFolder('crash-user');
  after(() => rmSync(user, { recursive: true }));
  const { installs } = openTestInstalls(user);
  for (const id of petIds) {
    await installs.installPetFromFolder(writeFiles(join(user, 'packages', id), petFiles(id)));
    await installs.setDefaultInstalledPet(id);
  }
  return user;
}

/** Installs the package that the task names, removes a pet, or recovers from what was cut short. */
function runBurrowly(task: string, user: string, death?: Death) {
  // Opened before the mortal disk is mounted, so changes made while opening are not counted.
  const { installs, petsRoot } = openTestInstalls(user);
  async function run() {
    if (task === 'recover') await installs.recoverPetInstallTransactions({ petsRoot, onWarning() {} });
    else if (task === 'remove') await installs.removePet('fern');
    else if (task.endsWith('.zip')) await installs.installPetFromZipFile(task);
    else await installs.installPetFromFolder(task);
  }
  return runOnMortalDisk({ run, trash: join(user, 'trash') }, death);
}
