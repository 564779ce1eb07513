import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import {
  appendFileSync,
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import {
  assertPrivateCanonicalDirectory,
  assertPrivateCanonicalFile,
  createPrivateFile,
  ensurePrivateDirectory,
  flushTree,
  inTurn,
  isSystemFailure,
  makePrivate,
  readBoundedRegularFile,
  readRegularFile,
  removeManagedDirectory,
  replaceFile,
  replaceFileInBackground,
} from '.';
import { newFolder } from './testing';

const home = newFolder('private-files');
after(() => rmSync(home, { recursive: true }));
const modeOf = (path: string) => statSync(path).mode & 0o777;

for (const [code, mayPass] of [
  ['ENOSPC', true],
  ['EAI_AGAIN', true],
  ['Unknown system error -122', true],
  ['UNKNOWN', true],
  ['ERR_INVALID_ARG_TYPE', false],
  ['picture_too_heavy', false],
] as const)
  test(`${code} ${mayPass ? 'may' : "won't"} pass`, () =>
    assert.equal(
      isSystemFailure(new Error('No luck', { cause: Object.assign(new Error(), { code }) })),
      mayPass,
    ));

test('what others can reach is neither used nor removed, until it is shut to them', async () => {
  const [pets, elsewhere] = [join(home, 'pets'), join(home, 'elsewhere')];
  const earlier = process.umask(0o777);
  await ensurePrivateDirectory(pets, 'Pets').finally(() => process.umask(earlier));
  assert.equal(modeOf(pets), 0o700);
  const fern = join(pets, 'fern');
  for (const folder of [fern, elsewhere]) mkdirSync(folder);
  chmodSync(fern, 0o755);
  symlinkSync(elsewhere, join(pets, 'link'));
  writeFileSync(join(pets, 'file'), '', { mode: 0o600 });
  for (const [name, why] of [
    ['fern', /^Error: Pet must be private/],
    ['link', /^Error: Pet cannot be a symlink/],
    ['file', /^Error: Pet must be a directory/],
  ] as const) {
    await assert.rejects(ensurePrivateDirectory(join(pets, name), 'Pet'), why);
    await assert.rejects(removeManagedDirectory(join(pets, name), pets, 'Pet'), why);
  }
  await assert.rejects(ensurePrivateDirectory(join(pets, 'link', 'inside'), 'Pet'), /parent cannot be a sym/);
  await assert.rejects(removeManagedDirectory(elsewhere, pets, 'Pet'), /not a direct child/);

  chmodSync(pets, 0o755);
  for (const folder of [pets, join(home, 'missing')]) await makePrivate(folder);
  assert.deepEqual([modeOf(pets), modeOf(fern)], [0o700, 0o700]);
  assert.equal(await ensurePrivateDirectory(fern, 'Pet'), fern);
  await removeManagedDirectory(fern, pets, 'Pet');
  assert.deepEqual([existsSync(fern), existsSync(elsewhere)], [false, true]);

  const notes = join(pets, 'notes');
  await createPrivateFile(notes, 'mine', 'Notes');
  await assert.rejects(createPrivateFile(notes, 'other', 'Notes'), { code: 'EEXIST' });
  assert.deepEqual([modeOf(notes), readFileSync(notes, 'utf8')], [0o600, 'mine']);
  assert.deepEqual(readdirSync(pets).sort(), ['file', 'link', 'notes']);
});

test('a file from outside is read whole, or not at all', async () => {
  const files = join(home, 'files');
  mkdirSync(join(files, 'folder'), { recursive: true });
  for (const [name, length] of Object.entries({ empty: 0, fits: 100_000, large: 100_001 }))
    writeFileSync(join(files, name), 'x'.repeat(length));
  symlinkSync('fits', join(files, 'link'));
  execFileSync('mkfifo', [join(files, 'pipe')]);
  const read = (name: string) => readBoundedRegularFile(join(files, name), 100_000, 'Picture');
  assert.equal(String(await read('fits')), 'x'.repeat(100_000));
  for (const [name, why] of [
    ['empty', /size is invalid/],
    ['large', /size is invalid/],
    ['link', /cannot be a symlink/],
    ['folder', /must be a file/],
    ['pipe', /must be a file/],
  ] as const)
    await assert.rejects(read(name), why, name);

  // Whoever has looked before may find something else now.
  const readNow = (name: string, meanwhile = () => {}) =>
    readRegularFile(join(files, name), () => {
      meanwhile();
      return true;
    });
  await assert.rejects(readNow('link'), { code: 'ELOOP' });
  assert.equal(await readNow('folder'), undefined);
  assert.equal(await readNow('fits', () => appendFileSync(join(files, 'fits'), 'more')), undefined);
});

test('nothing that was read or written stays open', async () => {
  const folder = join(home, 'open');
  await ensurePrivateDirectory(folder, 'Folder');
  const count = () => readdirSync('/proc/self/fd').length;
  const before = count();
  for (let at = 0; at < 5; at++) {
    const path = join(folder, String(at));
    await createPrivateFile(path, 'text', 'Notes');
    await readBoundedRegularFile(path, 4, 'Notes');
    replaceFile(path, 'new');
    await replaceFileInBackground(path, 'newer');
    await flushTree(folder);
    await readRegularFile(path, () => false);
  }
  assert.equal(count(), before);
});

test('what is asked for under one name happens in its order, whatever fails', async () => {
  const happened: string[] = [];
  let open = () => {};
  const gate = new Promise<void>(resolve => {
    open = resolve;
  });
  const results = Promise.allSettled([
    inTurn('pet', async () => {
      await gate;
      happened.push('first');
      throw new Error('no luck');
    }),
    inTurn('pet', () => happened.push('second')),
    inTurn('other', () => happened.push('other')).then(open),
    inTurn('pet', () => 'third'),
  ]);
  const [first, , , third] = await results;
  assert.deepEqual(happened, ['other', 'first', 'second']);
  assert.deepEqual([first.status, third], ['rejected', { status: 'fulfilled', value: 'third' }]);
});

test('private is what nobody else can reach in any way, and a file is no folder', async t => {
  const home = newFolder('private');
  t.after(() => rmSync(home, { recursive: true }));
  const file = join(home, 'file');
  writeFileSync(file, '');
  for (const mode of [0o640, 0o620, 0o604, 0o601]) {
    chmodSync(file, mode);
    await assert.rejects(assertPrivateCanonicalFile(file, 'It'), { message: 'It must be private.' });
  }
  chmodSync(file, 0o600);
  await assertPrivateCanonicalFile(file, 'It');
  await assert.rejects(assertPrivateCanonicalDirectory(file, 'It'), { message: 'It must be a directory.' });
  chmodSync(home, 0o700);
  await assert.rejects(assertPrivateCanonicalFile(home, 'It'), { message: 'It must be a regular file.' });
  symlinkSync(home, join(home, 'way'));
  await assert.rejects(assertPrivateCanonicalFile(join(home, 'way', 'file'), 'It'), {
    message: 'It path is not canonical.',
  });
});
