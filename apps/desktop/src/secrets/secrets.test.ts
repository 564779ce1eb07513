import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { createSecretsStore } from '.';

function open(t: TestContext, stored?: string) {
  const userDataPath = mkdtempSync(join(tmpdir(), 'burrowly-secrets-'));
  t.after(() => rmSync(userDataPath, { recursive: true }));
  const path = join(userDataPath, 'plugin-secrets.json');
  if (stored !== undefined) writeFileSync(path, stored);
  const keyring = { isOpen: true };
  const secrets = {
    isAvailable: () => keyring.isOpen,
    encrypt: (text: string) => Buffer.from(text).reverse(),
    decrypt(bytes: Uint8Array) {
      if (!keyring.isOpen) throw new Error('locked');
      return Buffer.from(bytes).reverse().toString();
    },
  };
  const log = { debug() {}, info() {}, warn() {}, error() {} };
  return { path, keyring, reopen: () => createSecretsStore({ log, userDataPath, secrets }) };
}

test('a secret is back after a restart, for its owner alone, and nowhere in plain text', async t => {
  const { path, reopen } = open(t);
  for (const owner of ['__proto__', 'tea']) await reopen().set(owner, '__proto__', `of ${owner}`);
  assert.equal(await reopen().get('tea', '__proto__'), 'of tea');
  assert.equal(await reopen().get('tea', 'constructor'), undefined);
  assert.doesNotMatch(readFileSync(path, 'utf8'), /of tea/);
  assert.equal(statSync(path).mode & 0o777, 0o600);
  await reopen().clear('tea');
  assert.equal(await reopen().has('tea', '__proto__'), false);
  assert.equal(await reopen().get('__proto__', '__proto__'), 'of __proto__');
});

test('a locked secret store hides secrets, and takes none away', async t => {
  const { keyring, reopen } = open(t);
  const store = reopen();
  await store.set('tea', 'key', 'green');
  keyring.isOpen = false;
  assert.deepEqual([await store.get('tea', 'key'), await store.has('tea', 'key')], [undefined, true]);
  await assert.rejects(store.set('tea', 'key', 'black'), {
    message: 'Secret storage encryption is unavailable on this system.',
  });
  keyring.isOpen = true;
  assert.equal(await store.get('tea', 'key'), 'green');
});

test('a damaged file is kept aside', async t => {
  const { path, reopen } = open(t, '["');
  await reopen().set('tea', 'key', 'green');
  assert.equal(readFileSync(`${path}.corrupt`, 'utf8'), '["');
});
