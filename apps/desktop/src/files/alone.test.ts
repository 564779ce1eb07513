import assert from 'node:assert/strict';
import { execFile } from 'node:child_process';
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { promisify } from 'node:util';
import { alone } from '.';
import { bundleProgram, newFolder } from './testing';

const home = newFolder('alone');
after(() => rmSync(home, { recursive: true }));

test('of several programs, one after the other changes a file', async () => {
  const path = join(home, 'count');
  writeFileSync(path, '0');
  const contents = `
    import { readFileSync, writeFileSync } from 'node:fs';
    import { alone } from './alone';
    const path = process.argv[2];
    for (let time = 0; time < 200; time++)
      alone(path, () => writeFileSync(path, String(Number(readFileSync(path, 'utf8')) + 1)));`;
  const program = bundleProgram('alone', { stdin: { contents, resolveDir: import.meta.dirname } });
  await Promise.all([1, 2].map(() => promisify(execFile)(process.execPath, [program, path])));
  assert.equal(readFileSync(path, 'utf8'), '400');
  assert.deepEqual(readdirSync(home), ['count']);
});

test('a computer that has died with a lock is waited for once, and the lock goes', t => {
  let now = performance.now();
  t.mock.method(performance, 'now', () => now);
  t.mock.method(Atomics, 'wait', (_: unknown, __: unknown, ___: unknown, ms: number) => {
    now += ms;
  });
  const path = join(home, 'notes');
  mkdirSync(join(`${path}.lock`, 'other-computer-1'), { recursive: true });
  const waitedMs = () => {
    const before = now;
    assert.equal(
      alone(path, () => 'done'),
      'done',
    );
    return now - before;
  };
  assert.ok(waitedMs() <= 1010);
  assert.equal(waitedMs(), 0);
  now += 5000;
  assert.ok(waitedMs() <= 10);
  assert.ok(!readdirSync(home).includes('notes.lock'));
});
