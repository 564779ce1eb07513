import assert from 'node:assert/strict';
import fs, {
  chmodSync,
  lstatSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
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

  test(`a file without a link keeps its rights when ${how}, and a new one is its owner's alone`, async () => {
    const folder = newFolder();
    const [shared, own] = [join(folder, 'shared'), join(folder, 'new', 'own')];
    writeFileSync(shared, 'old');
    chmodSync(shared, 0o664);
    for (const path of [shared, own]) await replace(path, 'new');
    assert.deepEqual([shared, own, join(folder, 'new')].map(modeOf), [0o664, 0o600, 0o700]);
    assert.equal(readFileSync(shared, 'utf8'), 'new');
  });

  test(`a file that is ${how} is on the disk before it takes the old one's place`, async t => {
    const folder = newFolder();
    const path = join(folder, 'notes');
    const steps: string[] = [];
    const flushed = (descriptor: number) =>
      void steps.push(`flush ${readlinkSync(`/proc/self/fd/${descriptor}`) === folder ? 'folder' : 'file'}`);
    const handle = await open(home);
    const prototype = Object.getPrototypeOf(handle) as FileHandle;
    await handle.close();
    t.mock.method(prototype, 'sync', async function (this: FileHandle) {
      flushed(this.fd);
    });
    t.mock.method(fs, 'fsyncSync', flushed);
    const { renameSync } = fs;
    t.mock.method(fs, 'renameSync', (from: string, to: string) => {
      if (to === path) steps.push(`rename ${readFileSync(from)}`);
      renameSync(from, to);
    });
    syncBuiltinESMExports();
    t.after(() => {
      t.mock.restoreAll();
      syncBuiltinESMExports();
    });
    await replace(path, 'new');
    assert.deepEqual(steps, ['flush file', 'rename new', 'flush folder']);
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
  assert.equal(replaceFile(path, 'older', { isStillWanted: () => false }), false);
  assert.equal(readFileSync(path, 'utf8'), 'new');
  assert.deepEqual(readdirSync(dirname(path)), ['notes']);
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
  replaceFile(join(mounted, 'Burrowly.txt'), 'somebody else’s');

  // Mounted anew, it may have another number, but what marks it is there.
  mkdirSync(userData);
  writeFileSync(join(userData, 'mark'), '');
  replaceFile(path, 'back');
  assert.equal(readFileSync(path, 'utf8'), 'back');
});
