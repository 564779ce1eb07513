/*
 * Plays events to `noteProgress` and checks both what it answers for the pet and which notes it
 * leaves. Each test gets a home of its own from `setUp`, with this process as the agent, so that
 * notes and the agent's own word land in a temporary folder. The second test adds that word, as a
 * file, and lets `reviewWork` weigh it against the notes.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { knowAgent } from './agent-process';
import { ownWordsFolder } from './own-word';
import { noteProgress } from './progress';
import { readWork, reviewWork, type Work } from './work';

/** This process is the agent, on a computer of its own where the desktop program has run. */
function setUp(t: TestContext): string {
  const home = mkdtempSync(join(tmpdir(), 'burrowly-progress-'));
  const earlier = { ...process.env };
  t.after(() => {
    process.env = earlier;
    rmSync(home, { recursive: true });
  });
  // Without this variable the notes go below the runtime folder set in the next line.
  const { BURROWLY_DISCOVERY_FILE: _, ...environment } = earlier;
  process.env = { ...environment, XDG_RUNTIME_DIR: home, CLAUDE_CONFIG_DIR: home };
  const folder = join(home, 'burrowly');
  // `ownWordsFolder` reads the environment at each call, so this has to come after the change
  // above.
  for (const needed of [folder, ownWordsFolder()]) mkdirSync(needed, { mode: 0o700 });
  knowAgent(process.pid);
  return folder;
}

/**
 * Sorted, so that the order in which notes are found doesn't matter.
 */
const inWords = (works: Work[]) =>
  works
    .map(({ worker, reaction, question }) => [worker, reaction, question?.subject].filter(Boolean).join(' '))
    .sort();

const bash = (command: string, agent_id?: string) => ({
  ...{ tool_name: 'Bash', tool_input: { command } },
  ...(agent_id && { agent_id }),
});

test('from its events it is known what an agent and its helper are at, and what waits for an answer', t => {
  setUp(t);
  const asks = 'agent waiting rm a';
  const helper = { id: 'helper', type: 'subagent', status: 'running' };
  for (const [hook_event_name, more, shows, left] of [
    ['UserPromptSubmit', {}, 'thinking', ['agent thinking']],
    ['PermissionRequest', bash('rm a'), 'waiting', ['agent thinking', asks]],
    ['Notification', { notification_type: 'permission_prompt' }, 'waiting', ['agent thinking', asks]],
    ['PreToolUse', bash('npm test', 'helper'), 'testing', ['agent thinking', asks, 'helper testing']],
    ['PostToolUse', bash('ls'), undefined, ['agent thinking', asks, 'helper testing']],
    ['PostToolUse', bash('rm a'), 'thinking', ['agent thinking', 'helper testing']],
    ['Stop', { background_tasks: [helper] }, 'working', ['agent working', 'helper testing']],
    ['SubagentStop', { agent_id: 'helper' }, undefined, ['agent working']],
    ['Stop', {}, 'success', []],
    ['Interrupt', {}, undefined, []],
  ] as const) {
    // The rows build on each other. A question stands beside the agent's work as a note of its
    // own, so the end of `ls` changes nothing, while that of `rm a` removes the question and is
    // news. The first `Stop` spares the helper that it names as running; the second finds nobody
    // and leaves nothing.
    assert.equal(noteProgress({ hook_event_name, ...more } as never), shows, hook_event_name);
    assert.deepEqual(inWords(readWork()), left, hook_event_name);
  }
});

test('an agent’s own word counts for more than notes of what is over', t => {
  const folder = setUp(t);
  const now = Date.now();
  t.mock.timers.enable({ apis: ['Date'], now });
  const review = (word?: object) => {
    const path = join(ownWordsFolder(), `${process.pid}.json`);
    // The word dates from `now` unless it brings a time of its own.
    if (word) writeFileSync(path, JSON.stringify({ statusUpdatedAt: now, ...word }));
    return inWords(reviewWork(folder, { agents: [process.pid] }));
  };
  assert.deepEqual(review(), []);
  assert.deepEqual(review({ status: 'busy' }), ['agent thinking']);
  assert.deepEqual(review({ status: 'waiting' }), ['agent waiting']);
  assert.deepEqual(review({ status: 'waiting', waitingFor: 'dialog open' }), []);
  noteProgress({ hook_event_name: 'PermissionRequest', ...bash('rm a') });
  assert.deepEqual(review({ status: 'waiting' }), ['agent waiting rm a']);
  // The user has answered, and no event tells that.
  t.mock.timers.setTime(now + 5000);
  // The word still bears the time `now`, yet five seconds on it outweighs the question.
  assert.deepEqual(review({ status: 'busy' }), ['agent thinking']);
  assert.deepEqual(review({ status: 'idle', statusUpdatedAt: now + 4000 }), []);
  // The review has removed the notes themselves, not just left them out of its answer.
  assert.deepEqual(readWork(folder), []);
});
