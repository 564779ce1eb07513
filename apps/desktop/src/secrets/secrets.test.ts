import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { newFolder } from '../files/testing';
import { createTestLog } from '../log/testing';
import type { Secrets } from '../platform';
import { createFakePlatform } from '../platform/testing';
import { createSecretsStore, secretsUnavailable } from '.';

function createRig(t: TestContext, stored?: string) {
  const userDataPath = newFolder('plugin-secrets');
  t.after(() => rmSync(userDataPath, { recursive: true }));
  const file = join(userDataPath, 'plugin-secrets.json');
  if (stored !== undefined) writeFileSync(file, stored, { mode: 0o666 });
  const { log } = createTestLog();
  const { platform, desktop } = createFakePlatform();
  const open = () => createSecretsStore({ userDataPath, log, secrets: asAtStart(platform.secrets) });
  return { userDataPath, file, desktop, secrets: open(), open };
}

/** The desktop's key isn't here before somebody has asked for it. */
function asAtStart(secrets: Secrets): Secrets {
  let hasKey = false;
  const withKey =
    <T, R>(use: (value: T) => R) =>
    (value: T) => {
      assert.ok(hasKey, 'the key was never asked for');
      return use(value);
    };
  return {
    ...secrets,
    async reach() {
      hasKey = await secrets.reach();
      return hasKey;
    },
    encrypt: withKey(secrets.encrypt),
    decrypt: withKey(secrets.decrypt),
  };
}

test('a secret lasts, apart for each owner, and never stands in the file as it is', async t => {
  const { secrets, open, file, userDataPath } = createRig(t, '{"old": {"a": 1, "b": "eA=="}, "odd": 5}');
  // From a program that was killed while it saved.
  writeFileSync(`${file}.1.background.tmp`, '{');
  utimesSync(`${file}.1.background.tmp`, 0, 0);
  await secrets.set('ada', '__proto__', 'swordfish');
  await secrets.set('bob', 'other', 'tuna');
  for (const { get, has } of [secrets, open()]) {
    assert.equal(await get('ada', '__proto__'), 'swordfish');
    assert.equal(await has('bob', '__proto__'), false);
    assert.deepEqual([await has('old', 'a'), await has('old', 'b')], [false, true]);
  }
  assert.doesNotMatch(readFileSync(file, 'utf8'), /swordfish|odd/);
  assert.equal(statSync(file).mode & 0o777, 0o600);
  const { ino } = statSync(file, { bigint: true });
  await secrets.set('bob', 'other', 'tuna');
  assert.equal(statSync(file, { bigint: true }).ino, ino, 'what is there already is not written again');
  await secrets.delete('bob', 'other');
  await secrets.clear('ada');
  assert.deepEqual(Object.keys(JSON.parse(readFileSync(file, 'utf8'))), ['old', 'bob']);
  assert.deepEqual(readdirSync(userDataPath), ['plugin-secrets.json']);
});

test('a damaged file is kept aside, and one that cannot be read stays as it is', async t => {
  const { secrets, userDataPath, file, open } = createRig(t, '[1]');
  await secrets.set('ada', 'a', 'b');
  const rescued = readdirSync(userDataPath).find(name => name.endsWith('.corrupt')) as string;
  assert.equal(readFileSync(join(userDataPath, rescued), 'utf8'), '[1]');

  const blocked = open();
  const whole = readFileSync(file);
  rmSync(file);
  mkdirSync(file);
  await assert.rejects(blocked.set('ada', 'c', 'd'));
  rmSync(file, { recursive: true });
  writeFileSync(file, whole);
  await blocked.set('ada', 'c', 'd');
  assert.equal(await blocked.get('ada', 'a'), 'b');
});

test('secrets in a folder that is mounted late are used, and outlast what was saved before', async t => {
  const { file, secrets, open } = createRig(t);
  await secrets.set('people', 'key', 'swordfish');
  const real = readFileSync(file);
  rmSync(file);
  const early = open();
  await early.set('ada', 'token', 'tuna');
  writeFileSync(file, real);
  await early.set('ada', 'other', 'eel');
  for (const { get } of [early, open()])
    assert.deepEqual([await get('people', 'key'), await get('ada', 'other')], ['swordfish', 'eel']);
  assert.match(readFileSync(`${file}.corrupt`, 'utf8'), /token/);

  writeFileSync(file, real);
  assert.equal(await early.get('people', 'key'), 'swordfish');
  assert.equal(await early.has('ada', 'other'), false);
});

test('an owner who fills its room leaves the others theirs', async t => {
  const { secrets, open } = createRig(t);
  await secrets.set('people', 'key', 'swordfish');
  const flood = Promise.allSettled(
    Array.from({ length: 300 }, (_, at) => secrets.set('greedy', `${at}`, 'x'.repeat(8192))),
  );
  await secrets.set('people', 'other', 'tuna');
  const kept = (await flood).filter(({ status }) => status === 'fulfilled').length;
  assert.ok(kept > 50 && kept < 300, `${kept}`);
  await assert.rejects(secrets.set('greedy', 'more', 'x'.repeat(8192)), /quota exceeded/);
  await secrets.set('greedy', '0', 'small');

  const later = open();
  assert.deepEqual(
    [await later.get('people', 'key'), await later.get('people', 'other')],
    ['swordfish', 'tuna'],
  );
  assert.deepEqual([await later.get('greedy', '0'), await later.has('greedy', 'more')], ['small', false]);
});

test('a secret that comes while others are being saved is saved, too', async t => {
  const { secrets, open } = createRig(t);
  const saved: Promise<void>[] = [];
  for (let key = 0; key < 40; key++) {
    saved.push(secrets.set('ada', `${key}`, 'tuna'));
    for (let turns = key % 8; turns > 0; turns--) await new Promise(setImmediate);
  }
  await Promise.all(saved);
  const later = open();
  for (const key of saved.keys()) assert.equal(await later.get('ada', `${key}`), 'tuna', `${key}`);
});

test('a secret that could not be saved is saved when it is set again', async t => {
  const { secrets, open, userDataPath } = createRig(t);
  await secrets.set('ada', 'token', 'tuna');
  rmSync(userDataPath, { recursive: true });
  writeFileSync(userDataPath, 'in the way');
  await assert.rejects(secrets.set('ada', 'token', 'eel'));
  rmSync(userDataPath);
  mkdirSync(userDataPath);
  await secrets.set('ada', 'token', 'eel');
  assert.equal(await open().get('ada', 'token'), 'eel');
});

test('while the desktop keeps its secrets locked, they are there, and neither told nor replaced', async t => {
  const { secrets, desktop } = createRig(t);
  await secrets.set('ada', 'token', 'tuna');
  desktop.setSecretsAvailable(false);
  assert.deepEqual([await secrets.isOpen(), await secrets.unlock()], [false, false]);
  assert.deepEqual([await secrets.get('ada', 'token'), await secrets.has('ada', 'token')], [undefined, true]);
  await assert.rejects(secrets.set('ada', 'token', 'eel'), { message: secretsUnavailable });
  desktop.setSecretsAvailable(true);
  assert.deepEqual([await secrets.isOpen(), await secrets.get('ada', 'token')], [true, 'tuna']);
});
