import assert from 'node:assert/strict';
import { test } from 'node:test';
import connectPi, { type PiApi } from '@burrowly/pi';
import { until } from '../testing';
import { startTestAgents } from './testing';

test('Pi has a pet as long as it runs, and tells it how its work ended', async t => {
  const { state, sessionPets } = await startTestAgents(t, { pool: ['fern', 'coral'] });
  const handlers = new Map<string, (event: object) => Promise<void>>();
  const told: string[] = [];
  let runCommand: Parameters<PiApi['registerCommand']>[1]['handler'] = assert.fail;
  const startSession = () =>
    connectPi({
      on: (name, handler) => void handlers.set(name, handler as () => Promise<void>),
      registerCommand: (_, { handler }) => {
        runCommand = handler;
      },
    });
  const tell = (name: string, event = {}) => handlers.get(name)?.(event);
  const counts = () => state.getAppStateSnapshot().activity.reactionCounts;

  startSession();
  await tell('session_start');
  await until(() => sessionPets().length === 1);
  for (const stopReason of ['stop', 'aborted', 'error']) {
    await tell('agent_start');
    await tell('tool_call', { toolName: 'bash', input: { command: 'npm test' } });
    await tell('agent_end', { messages: [{ role: 'assistant', stopReason }, { role: 'user' }] });
  }
  // The failing round runs last, so its count is awaited before the others are compared: three
  // rounds of testing, but one success, as an aborted round adds none.
  await until(() => counts().error === 1);
  assert.deepEqual([counts().testing, counts().success], [3, 1]);

  // Its user begins a new session in the same process.
  await tell('session_shutdown', { reason: 'new' });
  // Overwrites the handlers by name, so later events reach the new connection.
  startSession();
  await tell('session_start');
  for (const line of ['react waving', 'react dance', 'say'])
    await runCommand(line, { ui: { notify: message => void told.push(message) } });
  assert.match(told.join('\n'), /^Look at your pet\.\nChoose one of: idle, .*\nWhat shall your pet say\?/);
  assert.equal(sessionPets().length, 1);
  await tell('session_shutdown', { reason: 'quit' });
  await until(() => sessionPets().length === 0);
});
