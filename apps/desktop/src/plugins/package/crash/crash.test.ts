/*
 * Updates a plugin from old to new on a disk that dies after one change, for every change the
 * update makes, and checks that recovery leaves a whole version. One run without a death lists the
 * changes, and the tests are made from that list, once for a crash and once for a power cut. The
 * prepared folder is only ever copied, so no run disturbs another.
 */
import assert from 'node:assert/strict';
import { cpSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { after, describe, test } from 'node:test';
import { type Death, newFolder, readFiles, runOnMortalDisk } from '../../../installs/testing';
import { recover, update } from './testing';

const home = newFolder('plugin-crash');
after(() => rmSync(home, { recursive: true }));

const before = join(home, 'before');
mkdirSync(join(before, 'trash'), { recursive: true });
await update(before, 'old');

let copies = 0;
const copyOf = (folder: string) => {
  const copy = join(home, `copy-${copies++}`);
  cpSync(folder, copy, { recursive: true });
  rmSync(join(copy, 'trash'), { recursive: true });
  mkdirSync(join(copy, 'trash'));
  return copy;
};

const run = (task: (folder: string) => Promise<void>, folder: string, death?: Death) =>
  runOnMortalDisk({ run: () => task(folder), trash: join(folder, 'trash') }, death);
const updateToNew = (folder: string) => update(folder, 'new');

/**
 * The state file decides which version is right. If it says new, a remaining art/old.svg fails the
 * comparison just as a missing file does.
 */
async function assertOldOrNew(folder: string) {
  await recover(folder);
  const version = readFileSync(join(folder, 'state'), 'utf8');
  assert.deepEqual(readFiles(join(folder, 'plugins')), {
    'drink.water': { version, art: { [`${version}.svg`]: version } },
  });
}

const { changes } = await run(updateToNew, copyOf(before));
// An empty list would make no tests and pass unnoticed.
assert.ok(changes.length > 5);

for (const death of ['crash', 'power cut'])
  describe(`a ${death} leaves the old plugin or the new one`, () => {
    const byPowerCut = death === 'power cut';
    for (const [index, change] of changes.entries())
      test(`after "${change.replace(/[a-f0-9]{32}|\d+(?=\.tmp)/g, '…')}"`, async () => {
        const cutShort = copyOf(before);
        assert.ok((await run(updateToNew, cutShort, { afterChange: index + 1, byPowerCut })).hasDied);
        // The start after it may die as well.
        const recovery = byPowerCut ? await run(recover, copyOf(cutShort)) : { changes: [] };
        for (const at of recovery.changes.keys()) {
          const again = copyOf(cutShort);
          await run(recover, again, { afterChange: at + 1, byPowerCut });
          await assertOldOrNew(again);
        }
        // Only copies of this folder were recovered so far, so it is still as the death left it.
        await assertOldOrNew(cutShort);
      });
  });
