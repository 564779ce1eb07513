import assert from 'node:assert/strict';
import { fork } from 'node:child_process';
import { cpSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, describe, mock, test } from 'node:test';
import { isDeepStrictEqual } from 'node:util';
import { writeZip } from '@burrowly/catalog-server/zip';
import { bundleProgram } from '../../files/testing';
import { type Files, newFolder, openTestInstalls, petFiles, readFiles, writeFiles } from '../testing';

const home = newFolder('crash');
after(() => rmSync(home, { recursive: true }));
mock.method(console, 'log', () => {});

const mortalBurrowly = bundleProgram('mortal-burrowly', {
  entryPoints: [join(import.meta.dirname, 'mortal-burrowly.ts')],
});

const newFern = petFiles('fern', 'New Fern');
const folder = writeFiles(join(home, 'packages', 'fern'), newFern);
const zip = join(home, 'fern.zip');
writeFileSync(
  zip,
  writeZip(Object.entries(newFern).map(([name, bytes]) => ({ name, bytes: bytes as string }))),
);

for (const [action, task, before, fern] of [
  ['added', folder, await userWith('moss'), { fern: newFern }],
  ['replaced', zip, await userWith('moss', 'fern'), { fern: newFern }],
  ['removed', 'remove', await userWith('moss', 'fern'), {}],
] as const) {
  const outcomes = [petsOf(before), { moss: petFiles('moss'), ...fern }];
  const changes = await dieAfterEveryChange(`while a pet is ${action}`, task, before, outcomes);

  // From these a start goes different ways: back to the old pets, or on to the new ones.
  for (const [index, change] of changes.entries())
    if (/^rename .*( to fern|-removed-fern-.*|burrowly-state.json)$/.test(change)) {
      const cutShort = copyOf(before);
      await runBurrowly(task, cutShort, index + 1);
      const when = `while a start recovers from "${nameOf(change)}"`;
      await dieAfterEveryChange(when, 'recover', cutShort, outcomes);
    }
}

/** Answers what the task changes on the disk, one after the other. */
async function dieAfterEveryChange(when: string, task: string, user: string, outcomes: Files[]) {
  const { changes } = await runBurrowly(task, copyOf(user));
  for (const death of ['crash', 'power cut'])
    describe(`a ${death} ${when}`, { concurrency: 4 }, () => {
      for (const [index, change] of changes.entries())
        test(`after "${nameOf(change)}"`, async () => {
          const victim = copyOf(user);
          const { signal } = await runBurrowly(task, victim, index + 1, death === 'power cut');
          assert.equal(signal, 'SIGKILL');
          await assertOneOf(outcomes, victim);
        });
    });
  return changes;
}

function nameOf(change: string): string {
  return change.replace(/[a-f0-9]{32}|\d+(?=\.tmp)/g, '…');
}

/** On the disk and in the app state alike. */
async function assertOneOf(outcomes: Files[], user: string): Promise<void> {
  const { state, installs, petsRoot } = openTestInstalls(user);
  const warnings: unknown[] = [];
  await installs.recoverPetInstallTransactions({ petsRoot, onWarning: warning => warnings.push(warning) });
  assert.deepEqual(warnings, []);

  const { pets, preferences } = state.getAppStateSnapshot();
  const installed = pets.installed.filter(({ builtIn }) => !builtIn);
  const listed = installed.map(({ id, displayName }) => [id, petFiles(id, displayName)]);
  assert.deepEqual(readFiles(petsRoot), Object.fromEntries(listed));
  assert.ok(outcomes.some(outcome => isDeepStrictEqual(outcome, readFiles(petsRoot))));
  assert.ok(installed.every(({ broken }) => !broken));
  // Fern was on the desktop, if there was one.
  const onDesktop = outcomes[0] && 'fern' in outcomes[0] ? 'fern' : 'moss';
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

function runBurrowly(task: string, user: string, afterChange = 0, byPowerCut = false) {
  const args = [user, task, String(afterChange), String(byPowerCut)];
  const child = fork(mortalBurrowly, args, { execArgv: [], stdio: 'ignore' });
  return new Promise<{ changes: string[]; signal: string | null }>(resolve => {
    let changes: string[] = [];
    child.on('message', told => {
      changes = told as string[];
    });
    child.on('exit', (_, signal) => resolve({ changes, signal }));
  });
}
