/**
 * How soon the pet answers aloud, less what the models take: from the moment in which people say that this was all to the first
 * sound, beside a bare process of the kind that records and plays; in a call, from their last sound at the microphone to the
 * first one at the speaker, beside the way of a sound from a program to a speaker and back.
 */
import { spawn } from 'node:child_process';
import type { Readable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import { pauseMs } from '@burrowly/model-server';
import { createPetAssistant, type PetAssistantDeps } from '../src/assistant';
import { createDefaultPetBody } from '../src/default-pet/testing';
import { startSoundRoom } from '../src/platform/gtk/sound/test-room';
import { createTalk, type TalkDeps } from '../src/talk';
import { openCalls } from '../src/talk/testing';
import { createVoice } from '../src/voice';
import { createPets, median } from './pets';
import { bareProcess } from './processes';

const rounds = 15;
/**
 * Listeners and hummers share this layout: 8000 samples a second, one channel, two bytes a sample.
 * The reading in listenTo and the Int16Array in speakInto depend on it, so all three change
 * together.
 */
const format = ['--rate=8000', '--format=s16le', '--channels=1'];
const room = await startSoundRoom();
// Pretended devices take two seconds to wake up.
const listeners = ['speaker.monitor', 'mic'].map(source =>
  spawn('parec', ['-d', source, '--latency-msec=20'], { stdio: 'ignore' }),
);
const { state, log, platform, petWindows, userDataPath, open, end } = await createPets();
const window = await open(300, 300);
let clip = new Uint8Array();
/** Of each of the three. */
const modelMs = 300;
/**
 * Both operations wait exactly modelMs before they answer. answerBegins relies on that when it
 * takes the models' share off its time, so a wait changed here has to be changed there too.
 */
const operations = {
  snapshot: async () => ({ profile: { adapter: 'openai-compatible-text', model: 'none' } }),
  async json() {
    await sleep(modelMs);
    return { choices: [{ message: { content: 'Hello' } }] };
  },
  async synthesize() {
    await sleep(modelMs);
    return { bytes: clip, mimeType: 'audio/mpeg' };
  },
};
const ai = {
  beginTranscriptionOperation: async () => async (heard: Uint8Array) => {
    // What it has heard is what it says.
    clip = new Uint8Array(heard);
    await sleep(modelMs);
    return 'Hello';
  },
};
const body: object = createDefaultPetBody(petWindows, () => window);
/**
 * Whatever the body lacks, or holds as null or undefined, reads as a function that does nothing.
 * Voice, talk and assistant can thus call any method of a pet, though the body has only some of
 * them.
 */
const pet = new Proxy(body, { get: (_, name) => Reflect.get(body, name) ?? (() => {}) });
/**
 * The casts here and below switch off the type check: when one of these parts comes to need
 * something more, only running the benchmark shows it.
 */
const voice = createVoice({ platform, log, state, defaultPet: pet, gateway: ai } as never);
const assistant = createPetAssistant({
  ...{ log, state, userDataPath, defaultPet: pet },
  providers: { operations },
  plugins: { assistantCapabilities: { list: () => [] } },
} as unknown as PetAssistantDeps);
await assistant.startPetAssistantHost();
const talk = createTalk({
  ...{ log, petWindows, voice, assistant, defaultPet: pet },
  providers: { operations, ai, settings: { current: () => ({ selections: { text: null, tts: 'mine' } }) } },
} as unknown as TalkDeps);
await talk.startTalkHost();

const ms = (value: number) => `${value.toFixed(0)} ms`.padStart(7);

/** Settles when it holds. */
const until = (holds: (now: ReturnType<typeof talk.getTalkSnapshot>) => unknown) =>
  new Promise<void>(resolve => {
    // Looks only when an event comes, not at the state of the moment. A promise must therefore be
    // made before the step that brings the change about, or it may miss it.
    const stop = talk.onTalkEvent(() => {
      if (!holds(talk.getTalkSnapshot())) return;
      stop();
      resolve();
    });
  });

async function answerBegins(): Promise<number> {
  const recording = until(({ canSubmitRecording }) => canSubmitRecording);
  await talk.toggleTalk();
  await recording;
  // Both are made before the recording is submitted, because a short answer may have ended by the
  // time anyone asked for its end.
  const [speaking, ended] = [
    until(({ activity }) => activity === 'speaking'),
    until(({ status }) => status === 'ended'),
  ];
  const begin = performance.now();
  await talk.toggleTalk();
  await speaking;
  // Three models wait one after the other: transcription, text and speech. With 300 ms each, a
  // first sound after 1020 ms counts as 120 ms.
  const begun = performance.now() - begin - 3 * modelMs;
  await ended;
  return begun;
}

// The result is dropped, so that what only the first answer costs stays out of the median.
await answerBegins();
const times: Record<'answer' | 'bare', number[]> = { answer: [], bare: [] };
for (let round = 0; round < rounds; round++) {
  times.answer.push(await answerBegins());
  times.bare.push(await bareProcess());
}
console.log(`median of ${rounds}; a bare process of this kind: ${ms(median(times.bare))}`);
console.log(`  last word to first sound of the answer ${ms(median(times.answer))} (aim: below 150)`);
await talk.stopTalkHost();
await voice.shutdownPluginVoice();
await measureCalls();
end();
for (const listener of listeners) listener.kill();
room.stop();

async function measureCalls(): Promise<void> {
  const ends: (() => unknown)[] = [];
  let vendorMs = 0;
  const model = {
    understand() {
      // Together with speak this gives the pause plus the time between the two calls. Understood
      // at 10,000 and spoken at 10,040, it is pauseMs + 40, which is then taken off the answer.
      vendorMs = pauseMs - performance.now();
      return 'Hello';
    },
    speak(text: string) {
      vendorMs += performance.now();
      return Int16Array.from({ length: text.length * 2400 }, (_, at) => 8000 * Math.sin(at / 10));
    },
  };
  // Put in front, so that what was started last is stopped first.
  const call = await openCalls({ after: stop => ends.unshift(stop) }, { model, sound: platform.sound });
  const [microphone, speaker] = [listenTo('mic'), listenTo('speaker.monitor')];
  const mouth = speakInto('speaker');
  const person = speakInto('voice');
  const times: Record<'answer' | 'bare', number[]> = { answer: [], bare: [] };
  for (let round = 0; round < rounds; round++) {
    await sleep(300);
    const begin = performance.now();
    mouth.hum();
    // The hum is written and the listener set in the same turn of the event loop, so the sound
    // can't be handled before somebody waits for it.
    times.bare.push((await speaker.sound()) - begin);
    await call.toggleTalk();
    await sleep(1000);
    person.hum();
    await sleep(500);
    // The hum lasts 300 ms and is over when this begins to listen. The microphone's time is read
    // only after the speaker's sound has come, and by then it is that of the last loud chunk of
    // the person.
    times.answer.push((await speaker.sound()) - microphone.heardAt - vendorMs);
    await call.endTalk();
  }
  console.log(`a sound from a program to a speaker and back: ${ms(median(times.bare))}`);
  console.log(`  in a call, last word to first sound         ${ms(median(times.answer))} (aim: below 150)`);
  for (const stop of [mouth.stop, person.stop, microphone.stop, speaker.stop, ...ends]) await stop();
}

/** Notes when something is heard there. */
function listenTo(source: string) {
  const ear = spawn('parec', ['-d', source, '--latency-msec=10', ...format]);
  let hear = (_: number) => {};
  const listening = {
    heardAt: 0,
    /** The next one. */
    sound: () => new Promise<number>(resolve => (hear = resolve)),
    stop: () => ear.kill(),
  };
  (ear.stdout as Readable).on('data', (heard: Buffer) => {
    for (let at = 0; at + 1 < heard.length; at += 2) {
      // Humming peaks at 8000, so 1000 tells it from faint noise. The first loud sample is enough,
      // and the time noted is that at which its chunk arrived.
      if (Math.abs(heard.readInt16LE(at)) < 1000) continue;
      listening.heardAt = performance.now();
      return hear(listening.heardAt);
    }
  });
  return listening;
}

/** Hums there for a moment whenever it shall. */
function speakInto(sink: string) {
  const mouth = spawn('pacat', ['-d', sink, '--latency-msec=10', ...format]);
  // 2400 samples at 8000 a second are 300 ms, at some 424 Hz.
  const hum = Int16Array.from({ length: 2400 }, (_, at) => 8000 * Math.sin(at / 3));
  return { hum: () => mouth.stdin.write(new Uint8Array(hum.buffer)), stop: () => mouth.kill() };
}
