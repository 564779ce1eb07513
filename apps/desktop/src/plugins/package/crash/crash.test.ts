import assert from 'node:assert/strict';
import { fork } from 'node:child_process';
import { cpSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { after, describe, test } from 'node:test';
import { bundleProgram } from '../../../files/testing';
import { newFolder, readFiles } from '../../../installs/testing';
import { recover, update } from './testing';

const home = newFolder('plugin-crash');
after(() => rmSync(home, { recursive: true }));

const mortalUpdate = bundleProgram('mortal-update', {
  entryPoints: [join(import.meta.dirname, 'testing.ts')],
});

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

function run(task: string, folder: string, afterChange = 0, byPowerCut = false) {
  const args = [folder, task, String(afterChange), String(byPowerCut)];
  const child = fork(mortalUpdate, args, { execArgv: [], stdio: 'ignore' });
  return new Promise<{ changes: string[]; signal: string | null }>(resolve => {
    let changes: string[] = [];
    child.on('message', told => {
      changes = told as string[];
    });
    child.on('exit', (_, signal) => resolve({ changes, signal }));
  });
}

async function assertOldOrNew(folder: string) {
  await recover(folder);
  const version = readFileSync(join(folder, 'state'), 'utf8');
  assert.deepEqual(readFiles(join(folder, 'plugins')), {
    'drink.water': { version, art: { [`${version}.svg`]: version } },
  });
}

const { changes } = await run('update', copyOf(before));
assert.ok(changes.length > 5);

for (const death of ['crash', 'power cut'])
  describe(`a ${death} leaves the old plugin or the new one`, { concurrency: 4 }, () => {
    const byPowerCut = death === 'power cut';
    for (const [index, change] of changes.entries())
      test(`after "${change.replace(/[a-f0-9]{32}|\d+(?=\.tmp)/g, '…')}"`, async () => {
        const cutShort = copyOf(before);
        assert.equal((await run('update', cutShort, index + 1, byPowerCut)).signal, 'SIGKILL');
        // The start after it may die as well.
        const recovery = byPowerCut ? await run('recover', copyOf(cutShort)) : { changes: [] };
        for (const at of recovery.changes.keys()) {
          const again = copyOf(cutShort);
          await run('recover', again, at + 1, byPowerCut);
          await assertOldOrNew(again);
        }
        await assertOldOrNew(cutShort);
      });
  });
