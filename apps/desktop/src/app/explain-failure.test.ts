import assert from 'node:assert/strict';
import { test } from 'node:test';
import { t } from '../i18n';
import { explainFailure } from './explain-failure';

for (const [failure, sentence] of [
  ['getaddrinfo ENOTFOUND catalog.example', t('problem.offline')],
  [
    'Catalog unavailable: connect ECONNREFUSED 127.0.0.1:1. Fixture unavailable: ENOENT: x',
    t('problem.offline'),
  ],
  ['other side closed', t('problem.offline')],
  // In a hotel, until somebody has signed in there.
  ['unexpected redirect', t('problem.offline')],
  ['certificate has expired', t('problem.insecure')],
  ["ENOENT: no such file or directory, lstat '/home/ada/fern'", t('problem.missing')],
  ["ENOENT: no such file or directory, mkdir '/home/ada/.config/Burrowly'", t('problem.readOnly')],
  ["EACCES: permission denied, open '/root/fern.zip'", t('problem.forbidden')],
  ['ENOSPC: no space left on device, write', t('problem.diskFull')],
  ['Unknown system error -122: Unknown system error -122, write', t('problem.quota')],
  ['pets root parent must be private.', t('problem.notPrivate')],
  ['Plugin icons file is too heavy to draw: assets/owl.svg', t('problem.tooHeavyFile', { file: 'owl.svg' })],
  ['SVG spritesheet is too heavy to draw.', t('problem.tooHeavy')],
  ['Codex pet displayName is invalid.', t('pets.unsound', { details: 'Codex pet displayName is invalid.' })],
  [
    'Voice capture produced no audio.',
    t('voice.nothingHeard', { details: 'Voice capture produced no audio.' }),
  ],
  // What a Mac packs into every ZIP.
  ['Unexpected zip file: .DS_Store', t('pets.zip.intruder', { file: '.DS_Store' })],
  ["ENOENT: no such file or directory, lstat '/home/ada/Pictures/pet.json'", t('pets.noneThere')],
  // The link is older than the file.
  ['Zip download failed with HTTP 404.', t('pets.noneThere')],
  ['EMFILE: too many open files', t('problem.unknown')],
  // A stale handle of NFS.
  ['Unknown system error -116: Unknown system error -116, open', t('problem.unknown')],
  ['Teams API request failed with HTTP 401.', t('teams.issue.unknownDevice')],
  ['Realtime voice RTC connection failed.', t('problem.offline')],
  [
    'Pet was removed from Burrowly state, but local files could not be deleted from /a. EPERM: unlink',
    'Pet was removed from Burrowly state, but local files could not be deleted from /a. EPERM: unlink',
  ],
  ['This pet has no wardrobe.', 'This pet has no wardrobe.'],
] as const)
  test(failure, () => assert.equal(explainFailure(new Error(failure)), sentence));

test('a quota that Node.js tells only by its number', () => {
  const failure = Object.assign(new Error('UNKNOWN: unknown error, write'), { code: 'UNKNOWN', errno: -122 });
  assert.equal(explainFailure(failure), t('problem.quota'));
});
