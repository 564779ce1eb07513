import assert from 'node:assert/strict';
import fs, {
  type BigIntStats,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { isRecord } from '../../protocol/check';
import { createTestLog } from '../log/testing';
import { keepCorrupt, lacksChange, markOf, openDocumentFile, openStoreFile } from '.';
import { newFolder } from './testing';

const home = newFolder('store-file');
after(() => rmSync(home, { recursive: true }));
let files = 0;

type Notes = Record<string, unknown>;

function setUp(content?: string) {
  const folder = join(home, String(files++));
  mkdirSync(folder);
  const path = join(folder, 'notes.json');
  if (content !== undefined) writeFileSync(path, content);
  // Like any store of ours, it writes its own version, whatever it has read.
  const read = (document: unknown): Notes | undefined =>
    isRecord(document) ? { ...document, ...('version' in document && { version: 1 }) } : undefined;
  const open = () => openStoreFile(path, { log: createTestLog().log, what: 'notes', read });
  return { folder, path, open, onDisk: () => JSON.parse(readFileSync(path, 'utf8')) };
}

for (const [what, before, after, theirs, expected] of [
  ['other members', { a: 1 }, { a: 2 }, { a: 1, b: 1 }, { a: 2, b: 1 }],
  ['a member that goes', { a: 1, b: 1 }, { b: 1 }, { a: 1, b: 2 }, { b: 2 }],
  ['the same member', { a: 1 }, { a: 2 }, { a: 3 }, { a: 2 }],
  ['what lies deeper', { a: { b: 1 } }, { a: { b: 2 } }, { a: { b: 1, c: 1 } }, { a: { b: 2, c: 1 } }],
  ['the end of a list', { a: [1] }, { a: [1, 2] }, { a: [1, 3] }, { a: [1, 3, 2] }],
  ['the beginning of a list', { a: [1] }, { a: [2, 1] }, { a: [3, 1] }, { a: [3, 2, 1] }],
  ['entries that go', { a: [1, 2, 3] }, { a: [1, 3] }, { a: [2, 3, 4] }, { a: [3, 4] }],
  [
    'entries with an id',
    { a: [{ id: 'x', b: 1 }] },
    { a: [{ id: 'x', b: 2 }] },
    { a: [{ id: 'x', b: 1, c: 1 }, { id: 'y' }] },
    { a: [{ id: 'x', b: 2, c: 1 }, { id: 'y' }] },
  ],
] as [string, Notes, Notes, Notes, Notes][])
  test(`two that change ${what} both do`, () => {
    const { open, onDisk } = setUp();
    const [here, elsewhere] = [open(), open()];
    here.save(before, {});
    elsewhere.save(theirs, elsewhere.read() as Notes);
    assert.deepEqual(here.save(after, before), expected);
    assert.deepEqual(onDisk(), expected);
    assert.deepEqual(elsewhere.readChanges(), expected);
  });

test('two that write at the same moment both do, and nothing is left beside the file', () => {
  const { folder, path, open, onDisk } = setUp('{"a":1,"theme":"light"}');
  const elsewhere = open();
  const theirs = elsewhere.read() as Notes;
  let meanwhile = () => {};
  const here = openStoreFile<Notes>(path, {
    log: createTestLog().log,
    what: 'notes',
    read: document => document as Notes,
    write(value) {
      meanwhile();
      return value;
    },
  });
  const before = here.read() as Notes;
  meanwhile = () => {
    meanwhile = () => {};
    elsewhere.save({ ...theirs, b: 1, theme: 'system' }, theirs);
  };
  const ours = here.save({ ...before, theme: 'dark' }, before);
  assert.deepEqual(ours, { a: 1, b: 1, theme: 'dark' });
  assert.deepEqual(onDisk(), ours);
  assert.deepEqual(elsewhere.readChanges(), ours);
  assert.deepEqual(readdirSync(folder), ['notes.json']);
});

test('a change that can’t be saved is made to what stands there when it can', () => {
  const { path, open, onDisk } = setUp('{"a":1}');
  const file = open();
  const before = file.read() as Notes;
  renameSync(path, `${path}.away`);
  mkdirSync(path);
  assert.throws(() => file.save({ a: 2 }, before));
  rmSync(path, { recursive: true });
  writeFileSync(path, '{"a":1,"b":1}');
  file.save({ a: 2 }, before);
  assert.deepEqual(onDisk(), { a: 2, b: 1 });
});

test('a file that sshfs still shows with its earlier length isn’t damaged', t => {
  const { folder, path, open, onDisk } = setUp('{"a":1}');
  const file = open();
  const before = file.read() as Notes;
  writeFileSync(path, '{"a":1,"theirs":"longer"}');
  const { readFileSync: readWhole, chmodSync } = fs;
  let length: number | undefined = '{"a":1}'.length;
  t.mock.method(fs, 'readFileSync', (...args: [string, 'utf8']) => readWhole(...args).slice(0, length));
  t.mock.method(fs, 'chmodSync', (...args: [string, number]) => {
    length = undefined;
    chmodSync(...args);
  });
  syncBuiltinESMExports();
  t.after(() => {
    t.mock.restoreAll();
    syncBuiltinESMExports();
  });
  file.save({ ...before, ours: 1 }, before);
  assert.deepEqual(onDisk(), { a: 1, theirs: 'longer', ours: 1 });
  assert.deepEqual(readdirSync(folder), ['notes.json']);
});

for (const [what, content] of [
  ['a damaged file', '{"a":'],
  ['one of a newer version', '{"version":2,"a":"theirs"}'],
  ['one that lacks what was saved', '{"a":"theirs"}'],
] as const)
  test(`before ${what} is replaced, a copy of what would be lost is kept`, () => {
    const { folder, path, open } = setUp('{"version":1}');
    const file = open();
    const before = file.read() as Notes;
    const ours = file.save({ version: 1, a: 'ours' }, before);
    const saved = readFileSync(path, 'utf8');
    writeFileSync(path, content);
    file.save({ ...ours, version: 1, b: 1 }, ours);
    const kept = readdirSync(folder).filter(name => name.endsWith('.corrupt'));
    const texts = kept.map(name => readFileSync(join(folder, name), 'utf8'));
    assert.ok(texts.includes(what.startsWith('one that lacks') ? saved : content), String(texts));
  });

for (const [what, there, before, after, lacks, lacksIfSeen = lacks] of [
  ['a new text', {}, {}, { a: 'x' }, true],
  ['a new number', {}, {}, { a: 1 }, false],
  ['what was there before', {}, { a: 'x' }, { a: 'x' }, false],
  ['what came there as well', { a: 'x' }, {}, { a: 'x' }, false],
  ['what has gone', { a: 'x' }, { a: 'x' }, {}, false],
  ['a text that both have changed', { a: 'theirs' }, { a: 'old' }, { a: 'ours' }, true, false],
  ['a text that only stands there as before', { a: 'old' }, { a: 'old' }, { a: 'ours' }, true],
  ['one of two entries', { a: ['x'] }, { a: [] }, { a: ['x', 'y'] }, true],
  ['an entry that others have taken out', { a: ['y'] }, { a: ['x'] }, { a: ['x', 'y'] }, false],
  [
    'a change in an entry',
    { a: [{ id: 'x', b: 1 }] },
    { a: [{ id: 'x', b: 1 }] },
    { a: [{ id: 'x', b: 'y' }] },
    true,
  ],
] as [string, Notes, Notes, Notes, boolean, boolean?][])
  test(`${what} ${lacks ? 'would be lost' : 'needs no copy'}${lacks === lacksIfSeen ? '' : ', unless somebody has seen it'}`, () =>
    assert.deepEqual(
      [false, true].map(isSeen => lacksChange(there, before, after, isSeen)),
      [lacks, lacksIfSeen],
    ));

test('what belongs together is joined by whoever knows it', () => {
  const { path, open, onDisk } = setUp('{"count":1}');
  const here = openStoreFile<{ count: number }>(path, {
    log: createTestLog().log,
    what: 'notes',
    read: document => document as { count: number },
    join: (_, { theirs, before, next }) => ({ count: theirs.count + next.count - before.count }),
  });
  const before = here.read() as { count: number };
  const elsewhere = open();
  elsewhere.save({ count: 10 }, elsewhere.read() as Notes);
  assert.deepEqual(here.save({ count: 3 }, before), { count: 12 });
  assert.deepEqual(onDisk(), { count: 12 });
});

test('what a newer version has written is copied before it changes, and never changes in the background', async () => {
  const text = '{"version":2,"a":"theirs"}';
  const { folder, path, open } = setUp(text);
  const file = open();
  const before = file.read() as Notes;
  assert.equal(await file.saveInBackground({ ...before, b: 1 }), false);
  assert.equal(readFileSync(path, 'utf8'), text);
  // One copy is enough, however much is changed after it.
  for (const b of [1, 2]) file.save({ ...before, b }, before);
  const copies = readdirSync(folder).filter(name => name.endsWith('.corrupt'));
  assert.deepEqual(
    copies.map(name => readFileSync(join(folder, name), 'utf8')),
    [text],
  );
});

test('a secret document never goes through a link', async () => {
  const { folder, path } = setUp();
  writeFileSync(join(folder, 'trap'), '{}');
  const isSecret = true;
  const file = openStoreFile<Notes>(path, {
    log: createTestLog().log,
    what: 'keys',
    read: document => document as Notes,
    isSecret,
  });
  for (const save of [() => file.save({ key: 1 }, {}), () => file.saveInBackground({ key: 2 })]) {
    const text = existsSync(path) ? readFileSync(path, 'utf8') : '{}';
    rmSync(path, { force: true });
    writeFileSync(join(folder, 'trap'), text);
    symlinkSync('trap', path);
    await save();
    assert.equal(readFileSync(join(folder, 'trap'), 'utf8'), text);
    assert.match(readFileSync(path, 'utf8'), /key/);
  }
});

test('a document is there, missing, damaged or locked away', () => {
  const { path, folder } = setUp();
  const file = openDocumentFile(path);
  assert.deepEqual(file.read(), { found: 'nothing' });
  file.save({ a: 1 });
  assert.deepEqual(file.read(), { found: 'document', document: { a: 1 } });
  writeFileSync(path, '{"a":');
  assert.deepEqual(file.read(), { found: 'damage' });
  assert.equal(openDocumentFile(folder).read().found, 'locked');
});

test('what killed programs have left goes, but not what another computer is writing now', () => {
  const { folder, path, open } = setUp('{}');
  for (const [name, minutes] of [
    ['notes.json.1.tmp', 2],
    ['notes.json.2.tmp', 0],
    ['notes.json.backup', 2],
    ['other.json.1.tmp', 2],
  ] as const) {
    writeFileSync(join(folder, name), '');
    const at = new Date(Date.now() - minutes * 60_000);
    utimesSync(join(folder, name), at, at);
  }
  open().read();
  assert.deepEqual(readdirSync(folder), [
    ...['notes.json', 'notes.json.2.tmp', 'notes.json.backup', 'other.json.1.tmp'],
  ]);
  assert.equal(readFileSync(path, 'utf8'), '{}');
});

test('copies don’t fill the folder, and the latest ones stay', t => {
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  const { folder, path, open } = setUp();
  const copies = () =>
    readdirSync(folder)
      .filter(name => name.endsWith('.corrupt'))
      .map(name => JSON.parse(readFileSync(join(folder, name), 'utf8')).turn as number)
      .sort((one, other) => one - other);
  for (let turn = 0; turn < 15; turn++) {
    writeFileSync(path, JSON.stringify({ version: 2, turn }));
    const file = open();
    const before = file.read() as Notes;
    file.save({ version: 1 }, before);
    t.mock.timers.tick(1);
    if (turn === 2) assert.deepEqual(copies(), [0, 1, 2]);
  }
  assert.deepEqual(copies(), [5, 6, 7, 8, 9, 10, 11, 12, 13, 14]);
});

test('whatever others write is news, even if it is as long as before', () => {
  const { path, open } = setUp('{"a":1}');
  const file = open();
  file.read();
  file.readChanges();
  for (const a of [2, 3, 4]) {
    writeFileSync(`${path}.new`, JSON.stringify({ a }));
    renameSync(`${path}.new`, path);
    assert.deepEqual(file.readChanges(), { a });
    assert.equal(file.readChanges(), undefined);
  }
});

test('a save in the background never undoes a later one, nor what others have written', async () => {
  const { path, open, onDisk } = setUp();
  const file = open();
  const older = file.saveInBackground({ a: 1 });
  file.save({ a: 2 }, {});
  assert.equal(await older, true);
  assert.deepEqual(onDisk(), { a: 2 });
  assert.equal(await file.saveInBackground({ a: 3 }), true);
  assert.deepEqual(onDisk(), { a: 3 });
  writeFileSync(path, '{"b":1}');
  assert.equal(await file.saveInBackground({ a: 4 }), false);
  assert.deepEqual(onDisk(), { b: 1 });
});

test('a file is known by what is there, where the file system tells its times exactly', () => {
  const stats = { dev: 1n, ino: 2n, size: 3n, mtimeNs: 4_000_000_005n } as BigIntStats;
  const mark = markOf(stats);
  assert.ok(mark);
  assert.equal(markOf({ ...stats } as BigIntStats), mark);
  for (const change of [{ ino: 9n }, { size: 9n }, { mtimeNs: 4_000_000_006n }])
    assert.notEqual(markOf({ ...stats, ...change } as BigIntStats), mark);
  assert.equal(markOf({ ...stats, mtimeNs: 4_000_000_000n } as BigIntStats), undefined);
});

test('of many damaged files, the latest ten are kept', t => {
  t.mock.timers.enable({ apis: ['Date'], now: 1_700_000_000_000 });
  const folder = newFolder('damaged');
  t.after(() => fs.rmSync(folder, { recursive: true }));
  const path = join(folder, 'state.json');
  for (let time = 10; time < 24; time++) {
    fs.writeFileSync(path, String(time));
    keepCorrupt(path);
    t.mock.timers.tick(1);
  }
  const kept = fs.readdirSync(folder).map(name => fs.readFileSync(join(folder, name), 'utf8'));
  assert.deepEqual(
    kept.sort(),
    Array.from({ length: 10 }, (_, at) => String(14 + at)),
  );
});

test('a damaged file is kept aside as soon as somebody reads it, and its rights stay as they were', () => {
  const { folder, path, open } = setUp('{"a":');
  fs.chmodSync(path, 0o664);
  assert.equal(open().read(), undefined);
  const [kept = ''] = readdirSync(folder);
  assert.match(kept, /corrupt$/);
  assert.equal(readFileSync(join(folder, kept), 'utf8'), '{"a":');
  assert.equal(fs.statSync(join(folder, kept)).mode & 0o777, 0o664);
});

test('whoever finds that others have thrown away their words keeps a copy', () => {
  const { folder, path, open } = setUp('{}');
  const file = open();
  const before = file.read() as Notes;
  file.save({ ...before, letter: 'Dear Ada' }, before);
  writeFileSync(path, '{"theirs":1}');
  assert.deepEqual(file.readChanges(), { theirs: 1 });
  const copies = readdirSync(folder).filter(name => name.endsWith('.corrupt'));
  assert.deepEqual(
    copies.map(name => JSON.parse(readFileSync(join(folder, name), 'utf8'))),
    [{ letter: 'Dear Ada' }],
  );
});

for (const who of ['this program', 'somebody else'] as const)
  test(`what ${who} writes during a save in the background stays`, async () => {
    const { path, onDisk } = setUp('{"a":1}');
    let meanwhile = () => {};
    const file = openStoreFile<Notes>(path, {
      log: createTestLog().log,
      what: 'notes',
      read: document => document as Notes,
      write(value) {
        meanwhile();
        return value;
      },
    });
    const before = file.read() as Notes;
    meanwhile = () => {
      meanwhile = () => {};
      if (who === 'this program') file.save({ a: 3 }, before);
      else writeFileSync(path, '{"a":3}');
    };
    // Only others' words are for `save` to join.
    assert.equal(await file.saveInBackground({ a: 2 }), who === 'this program');
    assert.deepEqual(onDisk(), { a: 3 });
  });
