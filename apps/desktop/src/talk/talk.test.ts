/** Talks with the whole pet: ears, mind and voice. Only the models and the desktop are stand-ins. */
import assert from 'node:assert/strict';
import { mock, type TestContext, test } from 'node:test';
import { createPetAssistant, type PetAssistantDeps } from '../assistant';
import { createDefaultPet } from '../default-pet';
import { t as text } from '../i18n';
import { createTestPetWindows } from '../pet-window/testing';
import type { DesktopWindow } from '../platform';
import { fakeSpeaker } from '../platform/testing';
import { ProviderError } from '../providers';
import { secretsUnavailable } from '../secrets';
import { until } from '../testing';
import { createVoice, type VoiceDeps } from '../voice';
import { createTalk, type TalkDeps } from '.';

/**
 * Plays whole conversations in a room that `setUp` builds anew for each test: pet, voice,
 * assistant and talk are put together as in the program, on top of fake models, windows and sound.
 * A test calls what a key or button would call, waits with `comesTo` until the status has come so
 * far, and ends spoken words by hand. It then reads the outcome from `told` for the status, from
 * `shown` and `staying` for what the pet showed, and from the records of sound and log. Tests
 * about waiting replace setTimeout and move time themselves.
 */
type Answer = string | Promise<string>;
interface Models {
  hears?: Answer;
  says?: Answer;
  /** Why it can't. */
  deaf?: Error;
  /** None leaves it to the system's voice. An error is what its vendor answers. */
  sings?: Uint8Array | Error;
}

async function setUp(t: TestContext, models: Models = {}) {
  const pets = createTestPetWindows(t);
  const pet = createDefaultPet({ ...pets, refreshTrayMenu() {}, openExternalUrl: async () => {} });
  t.after(pet.close);
  pet.showDefaultPet();
  /** Its reactions to Talk, and its words. */
  const shown: (string | undefined)[] = [];
  const staying: string[] = [];
  // The blanks around 'Hi there' must be gone in the conversation, and the marks around 'you' must
  // be gone from what is spoken.
  const { hears = ' Hi there ', says = 'Hello **you**', sings, deaf } = models;
  const operations = {
    snapshot: async () => ({ profile: { id: 'mine', adapter: 'openai-compatible-text', model: 'tiny' } }),
    json: async () => ({ choices: [{ message: { content: await says } }] }),
    async synthesize() {
      if (sings instanceof Error) throw sings;
      return sings && { bytes: sings, mimeType: 'audio/mpeg' };
    },
  };
  const ai = {
    async beginTranscriptionOperation() {
      // Fails when listening is to begin, not when the words are due, so such a session never gets
      // to listen.
      if (deaf) throw deaf;
      return async () => hears;
    },
    synthesizeSpeech: async () => ({}),
  };
  const voice = createVoice({ ...pets, defaultPet: pet, gateway: ai as unknown as VoiceDeps['gateway'] });
  t.after(voice.shutdownPluginVoice);
  const assistant = createPetAssistant({
    ...pets,
    providers: { operations, onRecovery() {} },
    plugins: { assistantCapabilities: { list: () => [] } },
    defaultPet: {
      ...pet,
      setDefaultPetVoiceActivity(reaction: string | undefined) {
        // Only changes are kept, so a reaction that is set twice in a row doesn't disturb the
        // comparisons.
        if (shown.at(-1) !== reaction) shown.push(reaction);
      },
      sayToUser(message: string, { stays }: { stays?: true }) {
        // Reactions and sentences share one list, which shows their order. Those that stay are
        // listed a second time on their own.
        shown.push(message);
        if (stays) staying.push(message);
      },
    },
  } as unknown as PetAssistantDeps);
  await assistant.startPetAssistantHost();
  const talk = createTalk({
    ...pets,
    voice,
    assistant,
    defaultPet: pet,
    providers: {
      operations,
      ai,
      settings: { current: () => ({ selections: { text: null, tts: sings ? 'mine' : null } }) },
    },
  } as unknown as TalkDeps);
  await talk.startTalkHost();
  t.after(talk.stopTalkHost);

  const told: string[] = [];
  talk.onTalkEvent(() => {
    // Gives texts such as 'active thinking', or plain 'ended' where there is no activity. It reads
    // the current snapshot and not the event, and repeats are left out.
    const { status, activity, canSubmitRecording } = talk.getTalkSnapshot();
    const now = [status, activity, canSubmitRecording && 'can submit'].filter(Boolean).join(' ');
    if (told.at(-1) !== now) told.push(now);
  });
  /** Settles once the pet has come so far. */
  async function comesTo(wanted: string): Promise<void> {
    // Looks at the latest entry alone. A state that has already passed is not found, so a test has
    // to wait for one that lasts.
    await until(() => told.at(-1) === wanted);
  }
  return {
    ...pets,
    ...talk,
    pet,
    shown,
    staying,
    voice,
    assistant,
    sound: pets.desktop.sound,
    told,
    comesTo,
  };
}

const listening = 'active listening can submit';

test('two presses and a few words: the pet answers aloud, and all of it stands in the conversation', async t => {
  const room = await setUp(t, { sings: new Uint8Array(5) });
  const { toggleTalk, comesTo, told, shown, sound } = room;
  const { conversation } = room.assistant;
  // A second press in the same moment has nothing to send yet.
  await Promise.all([toggleTalk(), toggleTalk()]);
  await comesTo(listening);
  // A voice session holds the conversation from its start, even before a word is said.
  await assert.rejects(conversation.sendTypedMessage('Hello'), {
    message: 'Cannot start a typed Pet Assistant turn while a voice turn is active.',
  });
  await toggleTalk();
  await comesTo('active speaking');
  // A press while the pet speaks neither cuts it off nor starts anything: the list below goes from
  // speaking straight to ending, and the log still has 'playback completed'.
  await toggleTalk();
  sound.played()[0]?.end();
  await comesTo('ended');
  assert.deepEqual(told, [
    'active listening',
    listening,
    'active thinking',
    'active speaking',
    'ending',
    'ended',
  ]);
  // The spoken sentence has lost its marks, while the conversation below keeps them.
  assert.deepEqual(shown, ['waiting', 'thinking', 'Hello you', 'running', undefined]);
  const [question, answer] = conversation.getSnapshot().items;
  assert.deepEqual(
    [question, answer].map(
      item => item?.kind === 'message' && [item.turnId, item.source, item.text, item.partial ?? false],
    ),
    [
      ['voice-session-1-1', 'voice', 'Hi there', false],
      ['voice-session-1-1', 'voice', 'Hello **you**', false],
    ],
  );
  // Leaves only the steps of the exchange, whose order matters here, and drops every other line of
  // the log.
  const noted = room.lines.filter(({ message }) => /^(stt|brain turn|speech|playback) /.test(message));
  assert.deepEqual(
    noted.map(({ message }) => message),
    [
      'stt requested',
      'stt succeeded',
      'brain turn requested',
      'brain turn completed',
      'speech synthesis requested',
      'speech synthesis returned',
      'playback started',
      'playback completed',
    ],
  );
  // Neither question nor answer may stand in the log, wherever in a line it might be.
  assert.doesNotMatch(JSON.stringify(room.lines), /Hi there|Hello/);
  // The ended session has given the conversation back, so typing works again.
  assert.equal((await conversation.sendTypedMessage('Hello')).status, 'completed');
});

// The first number in the id counts sessions and the second counts turns. A new press opens
// session 2 with its turn 1, whereas a retry goes on in session 1 with turn 2.
for (const [what, act, left] of [
  ['says so, and listens anew', ({ toggleTalk }) => toggleTalk(), 'voice-session-2-1'],
  ['listens anew in its panel', ({ retryTalk }) => retryTalk(), 'voice-session-1-2'],
] as [string, (room: Awaited<ReturnType<typeof setUp>>) => Promise<void>, string][])
  test(`a pet that has heard nothing ${what}`, async t => {
    // A transcript of nothing but blanks counts as nothing heard.
    const room = await setUp(t, { hears: ' ' });
    await room.toggleTalk();
    await room.comesTo(listening);
    await room.toggleTalk();
    await room.comesTo('paused');
    assert.match(room.shown.at(-1) ?? '', /didn't hear anything/);
    // The sentence is shown but doesn't stay, since the user can simply say it again.
    assert.deepEqual(room.staying, []);
    await act(room);
    await room.comesTo(listening);
    assert.equal(room.getTalkSnapshot().turnId, left);
  });

test('a model that answers nothing is told of, and nothing is spoken', async t => {
  const { toggleTalk, comesTo, getTalkSnapshot, sound } = await setUp(t, { says: ' ' });
  await toggleTalk();
  await comesTo(listening);
  await toggleTalk();
  await comesTo('ended');
  // Blanks alone are no answer. The failure is put down to the assistant, and no voice is asked to
  // say anything.
  assert.deepEqual([getTalkSnapshot().error?.scope, sound.said()], ['assistant', []]);
});

test('whoever talks on to an unplugged microphone reads it later, too', async t => {
  const room = await setUp(t);
  await room.toggleTalk();
  await room.comesTo(listening);
  // With only a speaker left among the devices, the microphone in use has disappeared.
  room.sound.setDevices([fakeSpeaker]);
  await room.comesTo('paused');
  assert.match(room.staying.join(), /^The microphone was disconnected.*Connect it again/);
});

for (const [how, pause] of [
  ['paused', ({ toggleTalk }) => toggleTalk()],
  ['muted', ({ muteTalk }) => muteTalk()],
] as [string, (room: Awaited<ReturnType<typeof setUp>>) => Promise<void>][])
  test(`a session that waits for its user leaves the microphone to others: ${how}`, async t => {
    const room = await setUp(t, { hears: ' ' });
    await room.toggleTalk();
    await room.comesTo(listening);
    // From here on timers move only by `tick`, so the waits can be measured exactly.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    await pause(room);
    await room.comesTo(how);
    // That this succeeds shows that the microphone was given up. While the lease is held the
    // session can't go on, but it keeps its status and may try again.
    const lease = room.voice.shared.microphone.acquire('listen');
    const goOn = how === 'muted' ? room.unmuteTalk : room.retryTalk;
    await assert.rejects(goOn(), /Something else is listening/);
    assert.equal(room.told.at(-1), how);
    lease.release();
    // One second short of the thirty that end a waiting session. Together with the five below that
    // makes 34, so the session survives only if going on has stopped the first wait.
    t.mock.timers.tick(29_000);
    await goOn();
    await room.comesTo(listening);
    // Longer than whoever doesn't come back is waited for.
    t.mock.timers.tick(5000);
    // setImmediate is not replaced, and gives pending promises a chance to run before the status
    // is read.
    await new Promise(setImmediate);
    assert.equal(room.told.at(-1), listening);
    await pause(room);
    await room.comesTo(how);
    // Nobody comes back this time, and the full thirty seconds end the session.
    t.mock.timers.tick(30_000);
    await room.comesTo('ended');
  });

test('a pet whose model fails says what to do, and leaves microphone and chat to others', async t => {
  const says = Promise.reject(new ProviderError('No', 'provider.request.failed', 401));
  // Node would otherwise report the rejection as unhandled, because the model is asked only later.
  says.catch(() => {});
  const { toggleTalk, comesTo, getTalkSnapshot, staying, sound, voice, assistant } = await setUp(t, { says });
  await toggleTalk();
  await comesTo(listening);
  await toggleTalk();
  await comesTo('ended');
  const { error } = getTalkSnapshot();
  assert.equal(error?.scope, 'assistant');
  // The sentence stays for the user to read, and is the very one in the snapshot.
  assert.deepEqual(staying, [error?.message]);
  assert.match(error?.message ?? '', /key/);
  assert.deepEqual(sound.said(), []);
  // Taking the microphone and the conversation throws while somebody else holds them, so these two
  // lines check that both are free.
  voice.shared.microphone.acquire('listen').release();
  assert.equal(assistant.modalities.acquire('typed')(), undefined);
});

// The last value says whether the message passes by itself. A missing model is a hint for that
// moment, while a missing key or a locked keyring stays to be read.
for (const [deaf, words, passes] of [
  [new ProviderError('No', 'provider.disabled'), /^I can't hear you without a model/, true],
  // It is there.
  [new ProviderError('No', 'provider.credential.missing'), /key/, false],
  [new Error(secretsUnavailable), /^Your keys are kept by the desktop.s keyring/, false],
] as const)
  test(`a pet that can’t listen says what it needs: ${words.source}`, async t => {
    const { toggleTalk, comesTo, getTalkSnapshot, staying } = await setUp(t, { deaf });
    await toggleTalk();
    // It pauses without having listened, since the failure comes before any recording.
    await comesTo('paused');
    assert.match(getTalkSnapshot().error?.message ?? '', words);
    assert.equal(staying.length === 0, passes);
  });

test('nobody talks with a pet whose program ends', async t => {
  const { toggleTalk, startTalk, stopTalkHost, comesTo, sound, getTalkSnapshot } = await setUp(t);
  await startTalk();
  await comesTo(listening);
  // Who wants to talk does already.
  await startTalk();
  // Still session 1: the second start has joined the running one and not opened another.
  assert.deepEqual([getTalkSnapshot().sessionId, getTalkSnapshot().status], [1, 'active']);
  await stopTalkHost();
  assert.deepEqual([getTalkSnapshot().status, sound.microphones()], ['ended', []]);
  // After the host has stopped, a press is refused and opens no session.
  await assert.rejects(toggleTalk(), /has stopped/);
});

// The answer that never comes keeps the pet thinking for as long as the test needs.
for (const [when, models] of [
  [listening, {}],
  ['active thinking', { says: new Promise<string>(() => {}) }],
  ['active speaking', {}],
] as [string, Models][])
  test(`its end comes at once: ${when}`, async t => {
    const { toggleTalk, endTalk, comesTo, voice, sound, assistant } = await setUp(t, models);
    await toggleTalk();
    await comesTo(listening);
    // The second press sends the recording. It is left out where listening is itself the moment to
    // end.
    if (when !== listening) await toggleTalk();
    await comesTo(when);
    await endTalk();
    await comesTo('ended');
    assert.deepEqual(sound.microphones(), []);
    // Holds for an empty list too, so the cases in which nothing was spoken pass at once.
    await until(() => sound.said().every(({ isOver }) => isOver));
    voice.shared.microphone.acquire('listen').release();
    assistant.modalities.acquire('typed')();
  });

test('a plugin that speaks falls silent for whoever talks, and isn’t heard as their words', async t => {
  const { toggleTalk, comesTo, pet, petWindows, sound, voice } = await setUp(t);
  petWindows.speakPetWindowTts(pet.getDefaultPetWindow() as DesktopWindow, 'Time to stretch');
  await until(() => sound.said().length > 0);
  await toggleTalk();
  await comesTo(listening);
  // Starting to talk has cut the plugin's sentence short.
  assert.equal(sound.said()[0]?.isOver, true);
  // What begins later waits until the pet has answered.
  await voice.pluginVoiceSpeak('Drink some water', {}, new AbortController().signal);
  await toggleTalk();
  await comesTo('active speaking');
  const texts = () => sound.said().map(({ text }) => text);
  assert.deepEqual(texts(), ['Time to stretch', 'Hello you']);
  // The end of the answer ends the session, and the sentence that was held back follows.
  sound.said()[1]?.end();
  await until(() => texts().length >= 3);
  assert.equal(texts()[2], 'Drink some water');
});

test('whoever may not talk yet still sees what the pet is thinking about', async t => {
  const { toggleTalk, assistant, shown, voice } = await setUp(t, { says: new Promise(() => {}) });
  void assistant.conversation.sendTypedMessage('Hello').catch(() => {});
  await until(() => shown.length > 0);
  // The typed message is still being answered, so the voice session can't have the conversation.
  await assert.rejects(toggleTalk());
  // Exactly two entries: the refusal adds its sentence, and must not clear or replace the reaction
  // of the typed turn.
  assert.equal(shown.length, 2, `${shown}`);
  assert.equal(shown[0], 'thinking');
  assert.match(shown[1] ?? '', /still at your last message/);
  // The refused attempt must not have kept the microphone.
  voice.shared.microphone.acquire('listen').release();
});

test('whoever mutes it while it thinks still hears the answer', async t => {
  // The resolver is taken out of the promise, so that the answer comes only after all the presses.
  let answer = (_: string) => {};
  const says = new Promise<string>(resolve => (answer = resolve));
  const { toggleTalk, muteTalk, unmuteTalk, retryTalk, comesTo, sound } = await setUp(t, { says });
  await toggleTalk();
  await comesTo(listening);
  await toggleTalk();
  await comesTo('active thinking');
  await muteTalk();
  // It goes on thinking of the same, whatever is pressed.
  await unmuteTalk();
  await retryTalk();
  await muteTalk();
  answer('Done');
  // The session is muted at this point, and the answer is spoken all the same.
  await until(() => sound.said().length > 0);
  sound.said()[0]?.end();
  await comesTo('ended');
});

test('an interrupted pet falls silent and listens', async t => {
  const { toggleTalk, interruptTalk, comesTo, sound, getTalkSnapshot } = await setUp(t);
  await toggleTalk();
  await comesTo(listening);
  await toggleTalk();
  await comesTo('active speaking');
  await interruptTalk();
  await comesTo(listening);
  assert.equal(sound.said()[0]?.isOver, true);
  const { turnId, interruptionCount } = getTalkSnapshot();
  // Listening again takes a new turn in the same session, hence turn 2 of session 1.
  assert.deepEqual([turnId, interruptionCount], ['voice-session-1-2', 1]);
});

test('whoever stops a pet while they are muted isn’t listened to', async t => {
  const { toggleTalk, muteTalk, unmuteTalk, interruptTalk, comesTo, sound, told } = await setUp(t);
  await toggleTalk();
  await comesTo(listening);
  await toggleTalk();
  await comesTo('active speaking');
  await muteTalk();
  await interruptTalk();
  // Gives a microphone that was wrongly opened the time to show up before the check.
  await new Promise(setImmediate);
  assert.deepEqual([told.at(-1), sound.microphones()], ['muted', []]);
  // Only unmuting opens the microphone again.
  await unmuteTalk();
  await comesTo(listening);
});

test('an answer whose voice fails is heard with another one, and the pet says once why', async t => {
  const room = await setUp(t, { sings: new ProviderError('No', 'provider.request.failed', 401) });
  const { toggleTalk, comesTo, sound, shown } = room;
  // Two full rounds with the same broken voice. The reason may appear after the first alone.
  for (const _ of ['first', 'second']) {
    await toggleTalk();
    await comesTo(listening);
    await toggleTalk();
    await comesTo('active speaking');
    sound.said().at(-1)?.end();
    await comesTo('ended');
  }
  // Reactions are single words, so a blank picks out the sentences.
  const said = shown.filter(words => words?.includes(' '));
  assert.deepEqual(said, [
    'Hello you',
    "The voice that you chose for me doesn't work. The vendor doesn't accept this API key. Check it.",
    'Hello you',
  ]);
});

test('what nobody sends is sent after ten seconds', async t => {
  const { toggleTalk, comesTo } = await setUp(t);
  // Replaced before the session starts, so that its own ten-second timer is already a fake one.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  await toggleTalk();
  await comesTo(listening);
  // One millisecond short of ten seconds it still listens, and the next one sends the recording.
  t.mock.timers.tick(9999);
  await comesTo(listening);
  t.mock.timers.tick(1);
  await comesTo('active speaking');
});

for (const [what, act, reason] of [
  [
    'the desktop can’t play it',
    ({ sound }) => sound.said()[0]?.end(new Error('No speaker.')),
    text('voice.notPlayed'),
  ],
  ['its window closes', ({ pet }) => pet.getDefaultPetWindow()?.destroy(), 'Voice playback window was lost.'],
  [
    'it hangs, but not when it is slow',
    async ({ getTalkSnapshot }) => {
      // Japanese characters can take half a second each.
      mock.timers.tick(181 * 500);
      // Lets promises settle over several rounds, in case the pet were to give up too early.
      for (let turns = 0; turns < 10; turns++) await new Promise(setImmediate);
      assert.equal(getTalkSnapshot().activity, 'speaking');
      // With 181 characters the limit is 20,000 + 181 × 1000 = 201,000 ms. The 90,500 ms above
      // stay below it, and these go well beyond.
      mock.timers.tick(600_000);
    },
    'My voice got stuck. You can read my answer in the chat, or ask me again.',
  ],
] as [string, (room: Awaited<ReturnType<typeof setUp>>) => void | Promise<void>, string][])
  test(`the system’s voice is given up when ${what}`, async t => {
    const room = await setUp(t, { says: 'x'.repeat(181) });
    await room.toggleTalk();
    await room.comesTo(listening);
    // Uses the shared `mock`, which the cases above can reach as well. Unlike `t.mock` it isn't
    // restored by itself after a test, hence the reset below.
    mock.timers.enable({ apis: ['setTimeout'] });
    t.after(() => mock.timers.reset());
    await room.toggleTalk();
    await room.comesTo('active speaking');
    await act(room);
    await room.comesTo('ended');
    assert.equal(room.getTalkSnapshot().error?.message, reason);
  });
