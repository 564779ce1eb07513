/*
 * Runs the memory functions against real files in temporary home folders and compares what is left
 * in `CLAUDE.md` and `burrowly.md`. `setUp` makes a home, fills in the files a test asks for and
 * has the folder deleted when that test ends, so the tests share no state. The cases cover a full
 * round trip, text of the user's around and between the markers, an import written by hand, and
 * files that must be refused.
 */
import assert from 'node:assert/strict';
import {
  chmodSync,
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
import { type TestContext, test } from 'node:test';
import {
  doctorClaudeBurrowlyMemory,
  getClaudeMemoryPaths,
  installClaudeBurrowlyMemory,
  uninstallClaudeBurrowlyMemory,
} from './memory';

function setUp(t: TestContext, files: { claudeMd?: string; burrowlyMd?: string } = {}) {
  const home = mkdtempSync(join(tmpdir(), 'burrowly-memory-'));
  t.after(() => rmSync(home, { recursive: true }));
  const { claudeDir, claudeMdPath, burrowlyMemoryPath } = getClaudeMemoryPaths(home);
  // With no files given, `.claude` is left out, so that the installer has to create it and its
  // mode can be checked.
  if (Object.keys(files).length > 0) mkdirSync(claudeDir);
  if (files.claudeMd !== undefined) writeFileSync(claudeMdPath, files.claudeMd);
  if (files.burrowlyMd !== undefined) writeFileSync(burrowlyMemoryPath, files.burrowlyMd);
  const read = () => [claudeMdPath, burrowlyMemoryPath].map(path => readFileSync(path, 'utf8'));
  return { home, claudeDir, claudeMdPath, burrowlyMemoryPath, read };
}

const status = (home: string) => doctorClaudeBurrowlyMemory(home).status;

test('in an empty home, Claude Code gets the import alone, for its owner’s eyes, and all of it goes again', t => {
  const { home, claudeDir, claudeMdPath, read } = setUp(t);
  assert.equal(status(home), 'not_installed');
  assert.equal(installClaudeBurrowlyMemory(home), true);
  assert.match(read()[0] as string, /^<!-- .* -->\n@~\/\.claude\/burrowly\.md\n<!-- .* -->\n$/);
  // The mask drops the file type bits and leaves the permissions.
  assert.deepEqual(
    [claudeDir, claudeMdPath].map(path => statSync(path).mode & 0o777),
    [0o700, 0o600],
  );
  assert.deepEqual([status(home), installClaudeBurrowlyMemory(home)], ['installed', false]);
  assert.equal(uninstallClaudeBurrowlyMemory(home), true);
  assert.deepEqual(readdirSync(claudeDir), []);
});

test('the user’s text survives everything, lost markers too', t => {
  const lost = '<!-- BURROWLY:IMPORT:START -->\n';
  const { home, claudeMdPath, burrowlyMemoryPath, read } = setUp(t, {
    claudeMd: `before\n\n${lost}between\n`,
    burrowlyMd: '<!-- BURROWLY:START -->\nnotes\n',
  });
  // The sequence repeats both steps, up to three installs and two removals in a row. Text is
  // appended to both files after each step, so a block that was at the end soon has the user's
  // words behind it.
  for (const step of 'iiuiuuiiiu') {
    if (step === 'i') installClaudeBurrowlyMemory(home);
    else uninstallClaudeBurrowlyMemory(home);
    writeFileSync(claudeMdPath, `${readFileSync(claudeMdPath, 'utf8')}after ${step}\n`);
    writeFileSync(burrowlyMemoryPath, `${readFileSync(burrowlyMemoryPath, 'utf8')}more\n`);
  }
  uninstallClaudeBurrowlyMemory(home);
  // Splits at line breaks along with the blanks around them: the words and their order must
  // survive, empty lines need not.
  const words = read().map(text => text.split(/\s*\n\s*/).filter(Boolean));
  const after = [...'iiuiuuiiiu'].map(step => `after ${step}`);
  assert.deepEqual(words[0], ['before', lost.trim(), 'between', ...after]);
  assert.deepEqual(words[1], ['<!-- BURROWLY:START -->', 'notes', ...after.map(() => 'more')]);
});

test('an import of the user’s own stays, and finds a file', t => {
  const { home, read } = setUp(t, { claudeMd: 'a\r\n  @~/.claude/burrowly.md\r\n' });
  installClaudeBurrowlyMemory(home);
  // The indented line with its carriage return still counts as an import, so no block is added.
  // Just the end of the text is tidied, from '\r\n' to '\n'.
  assert.deepEqual([status(home), read()[0]], ['installed', 'a\r\n  @~/.claude/burrowly.md\n']);
  uninstallClaudeBurrowlyMemory(home);
  // The second file stays, though empty, because the user's own import still points to it.
  assert.deepEqual(read(), ['a\r\n  @~/.claude/burrowly.md\n', '']);
});

test('what is behind a link or huge is left alone', t => {
  const linked = setUp(t, { burrowlyMd: 'x' });
  // The target is a regular file in the same folder, so it is the link itself that gets refused.
  symlinkSync(linked.burrowlyMemoryPath, linked.claudeMdPath);
  // One byte above the limit.
  const huge = setUp(t, { claudeMd: 'x'.repeat(1024 * 1024 + 1) });
  for (const [{ home }, message] of [
    [linked, 'Claude memory file is not a safe regular file.'],
    [huge, 'Claude memory file is too large for Burrowly to update safely.'],
  ] as const) {
    assert.throws(() => installClaudeBurrowlyMemory(home), { message });
    assert.throws(() => uninstallClaudeBurrowlyMemory(home), { message });
    assert.equal(doctorClaudeBurrowlyMemory(home).message, message);
  }
  assert.equal(readFileSync(linked.burrowlyMemoryPath, 'utf8'), 'x');
});

test('what its owner has made read-only stays as it is', t => {
  for (const name of ['claudeMdPath', 'burrowlyMemoryPath'] as const) {
    const { home, read, ...paths } = setUp(t, { claudeMd: 'mine\n', burrowlyMd: 'notes\n' });
    chmodSync(paths[name], 0o444);
    assert.throws(() => installClaudeBurrowlyMemory(home), /read-only/, name);
    // Looks at the read-only file alone: when that is `CLAUDE.md`, `burrowly.md` has already been
    // written by the time the installer throws.
    assert.match(read()[name === 'claudeMdPath' ? 0 : 1] as string, /^(mine|notes)\n$/);
  }
});
