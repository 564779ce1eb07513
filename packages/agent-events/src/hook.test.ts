/*
 * Feeds agent events to the hook, or reactions straight to the remote pet, and compares what a
 * desktop started for the test was asked. `askedSince` tells what came since its last call, so
 * each check covers just the steps before it, and a call whose answer is dropped clears the list.
 * The first two tests go through `tellOfHook` to a pet on this machine; the others use `startFar`,
 * whose clock moves only by `pass`.
 */
import assert from 'node:assert/strict';
import { Readable } from 'node:stream';
import { test } from 'node:test';
import { knowAgent } from './agent-process';
import { tellOfEvent, tellOfHook } from './hook';
import { askRemotePet, remindRemotePet, tellRemotePet } from './remote-pet';
import { startDesktop } from './testing';

const agentPid = process.pid;

test('a hook tells the pet of its agent, with its question, and never fails', async t => {
  const { askedSince, stop } = await startDesktop(t);
  // Nobody gives up because the machine is busy.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  knowAgent(agentPid);
  const hook = (text: string) => tellOfHook(Readable.from([text]));
  await hook(JSON.stringify({ hook_event_name: 'UserPromptSubmit' }));
  assert.deepEqual(askedSince(), [['pet.react', { reaction: 'thinking', agentPid }]]);
  const question = { hook_event_name: 'Notification', message: 'May I run this?' };
  await hook(JSON.stringify(question));
  assert.deepEqual(askedSince(), [['pet.say', { message: question.message, reaction: 'waiting', agentPid }]]);
  // Nobody may read a secret over their shoulder.
  await hook(JSON.stringify({ hook_event_name: 'SessionEnd' }));
  // The end of a session forgets the agent's notes, and this call drops what it asked for, so that
  // the next check sees the second question alone.
  askedSince();
  await hook(JSON.stringify({ ...question, message: 'Use password 123?' }));
  assert.deepEqual(askedSince(), [['pet.react', { reaction: 'waiting', agentPid }]]);
  // What it says at the end is for its own window.
  await hook(JSON.stringify({ hook_event_name: 'Stop', message: 'All done' }));
  assert.deepEqual(askedSince(), [['pet.react', { reaction: 'success', agentPid }]]);
  // The first two fail in `JSON.parse`; `null` and `[]` parse and get as far as `tellOfEvent`.
  // None may throw or reach the pet.
  for (const damaged of ['', '{', 'null', '[]']) await hook(damaged);
  assert.deepEqual(askedSince(), []);
  stop();
  // With the desktop gone, the await itself is the check: a rejection would fail the test.
  await tellOfEvent({ hook_event_name: 'Stop' }, { agentPid });
});

test('an agent that forgets to close the pipe of its hook has it back after a second', async t => {
  const { askedSince } = await startDesktop(t);
  t.mock.timers.enable({ apis: ['setTimeout'] });
  // This pipe never ends by itself, so only the timer in `readAll` can finish the reading.
  const pipe = new Readable({ read() {} });
  const told = tellOfHook(pipe);
  pipe.push(JSON.stringify({ hook_event_name: 'StopFailure' }));
  // Lets the pushed text arrive before the clock moves. Otherwise the timer would end the reading
  // with an empty text, and no event would come of it.
  await new Promise(setImmediate);
  t.mock.timers.tick(1000);
  await told;
  assert.deepEqual([pipe.destroyed, askedSince().length], [true, 1]);
});

/** What a pet elsewhere was told, with a clock that stands still. */
async function startFar(t: Parameters<typeof startDesktop>[0], answer?: Parameters<typeof startDesktop>[1]) {
  const desktop = await startDesktop(t, answer, { isFar: true });
  knowAgent(agentPid);
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  // A request without a reaction, such as `status`, reads "status undefined" here.
  const told = () => desktop.askedSince().map(([method, { reaction }]) => `${method} ${reaction}`);
  return { ...desktop, told, pass: (ms: number) => t.mock.timers.setTime(Date.now() + ms) };
}

test('a pet elsewhere hears what is new, but not each step', async t => {
  const { told, pass } = await startFar(t);
  for (const [afterMs, reaction, arrives] of [
    [0, 'thinking', true],
    [1000, 'editing', false],
    [4000, 'editing', true],
    [5000, 'editing', false],
    [0, 'success', true],
    [56_000, 'editing', true],
    [61_000, 'editing', true],
    [0, 'waiting', true],
    [0, 'testing', true],
  ] as const) {
    // Each time counts from the row before: the rows stand at 0, 1, 5, 10, 10, 66, 127, 127 and
    // 127 seconds. So "editing" is held back one second after "thinking" but passes at five, and
    // its repetition at ten is held back again.
    pass(afterMs);
    await tellRemotePet(reaction);
    assert.deepEqual(told(), arrives ? [`pet.react ${reaction}`] : [], `${reaction} after ${afterMs} ms`);
  }
});

test('a machine that doesn’t answer is left alone for half a minute, but for who needs their user', async t => {
  const { asked, stop, pass } = await startFar(t);
  stop();
  const silence = { name: 'BurrowlyUnavailableError' };
  await assert.rejects(tellRemotePet('thinking'), silence);
  // Undefined means that nobody tried, a rejection that somebody tried in vain. That is how this
  // test tells silence from a new attempt.
  assert.equal(await tellRemotePet('success'), undefined);
  await assert.rejects(tellRemotePet('waiting'), silence);
  // The silence of the first failures is over by now. The failed `status` starts another, which is
  // why "success" is held back again below.
  pass(31_000);
  await assert.rejects(askRemotePet('status', {}), silence);
  assert.equal(await tellRemotePet('success'), undefined);
  // Somebody has put the clock right, or the agent's pet lives at yet another machine by now.
  pass(-3_600_000);
  await assert.rejects(tellRemotePet('success'), silence);
  process.env.BURROWLY_REMOTE_ENDPOINT = 'tcp://127.0.0.1:9';
  await assert.rejects(tellRemotePet('success'), silence);
  assert.deepEqual(asked, []);
});

test('a machine that was paired since hears at once, whatever became of the one before', async t => {
  const first = await startFar(t);
  first.stop();
  await assert.rejects(tellRemotePet('thinking'), { name: 'BurrowlyUnavailableError' });
  const { BURROWLY_DISCOVERY_FILE } = process.env;
  const next = await startDesktop(t, undefined, { isFar: true });
  // The notes of this machine stay where they are.
  Object.assign(process.env, { BURROWLY_DISCOVERY_FILE });
  await tellRemotePet('thinking');
  // Unlike a pet on this machine, the one elsewhere gets no `agentPid`.
  assert.deepEqual(next.askedSince(), [['pet.react', { reaction: 'thinking' }]]);
});

test('where agents may not speak, their pet reacts all the same', async t => {
  const { told } = await startFar(t, ({ method }) => (method === 'pet.say' ? 'forbidden' : { shown: true }));
  await tellRemotePet('waiting', 'May I?');
  // The refused words are followed by the bare reaction, and the refusal doesn't reach the caller.
  assert.deepEqual(told(), ['pet.say waiting', 'pet.react waiting']);
});

test('an agent that still waits is shown again before the pet forgets it, unless its user has hidden the pet', async t => {
  // The answer below reads this at each request, so a later change counts from the next one on.
  let defaultPetVisible = true;
  const { told, pass } = await startFar(t, () => ({ defaultPetVisible, shown: true }));
  await tellOfEvent({ hook_event_name: 'PermissionRequest', tool_name: 'Bash' }, { agentPid });
  assert.deepEqual(told(), ['pet.react waiting']);
  pass(60_000);
  await remindRemotePet();
  assert.deepEqual(told(), []);
  // 111 seconds after the first call. Now the reminder asks for the status before it shows
  // anything; after 60 it asked for nothing at all.
  pass(51_000);
  await remindRemotePet();
  assert.deepEqual(told(), ['status undefined', 'pet.react waiting']);
  defaultPetVisible = false;
  pass(111_000);
  await remindRemotePet();
  assert.deepEqual(told(), ['status undefined']);
});
