/*
 * Checks the session's pet and the tools built on it against a test desktop, which records what it
 * is asked and answers as each test decides. Most tests run in this process: the holder sends its
 * requests, an MCP client joined in memory calls the tools, and the test compares the texts or the
 * recorded requests. One bundles the real server and runs it as a child. Where the interval clock
 * is mocked, that happens before the pet is held, because the holder sets its timer at once.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { getAgentPid } from '@burrowly/agent-events';
import { type Asked, startDesktop } from '@burrowly/agent-events/testing';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { InMemoryTransport } from '@modelcontextprotocol/sdk/inMemory.js';
import { buildSync } from 'esbuild';
import { until } from '../../../apps/desktop/src/testing';
import { holdSessionPet, type SessionPet } from './session-pet';
import { createMcpServer } from './tools';

const lease = { leaseId: 'one', actualTargetPetName: 'Fern', usingDefaultPet: false };

/**
 * Lease requests get the fixed lease, and only the others reach the given answer. Waiting for
 * getLease here means the holder knows its lease before the first tool is called, so no later
 * request has to fetch one first.
 */
async function startAgent(t: TestContext, answer: (asked: Asked) => object | string, petId?: string) {
  t.mock.timers.enable({ apis: ['setInterval'] });
  const desktop = await startDesktop(t, asked => (asked.method === 'lease.acquire' ? lease : answer(asked)));
  const pet = holdSessionPet(petId);
  await pet.getLease();
  return { ...desktop, pet, call: await connect(t, pet) };
}

/** Answers what uses one of the tools, and hears what it says and whether that is an error. */
async function connect(t: TestContext, pet: SessionPet) {
  const agent = new Client({ name: 'an agent', version: '1' });
  const [near, far] = InMemoryTransport.createLinkedPair();
  // The client's connect waits for the server to answer its handshake, so both ends are started
  // together.
  await Promise.all([createMcpServer(pet, '1').connect(far), agent.connect(near)]);
  // Releasing clears the timer and swallows a failed request, so this also works after a test has
  // stopped its desktop.
  t.after(async () => {
    await agent.close();
    await pet.release();
  });
  return async (name: string, params = {}) => {
    const { content, isError } = await agent.callTool({ name: `burrowly_${name}`, arguments: params });
    return [(content as { text: string }[])[0]?.text, isError ?? false];
  };
}

test('an agent hears what became of its words, and carries on without a pet', async t => {
  let answer: object | string = { shown: true };
  const { call, stop } = await startAgent(t, () => answer);
  // An object is what the desktop returns, and a string is the code it refuses with. Of the two
  // codes only invalid_params counts as an error, because the agent can mend its input but not the
  // desktop.
  for (const [answered, said, isError] of [
    [{ shown: true }, /^Shown\.$/, false],
    [{ shown: false, reason: 'paused' }, /paused the pets/, false],
    [{ shown: false, reason: 'dismissed' }, /closed this pet/, false],
    [{ shown: false }, /can't be seen now/, false],
    ['invalid_params', /^No\.$/, true],
    ['internal_error', /^No\.$/, false],
  ] as const) {
    answer = answered;
    const [text, failed] = await call('say', { message: 'Done' });
    assert.match(String(text), said);
    assert.equal(failed, isError);
  }
  assert.match(String(await call('status')), /The pet named "Fern" stands for this session/);
  // With the desktop stopped, ask passes the failure on at once, since it is no unknown lease, and
  // the tool turns it into a plain answer.
  stop();
  assert.deepEqual(await call('react', { reaction: 'success' }), [
    'Burrowly is not running, so nothing was shown. Carry on without it.',
    false,
  ]);
});

test('what an agent says reaches its own pet, word for word', async t => {
  const { pet, call, asked, askedSince } = await startAgent(t, () => ({ shown: true }));
  // The holder sends its first request by itself, before anybody calls a tool. It has to be read
  // here, because askedSince empties this list.
  const [{ params: session }] = asked as [Asked];
  assert.deepEqual([session.clientPid, session.agentPid], [process.pid, getAgentPid()]);
  assert.equal(typeof session.sessionNonce, 'string');
  askedSince();
  await call('say', { message: 'All green', reaction: 'success' });
  await pet.ask('pet.react', { reaction: 'waving' });
  // The agent never passes a lease: ask adds the leaseId, and leaves the message and the reaction
  // as they were.
  assert.deepEqual(askedSince(), [
    ['pet.say', { message: 'All green', reaction: 'success', leaseId: 'one' }],
    ['pet.react', { reaction: 'waving', leaseId: 'one' }],
  ]);
});

// The excuse needs both the requested pet and a reason. The first case has neither, so its
// sentence follows directly; in the second the excuse stands in between.
for (const [what, more, said] of [
  [
    'shares the user’s own',
    { usingDefaultPet: true },
    /^Burrowly is running\. This session shares the user's own pet, named "Fern"/,
  ],
  [
    'asked for one that is gone',
    { usingDefaultPet: true, requestedPetId: 'otto', fallbackReason: 'pet_not_installed' },
    /The pet "otto" is not available\. This session shares/,
  ],
] as const)
  test(`an agent that ${what} is told so`, async t => {
    const desktop = await startDesktop(t, () => ({ ...lease, ...more }));
    const tell = await connect(t, holdSessionPet(undefined));
    assert.match(String((await tell('status'))[0]), said);
    assert.ok(desktop.asked.length > 0);
  });

test('a session on another machine shares its user’s pet, without a lease', async t => {
  const { askedSince } = await startDesktop(t, () => ({ shown: true }), { isFar: true });
  const tell = await connect(t, holdSessionPet(undefined));
  await tell('say', { message: 'Done' });
  assert.match(String((await tell('status'))[0]), /on the user's own machine/);
  // The remote holder asks nothing at its start, and its first reminder is due only after 2 s, so
  // just the two tool calls are expected. Neither carries a leaseId.
  assert.deepEqual(askedSince(), [
    ['pet.say', { message: 'Done' }],
    ['status', {}],
  ]);
});

test('a long job whose terminal is gone still tells the user’s own pet that it is done', async t => {
  let isGone = false;
  const { askedSince } = await startDesktop(t, ({ method, params }) => {
    // Once the terminal is gone, both a new lease and anything sent under the old one are refused.
    // Only a request without a lease still gets through.
    if (isGone && (method === 'lease.acquire' || params.leaseId)) return 'unknown_lease';
    return method === 'lease.acquire' ? lease : { shown: true };
  });
  t.mock.timers.enable({ apis: ['setInterval'] });
  const pet = holdSessionPet(undefined);
  await pet.getLease();
  isGone = true;
  askedSince();
  // Three steps lie behind this answer: the message under lease "one" is refused, so is the
  // request for a new lease, and then the message goes out bare.
  assert.deepEqual(await pet.ask('pet.say', { message: 'Done' }), { shown: true });
  assert.deepEqual(askedSince().at(-1), ['pet.say', { message: 'Done' }]);
});

test('the server asks for its pet at once, and gives it back when its agent hangs up', async t => {
  const { asked } = await startDesktop(t, () => lease);
  const program = join(mkdtempSync(join(tmpdir(), 'burrowly-mcp-')), 'mcp.mjs');
  // The child is started by plain Node.js, so the TypeScript and its imports are first bundled
  // into one file. It must be an ES module, because the server awaits at its top level.
  buildSync({
    ...{ entryPoints: [join(import.meta.dirname, 'index.ts')], outfile: program },
    ...{ bundle: true, platform: 'node', format: 'esm' },
  });
  const child = spawn(process.execPath, [program, '--pet=fern'], { stdio: ['pipe', 'ignore', 'inherit'] });
  // Hanging up before the request has arrived would test something else, so the test waits for it.
  await until(() => asked.length > 0);
  assert.deepEqual([asked[0]?.method, asked[0]?.params.requestedPetId], ['lease.acquire', 'fern']);
  // Ending the pipe closes the child's standard input, which is its sign to release the pet and
  // exit.
  child.stdin.end();
  const [code] = await once(child, 'exit');
  // The release is awaited before the exit, so it is the last request to arrive, and the code is
  // 0.
  assert.deepEqual([code, asked.at(-1)], [0, { method: 'lease.release', params: { leaseId: 'one' } }]);
});

test('a session keeps its pet by asking again, and gives it back', async t => {
  const { pet, asked, askedSince } = await startAgent(t, () => ({ shown: true }), 'fern');
  assert.equal(asked[0]?.params.requestedPetId, 'fern');
  askedSince();
  // Renewal is due every 5000 ms: after 4000 nothing may have been asked, and the next 1000 reach
  // the mark exactly.
  t.mock.timers.tick(4000);
  assert.equal(asked.length, 0);
  t.mock.timers.tick(1000);
  await pet.ask('pet.react', { reaction: 'success' });
  // The renewal and the reaction go out without waiting for each other, so they may arrive in
  // either order. Sorting makes the comparison independent of that.
  const [renewed, told] = asked.map(({ method }) => method).sort();
  assert.deepEqual([renewed, told], ['lease.acquire', 'pet.react']);
  assert.equal(asked.find(({ method }) => method === 'pet.react')?.params.leaseId, 'one');
  askedSince();
  await pet.release();
  assert.deepEqual(askedSince(), [['lease.release', { leaseId: 'one' }]]);
  // A timer still running would fire twelve times in this minute. The turn of the event loop after
  // it gives such requests a chance to show up.
  t.mock.timers.tick(60_000);
  await new Promise(setImmediate);
  assert.deepEqual(askedSince(), []);
});

test('a session that couldn’t renew its lease once tries again', async t => {
  t.mock.timers.enable({ apis: ['setInterval'] });
  let isBusy = false;
  // Unlike unknown_lease, internal_error must not stop the timer: the renewal swallows it and the
  // next tick tries again.
  const { asked, askedSince } = await startDesktop(t, () => (isBusy ? 'internal_error' : lease));
  const pet = holdSessionPet(undefined);
  t.after(() => pet.release());
  await pet.getLease();
  askedSince();
  isBusy = true;
  t.mock.timers.tick(5000);
  await until(() => asked.length > 0);
  isBusy = false;
  // By its answer, the one before has come, too.
  await pet.getLease();
  askedSince();
  t.mock.timers.tick(5000);
  await until(() => asked.length > 0);
  assert.equal(asked[0]?.method, 'lease.acquire');
});

test('after a restart of the desktop program the session asks for its pet once more', async t => {
  let isStale = true;
  // Only the first message is refused. The lease requests never get here, because startAgent
  // answers them itself.
  const { pet, askedSince } = await startAgent(t, () => {
    const answer = isStale ? 'unknown_lease' : { shown: true };
    isStale = false;
    return answer;
  });
  askedSince();
  assert.deepEqual(await pet.ask('pet.say', { message: 'Done' }), { shown: true });
  // The refused message, a new lease, and the same message again: the agent sees only the last
  // answer.
  assert.deepEqual(
    askedSince().map(([method]) => method),
    ['pet.say', 'lease.acquire', 'pet.say'],
  );
});
