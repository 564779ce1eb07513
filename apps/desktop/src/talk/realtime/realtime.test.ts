/** Calls a vendor's stand-in over a real connection. The desktop is in memory: its microphone hums, and its speaker is heard here. */
import assert from 'node:assert/strict';
import type { Socket } from 'node:net';
import { type TestContext, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Call, Model, ModelServer } from '@burrowly/model-server';
import { toastEnds } from '../../../protocol/toast';
import { type MessageKey, t as text } from '../../i18n';
import { until } from '../../testing';
import { openCalls } from '../testing';

/**
 * Opens the calls of one test and adds a microphone, which sends `heard` every ten milliseconds,
 * and a speaker, whose loudness is measured.
 */
async function setUp(t: TestContext, model?: Partial<Model>, tools?: Record<string, () => Promise<object>>) {
  const calls = await openCalls(t, { model, tools });

  /** What the microphone hears: ten milliseconds, again and again. */
  let heard = new Uint8Array(960);
  const speak = (loudness: number) => {
    // One wave takes 48 samples, so the 480 hold ten whole ones and the piece can be repeated
    // without a click. At 48,000 samples a second that is a hum of 1000 Hz.
    const word = Int16Array.from({ length: 480 }, (_, at) => loudness * Math.sin((at * Math.PI) / 24));
    // The timer in `start` reads the variable at each tick, so a new hum is heard even in a
    // running call.
    heard = new Uint8Array(word.buffer);
  };
  /** How loud the speaker is at this moment. */
  let loudness = 0;
  // Starts the call and gives the vendor's end of it. It takes the first line and the first call,
  // so it fits one call for each `setUp`.
  async function start(): Promise<Call> {
    await calls.toggleTalk();
    const { devices } = calls.sound.lines()[0] as { devices: Socket };
    devices.on('data', (sound: Buffer) => {
      // Only the latest chunk counts, so that silence is noticed as soon as it arrives.
      loudness = 0;
      // The bound leaves out a single last byte, for which `readInt16LE` would throw.
      for (let at = 0; at + 1 < sound.length; at += 2) loudness = Math.max(loudness, sound.readInt16LE(at));
    });
    // The microphone is on, and hears nothing.
    const hearing = setInterval(() => devices.write(heard), 10);
    // Otherwise the timer would go on writing to a closed line and keep the process alive.
    devices.on('close', () => clearInterval(hearing));
    return calls.vendor.calls[0] as Call;
  }
  const isHeard = () => loudness > 1000;
  return { ...calls, start, speak, isHeard };
}

test('a person talks freely while a tool runs, and all of it stands in the conversation', async t => {
  // Does nothing until the tool is called, so the test has to wait for that before it finishes the
  // tool.
  let finish = (_: object) => {};
  const remind = () => new Promise<object>(resolve => (finish = resolve));
  const call = await setUp(
    t,
    {
      answer: ({ found, tools: [name = ''] }) =>
        found ? { say: 'I will remind you' } : { use: [{ name, arguments: { minutes: 10 } }] },
    },
    { remind },
  );
  const line = await call.start();
  const { tool_choice: choice, model, tools } = line.session;
  assert.deepEqual([choice, model], ['auto', 'talks']);
  assert.deepEqual((tools as { parameters: object }[])[0]?.parameters, { type: 'object' });
  assert.ok(call.pet.isDefaultPetVisible(), 'it listens out of sight');
  line.speechBegins();
  line.speechEnds();
  await call.until(() => call.told.at(-1) === 'acting');
  finish({ isSet: true });
  await call.until(call.isHeard);
  // The vendor has said all of it, but nobody has heard it yet.
  assert.equal(call.getTalkSnapshot().status, 'active');
  // Nobody hangs up here: the call ends by itself after the answer.
  await call.until(() => call.told.at(-1) === 'ended');

  assert.deepEqual(call.told, [
    'listening',
    'thinking',
    'acting',
    'thinking',
    'speaking',
    'listening',
    'ending',
    'ended',
  ]);
  // The result has to come before the request, or the answer would be made without it.
  assert.deepEqual(
    line.received.map(({ type, item }) => [type, item]),
    [
      [
        'conversation.item.create',
        {
          type: 'function_call_output',
          call_id: 'call_3',
          output: '{"status":"completed","result":{"isSet":true}}',
        },
      ],
      ['response.create', undefined],
    ],
  );
  assert.equal(call.sound.lines().length, 0);
  // The vendor hears of the end.
  while (line.isOpen) await sleep(10);
  assert.deepEqual(
    call.assistant.conversation
      .getSnapshot()
      .items.map(item => (item.kind === 'message' ? item.text : `${item.toolName} ${item.status}`)),
    ['Hello', 'test_remind completed', 'I will remind you'],
  );
  // The archive keeps what was said, but not the tool.
  assert.deepEqual(
    call.assistant.archive.list().map(({ text }) => text),
    ['Hello', 'I will remind you'],
  );
});

test('a vendor who wants two tools is asked for one answer, once both are done', async t => {
  const finish: (() => void)[] = [];
  // Each run adds its own end, so `finish[0]` belongs to the tool that began first.
  const work = () => new Promise<object>(resolve => finish.push(() => resolve({})));
  const call = await setUp(
    t,
    {
      answer: ({ found, tools }) =>
        found ? { say: 'Done' } : { use: tools.map(name => ({ name, arguments: {} })) },
    },
    { remind: work, tidy: work },
  );
  const line = await call.start();
  line.speechBegins();
  line.speechEnds();
  await call.until(() => finish.length === 1);
  finish[0]?.();
  // The first result is with the vendor while the second tool still runs; a request sent now would
  // stand between the two results in the list below.
  await call.until(() => line.received.length > 0 && finish.length === 2);
  finish[1]?.();
  await call.until(() => call.told.at(-1) === 'ended');
  assert.deepEqual(
    line.received.map(({ type }) => type),
    ['conversation.item.create', 'conversation.item.create', 'response.create'],
  );
});

test('what people say while a tool runs stands there, too', async t => {
  const words = ['Remind me', 'And the time?'];
  let finish = (_: object) => {};
  const remind = () => new Promise<object>(resolve => (finish = resolve));
  const call = await setUp(
    t,
    {
      understand: () => words.shift() ?? '',
      // The first sentence calls the tool. The second is answered with 'Five', as nothing is found
      // yet, and the tool's result then brings 'Done'.
      answer: ({ heard, found, tools: [name = ''] }) =>
        heard === 'Remind me' ? { use: [{ name, arguments: {} }] } : { say: found ? 'Done' : 'Five' },
    },
    { remind },
  );
  const line = await call.start();
  for (const next of ['acting', 'speaking']) {
    line.speechBegins();
    line.speechEnds();
    await call.until(() => call.told.at(-1) === next);
  }
  finish({});
  await call.until(() => call.told.at(-1) === 'ended');
  // Both sentences join into one message above the tool, and both answers into one below it;
  // `false` is the tool's own entry.
  assert.deepEqual(
    call.assistant.conversation.getSnapshot().items.map(item => item.kind === 'message' && item.text),
    ['Remind me\nAnd the time?', false, 'Five\nDone'],
  );
});

test('whoever speaks into an answer is heard, and it falls silent', async t => {
  const call = await setUp(t, { answer: () => ({ say: 'This takes a while. '.repeat(20) }) });
  const line = await call.start();
  line.speechBegins();
  line.speechEnds();
  await call.until(call.isHeard);
  line.speechBegins();
  await call.until(() => call.getTalkSnapshot().interruptionCount === 1);
  await call.until(() => !call.isHeard());
  assert.equal(call.told.at(-1), 'listening');
  // The interrupting speech opens the second turn, and the answer to it below still belongs to
  // that one.
  await call.until(() => call.getTalkSnapshot().turnId === 'voice-session-1-2');
  const { userTranscript, assistantTranscript } = call.getTalkSnapshot();
  assert.deepEqual([userTranscript, assistantTranscript], [null, null], 'nothing of what was said before');
  line.speechEnds();
  await call.until(call.isHeard);
  assert.equal(call.getTalkSnapshot().turnId, 'voice-session-1-2');
  await call.endTalk();
  assert.equal(call.sound.lines().length, 0);
});

test('an answer that somebody stops falls silent, and the call goes on', async t => {
  const call = await setUp(t, { answer: () => ({ say: 'This takes a while. '.repeat(80) }) });
  const line = await call.start();
  line.speechBegins();
  line.speechEnds();
  await call.until(call.isHeard);
  // Only timers set from here on follow `tick`, so this has to stand before the interruption.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  await call.interruptTalk();
  // Whoever has stopped it has something to say, and may think about that.
  t.mock.timers.tick(29_000);
  t.mock.timers.reset();
  // By itself it would go on for longer than this waits.
  await until(() => !call.isHeard());
  assert.equal(call.getTalkSnapshot().status, 'active');
});

// The same 429 leads to different advice: with `insufficient_quota` in its body it is about
// credit, without it about a busy vendor. A 200 with a web page counts as no vendor at all.
for (const [what, fail, advice] of [
  ['is gone', vendor => vendor.close(), 'model.unreachable'],
  ['doesn’t know the key', vendor => vendor.refuse(401), 'model.keyRefused'],
  [
    'wants to be paid',
    vendor => vendor.refuse(429, '{"error":{"code":"insufficient_quota"}}'),
    'model.noCredit',
  ],
  ['has too much to do', vendor => vendor.refuse(429), 'model.busy'],
  ['is no vendor', vendor => vendor.refuse(200, '<html>'), 'model.elsewhere'],
] as [string, (vendor: ModelServer) => void, MessageKey][])
  test(`a vendor who ${what} leaves no open microphone, and people learn what to do`, async t => {
    const call = await setUp(t);
    fail(call.vendor);
    await assert.rejects(call.toggleTalk());
    const { status, error } = call.getTalkSnapshot();
    assert.deepEqual([status, call.sound.lines().length], ['ended', 0]);
    assert.deepEqual(error, { scope: 'session', isOfModel: true, message: text(advice) });
  });

for (const [how, hangUp] of [
  ['presses again', ({ toggleTalk }) => void toggleTalk()],
  ['clicks the badge’s cross', ({ desktop, badge }) => void desktop.notify(badge()!.page, toastEnds)],
  ['locks the screen', ({ desktop }) => desktop.emitSession('lock')],
] as [string, (call: Awaited<ReturnType<typeof setUp>>) => void][])
  test(`whoever ${how} ends the call`, async t => {
    let now = 0;
    // Time stands still, so the second press comes 0 ms after the first and is ignored. After 600
    // ms more, a press counts.
    t.mock.method(performance, 'now', () => now);
    const call = await setUp(t);
    await call.start();
    const { modalities } = call.assistant;
    assert.throws(() => modalities.acquire('typed'), /voice turn is active/);
    // The second press of a double click isn't one.
    await call.toggleTalk();
    assert.equal(call.getTalkSnapshot().status, 'active');
    now += 600;
    hangUp(call);
    // Checked without waiting: the end has to begin before `hangUp` returns.
    assert.equal(call.getTalkSnapshot().status, 'ending');
    while (call.told.at(-1) !== 'ended') await sleep(5);
    assert.deepEqual([call.sound.lines(), call.badge()], [[], undefined]);
    // This would throw if the call still held the turn. What it returns gives the turn back.
    modalities.acquire('typed')();
  });

for (const [who, speaks, seconds] of [
  ['says nothing', false, 30],
  ['never stops speaking', true, 300],
] as const)
  test(`whoever ${who} is hung up on after ${seconds} seconds, and no sooner`, async t => {
    const call = await setUp(t);
    const line = await call.start();
    t.mock.timers.enable({ apis: ['setTimeout'] });
    // The time begins anew with each change.
    if (speaks) line.speechBegins();
    else for (const change of [call.muteTalk, call.unmuteTalk]) await change();
    // The speech crosses a real connection, and ticking before it has arrived would miss its
    // timer. Whoever is silent has nothing to wait for.
    await until(() => !speaks || call.getTalkSnapshot().turnId !== null);
    t.mock.timers.tick(seconds * 1000 - 1);
    assert.equal(call.getTalkSnapshot().status, 'active');
    t.mock.timers.tick(1);
    assert.equal(call.getTalkSnapshot().status, 'ending');
    t.mock.timers.reset();
    await until(() => call.getTalkSnapshot().status === 'ended');
  });

test('the vendor hears nothing of whoever has muted themselves, until they want it again', async t => {
  const call = await setUp(t);
  call.pet.showDefaultPet();
  call.pet.speakAsDefaultPet('Time to stretch', { requestId: 'plugin' });
  await until(() => call.sound.said().length > 0);
  const line = await call.start();
  assert.ok(call.sound.said()[0]?.isOver, 'the vendor would hear it');
  await call.muteTalk();
  // The hum begins only while muted and goes on after that, so the same sound is first kept back
  // and then let through.
  call.speak(8000);
  // Loudness from before this isn't judged; at least six later measurements are.
  const before = line.loudness.length;
  await call.until(() => line.loudness.length > before + 5);
  assert.ok(Math.max(...line.loudness.slice(before)) < 500, `${line.loudness}`);
  await call.unmuteTalk();
  await call.until(() => (line.loudness.at(-1) ?? 0) > 1000);
});

test('a call that connects behind the lock screen ends at once', async t => {
  const call = await setUp(t);
  // Not awaited, so that the lock falls into the connecting. The start must then end without
  // rejecting.
  const starting = call.toggleTalk();
  call.desktop.emitSession('lock');
  await starting;
  assert.deepEqual([call.sound.lines(), call.badge()], [[], undefined]);
});

test('a vendor who gives up in the middle says why', async t => {
  const failure = { code: 'insufficient_quota', message: 'You exceeded your quota.' };
  const call = await setUp(t, { answer: () => ({ failure }) });
  const line = await call.start();
  line.speechBegins();
  line.speechEnds();
  // The condition never holds, so the wait can end only by rejecting.
  await assert.rejects(call.until(() => false));
  // The advice goes by the vendor's code; its own message isn't what people read.
  assert.equal(call.getTalkSnapshot().error?.message, text('model.noCredit'));
  await until(() => call.getTalkSnapshot().status === 'ended' && call.sound.lines().length === 0);
});

test('a vendor who doesn’t answer keeps nobody from hanging up', async t => {
  const call = await setUp(t);
  call.vendor.keepWaiting();
  const starting = call.toggleTalk();
  await call.until(() => call.sound.lines().length === 1);
  await call.endTalk();
  // Resolves: giving up by choice is no failure, unlike the twenty seconds below.
  await starting;
  assert.equal(call.sound.lines().length, 0);
});

test('a vendor who doesn’t answer is given up after twenty seconds', async t => {
  const call = await setUp(t);
  call.vendor.keepWaiting();
  // Mocked before the call starts, so that the limit of twenty seconds follows `tick`.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const starting = call.toggleTalk();
  await until(() => call.sound.lines().length > 0);
  t.mock.timers.tick(20_000);
  // For whatever doesn't hang up by itself.
  t.mock.timers.tick(500);
  t.mock.timers.reset();
  // Nothing is awaited between the ticks and this, or the rejection could come before anybody
  // listens for it.
  await assert.rejects(starting, /can't reach the server/);
  assert.equal(call.sound.lines().length, 0);
});

test('the desktop’s question for a password takes its time, and holds nobody who gives up', async t => {
  const { toggleTalk, endTalk, told, secrets, assistant, vendor } = await setUp(t);
  let answer = (_: boolean) => {};
  secrets.isLocked = true;
  // Stays open until `answer` is called, and both attempts meet the same promise.
  secrets.unlocks = new Promise(resolve => (answer = resolve));

  const first = toggleTalk();
  await until(() => told.at(-1) === 'listening');
  await endTalk();
  await first;
  assistant.modalities.acquire('typed')();

  t.mock.timers.enable({ apis: ['setTimeout'] });
  const second = toggleTalk();
  await until(() => told.at(-1) === 'listening');
  // Five times what an unanswering vendor gets, and the call still waits.
  t.mock.timers.tick(100_000);
  t.mock.timers.reset();
  answer(true);
  await second;
  // The first attempt was given up before the answer came, so only the second has reached the
  // vendor.
  assert.equal(vendor.calls.length, 1);
});
