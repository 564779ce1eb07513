import assert from 'node:assert/strict';
import { test } from 'node:test';
import { startDesktop } from '@burrowly/agent-events/testing';
import { until } from '../../../apps/desktop/src/testing';
import connectPi, { type PiApi } from '.';

const lease = { leaseId: 'one', actualTargetPetName: 'Fern' };

test('Pi’s pet shows its work and how that ended, keeps to its session, and does what it is told', async t => {
  // Intervals don't fire by themselves, so none adds a request between two checks.
  t.mock.timers.enable({ apis: ['setInterval'] });
  // Read anew for each request, so the test can hide the pet later on.
  let shown = true;
  const { asked, askedSince } = await startDesktop(t, ({ method }) =>
    method === 'lease.acquire' ? lease : { shown },
  );
  const handlers = new Map<string, (event: object) => Promise<void>>();
  // Calling the command before it is registered fails the test.
  let command: Parameters<PiApi['registerCommand']>[1]['handler'] = assert.fail;
  connectPi({
    on: (name, handler) => void handlers.set(name, handler as () => Promise<void>),
    registerCommand: (_, { handler }) => {
      command = handler;
    },
  });
  // A request becomes one line, with absent parts left out: `pet.say waving Hello from Pi!` or
  // `pet.react success`. Those for the lease would only clutter the lists.
  const asks = () =>
    askedSince()
      .filter(([method]) => method !== 'lease.acquire')
      .map(([method, { reaction, message }]) => [method, reaction, message].filter(Boolean).join(' '));
  const { signal } = new AbortController();
  // The user's message comes last, so the reason is found only by looking back for the
  // assistant's.
  const ended = (stopReason: string) => ({ messages: [{ role: 'assistant', stopReason }, { role: 'user' }] });
  // The first compaction falls within the agent's work, so its end shows nothing. The second comes
  // after `agent_end`, and its end brings the pet back to idle.
  for (const [event, details, shows] of [
    ['session_start', {}, ['pet.react waving']],
    ['agent_start', {}, ['pet.react thinking']],
    ['tool_call', { toolName: 'edit' }, ['pet.react editing']],
    ['tool_call', { toolName: 'bash', input: { command: 'npm test' } }, ['pet.react testing']],
    ['session_before_compact', { signal }, ['pet.react thinking']],
    ['session_compact', {}, []],
    ['agent_end', ended('stop'), ['pet.react success']],
    ['agent_start', {}, ['pet.react thinking']],
    ['agent_end', ended('error'), ['pet.react error']],
    ['agent_start', {}, ['pet.react thinking']],
    ['agent_end', ended('aborted'), ['pet.react idle']],
    // Its user has asked for this one themselves.
    ['session_before_compact', { signal }, ['pet.react thinking']],
    ['session_compact', {}, ['pet.react idle']],
    ['session_shutdown', { reason: 'new' }, []],
  ] as const) {
    await handlers.get(event)?.(details);
    assert.deepEqual(asks(), shows, event);
  }

  const compaction = new AbortController();
  await handlers.get('session_before_compact')?.({ signal: compaction.signal });
  assert.deepEqual(asks(), ['pet.react thinking']);
  compaction.abort();
  // Nobody gets the promise of an abort listener, so the test has to wait for the request itself.
  await until(() => asked.length > 0);
  assert.deepEqual(askedSince(), [['pet.react', { reaction: 'idle', agentPid: process.pid }]]);

  const told: string[] = [];
  const context = {
    ui: { notify: (message: string, type: string) => void told.push(`${type}: ${message}`) },
  };
  for (const [line, asked, answer] of [
    ['react success', ['pet.react success'], /^info: Look at your pet/],
    ['say Nearly there', ['pet.say Nearly there'], /^info: Look/],
    ['test', ['pet.say waving Hello from Pi!'], /^info: Look/],
    ['status', [], /^info: .* Fern shows what Pi is doing/],
    ['react dance', [], /^warning: Choose one of/],
    ['say', [], /^warning: What shall/],
    ['', [], /^info: Try/],
  ] as const) {
    await command(line, context);
    assert.deepEqual(asks(), asked, line);
    assert.match(String(told.pop()), answer);
  }
  shown = false;
  await command('react success', context);
  assert.match(String(told.pop()), /can't be seen now/);
  asks();
  // Only `quit` gives the pet back; the shutdown with `new` above asked for nothing.
  await handlers.get('session_shutdown')?.({ reason: 'quit' });
  assert.deepEqual(askedSince().at(-1), ['lease.release', { leaseId: 'one' }]);
});
