/*
 * Starts a child process whose two output streams both lead into a named pipe that nobody reads,
 * and expects it to write far more than the pipe holds and still exit with the code it chose.
 */
import assert from 'node:assert/strict';
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { closeSync, constants, mkdtempSync, openSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';

test('a terminal that nobody reads stops nothing', async t => {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-terminal-'));
  t.after(() => rmSync(folder, { recursive: true }));
  const path = join(folder, 'terminal');
  execFileSync('mkfifo', [path]);
  // Opening for both directions returns at once, where one direction alone would wait for the
  // other end. It also keeps a reader in place, so the child meets a full pipe and not a broken
  // one.
  const terminal = openSync(path, constants.O_RDWR);
  // Two streams of 5000 lines with 101 bytes each make about a megabyte.
  const script = `
    import { neverWaitForTheTerminal } from ${JSON.stringify(join(import.meta.dirname, 'terminal.ts'))};
    neverWaitForTheTerminal();
    for (let line = 0; line < 5000; line++) console.log('line '.repeat(20)), console.error('line '.repeat(20));
    process.exit(7);`;
  const child = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', script], {
    cwd: import.meta.dirname,
    stdio: ['ignore', terminal, terminal],
  });
  // A child that does wait would otherwise outlive the test.
  t.after(() => child.kill('SIGKILL'));
  const [code] = await once(child, 'exit');
  closeSync(terminal);
  assert.equal(code, 7);
});
