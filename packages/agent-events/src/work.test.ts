import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { until } from '../../../apps/desktop/src/testing';
import { fileOfAgent } from './agent-file';
import { writeNote } from './notes';
import { readOwnWord } from './own-word';
import { findMostUrgent, readWork, reviewWork, type Work } from './work';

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

test('an agent’s own word is heeded as far as it tells of its work', t => {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-word-'));
  const { CLAUDE_CONFIG_DIR } = process.env;
  t.after(() => {
    rmSync(folder, { recursive: true });
    if (CLAUDE_CONFIG_DIR === undefined) delete process.env.CLAUDE_CONFIG_DIR;
    else process.env.CLAUDE_CONFIG_DIR = CLAUDE_CONFIG_DIR;
  });
  process.env.CLAUDE_CONFIG_DIR = folder;
  mkdirSync(join(folder, 'sessions'));
  for (const [word, is] of [
    [{ status: 'busy' }, 'busy'],
    [{ status: 'waiting', waitingFor: 'permission' }, 'asking'],
    [{ status: 'waiting', waitingFor: 'dialog open' }, undefined],
    [{ status: 'idle' }, 'resting'],
    // A command goes on beside it.
    [{ status: 'shell' }, 'resting'],
    [{ status: 'dreaming' }, undefined],
  ] as const) {
    writeFileSync(join(folder, 'sessions', '7.json'), JSON.stringify({ ...word, statusUpdatedAt: 5 }));
    assert.deepEqual(readOwnWord(7), is && { is, since: 5 }, JSON.stringify(word));
  }
  assert.equal(readOwnWord(8), undefined);
});

const work = (worker: string, since: number, question?: Work['question']): Work => ({
  ...{ agentPid: 1, worker, since, reaction: question ? 'waiting' : 'editing' },
  ...(question && { question }),
});

test('whoever needs their user comes before all who are busy', () => {
  const question = { tool: 'Bash', subject: 'ls' };
  const works = [work('last', 3), work('asks', 2, question), work('first', 1, question)];
  assert.equal(findMostUrgent(works)?.worker, 'asks');
  assert.equal(findMostUrgent([work('last', 3), work('first', 1)])?.worker, 'last');
  assert.equal(findMostUrgent([]), undefined);
});

test('a question is over once its command runs, and a dead agent’s work unless it lives elsewhere', async t => {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-work-'));
  t.after(() => rmSync(folder, { recursive: true }));
  const now = Date.now();
  const note = (agentPid: number, kind: string, told: object) =>
    writeNote(fileOfAgent(folder, agentPid, kind), JSON.stringify(told));
  const asksFor = (subject: string, since: number) =>
    note(process.pid, `${since}.question`, work(subject, since, { tool: 'Bash', subject }));
  // No process gets so high a number.
  const [dead, far] = [2 ** 30, 2 ** 30 + 1];
  for (const pid of [dead, far]) note(pid, 'agent.work', work(`of ${pid}`, now));
  const child = spawn('sleep', ['59.25']);
  t.after(() => child.kill());
  await once(child, 'spawn');
  asksFor('sleep 59.25', now - 60_000);
  asksFor('sleep 59.5', now - 59_000);
  const left = () =>
    reviewWork(folder, { isElsewhere: pid => pid === far })
      .map(({ worker }) => worker)
      .join();
  await until(() => left() === `of ${far},sleep 59.5`);
});
