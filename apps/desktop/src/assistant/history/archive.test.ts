/*
 * Runs the archive against real files in a temporary folder, since its promises are about what is
 * on disk between two uses. Each test puts a file, a folder or nothing at the path, calls the
 * archive, and then compares what it answers with what the folder holds. Stored messages are dated
 * relative to one moment taken at load, so that ages can be set to the millisecond.
 */
import assert from 'node:assert/strict';
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import {
  type ConversationHistoryMessage,
  PET_ASSISTANT_CONVERSATION_ID,
} from '../../../protocol/conversation';
import { createTestLog } from '../../log/testing';
import { createConversationArchive } from '.';

const now = Date.now();
const name = 'history.json';
const month = 30 * 24 * 60 * 60_000;
/**
 * The id is made of the time, so two messages of one moment share an id.
 */
const messageAt = (createdAt: number, more = {}): ConversationHistoryMessage => ({
  id: String(createdAt),
  conversationId: PET_ASSISTANT_CONVERSATION_ID,
  turnId: 'a',
  role: 'user',
  text: 'Tea?',
  createdAt,
  ...more,
});

const textOf = (messages: unknown[]) => JSON.stringify({ version: 1, messages });

/**
 * Without stored text there is no file at all, which the archive treats differently from an empty
 * list.
 */
function openArchive(t: TestContext, stored?: string) {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-archive-'));
  t.after(() => rmSync(folder, { recursive: true }));
  const path = join(folder, name);
  if (stored !== undefined) writeFileSync(path, stored);
  const { log } = createTestLog();
  return { ...createConversationArchive({ path, log }), folder, path };
}

for (const [what, stored] of [
  ['is cut off', '{"version":1,'],
  ['is of another version', '{"version":2,"messages":[]}'],
  ['holds something else', textOf([messageAt(now), messageAt(now - 1, { role: 'system' })])],
  ['names two messages alike', textOf([messageAt(now), messageAt(now)])],
] as const)
  test(`an archive that ${what} steps aside for a new one`, t => {
    const { list, folder, path } = openArchive(t, stored);
    assert.deepEqual(list(), []);
    const aside = readdirSync(folder).filter(file => file.startsWith(`${name}.corrupt-`));
    assert.equal(aside.length, 1);
    assert.equal(readFileSync(path, 'utf8'), '{\n  "version": 1,\n  "messages": []\n}\n');
  });

test("an archive that can't be read for a moment is whole afterwards", t => {
  const { list, append, path } = openArchive(t);
  // Nobody can read a folder as a file, not even root.
  mkdirSync(path);
  // Nothing has been read yet, so there is no copy to fall back on. Appending reads first, and so
  // fails before it writes.
  for (const use of [list, () => append([{ turnId: 'a', role: 'user', text: 'Lost' }])]) assert.throws(use);
  rmdirSync(path);
  const kept = [messageAt(now)];
  writeFileSync(path, textOf(kept));
  assert.deepEqual(list(), kept);
});

test('an archive that is mounted late is whole, and no copy brings back what others have deleted', t => {
  const { list, append, folder, path } = openArchive(t);
  append([{ turnId: 'a', role: 'user', text: 'Early' }]);
  const kept = [messageAt(now - 1)];
  writeFileSync(path, textOf(kept));
  // The file is read anew here, so 'Early' is left out though this same archive wrote it.
  append([{ turnId: 'b', role: 'user', text: 'Late' }]);
  assert.deepEqual(
    list().map(({ text }) => text),
    ['Tea?', 'Late'],
  );
  assert.deepEqual(readdirSync(folder), [name]);
});

test('what a killed save has left brings nothing back that was deleted', t => {
  const { list, folder, path } = openArchive(t, textOf([]));
  const unfinished = `${path}.1.tmp`;
  writeFileSync(unfinished, textOf([messageAt(now)]));
  utimesSync(unfinished, 0, 0);
  // The first use clears away unfinished saves; the file itself stays an empty list.
  list();
  assert.deepEqual(readdirSync(folder), [name]);
});

test('what is too old or too much goes, the oldest first', t => {
  // One millisecond past the month, so age removes it and exactly 200 are left.
  const old = messageAt(now - month - 1);
  const many = Array.from({ length: 200 }, (_, at) => messageAt(now - 1000 + at));
  const { list, append, path } = openArchive(t, textOf([old, ...many]));
  assert.deepEqual(list(), many);
  append([{ turnId: 'b', role: 'user', text: 'One more' }]);
  assert.deepEqual(list().slice(0, -1), many.slice(1));
  for (let at = 0; at < 9; at++) append([{ turnId: 'c', role: 'user', text: 'x'.repeat(64 * 1024) }]);
  // Eight texts of 64 KiB fill the 512 KiB by themselves, leaving no room for the JSON around
  // them, so seven fit. The short messages are older and go first.
  assert.equal(list().length, 7);
  // The size is measured before the final line break is added, hence the one byte more.
  assert.ok(statSync(path).size <= 512 * 1024 + 1);
});

test("what can't be written isn't changed either", t => {
  const kept = [messageAt(now)];
  const { list, clear, path } = openArchive(t, textOf(kept));
  // Fills the copy in memory, which answers below once the path can't be read.
  list();
  rmSync(path);
  mkdirSync(join(path, 'full'), { recursive: true });
  assert.throws(clear);
  assert.deepEqual(list(), kept);
});

test('whoever deletes a message loses that one alone, and the open question only when it is too old', t => {
  const messages = [messageAt(now - 2), messageAt(now - 1), messageAt(now)];
  const archive = openArchive(t, textOf(messages));
  archive.keepUnanswered('Why is it red?');
  assert.equal(archive.delete(messages[1]?.id), true);
  assert.equal(archive.delete(messages[1]?.id), false);
  const textNow = readFileSync(archive.path, 'utf8');
  const { log } = createTestLog();
  // A second archive on the same file knows only what was written, as after a restart.
  const next = createConversationArchive({ path: archive.path, log });
  assert.deepEqual(next.list(), [messages[0], messages[2]]);
  assert.equal(next.getUnanswered(), 'Why is it red?');
  // The same question again writes nothing, so its month still counts from the first time.
  next.keepUnanswered('Why is it red?');
  assert.equal(readFileSync(archive.path, 'utf8'), textNow);

  t.mock.timers.enable({ apis: ['Date'], now: Date.now() + month - 60_000 });
  assert.equal(next.getUnanswered(), 'Why is it red?');
  // From a minute short of the month to a minute past it.
  t.mock.timers.tick(120_000);
  assert.equal(next.getUnanswered(), undefined);
  assert.doesNotMatch(readFileSync(archive.path, 'utf8'), /red/);

  next.append([{ turnId: 'b', role: 'user', text: 'Tea' }]);
  next.keepUnanswered('And now?');
  next.clear();
  assert.deepEqual([next.list(), next.getUnanswered()], [[], undefined]);
});
