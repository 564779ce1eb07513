import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { type Asked, startDesktop } from '@burrowly/agent-events/testing';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { InMemoryTransport } from '@modelcontextprotocol/sdk/inMemory.js';
import { holdSessionPet } from './session-pet';
import { createMcpServer } from './tools';

const lease = { leaseId: 'one', actualTargetPetName: 'Fern', usingDefaultPet: false };

async function startAgent(t: TestContext, answer: (asked: Asked) => object | string, petId?: string) {
  t.mock.timers.enable({ apis: ['setInterval'] });
  const desktop = await startDesktop(t, asked => (asked.method === 'lease.acquire' ? lease : answer(asked)));
  const pet = holdSessionPet(petId);
  await pet.getLease();
  const agent = new Client({ name: 'an agent', version: '1' });
  const [near, far] = InMemoryTransport.createLinkedPair();
  await Promise.all([createMcpServer(pet, '1').connect(far), agent.connect(near)]);
  t.after(() => agent.close());
  const call = async (name: string, params = {}) => {
    const { content, isError } = await agent.callTool({ name: `burrowly_${name}`, arguments: params });
    return [(content as { text: string }[])[0]?.text, isError ?? false];
  };
  return { ...desktop, pet, call };
}

test('an agent hears what became of its words, and carries on without a pet', async t => {
  let answer: object | string = { shown: true };
  const { call, stop } = await startAgent(t, () => answer);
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
  stop();
  assert.deepEqual(await call('react', { reaction: 'success' }), [
    'Burrowly is not running, so nothing was shown. Carry on without it.',
    false,
  ]);
});

test('a session keeps its pet by asking again, and gives it back', async t => {
  const { pet, asked, askedSince } = await startAgent(t, () => ({ shown: true }), 'fern');
  assert.equal(asked[0]?.params.requestedPetId, 'fern');
  askedSince();
  t.mock.timers.tick(5000);
  await pet.ask('pet.react', { reaction: 'success' });
  const [renewed, told] = asked.map(({ method }) => method).sort();
  assert.deepEqual([renewed, told], ['lease.acquire', 'pet.react']);
  assert.equal(asked.find(({ method }) => method === 'pet.react')?.params.leaseId, 'one');
  askedSince();
  await pet.release();
  assert.deepEqual(askedSince(), [['lease.release', { leaseId: 'one' }]]);
  t.mock.timers.tick(60_000);
  await new Promise(setImmediate);
  assert.deepEqual(askedSince(), []);
});

test('after a restart of the desktop program the session asks for its pet once more', async t => {
  let isStale = true;
  const { pet, askedSince } = await startAgent(t, () => {
    const answer = isStale ? 'unknown_lease' : { shown: true };
    isStale = false;
    return answer;
  });
  askedSince();
  assert.deepEqual(await pet.ask('pet.say', { message: 'Done' }), { shown: true });
  assert.deepEqual(
    askedSince().map(([method]) => method),
    ['pet.say', 'lease.acquire', 'pet.say'],
  );
});
