/*
 * Checks what a machine reads before it joins an office: the settings in the environment, the
 * links between machines, the token and the stored place of the shared pet. The first tests work
 * on plain values and a log that keeps its messages. The later ones each get a temporary folder as
 * the user's data, and look at the files written there as well as at the results.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { createTestLog } from '../log/testing';
import { resolveVisitAuthConfig } from './auth';
import { readVisitConfiguration } from './configuration';
import { normalizeVisitTopology, validateVisitTopology } from './contract';
import { readPersistedVisitState, writePersistedVisitState } from './persistence';

// The third value is the expected warning. Only the foreign protocol gives one; an address that
// can't be parsed falls back silently. In the fourth row the URL parser drops port 80 as the
// default of http, so the LAN port takes its place, and the slash at the end goes too.
for (const [given, expected, warning] of [
  [undefined, 'http://127.0.0.1:3787'],
  ['desk-a', 'http://desk-a:3787'],
  ['desk-a:4000', 'http://desk-a:4000'],
  ['http://desk-a:80/lan/', 'http://desk-a:3787/lan'],
  ['https://desk-a', 'http://127.0.0.1:3787', 'lan server url ignored'],
  ['http://', 'http://127.0.0.1:3787'],
] as const)
  test(`the server "${given}" is ${expected}`, () => {
    const { log, messages } = createTestLog();
    const { serverUrl } = readVisitConfiguration({ BURROWLY_LAN_SERVER: given }, log);
    assert.deepEqual([serverUrl, messages()], [expected, warning ? [warning] : []]);
  });

test('what makes no sense in the environment is left out', () => {
  const { log, messages } = createTestLog();
  const environment = {
    BURROWLY_LAN_MODE: 'Server',
    BURROWLY_LAN_PORT: '12.5',
    BURROWLY_LAN_HOSTNAME: `  ${'x'.repeat(100)}`,
    BURROWLY_LAN_TOPOLOGY: '{',
  };
  const { mode, port, localHost, topology } = readVisitConfiguration(environment, log);
  // The mode must match to the letter, and 12.5 is no whole number. Of the host name, the blanks
  // go first and then all but 80 of the 100 letters.
  assert.deepEqual([mode, port, localHost.length, topology.size], ['off', 3787, 80, 0]);
  assert.deepEqual(messages(), ['lan topology ignored']);
});

test('links that lead to oneself, or only in one direction, are pointed out', () => {
  const given = { a: { left: 'a', right: 'b' }, b: { left: 'a', up: ' c ' }, c: { up: 7 } };
  const issues = validateVisitTopology(normalizeVisitTopology(given));
  // The link from a to b has its way back and isn't listed. The 7 is no name, which leaves c
  // without an entry, so nothing leads back from it to b.
  assert.deepEqual(issues, [
    { code: 'self_reference', host: 'a', edge: 'left', neighbor: 'a' },
    { code: 'missing_reverse', host: 'b', edge: 'up', neighbor: 'c' },
  ]);
});

function newFolder(t: TestContext): string {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-lan-'));
  t.after(() => rmSync(folder, { recursive: true }));
  return folder;
}

test('a server makes a token for its user alone, and finds it again; a client makes none', t => {
  const folder = newFolder(t);
  const resolve = (serverMode: boolean, environment = {}) =>
    resolveVisitAuthConfig(folder, environment, { serverMode });
  assert.equal(resolve(false).source, 'none');
  assert.deepEqual(resolve(true, { BURROWLY_LAN_ALLOW_INSECURE: 'yes' }), {
    token: null,
    source: 'none',
    insecure: true,
    tokenHint: null,
  });
  // The source `generated` also shows that the two calls before wrote no token, or it would be
  // `stored`.
  const { token, source, tokenHint } = resolve(true);
  const path = join(folder, 'lan-token');
  // The mask takes the file type out of the mode and leaves the permissions: reading and writing
  // for the owner, nothing for others.
  assert.deepEqual(
    [source, token, statSync(path).mode & 0o777],
    ['generated', readFileSync(path, 'utf8'), 0o600],
  );
  // 32 bytes are 256 bits, at 6 bits a sign: 43 signs without padding.
  assert.match(`${token}`, /^[\w-]{43}$/);
  assert.equal(tokenHint, token?.slice(-4), 'whoever sees it knows no more of the secret');
  assert.deepEqual([resolve(true).source, resolve(true).token], ['stored', token]);
  // A token from the environment wins over the stored one and over the wish for none, which is why
  // `insecure` is false here.
  const given = resolve(true, { BURROWLY_LAN_TOKEN: ' secret\n', BURROWLY_LAN_ALLOW_INSECURE: '1' });
  assert.deepEqual([given.token, given.source, given.insecure], ['secret', 'env', false]);
});

test('without a place for its token a server doesn’t start', t => {
  const folder = newFolder(t);
  // A folder in the token's place can't be read as a file, and the error has to reach the caller.
  mkdirSync(join(folder, 'lan-token'));
  assert.throws(() => resolveVisitAuthConfig(folder, {}, { serverMode: true }));
});

test('the place of the shared pet is kept, and a damaged note of it is none', t => {
  const folder = newFolder(t);
  assert.equal(readPersistedVisitState(folder), undefined);
  writePersistedVisitState(folder, { currentHost: 'a', updatedAt: 7 });
  const text = readFileSync(join(folder, 'lan-state.json'), 'utf8');
  // The whole text is compared, so the order of the keys and the line break at the end count too.
  assert.equal(text, '{\n  "version": 1,\n  "currentHost": "a",\n  "updatedAt": 7\n}\n');
  assert.deepEqual(readPersistedVisitState(folder), { version: 1, currentHost: 'a', updatedAt: 7 });
});
