import assert from 'node:assert/strict';
import { test } from 'node:test';
import { startDesktop } from '@burrowly/agent-events/testing';
import plugin from './server';
import { createSessionEvents, type OpenCodeEvent } from './session-events';

const sessionID = 'a';
const created = { type: 'session.created', properties: { sessionID, info: {} } };
const busy = { type: 'session.status', properties: { sessionID, status: { type: 'busy' } } };
const rests = { type: 'session.status', properties: { sessionID, status: { type: 'idle' } } };
const idle = { type: 'session.idle', properties: { sessionID } };
const failed = (name: string) => ({ type: 'session.error', properties: { sessionID, error: { name } } });
const asked = { type: 'permission.asked', properties: { sessionID } };
const replied = (reply: string) => ({ type: 'permission.replied', properties: { sessionID, reply } });
const question = (what: string) => ({ type: `question.${what}`, properties: { sessionID } });
const answer = { type: 'message.updated', properties: { sessionID, info: { parentID: 'question' } } };
const helper = { type: 'session.created', properties: { sessionID: 'b', info: { parentID: sessionID } } };
const helperWorks = { type: 'session.status', properties: { sessionID: 'b', status: { type: 'busy' } } };
const helperDone = { type: 'session.idle', properties: { sessionID: 'b' } };
const bash = 'bash';

// As OpenCode 1.19 told them.
for (const [what, events, told] of [
  [
    'a turn cheers once',
    [created, busy, answer, busy, bash, busy, busy, rests, idle],
    'SessionStart UserPromptSubmit PreToolUse UserPromptSubmit Stop',
  ],
  [
    'an interrupted turn is no success',
    [busy, bash, failed('MessageAbortedError'), rests, idle, rests, idle],
    'UserPromptSubmit PreToolUse Interrupt',
  ],
  ['a failed turn is no success either', [busy, failed('APIError'), idle], 'UserPromptSubmit StopFailure'],
  [
    'who may go on does',
    [busy, bash, asked, replied('once'), busy, idle],
    'UserPromptSubmit PreToolUse PermissionRequest PreToolUse UserPromptSubmit Stop',
  ],
  [
    'who may not has to stop',
    [busy, bash, asked, replied('reject'), rests, idle, busy, idle],
    'UserPromptSubmit PreToolUse PermissionRequest Interrupt UserPromptSubmit Stop',
  ],
  [
    'a question needs the user, too',
    [busy, question('asked'), question('replied'), question('asked'), question('rejected'), idle],
    'UserPromptSubmit PermissionRequest PreToolUse PermissionRequest Interrupt',
  ],
  [
    'the work is not done when a helper is',
    [busy, bash, helper, helperWorks, helperDone, busy, idle],
    'UserPromptSubmit PreToolUse UserPromptSubmit SubagentStop UserPromptSubmit Stop',
  ],
] as [string, (OpenCodeEvent | typeof bash)[], string][])
  test(what, () => {
    const session = createSessionEvents();
    const names = events.map(
      event =>
        (typeof event === 'string'
          ? session.translateTool({ tool: event, sessionID }, {})
          : session.translate(event)
        )?.hook_event_name,
    );
    assert.equal(names.filter(Boolean).join(' '), told);
  });

test('a question names the tool that waits for it, and its answer lets that one go on', () => {
  const session = createSessionEvents();
  session.translate(helper);
  const ofHelper = { agent_id: 'b' };
  assert.deepEqual(session.translate(helperWorks), { hook_event_name: 'UserPromptSubmit', ...ofHelper });
  const tool = {
    hook_event_name: 'PreToolUse',
    agent_id: 'b',
    tool_name: 'bash',
    tool_input: { command: 'ls' },
  };
  assert.deepEqual(
    session.translateTool({ tool: 'bash', sessionID: 'b', callID: 'c1' }, { command: 'ls' }),
    tool,
  );
  session.translateTool({ tool: 'read', sessionID, callID: 'c2' }, {});
  const properties = { sessionID: 'b', id: 'q1', tool: { callID: 'c1' } };
  assert.deepEqual(session.translate({ type: 'permission.asked', properties }), {
    ...tool,
    hook_event_name: 'PermissionRequest',
  });
  const reply = { sessionID: 'b', requestID: 'q1', reply: 'once' };
  assert.deepEqual(session.translate({ type: 'permission.replied', properties: reply }), tool);
  assert.equal(session.translate(idle)?.hook_event_name, 'Stop');
  const late = { type: 'permission.replied', properties: reply };
  assert.equal(session.translate(late), undefined, 'nobody works on after the end');
});

test('OpenCode’s pet hears of each turn as it begins and ends', async t => {
  const { asked, askedSince } = await startDesktop(t);
  // Nobody gives up because the machine is busy.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { event, 'tool.execute.before': beforeTool } = await plugin.server();
  for (const [tell, reaction] of [
    [() => event({ event: created }), 'waving'],
    [() => event({ event: busy }), 'thinking'],
    [() => beforeTool({ tool: 'edit', sessionID }, { args: {} }), 'editing'],
    [() => event({ event: idle }), 'success'],
  ] as const) {
    await tell();
    assert.equal(asked.length, 1);
    assert.deepEqual(askedSince(), [['pet.react', { reaction, agentPid: process.pid }]]);
  }
  await event({ event: answer });
  assert.deepEqual(askedSince(), []);
});
