/*
 * Runs the plugin file store against real files in a temporary folder, while a fake desktop
 * answers the dialogs. A test first queues an answer with `answerNext`, then calls `pick` or
 * `save`, which takes it. The three tests cover picking and reading, saving, and the limited life
 * of dropped files. Each builds its own rig, so ids start at 1 again.
 */
import assert from 'node:assert/strict';
import { chmodSync, mkdirSync, readFileSync, rmSync, statSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { newFolder } from '../../installs/testing';
import { createTestLog } from '../../log/testing';
import { createFakePlatform } from '../../platform/testing';
import { createPluginFiles } from './files';

function createRig(t: TestContext) {
  const folder = newFolder('plugin-files');
  t.after(() => rmSync(folder, { recursive: true }));
  const { platform, desktop } = createFakePlatform();
  const { log } = createTestLog();
  // The content defaults to the name, so `b.txt` holds five bytes.
  const put = (name: string, content = name) => {
    writeFileSync(join(folder, name), content);
    return join(folder, name);
  };
  return { folder, desktop, put, files: createPluginFiles({ log, dialogs: platform.dialogs }) };
}

test('a plugin reads what its user picked, as it is by then', async t => {
  const { folder, desktop, put, files } = createRig(t);
  mkdirSync(join(folder, 'folder'));
  const paths = [put('a.txt', 'é'), join(folder, 'folder'), put('b.txt')];
  // 17 paths in all. The first 16 are looked at, and one of those is the folder, which leaves 15
  // files.
  desktop.answerNext([...paths, ...Array(14).fill(paths[0])]);
  const picked = await files.pick({ accept: ['.txt', 'md'], multiple: true });
  assert.equal(picked.length, 15);
  // The folder used up no number, so `b.txt` is `pick-2`. The size counts bytes: `é` is one
  // character but two bytes.
  assert.deepEqual(picked.slice(0, 2), [
    { fileId: 'pick-1', name: 'a.txt', sizeBytes: 2 },
    { fileId: 'pick-2', name: 'b.txt', sizeBytes: 5 },
  ]);
  assert.equal(await files.read('pick-1', 'text'), 'é');
  assert.deepEqual([...(await files.read('pick-1', 'bytes'))], [0xc3, 0xa9]);
  // Grows the file to one byte over the limit after it was picked, which shows that the size is
  // checked at reading.
  truncateSync(paths[0] as string, 16 * 1024 * 1024 + 1);
  await assert.rejects(files.read('pick-1', 'text'), { message: 'Picked file is too large to read.' });
  await assert.rejects(files.read('pick-99', 'text'), { message: 'Plugin file handle is invalid.' });
  // `undefined` is a dialog closed without a choice.
  desktop.answerNext(undefined);
  assert.deepEqual(await files.pick({ multiple: false }), []);
});

test('what a plugin saves goes where its user says', async t => {
  const { folder, desktop, put, files } = createRig(t);
  const old = put('old.csv');
  // Differs from what a new file gets under a common umask such as 022, namely 0o644, so lost
  // rights would show.
  chmodSync(old, 0o640);
  for (const [path, data] of [
    [old, 'a;b'],
    [join(folder, 'new.bin'), new Uint8Array([0, 1])],
  ] as const) {
    desktop.answerNext(path);
    await files.save({ suggestedName: 'x', data });
    assert.deepEqual(readFileSync(path), Buffer.from(data));
  }
  assert.equal(statSync(old).mode & 0o777, 0o640);
  // With a umask of 022 this is 0o644. The mask 0o777 cuts off the bits for the file's type.
  assert.equal(statSync(join(folder, 'new.bin')).mode & 0o777, 0o666 & ~process.umask());
  desktop.answerNext(undefined);
  // Passes if it doesn't reject: a cancelled save isn't an error.
  await files.save({ suggestedName: 'x', data: 'lost' });
});

test('dropped files are kept as they are, for a while', async t => {
  // Has to come before the drops, because `addDropped` starts its timer at once.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { files } = createRig(t);
  const drop = (bytes?: Uint8Array) => files.addDropped({ name: 'a', sizeBytes: 9, bytes }).fileId;
  // A text, bytes with a zero among them, and a file that came without its bytes.
  const [text, sound, film] = [drop(Buffer.from('é')), drop(new Uint8Array([1, 0])), drop()] as const;
  assert.equal(await files.read(text, 'text'), 'é');
  assert.deepEqual([...(await files.read(sound, 'bytes'))], [1, 0]);
  await assert.rejects(files.read(sound, 'text'), { message: 'Dropped file is not a text.' });
  await assert.rejects(files.read(film, 'text'), { message: 'Dropped file is too large to read.' });
  // One millisecond short of the ten minutes; the next tick reaches them.
  t.mock.timers.tick(599_999);
  assert.equal(await files.read(text, 'text'), 'é');
  t.mock.timers.tick(1);
  await assert.rejects(files.read(text, 'text'), { message: 'Plugin file handle is invalid.' });
});
