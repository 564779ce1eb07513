import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { forgetDeadAgents } from '.';

test('what a killed agent leaves is cleared up, and its stand-in is told of once', t => {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-agents-'));
  t.after(() => rmSync(folder, { recursive: true }));
  const dead = spawnSync(process.execPath, ['--version']).pid;
  const kept = ['ipc.json', `agent-${process.pid}.stand-in`];
  const put = (name: string) => writeFileSync(join(folder, name), 'thinking');
  for (const name of [...kept, `agent-${dead}.lease`]) put(name);
  assert.equal(forgetDeadAgents(folder), false);
  put(`agent-${dead}.stand-in`);
  assert.equal(forgetDeadAgents(folder), true);
  assert.equal(forgetDeadAgents(folder), false);
  assert.deepEqual(readdirSync(folder).sort(), kept.sort());
  assert.equal(forgetDeadAgents(join(folder, 'none')), false);
});
