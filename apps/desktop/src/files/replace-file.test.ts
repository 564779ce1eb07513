import assert from 'node:assert/strict';
import {
  chmodSync,
  lstatSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { replaceFile, replaceFileInBackground, saveOnlyIn } from '.';

const home = mkdtempSync(join(tmpdir(), 'burrowly-files-'));
after(() => rmSync(home, { recursive: true }));
let folders = 0;
const newFolder = () => {
  const folder = join(home, String(folders++));
  mkdirSync(folder);
  return folder;
};
const modeOf = (path: string) => statSync(path).mode & 0o777;

for (const [how, replace] of [
  ['replaced', async (path: string, text: string, isSecret = false) => replaceFile(path, text, { isSecret })],
  [
    'replaced in the background',
    (path: string, text: string, isSecret = false) => replaceFileInBackground(path, text, { isSecret }),
  ],
] as const) {
  test(`a file that is ${how} keeps its rights, and the link that leads to it`, async () => {
    const folder = newFolder();
    const [dotfiles, link] = [join(folder, 'dotfiles'), join(folder, 'settings.json')];
    writeFileSync(dotfiles, 'old');
    chmodSync(dotfiles, 0o640);
    symlinkSync('dotfiles', link);
    await replace(link, 'new');
    assert.ok(lstatSync(link).isSymbolicLink());
    assert.equal(readFileSync(dotfiles, 'utf8'), 'new');
    assert.equal(modeOf(dotfiles), 0o640);
    assert.deepEqual(readdirSync(folder), ['dotfiles', 'settings.json']);
  });

  test(`a link to a missing file gets that file when ${how}`, async () => {
    const folder = newFolder();
    symlinkSync('later/notes', join(folder, 'link'));
    await replace(join(folder, 'link'), 'text');
    assert.equal(readFileSync(join(folder, 'later', 'notes'), 'utf8'), 'text');
  });

  test(`a secret that is ${how} never goes through a link or into an open file`, async () => {
    const folder = newFolder();
    writeFileSync(join(folder, 'trap'), 'old', { mode: 0o666 });
    symlinkSync('trap', join(folder, 'token'));
    await replace(join(folder, 'token'), 'secret', true);
    assert.equal(readFileSync(join(folder, 'trap'), 'utf8'), 'old');
    assert.ok(lstatSync(join(folder, 'token')).isFile());
    assert.equal(modeOf(join(folder, 'token')), 0o600);
  });

  test(`a file that can't be ${how} stays, and nothing is left beside it`, async () => {
    const folder = newFolder();
    mkdirSync(join(folder, 'taken'));
    writeFileSync(join(folder, 'taken', 'inside'), '');
    await assert.rejects(replace(join(folder, 'taken'), 'text'));
    assert.deepEqual(readdirSync(folder), ['taken']);
  });
}

test('a slow replacement never overtakes a newer one', async () => {
  const path = join(newFolder(), 'notes');
  let isStillWanted = true;
  const slow = replaceFileInBackground(path, 'old', { isStillWanted: () => isStillWanted });
  replaceFile(path, 'new');
  isStillWanted = false;
  assert.equal(await slow, false);
  assert.equal(readFileSync(path, 'utf8'), 'new');
});

test('nothing is saved where a home was that has gone', async () => {
  const server = mkdtempSync('/dev/shm/burrowly-home-');
  after(() => rmSync(server, { recursive: true }));
  const mounted = join(newFolder(), 'home');
  symlinkSync(server, mounted);
  const userData = join(mounted, 'Burrowly');
  const path = join(userData, 'settings.json');
  saveOnlyIn(userData, 'mark');
  replaceFile(path, 'there');
  // Somebody wants to begin anew.
  rmSync(userData, { recursive: true });
  replaceFile(path, 'anew');

  rmSync(mounted);
  mkdirSync(mounted);
  assert.throws(() => replaceFile(path, 'below'), { code: 'ENOTCONN' });
  await assert.rejects(replaceFileInBackground(path, 'below'), { code: 'ENOTCONN' });
  assert.deepEqual(readdirSync(mounted), []);
});
