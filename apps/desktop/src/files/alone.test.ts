import assert from 'node:assert/strict';
import { execFile, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, type TestContext, test } from 'node:test';
import { promisify } from 'node:util';
import { until } from '../testing';
import { alone, replaceFileInBackground } from '.';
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

test('a lock stays while its holder lives, and goes at once with a process that has ended', t => {
  const clock = standStill(t);
  const path = join(home, 'held');
  const lock = `${path}.lock`;
  const holder = alone(path, () => {
    const names = readdirSync(lock);
    for (const longestMs of [1010, 0, 0]) {
      const before = clock.now;
      alone(path, () => assert.deepEqual(readdirSync(lock), names));
      assert.deepEqual(readdirSync(lock), names);
      assert.ok(clock.now - before <= longestMs);
    }
    return names[0]!;
  });
  assert.ok(!existsSync(lock));

  const ended = spawnSync('true').pid;
  mkdirSync(join(lock, holder.replace(`-${process.pid}-`, `-${ended}-`)), { recursive: true });
  const before = clock.now;
  alone(path, () => assert.match(String(readdirSync(lock)), new RegExp(`-${process.pid}-`)));
  assert.ok(clock.now - before <= 10);
  assert.ok(!existsSync(lock));

  // On another computer that process may live.
  const there = holder.replace(/^./, '?').replace(`-${process.pid}-`, `-${ended}-`);
  mkdirSync(join(lock, there), { recursive: true });
  alone(path, () => assert.deepEqual(readdirSync(lock), [there]));
  assert.ok(clock.now - before >= 1000);
  rmSync(lock, { recursive: true });
});

test('a change that fails leaves no lock behind', async () => {
  const path = join(home, 'fails');
  const fail = () => {
    throw new Error('ENOSPC: no space left on device');
  };
  assert.throws(() => alone(path, fail), /ENOSPC/);
  await assert.rejects(replaceFileInBackground(path, 'ours', { isStillWanted: fail }), /ENOSPC/);
  assert.ok(!readdirSync(home).some(name => name.startsWith('fails')));
});

test('a save in the background waits for whoever has the lock', async t => {
  const path = join(home, 'background');
  const lock = `${path}.lock`;
  const holder = alone(path, () => readdirSync(lock)[0]!);
  mkdirSync(join(lock, holder), { recursive: true });
  const clock = t.mock.method(performance, 'now', () => 0);
  const isHeld = () => existsSync(join(lock, holder));
  const saving = replaceFileInBackground(path, 'ours', { isStillWanted: () => !isHeld() });
  await until(() => clock.mock.callCount() > 0);
  rmSync(lock, { recursive: true });
  assert.equal(await saving, true);
  assert.equal(readFileSync(path, 'utf8'), 'ours');
  assert.ok(!existsSync(lock));
});

/** Time that passes only while somebody waits. */
function standStill(t: TestContext): { now: number } {
  const clock = { now: performance.now() };
  t.mock.method(performance, 'now', () => clock.now);
  t.mock.method(Atomics, 'wait', (_: unknown, __: unknown, ___: unknown, ms: number) => {
    clock.now += ms;
  });
  return clock;
}

test('a computer that has died with a lock is waited for once, and the lock goes', t => {
  const clock = standStill(t);
  const path = join(home, 'notes');
  mkdirSync(join(`${path}.lock`, 'other-computer-1'), { recursive: true });
  const waitedMs = () => {
    const before = clock.now;
    assert.equal(
      alone(path, () => 'done'),
      'done',
    );
    return clock.now - before;
  };
  assert.ok(waitedMs() <= 1010);
  assert.equal(waitedMs(), 0);
  clock.now += 5000;
  assert.ok(waitedMs() <= 10);
  assert.ok(!readdirSync(home).includes('notes.lock'));
});
