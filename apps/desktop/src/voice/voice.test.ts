/*
 * Drives the whole voice service against a simulated desktop and reads from its sound and windows
 * what was recorded, said and shown. Each test gets its own room from setUp, where the test itself
 * decides when speech has been synthesized and what a recording is transcribed to. Some tests wait
 * for real with settled. Others mock setTimeout and tick it, and since settled would hang there,
 * they wait with until or setImmediate.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { toastEnds } from '../../protocol/toast';
import { createDefaultPetBody } from '../default-pet/testing';
import { createTestPetWindows } from '../pet-window/testing';
import { fakeMicrophone, fakeSpeaker } from '../platform/testing';
import { until } from '../testing';
import { createVoice, readVoiceDevicePreferences } from '.';

/**
 * Five real milliseconds, enough for promise callbacks that are already due to run first.
 */
const settled = () => new Promise(resolve => setTimeout(resolve, 5));

async function setUp(t: TestContext, { audio }: { audio?: Uint8Array } = {}) {
  const pets = createTestPetWindows(t);
  const pet = pets.platform.windows.create({
    title: 'Pet',
    kind: 'companion',
    bounds: { width: 100, height: 100 },
    page: { script: 'pet' },
  });
  const heard: string[] = [];
  // The blanks around it are deliberate test data: plugins are expected to get the text trimmed.
  let transcript: string | Promise<string> = ' remind me ';
  // One resolver for each call to synthesizeSpeech, in the order of the calls. Calling
  // synthesized[1] before synthesized[0] lets the second answer overtake the first.
  const synthesized: (() => void)[] = [];
  const voice = createVoice({
    ...pets,
    defaultPet: createDefaultPetBody(pets.petWindows, () => pet),
    gateway: {
      synthesizeSpeech: async () => {
        await new Promise<void>(resolve => synthesized.push(resolve));
        // The two answers lead to different places: audio bytes go to the media player, and a
        // voice name alone makes the default pet speak the text with the system's voice.
        return audio ? { audio: { bytes: audio, mimeType: 'audio/mpeg' } } : { voice: 'English' };
      },
      beginTranscriptionOperation: async () => async (clip: Uint8Array, mimeType: string) => {
        // Noted before the answer, so an empty list proves that no clip reached the model.
        heard.push(`${clip.length} ${mimeType}`);
        return transcript;
      },
    } as never,
  });
  // Ends recordings and speech that a test leaves running, also when one of its assertions fails.
  t.after(voice.shutdownPluginVoice);
  const { sound } = pets.desktop;
  return {
    ...pets,
    pet,
    voice,
    sound,
    heard,
    synthesized,
    answer: (text: typeof transcript) => {
      transcript = text;
    },
    badge: () => pets.platform.windows.all().find(window => window !== pet && window.isVisible()),
    live: () => sound.microphones().filter(({ isRecording }) => isRecording).length,
  };
}

/**
 * Nobody keeps the controller, so this signal can't be aborted.
 */
const forever = new AbortController().signal;

test('a plugin hears one request, with the badge on the screen all the while', async t => {
  const { voice, desktop, heard, badge, live } = await setUp(t);
  const phases: (string | undefined)[] = [];
  // Listeners run synchronously within each change of phase, so every entry shows badge and
  // microphone at the very moment of the change. The badge has to be up when the recording phase
  // begins, and gone again, with the microphone closed, before the clip is transcribed.
  voice.subscribePluginVoiceOperation(() => {
    const phase = voice.getPluginVoiceOperation()?.phase;
    phases.push(`${phase} ${badge() !== undefined} ${live()}`);
  });
  // The badge's page says when it has been drawn.
  let isDrawn = false;
  desktop.answerScripts(() => {
    // The page is asked before the microphone opens, so that nobody is recorded without seeing it.
    assert.equal(live(), 0);
    isDrawn = true;
  });
  // Not awaited: the call reserves the operation and sets its own flag before its first pause. The
  // second call therefore fails on the flag, and the trial after it on the reserved operation,
  // which it reports by throwing rather than by a rejected promise.
  const listening = voice.pluginVoiceListen(1000, forever);
  await assert.rejects(voice.pluginVoiceListen(1000, forever), /A voice capture is already in progress/);
  assert.throws(
    () => voice.startProviderTranscriptionTest(async () => ''),
    /operation is already in progress/,
  );
  assert.deepEqual(await listening, { text: 'remind me' });
  assert.deepEqual(phases, [
    'acquiring false 0',
    'recording true 1',
    'transcribing false 0',
    'undefined false 0',
  ]);
  // The 1000 is the length of the clip in bytes, not the time that was asked for. A single entry
  // also shows that the refused calls sent nothing.
  assert.deepEqual(heard, ['1000 audio/webm']);
  assert.ok(isDrawn);
});

test('only the badge’s own cross ends a recording', async t => {
  const { voice, desktop, pet } = await setUp(t);
  voice.subscribePluginVoiceOperation(() => {
    // The same message as from the badge's cross, but sent from the pet's page. It must not count,
    // or the listening below would be cancelled.
    if (voice.getPluginVoiceOperation()?.phase === 'recording') desktop.notify(pet.page, toastEnds);
  });
  assert.deepEqual(await voice.pluginVoiceListen(1000, forever), { text: 'remind me' });
});

test('the badge doesn’t lie on the pet, nor on its chat', async t => {
  const { voice, badge, pet, platform } = await setUp(t);
  const tops: (number | undefined)[] = [];
  voice.subscribePluginVoiceOperation(() => {
    if (voice.getPluginVoiceOperation()?.phase === 'recording') tops.push(badge()?.getBounds().y);
  });
  // At y 500 the pet leaves room above itself, so the badge's top must be less than 500. At y 0 it
  // covers 0 to 500, and the badge has to go below 500.
  for (const y of [500, 0]) {
    pet.setBounds({ x: 0, y, width: 400, height: 500 });
    await voice.pluginVoiceListen(1000, forever);
  }
  const [before, after] = tops;
  // A badge that wasn't found gives undefined, which Number turns into NaN. Both comparisons are
  // false for it, so the test fails as it should.
  assert.ok(Number(before) < 500 && Number(after) > 500, String(tops));
  // The pet and at most one badge, after two recordings.
  assert.ok(platform.windows.all().length <= 2, 'each recording leaves a badge');
});

async function settling<T>(result: Promise<T>): Promise<T> {
  let isOver = false;
  const end = () => {
    isOver = true;
  };
  // Handles both outcomes, so a rejection isn't reported as unhandled while until waits. Returning
  // the promise itself still passes its value or error on to the caller.
  result.then(end, end);
  await until(() => isOver);
  return result;
}

// Each row spoils one thing in the room and names the error that follows. 127 bytes are one too
// few, as the 128 further down are accepted, and 2 ** 23 + 1 is one byte more than 8 MiB.
for (const [what, change, message] of [
  ['there is no microphone', ({ sound }) => sound.setDevices([fakeSpeaker]), /No microphone was found/],
  ['nothing was said', ({ answer }) => answer(' '), /^Error: Voice transcription returned no text\.$/],
  ['too little was recorded', ({ sound }) => sound.setClip(new Uint8Array(127)), /produced no audio/],
  ['too much was recorded', ({ sound }) => sound.setClip(new Uint8Array(2 ** 23 + 1)), /is too large/],
] as [string, (room: Awaited<ReturnType<typeof setUp>>) => void, RegExp][])
  test(`a plugin learns that ${what}`, async t => {
    // A recording doesn't end by itself then.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    const room = await setUp(t);
    change(room);
    const test = room.voice.startProviderTranscriptionTest(async () => room.heard.join('') || ' ');
    test.submit();
    await assert.rejects(settling(test.result), message);
    assert.equal(room.badge(), undefined);
    // Whoever is next finds everything free.
    room.sound.setDevices([fakeMicrophone]);
    // The smallest step back to a usable clip: one byte more than the 127 that were refused.
    room.sound.setClip(new Uint8Array(128));
    const next = room.voice.startProviderTranscriptionTest(async () => 'hello');
    // Submitted before the microphone can have opened. The mocked timer never ticks here, so the
    // early submit has to be remembered and end the recording by itself.
    next.submit();
    assert.deepEqual(await settling(next.result), { text: 'hello' });
  });

// Each row ends a running recording in another way, and the error tells which. The tray's cancel
// passes no reason and gets the general message, while a plugin's signal and the shutdown bring
// their own.
for (const [what, end, message] of [
  ['its microphone is unplugged', ({ sound }) => sound.setDevices([fakeSpeaker]), /was disconnected/],
  [
    'somebody cancels it in the tray',
    ({ voice }) => voice.getPluginVoiceOperation()?.cancel(),
    /was cancelled/,
  ],
  [
    'somebody clicks the badge’s cross',
    ({ desktop, badge }) => desktop.notify(badge()!.page, toastEnds),
    /was cancelled/,
  ],
  ['somebody locks the screen', ({ desktop }) => desktop.emitSession('lock'), /was cancelled/],
  ['somebody closes their laptop', ({ desktop }) => desktop.emitSession('suspend'), /was cancelled/],
  ['its plugin ends', ({ plugin }) => plugin.abort(), /The plugin was stopped/],
  ['the program ends', ({ voice }) => voice.shutdownPluginVoice(), /Burrowly is shutting down/],
] as [string, (room: Awaited<ReturnType<typeof setUp>> & { plugin: AbortController }) => void, RegExp][])
  test(`a recording ends when ${what}, and the badge goes`, async t => {
    const room = await setUp(t);
    const plugin = new AbortController();
    const listening = room.voice.pluginVoiceListen(30_000, plugin.signal);
    // The promise is left alone during the loop below, and a rejection in that time would count as
    // unhandled.
    listening.catch(() => {});
    // The rows are about ending a recording, so the microphone has to be running first.
    while (room.live() === 0) await settled();
    assert.ok(room.badge());
    end({ ...room, plugin });
    await assert.rejects(listening, message);
    assert.deepEqual(
      [room.sound.microphones(), room.badge(), room.voice.getPluginVoiceOperation()],
      [[], undefined, null],
    );
    // What was recorded up to then is dropped, and no model gets it.
    assert.deepEqual(room.heard, []);
  });

// Times are held between one and thirty seconds: 400 is raised to 1000 and 45,000 cut to 30,000.
// 1500.4 loses its fraction.
for (const [asked, recorded] of [
  [400, 1000],
  [45_000, 30_000],
  [1500.4, 1500],
] as const)
  test(`${asked} ms are recorded as ${recorded}`, async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    const { voice, sound, live } = await setUp(t);
    const listening = voice.pluginVoiceListen(asked, forever);
    await until(() => live() > 0);
    // The recording's own timer is set in the same turn.
    await new Promise(setImmediate);
    // Stops one millisecond short, where the microphone must still be there, and the next tick
    // ends it. A recording of 400 ms that wasn't raised to 1000 would be gone at this check.
    t.mock.timers.tick(recorded - 1);
    assert.equal(sound.microphones().length, 1);
    t.mock.timers.tick(1);
    await listening;
  });

test('a recording that hangs when it shall end frees the microphone a second later', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const { voice, sound, live, badge } = await setUp(t);
  // Without a clip the simulated recording doesn't finish when it is told to, so the microphone is
  // still live after the submit.
  sound.setClip();
  const recording = voice.startProviderTranscriptionTest(async () => 'hello');
  await recording.begun;
  recording.submit();
  // Only setTimeout is mocked, so setImmediate still gives the submit a real turn to get through.
  await new Promise(setImmediate);
  assert.equal(live(), 1);
  // The second of patience is counted from the submit, not from the beginning of the recording.
  t.mock.timers.tick(1000);
  await assert.rejects(recording.result, { message: 'Voice recording timed out.' });
  assert.deepEqual([live(), badge()], [0, undefined]);
});

test('only the newest thing to say is said, and never two at once', async t => {
  const { voice, sound, synthesized } = await setUp(t, { audio: new Uint8Array(9) });
  const say = async (text: string) => {
    const speaking = voice.pluginVoiceSpeak(text, {}, forever);
    await settled();
    return speaking;
  };
  const first = say('one');
  const second = say('two');
  await settled();
  // The second answer arrives first and is played. When the first one arrives afterwards, its
  // number is 1 while the newest is 2, so it is dropped without a sound.
  synthesized[1]?.();
  await second;
  synthesized[0]?.();
  await first;
  await settled();
  assert.equal(sound.played().length, 1);
  const preview = voice.preview.play(new Uint8Array(5), 'audio/mpeg');
  await settled();
  // The lengths tell the clips apart: 9 bytes are the plugin's, 5 and 7 the previews'. The preview
  // has ended the plugin's clip and taken its place.
  assert.deepEqual(
    sound.played().map(({ clip, isOver }) => `${clip.length} ${isOver}`),
    ['9 true', '5 false'],
  );
  // Attached before the third clip begins, because that one aborts the second. The message speaks
  // of cancelling since the clip was already playing; one that still waited its turn would be
  // called replaced.
  const replaced = assert.rejects(preview, { message: 'Voice playback was cancelled.' });
  const third = voice.preview.play(new Uint8Array(7), 'audio/mpeg');
  await replaced;
  await settled();
  // Ends the last clip as if it had been heard through, which lets play resolve. No speaker was
  // chosen, so the outcome keeps its first value.
  sound.played().at(-1)?.end();
  assert.deepEqual(await third, { output: 'system-default', reason: 'no-selection' });
  assert.ok(sound.played().every(({ isAlone }) => isAlone));
});

test('a plugin that ends falls silent, also while the system’s voice is about to speak', async t => {
  const { voice, sound, synthesized } = await setUp(t);
  const plugin = new AbortController();
  const speaking = voice.pluginVoiceSpeak('hello', {}, plugin.signal);
  await settled();
  synthesized[0]?.();
  await speaking;
  await settled();
  assert.deepEqual(
    sound.said().map(({ text, isOver, options }) => `${text} ${isOver} ${options.voice}`),
    ['hello false English'],
  );
  plugin.abort();
  await settled();
  assert.equal(sound.said()[0]?.isOver, true);
  const other = new AbortController();
  const earlier = voice.pluginVoiceSpeak('earlier', {}, other.signal);
  await settled();
  synthesized[1]?.();
  await earlier;
  const preview = voice.preview.play(new Uint8Array(5), 'audio/mpeg');
  await settled();
  // The abort stops only the plugin's own request, plugin-voice-3: the first speech was number 1
  // and its abort used up 2. The player holds provider-preview-1 by now, so the ids differ and the
  // preview goes on.
  other.abort();
  await settled();
  // It isn't the plugin's.
  assert.equal(sound.played()[0]?.isOver, false);
  sound.played()[0]?.end();
  await preview;

  const ending = new AbortController();
  const said = sound.said().length;
  const unsaid = voice.pluginVoiceSpeak('unsaid', {}, ending.signal);
  await until(() => synthesized.length === 3);
  // Aborted while the speech is still being synthesized. That moves the counter on, so the answer
  // finds itself outdated and isn't spoken.
  ending.abort();
  synthesized[2]?.();
  await unsaid;
  await settled();
  assert.equal(sound.said().length, said);

  // Silence was wanted while a clip was still falling silent for it.
  void voice.preview.play(new Uint8Array(5), 'audio/mpeg').catch(() => {});
  const late = voice.pluginVoiceSpeak('late', {}, forever);
  await settled();
  synthesized[3]?.();
  // A single turn, so that the speech has passed its first check and waits for the player to fall
  // silent. The stop that follows must then be caught by the check after that wait.
  await new Promise(setImmediate);
  voice.pluginVoiceStop();
  await late;
  await settled();
  // These are "hello" and "earlier". Neither "unsaid" nor "late" was spoken.
  assert.equal(sound.said().length, 2);
});

test('what a plugin says waits for whoever talks with the pet, and only the latest', async t => {
  const { voice, sound, synthesized } = await setUp(t);
  // Any owner but listen makes a plugin's speech wait for the end of the talk.
  const talk = voice.shared.microphone.reserve('assistant-session');
  for (const [at, text] of ['earlier', 'later'].entries()) {
    const speaking = voice.pluginVoiceSpeak(text, {}, forever);
    await until(() => synthesized.length > at);
    synthesized[at]?.();
    // It doesn't keep its plugin waiting.
    await speaking;
  }
  await settled();
  assert.deepEqual(sound.said(), []);
  // Giving the microphone back wakes both waiting speeches. The earlier one has number 1 while the
  // counter stands at 2, so it gives up and only the later one speaks.
  talk.release();
  await until(() => sound.said().length > 0);
  await settled();
  assert.deepEqual(
    sound.said().map(({ text }) => text),
    ['later'],
  );
});

test('a program that ends falls silent, and says nothing more', async t => {
  // Once through the system's voice and once through the player, as the two fall silent in
  // different ways.
  for (const audio of [undefined, new Uint8Array(9)]) {
    const { voice, sound, synthesized } = await setUp(t, audio && { audio });
    const heard = () => [...sound.said(), ...sound.played()].map(({ isOver }) => isOver);
    const speaking = voice.pluginVoiceSpeak('hello', {}, forever);
    await until(() => synthesized.length > 0);
    synthesized[0]?.();
    await speaking;
    await until(() => heard().length > 0);
    await voice.shutdownPluginVoice();
    await until(() => heard()[0]);
    await assert.rejects(voice.preview.play(new Uint8Array(5), 'audio/mpeg'), /shut down/);
    // Still one entry: the refused preview never reached the sound.
    assert.deepEqual(heard(), [true]);
  }
});

test('whoever has heard enough of a voice stops it, and nothing else', async t => {
  const { voice, sound, synthesized } = await setUp(t, { audio: new Uint8Array(9) });
  // The expectation is attached at once, so that the rejection caused by the stop is already
  // handled when it comes.
  const preview = assert.rejects(voice.preview.play(new Uint8Array(5), 'audio/mpeg'), /was cancelled/);
  await until(() => sound.played().length === 1);
  await voice.preview.stop();
  await preview;
  const speaking = voice.pluginVoiceSpeak('hello', {}, forever);
  await until(() => synthesized.length > 0);
  synthesized[0]?.();
  await speaking;
  await until(() => sound.played().length === 2);
  // The preview's own clip is over and its id forgotten, so this stop has nothing to do and the
  // plugin's clip plays on.
  await voice.preview.stop();
  assert.deepEqual(
    sound.played().map(({ isOver }) => isOver),
    [true, false],
  );
  voice.pluginVoiceStop();
  await until(() => sound.played()[1]?.isOver);
  const heard = sound.played().length;
  // This signal is aborted from the start and fires no event. The player has to look at it, and
  // the clip must not get as far as the sound.
  const over = { signal: AbortSignal.abort() };
  await assert.rejects(voice.shared.player.play('late', new Uint8Array(5), over));
  assert.equal(sound.played().length, heard);
  // Each row breaks one rule: an empty clip, one byte over 10 MiB, something other than bytes, and
  // an empty type.
  for (const [clip, type] of [
    [new Uint8Array(), 'audio/mpeg'],
    [new Uint8Array(10 * 1024 * 1024 + 1), 'audio/mpeg'],
    ['clip', 'audio/mpeg'],
    [new Uint8Array(5), ''],
  ])
    await assert.rejects(voice.preview.play(clip, type), /Invalid provider preview audio/);
});

test('a plugin that has ended by the time that it could listen hears nothing', async t => {
  const { voice, sound } = await setUp(t);
  await assert.rejects(voice.pluginVoiceListen(1000, AbortSignal.abort()), /cancelled before/);
  assert.deepEqual([sound.microphones(), voice.getPluginVoiceOperation()], [[], null]);
  // The refused attempt failed after it had reserved the operation. That this one works shows that
  // the reservation was given back.
  assert.deepEqual(await voice.pluginVoiceListen(1000, forever), { text: 'remind me' });
});

test('whoever hangs up while the badge appears isn’t heard', async t => {
  const { voice, desktop, sound } = await setUp(t);
  const call = new AbortController();
  const line = await voice.shared.openLine(call.signal);
  // Hangs up in the middle of begin, when the badge's page is asked but no line is open yet. Both
  // begin and ended have to report the caller's own reason.
  desktop.answerScripts(() => call.abort(new Error('Enough.')));
  await assert.rejects(line.begin(), /Enough/);
  await assert.rejects(line.ended, /Enough/);
  assert.deepEqual(sound.lines(), []);
});

test('the badge lies above all else, and one that can’t be drawn keeps nobody waiting for long', async t => {
  const { voice, desktop, platform, live, pet } = await setUp(t);
  t.mock.timers.enable({ apis: ['setTimeout'] });
  // The badge's page never finishes loading, so it can't report that it was drawn.
  desktop.holdLoads(true);
  const listening = voice.pluginVoiceListen(1000, forever);
  listening.catch(() => {});
  await until(() => platform.windows.all().length > 1);
  const badge = platform.windows.all().find(window => window !== pet)!;
  assert.ok(desktop.optionsOf(badge).isAboveAll);
  await new Promise(setImmediate);
  assert.equal(live(), 0);
  // After five seconds the recording begins without that report. Just before, the microphone was
  // still closed.
  t.mock.timers.tick(5000);
  await until(() => live() === 1);
  await voice.shutdownPluginVoice();
});

test('whoever cancels a trial ends what its model was asked, too', async t => {
  const { voice } = await setUp(t);
  let asked: AbortSignal | undefined;
  const recording = voice.startProviderTranscriptionTest((_, signal) => {
    asked = signal;
    // This answer never comes, so only the cancelling can bring the trial to an end.
    return new Promise(() => {});
  });
  recording.submit();
  await until(() => asked);
  // Resolves only after the trial has cleaned up, so the operation can be checked right away.
  await recording.cancel('Enough.');
  assert.ok(asked?.aborted);
  assert.equal(voice.getPluginVoiceOperation(), null);
});

test('a model is tried as soon as nobody else listens any more', async t => {
  const { voice } = await setUp(t);
  const call = voice.shared.microphone.acquire('conversation');
  // This attempt has reserved the operation before it finds the microphone taken. It must settle
  // it again, or the next attempt would be refused even though the call is over.
  assert.throws(() => voice.startProviderTranscriptionTest(async () => ''), /in use by/);
  call.release();
  const recording = voice.startProviderTranscriptionTest(async () => 'hello');
  recording.submit();
  assert.deepEqual(await recording.result, { text: 'hello' });
});

test('a call has the microphone to itself, and the badge stands there until it ends', async t => {
  const { voice, sound, badge } = await setUp(t);
  const call = new AbortController();
  const line = await voice.shared.openLine(call.signal);
  // An open line alone shows no badge. It appears with begin.
  assert.equal(badge(), undefined);
  await line.begin();
  assert.ok(badge());
  // The arbiter refuses this one, not the operation, which a call leaves free. The error names the
  // owner in words.
  await assert.rejects(voice.pluginVoiceListen(1000, forever), /in use by a realtime voice conversation/);
  call.abort(new Error('Enough.'));
  await assert.rejects(settling(line.ended), /Enough/);
  assert.deepEqual([badge(), sound.lines()], [undefined, []]);
  assert.deepEqual(await voice.pluginVoiceListen(1000, forever), { text: 'remind me' });
});

test('whoever tries a voice of the desktop hears it, until they have heard enough', async t => {
  const { voice, sound } = await setUp(t);
  // The name isn't in the remembered list nor in the fresh one, so it fails before anything is
  // said.
  await assert.rejects(voice.preview.speak('Nobody'));
  assert.deepEqual(sound.said(), []);
  // A blank name is trimmed to nothing, which skips the search and uses the system's usual voice.
  const speaking = assert.rejects(voice.preview.speak(' '), /was cancelled/);
  await until(() => sound.said().length > 0);
  assert.match(sound.said()[0]?.text ?? '', /voice preview/);
  await voice.preview.stop();
  await speaking;
});

test('a chosen device counts where it is there', async t => {
  const { voice, sound } = await setUp(t);
  // Not the default, so it is only used if the saved choice is respected.
  const headset = { ...fakeMicrophone, id: 'headset', label: 'Headset', isDefault: false };
  sound.setDevices([fakeMicrophone, headset, fakeSpeaker]);
  await voice.devices.refresh();
  const chosen = voice.devices.savePreferences({ preferredInputDeviceId: 'headset' });
  assert.deepEqual([chosen.inputResolution, chosen.outputResolution], ['preferred', 'system-default']);
  const recording = voice.startProviderTranscriptionTest(async () => 'hello');
  while (sound.microphones().length === 0) await settled();
  assert.equal(sound.microphones()[0]?.id, 'headset');
  assert.ok(voice.getPluginVoiceOperation(), 'the tray shows it');
  recording.submit();
  await recording.result;
  // The trial and a plugin's listening each ask for the preferred microphone, so both are checked.
  const listening = voice.pluginVoiceListen(1000, forever);
  while (sound.microphones().length === 0) await settled();
  assert.equal(sound.microphones()[0]?.id, 'headset');
  await listening;
  sound.setDevices([fakeMicrophone]);
  // The headset and the speaker are gone. The choice isn't forgotten but reported as unavailable,
  // beside the one microphone that is left.
  const { input, output, inputResolution } = await voice.devices.refresh();
  assert.deepEqual(
    [input.devices.length, output.status, inputResolution],
    [1, 'unavailable', 'preferred-unavailable'],
  );
});

// An array is no settings object, though typeof calls it one. In the second row both ids are bad
// and the input is named, so "default" itself is refused as an id. The third id has 513
// characters, which the slice below keeps out of the test's name.
for (const [wanted, message] of [
  [[], 'Voice device preferences must be an object.'],
  [
    { preferredInputDeviceId: 'default', preferredOutputDeviceId: 5 },
    'Preferred input device id is invalid.',
  ],
  [{ preferredOutputDeviceId: 'x'.repeat(513) }, 'Preferred output device id is invalid.'],
] as const)
  test(`refused as a device: ${JSON.stringify(wanted).slice(0, 60)}`, () =>
    assert.throws(() => readVoiceDevicePreferences(wanted), { message }));
