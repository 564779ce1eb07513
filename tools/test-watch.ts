/**
 * Loaded before each test file. A test that hangs would hold the whole run: it is named, with what it waits for, and
 * its file ends. Whatever the file started or wrote goes with it, also when it failed or was called off.
 */
import fs, { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach } from 'node:test';

/** Beyond everything that a slow and busy machine may need. */
const longestTestMs = 3 * 60_000;

// The runner loads this file too, but runs no tests itself.
if (process.env.NODE_TEST_CONTEXT) {
  endInTime();
  leaveNothingBehind();
  // Nothing of this outlives the test, let alone a power cut, and a busy disk takes its time to flush.
  fs.fsyncSync = () => {};
  syncBuiltinESMExports();
}

function endInTime(): void {
  // A test may put a clock of its own in their place, also while it ends.
  const { setTimeout, clearTimeout } = globalThis;
  let timer: NodeJS.Timeout;
  const within = (what: string) => {
    clearTimeout(timer);
    timer = setTimeout(giveUp, longestTestMs, what).unref();
  };
  within('no test begins');
  beforeEach(t => within(`"${t.name}" does not end`));
  afterEach(() => within('the tests are over, but the file does not end'));
}

function giveUp(what: string): void {
  console.error(
    `After ${longestTestMs / 1000} s ${what}. Open: ${process.getActiveResourcesInfo().join(', ')}`,
  );
  process.exit(1);
}

function leaveNothingBehind(): void {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-'));
  process.env.TMPDIR = folder;
  process.once('exit', () => {
    for (const child of children())
      try {
        process.kill(child);
      } catch {
        // It has just ended.
      }
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  });

  process.once('SIGTERM', () => process.exit(1));
  const runner = process.ppid;
  setInterval(() => process.ppid === runner || process.exit(1), 1000).unref();
}

function children(): number[] {
  try {
    const list = readFileSync(`/proc/self/task/${process.pid}/children`, 'utf8');
    return list.split(' ').filter(Boolean).map(Number);
  } catch {
    // Not every system keeps this list.
    return [];
  }
}
