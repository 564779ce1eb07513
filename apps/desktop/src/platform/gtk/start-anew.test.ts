import assert from 'node:assert/strict';
import { existsSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { newFolder } from '../../files/testing';
import { createTestLog } from '../../log/testing';
import { startAnewAfterEnd, takeInheritedWish, watchForMount } from './start-anew';

test('the program that takes over gets what the one before kept from its children', async () => {
  const folder = newFolder('start-anew');
  const told = join(folder, 'told');
  // The text gets its final name only when it is whole, so the loop that waits for that name can't
  // read half of it.
  const script = `#!/bin/sh\necho "$BURROWLY_LAN_TOKEN $1" > '${told}.part' && mv '${told}.part' '${told}'\n`;
  writeFileSync(join(folder, 'burrowly'), script, { mode: 0o755 });
  startAnewAfterEnd(
    {
      ...{ name: 'Burrowly', version: '1.0.0', packaged: true, application: folder, userData: folder },
      ownEnvironment: { BURROWLY_LAN_TOKEN: 'secret' },
      log: createTestLog().log,
    },
    { folder, args: ['--again'] },
  );
  while (!existsSync(told)) await sleep(10);
  assert.equal(readFileSync(told, 'utf8'), 'secret --again\n');
});

test('what a program wishes of the next one is for that one alone', () => {
  process.env.BURROWLY_INHERITED_WISH = '{"route":"pets"}';
  assert.deepEqual(takeInheritedWish(), { route: 'pets' });
  assert.equal(process.env.BURROWLY_INHERITED_WISH, undefined, 'whoever it starts would find it');
  assert.equal(takeInheritedWish(), undefined);
});

test('a disk that is mounted over a folder is noticed, and not that the folder is away for a moment', t => {
  const folder = newFolder('mounts');
  const otherDisk = mkdtempSync('/dev/shm/burrowly-');
  t.after(() => rmSync(otherDisk, { recursive: true }));
  const home = join(folder, 'home');
  const lead = (to: string) => {
    rmSync(home, { force: true });
    symlinkSync(to, home);
  };
  // The link must lead somewhere before the watch starts, since the disk found then is what later
  // ones are compared with.
  lead(folder);
  const isAnother = watchForMount(home);
  // A dangling link has no disk and counts as no change, nor does another folder on the same disk;
  // only another device number does.
  const seen = [folder, join(folder, 'nowhere'), newFolder('beside'), otherDisk].map(to => {
    lead(to);
    return isAnother();
  });
  assert.deepEqual(seen, [false, false, false, true]);
});
