/*
 * Runs the plugin storage against real files in a temporary folder and compares what it answers
 * with what stands on disk. Another computer is played either by a second opening of the same
 * plugin, which has its own memory of the values, or by writing the file directly. The tests go
 * from layout, order and quota through large and damaged files to merging with others, removal and
 * failed writes.
 */
import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { setImmediate } from 'node:timers/promises';
import { newFolder } from '../../../installs/testing';
import { createTestLog } from '../../../log/testing';
import { createPluginStorage } from './plugin-storage';

function createRig(t: TestContext, text?: string) {
  // One level below the temporary folder, so that a test can put something else in its place and
  // the cleanup still finds everything. Without a text it doesn't exist at first.
  const folder = join(newFolder('plugin-storage'), 'plugin-storage');
  t.after(() => rmSync(join(folder, '..'), { recursive: true }));
  const file = join(folder, 'a.json');
  if (text !== undefined) {
    mkdirSync(folder);
    writeFileSync(file, text);
  }
  const plugin = new AbortController();
  const { log, messages } = createTestLog();
  const storage = createPluginStorage({ folder, log });
  return {
    folder,
    file,
    plugin,
    messages,
    storage,
    values: storage.open('a', plugin.signal),
    /** As after a new start of the plugin. */
    reopen: () => storage.open('a', new AbortController().signal),
    inFile: () => readFileSync(file, 'utf8'),
  };
}

test('values are in the file when their change is answered, in an order of their own', async t => {
  const { values, inFile, reopen } = createRig(t);
  for (const [key, value] of [
    ['b', { list: [1, 'é'] }],
    ['2', null],
    ['a', ''],
    ['1', 5],
    ['__proto__', 'odd'],
  ] as const)
    await values.set(key, value);
  // "1" and "2" move to the front although they were set fourth and second; the others keep the
  // order in which they came.
  const text =
    '{\n  "1": 5,\n  "2": null,\n  "b": {\n    "list": [\n      1,\n      "é"\n    ]\n  },\n  "a": "",\n  "__proto__": "odd"\n}';
  assert.equal(inFile(), text);
  for (const stored of [values, reopen()]) {
    assert.deepEqual(await stored.keys(), ['1', '2', 'b', 'a', '__proto__']);
    assert.deepEqual(await stored.get('b'), { list: [1, 'é'] });
    assert.equal(await stored.get('__proto__'), 'odd');
    // Every object inherits this name, but nobody has stored it.
    assert.equal(await stored.get('toString'), undefined);
  }
  await values.set('b', undefined);
  assert.deepEqual(await values.keys(), ['1', '2', 'a', '__proto__']);
  for (const key of await values.keys()) await values.delete(key);
  assert.equal(inFile(), '{}');
});

test('changes that come at once are seen in their order', async t => {
  const { values, inFile, reopen } = createRig(t);
  // None is awaited, so the changes pile up in memory and share writes. The read that follows gets
  // 49 before their answers are awaited.
  const changes = Array.from({ length: 50 }, (_, at) => values.set('n', at));
  assert.equal(await values.get('n'), 49);
  await Promise.all(changes);
  assert.equal(inFile(), '{\n  "n": 49\n}');
  assert.equal(await reopen().get('n'), 49);
});

// The last entry of each row says whether the old text has to be kept aside. Files that are only
// laid out unusually are read as they are; those that can't be read start empty, and their text
// survives in a copy.
for (const [what, text, keys, isKept] of [
  ['laid out by hand', '{"a": {\n  "x": 1,\n  "y": 2\n}, "b": 3}\n', ['a', 'b'], false],
  ['half by hand', '{\n  "a": {\n  "x": 1,\n  "y": 2\n}\n}', ['a'], false],
  ['cut off', '{\n  "a": 1,\n  "b": {\n    "c', [], true],
  ['of another kind', '[1, 2]', [], true],
] as const)
  test(`a file that is ${what} is never lost`, async t => {
    const { values, folder, messages, inFile } = createRig(t, text);
    assert.deepEqual(await values.keys(), keys);
    await values.set('new', 1);
    assert.deepEqual(Object.keys(JSON.parse(inFile())), [...keys, 'new']);
    const aside = readdirSync(folder).filter(name => name !== 'a.json');
    assert.deepEqual(
      aside.map(name => readFileSync(join(folder, name), 'utf8')),
      isKept ? [text] : [],
    );
    assert.deepEqual(messages(), isKept ? ['damaged plugin storage kept aside'] : []);
  });

test('5 MiB fit and not a byte more, whatever changes in between', async t => {
  const { values, inFile, reopen } = createRig(t);
  const mostBytes = 5 * 1024 * 1024;
  const full = { message: 'Plugin storage quota exceeded.' };
  await values.set('small', 'x');
  // The compact text around the filling has 25 characters, and "é" takes two bytes, which makes
  // 26. So 5,242,880 - 26 letters fill the quota exactly, and one more is refused.
  const [key, rest] = ['large', '{"small":"x","large":"é"}'.length + 1];
  await assert.rejects(values.set(key, `é${'a'.repeat(mostBytes - rest + 1)}`), full);
  assert.deepEqual(await values.keys(), ['small']);
  await values.set(key, `é${'a'.repeat(mostBytes - rest)}`);
  // The quota counts the file without its indentation, so the text is made compact before it is
  // measured.
  assert.equal(Buffer.byteLength(JSON.stringify(JSON.parse(inFile()))), mostBytes);
  await assert.rejects(values.set('small', 'xy'), full);
  // A deletion gives its bytes back, so the same small value fits again.
  await values.delete('small');
  await values.set('small', 'x');
  // A new opening counts the bytes from the file, and has to reach the same sum.
  const later = reopen();
  await assert.rejects(later.set('small', 'xy'), full);
  // One more than the letters, as "é" is a single character in a string.
  assert.equal((await later.get(key))?.toString().length, mostBytes - rest + 1);
});

// The 40,000 "ü" take 80,000 bytes, more than the 64 KiB up to which a file is simply parsed, so
// each text goes through the scan by bytes. Brackets, quotes and backslashes inside keys and
// values must not confuse its count of depth.
test('a large file is read as it is, whoever has written it', async t => {
  const stored = {
    7: [],
    'a "b", {\\': { deep: ['}', { x: '\\"' }], é: 'ü'.repeat(40_000) },
    empty: '',
    n: -1.5e9,
  };
  for (const text of [
    JSON.stringify(stored),
    JSON.stringify(stored, null, 2),
    JSON.stringify(stored, null, '\t'),
  ]) {
    const { values, reopen } = createRig(t, `${text}\n`);
    await values.set('new', null);
    // The second one reads what the storage itself has written after the change.
    for (const { keys, get } of [values, reopen()]) {
      assert.deepEqual(await keys(), [...Object.keys(stored), 'new']);
      for (const [key, value] of Object.entries(stored)) assert.deepEqual(await get(key), value);
    }
  }
  // The first ends while its object is still open, the second doesn't begin with a brace, and the
  // third goes on after its object has closed.
  for (const text of [
    JSON.stringify(stored).slice(0, -9),
    `[${JSON.stringify(stored)}]`,
    `${JSON.stringify(stored)}}`,
  ]) {
    const { values, messages } = createRig(t, text);
    assert.deepEqual(await values.keys(), []);
    assert.deepEqual(messages(), ['damaged plugin storage kept aside']);
  }
});

test('a file that is mounted late keeps what it holds, and a copy of what is lost', async t => {
  const { values, file, folder, inFile } = createRig(t, '{"early": 1}');
  await values.set('seenAt', 1);
  const real = '{"plants": [1, 2, 3], "seenAt": 0}';
  const mount = () => {
    rmSync(file);
    writeFileSync(file, real);
  };
  mount();
  await values.set('round', 5);
  // "early" is gone and "seenAt" is 0 again, since both were already saved and the new file
  // decides on them. Only "round" was still unsaved, so it is put in.
  assert.deepEqual(JSON.parse(inFile()), { plants: [1, 2, 3], seenAt: 0, round: 5 });
  assert.deepEqual(await values.get('plants'), [1, 2, 3]);
  assert.deepEqual(readdirSync(folder), ['a.json']);
  mount();
  await values.set('plants', [4]);
  assert.deepEqual(JSON.parse(inFile()), { plants: [4], seenAt: 0 });
  // This value is neither what the plugin had before nor what it sets now. Its change wins, and
  // the file with the overwritten value is copied aside first.
  const named = '{"plants": "none"}';
  writeFileSync(file, named);
  await values.set('plants', [5]);
  assert.deepEqual(JSON.parse(inFile()), { plants: [5] });
  assert.equal(readFileSync(`${file}.corrupt`, 'utf8'), named);
});

test('two computers with one home add to the same list', async t => {
  const { values, reopen, inFile } = createRig(t, '{"reminders": ["water"]}');
  // Same file, but its own memory of what it has last read or written, as on a second computer.
  const there = reopen();
  for (const computer of [values, there]) await computer.get('reminders');
  await values.set('reminders', ['water', 'stretch']);
  await there.set('reminders', ['water', 'call Noor']);
  // It doesn't know of the other one's yet.
  await there.set('reminders', ['call Noor']);
  // The last list lacks "stretch" only because its writer never read it, so just the removal of
  // "water" counts. The order of the merged list is left open.
  assert.deepEqual(new Set(JSON.parse(inFile()).reminders), new Set(['stretch', 'call Noor']));
});

test('what another computer with the same home has stored is there at the next look', async t => {
  const { values, reopen } = createRig(t, '{"a": 1, "b": 1}');
  const there = reopen();
  for (const computer of [values, there]) assert.equal(await computer.get('a'), 1);
  const heard: string[] = [];
  t.after(values.followOthers(key => heard.push(key)));
  await there.set('a', 2);
  await there.delete('b');
  // These reads notice the new file and tell the follower on the way, so the test needn't wait for
  // the timer.
  assert.deepEqual([await values.get('a'), await values.keys()], [2, ['a']]);
  assert.deepEqual(new Set(heard), new Set(['a', 'b']));
});

test('what another computer writes at the same moment stays', async t => {
  const { values, file, folder, inFile } = createRig(t, '{"a": 1}');
  await values.get('a');
  // Gives the next write something to take over, which is what calls the follower below.
  writeFileSync(file, '{"a": 2}');
  // Called after the others' changes are taken in but before the file is replaced, so this second
  // change overtakes the write and forces another try. It stops first, or a later try could call
  // it again.
  const stop = values.followOthers(() => {
    stop();
    writeFileSync(file, '{"a": 2, "theirs": 1}');
  });
  await values.set('ours', 1);
  assert.deepEqual(JSON.parse(inFile()), { a: 2, theirs: 1, ours: 1 });
  assert.deepEqual(readdirSync(folder), ['a.json']);
});

test('a file that somebody is writing is left to them', async t => {
  const { values, file, folder } = createRig(t, '{"a": 1}');
  await values.get('a');
  writeFileSync(file, '{"a": 2, "b');
  // The half-written file can't be read, so the value in memory is answered and nothing is set
  // aside. The next look tries again.
  assert.equal(await values.get('a'), 1);
  assert.deepEqual(readdirSync(folder), ['a.json']);
  writeFileSync(file, '{"a": 2, "b": 3}');
  assert.equal(await values.get('b'), 3);
});

test('a write that is under way never brings back the file of a removed plugin', async t => {
  const { values, storage, plugin, file } = createRig(t);
  await values.set('a', 1);
  const late = Promise.allSettled([values.set('b', 'b'.repeat(1_000_000)), values.set('c', 3)]);
  // Lets the write get under way before the plugin ends.
  await setImmediate();
  plugin.abort();
  // Waits its turn behind the writes to the same path, so the file is deleted after them.
  await storage.remove('a');
  await late;
  await assert.rejects(values.set('d', 4), { message: 'Plugin is no longer active.' });
  assert.ok(!existsSync(file));
});

test('a change that reaches no disk fails, and is none', async t => {
  const { values, folder, file } = createRig(t);
  await values.set('a', 1);
  rmSync(folder, { recursive: true });
  // A file where the folder should be makes the write fail.
  writeFileSync(folder, 'in the way');
  await assert.rejects(values.set('a', 2));
  rmSync(folder);
  mkdirSync(folder);
  writeFileSync(file, '{\n  "a": 1\n}');
  // After a failed write the values in memory are dropped and read anew, so this is the 1 from the
  // file and not the 2 that was refused.
  assert.equal(await values.get('a'), 1);
});
