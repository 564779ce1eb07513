import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { fileOfAgent } from './agent-file';
import { writeNote } from './notes';
import { readWork } from './work';

test('an agent that asks is waited for much longer than one that has fallen silent', t => {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-work-'));
  t.after(() => rmSync(folder, { recursive: true }));
  const since = Date.now();
  t.mock.timers.enable({ apis: ['Date'], now: since });
  const note = (worker: string, kind: string, told: object) =>
    writeNote(fileOfAgent(folder, process.pid, kind), JSON.stringify({ worker, since, ...told }));
  note('agent', 'agent.work', { reaction: 'editing' });
  note('helper', 'helper.question', { reaction: 'waiting', question: { tool: 'Bash', subject: 'ls' } });
  for (const [minutes, workers] of [
    [9, ['agent', 'helper']],
    [11, ['helper']],
    [119, ['helper']],
    [121, []],
  ] as const) {
    t.mock.timers.setTime(since + minutes * 60_000);
    const found = readWork(folder).map(({ worker }) => worker);
    assert.deepEqual(found.sort(), workers, `after ${minutes} minutes`);
  }
});
