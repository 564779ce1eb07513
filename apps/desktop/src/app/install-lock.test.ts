/*
 * Tries the startup lock on real folders, with `leaveLock` playing earlier holders by writing
 * their `owner.json` and setting the folder's age. The first tests take, respect or take over a
 * lock, the later ones wait for another start or give back a lock that has changed hands.
 */
import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, test } from 'node:test';
import { acquireStartupInstallLock, letOtherStartFinish } from './install-lock';

const minute = 60_000;
const refusal =
  'Burrowly cannot start while a direct pet install is in progress. Wait for hatchkit to finish, then reopen Burrowly.';

let userData: string;
let lock: string;

beforeEach(() => {
  // This folder doesn't exist yet, so taking the lock has to make it first.
  userData = join(mkdtempSync(join(tmpdir(), 'burrowly-lock-')), 'user-data');
  lock = join(userData, '.hatchkit.lock');
});
afterEach(() => rmSync(join(userData, '..'), { recursive: true }));

const owner = () => JSON.parse(readFileSync(join(lock, 'owner.json'), 'utf8'));
/**
 * `spawnSync` returns after the process has ended, so its number belongs to a holder that is gone.
 */
const endedPid = () => spawnSync('true').pid;

function leaveLock(text: string | undefined, ageMs = 0): void {
  mkdirSync(lock, { recursive: true });
  if (text !== undefined) writeFileSync(join(lock, 'owner.json'), text);
  // The age is set last, because writing `owner.json` renews the folder's time. `utimesSync`
  // counts in seconds.
  const time = (Date.now() - ageMs) / 1000;
  utimesSync(lock, time, time);
}

test('the lock is taken, named, and given back once', () => {
  const release = acquireStartupInstallLock(userData);
  assert.deepEqual(
    { ...owner(), createdAt: 0 },
    { pid: process.pid, createdAt: 0, command: 'burrowly-startup' },
  );
  release();
  release();
  assert.deepEqual(readdirSync(userData), []);
});

const by = (pid: number, ageMs: number) => JSON.stringify({ pid, createdAt: Date.now() - ageMs });
// Nine minutes are within the limit of ten, so only this process having started later than the
// lock gives that holder away. At eleven minutes age alone decides. Without a readable name the
// folder's own age counts: two minutes are respected, fifteen are not.
for (const [holder, leave, taken] of [
  ['a running install', () => leaveLock(by(1, minute)), false],
  ['one whose number another process has now', () => leaveLock(by(process.pid, 9 * minute)), true],
  ['one that has run for eleven minutes', () => leaveLock(by(process.pid, 11 * minute)), true],
  ['one that has ended', () => leaveLock(by(endedPid(), minute)), true],
  ['a program that has yet to write its name', () => leaveLock(undefined, 2 * minute), false],
  ['a program that never wrote its name', () => leaveLock(undefined, 15 * minute), true],
  ['a program that wrote half its name', () => leaveLock('{"pid', 2 * minute), false],
] as const)
  test(`a lock left by ${holder} is ${taken ? 'taken over' : 'respected'}`, () => {
    leave();
    if (taken) {
      acquireStartupInstallLock(userData);
      assert.equal(owner().pid, process.pid);
      assert.deepEqual(readdirSync(userData), ['.hatchkit.lock']);
    } else assert.throws(() => acquireStartupInstallLock(userData), { message: refusal });
  });

test('a start waits for one on another computer, and says so where that takes too long', async () => {
  const release = acquireStartupInstallLock(userData);
  assert.throws(() => acquireStartupInstallLock(userData), /still starting on another computer/);
  const waiting = letOtherStartFinish(userData);
  // `letOtherStartFinish` takes its first look before it returns its promise, so it has seen the
  // named lock by the time this runs.
  setImmediate(release);
  await waiting;
  acquireStartupInstallLock(userData)();
});

test('a start doesn’t wait for a lock that is only still seen', async () => {
  acquireStartupInstallLock(userData);
  const waiting = letOtherStartFinish(userData);
  // So it looks over sshfs when another computer has given it back.
  setImmediate(() => rmSync(join(lock, 'owner.json')));
  // Having seen a name once, the wait removes the nameless folder at its next look. Otherwise the
  // folder, still young, would refuse the lock below.
  await waiting;
  acquireStartupInstallLock(userData)();
});

test('a lock that somebody else took over since is not removed', () => {
  const release = acquireStartupInstallLock(userData);
  rmSync(lock, { recursive: true });
  // The process number is the same as before, but `release` compares the whole text of
  // `owner.json`, and that differs.
  leaveLock(by(process.pid, 0));
  release();
  assert.ok(existsSync(lock));
});
