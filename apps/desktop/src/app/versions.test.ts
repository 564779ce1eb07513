/*
 * Checks how versions are read and compared, and which release notes are still pending. Each table
 * row becomes a test of its own, named after its values, so a failure points to its row. The last
 * test covers the order of several notes and the lookup of links.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isVersionNewer, normalizeVersion } from './version';
import { findWhatsNewLink, selectPendingWhatsNew, whatsNewEntries } from './whats-new';

for (const [text, version] of [
  ['v1.02.3', '1.2.3'],
  [' 4.1.0 ', '4.1.0'],
  ['1.2.3-beta.1', '1.2.3'],
  ['1.2.3+build.5', '1.2.3'],
  ['V1.2.3', null],
  ['1.2', null],
  ['1.2.3.4', null],
  ['1.2.3-', null],
  ['1.2.3-beta+build', null],
  [1, null],
] as const)
  test(`${JSON.stringify(text)} is ${version ?? 'no version'}`, () =>
    assert.equal(normalizeVersion(text), version));

for (const [candidate, current, newer] of [
  ['1.10.0', '1.9.0', true],
  ['2.0.0-rc.1', '1.9.9', true],
  ['1.9.0', '1.10.0', false],
  ['1.2.3', '1.2.3-beta', false],
  ['2.0.0', 'x', false],
] as const)
  test(`${candidate} is ${newer ? '' : 'not '}newer than ${current}`, () =>
    assert.equal(isVersionNewer(candidate, current), newer));

// These rows use the real entries: a note added for 4.2.0 would change what the second and the
// last row must expect.
for (const [running, seen, preview, pending] of [
  ['4.1.0', undefined, false, ['4.1.0']],
  ['4.5.0', '4.1.0', false, null],
  ['4.0.9', undefined, false, null],
  ['4.0.9', '4.1.0', true, ['4.1.0']],
] as const)
  test(`notes at ${running} after ${seen}${preview ? ', previewed' : ''}: ${pending}`, () =>
    assert.deepEqual(
      selectPendingWhatsNew(whatsNewEntries, running, seen, preview)?.entries.map(({ version }) => version) ??
        null,
      pending,
    ));

test('several pending notes come newest first, and a link is found by its version as written', () => {
  const [entry] = whatsNewEntries;
  // Compared as text, 1.9.0 would come before 1.10.0, so this list shows that the parts are
  // compared as numbers.
  const entries = ['1.9.0', '1.10.0', '1.2.0'].map(version => ({ ...entry!, version }));
  const pending = selectPendingWhatsNew(entries, '2.0.0', undefined, false);
  assert.deepEqual(
    pending?.entries.map(({ version }) => version),
    ['1.10.0', '1.9.0', '1.2.0'],
  );
  assert.equal(findWhatsNewLink(whatsNewEntries, '4.1.0', 'release-notes')?.emphasis, 'secondary');
  assert.equal(findWhatsNewLink(whatsNewEntries, 'v4.1.0', 'release-notes'), undefined);
});
