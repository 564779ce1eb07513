/**
 * How soon the pet answers aloud: from the moment in which people say that this was all, to the first sound, less what the
 * models take. Beside it stands a bare process of the kind that records and plays.
 */
import { execFile, spawn } from 'node:child_process';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import { createPetAssistant, type PetAssistantDeps } from '../src/assistant';
import { startSoundRoom } from '../src/platform/gtk/sound/test-room';
import { createTalk, type TalkDeps } from '../src/talk';
import { createVoice } from '../src/voice';
import { createPets, median } from './pets';

const rounds = 15;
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
const pet = new Proxy({}, { get: (_, name) => (name === 'getDefaultPetWindow' ? () => window : () => {}) });
const voice = createVoice({ platform, log, state, petWindows, defaultPet: pet, gateway: ai } as never);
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
await talk.startVoiceAssistantHost();

const run = promisify(execFile);
const ms = (value: number) => `${value.toFixed(0)} ms`.padStart(7);

/** Settles when it holds. */
const until = (holds: (now: ReturnType<typeof talk.getVoiceAssistantSnapshot>) => unknown) =>
  new Promise<void>(resolve => {
    const stop = talk.onVoiceAssistantEvent(() => {
      if (!holds(talk.getVoiceAssistantSnapshot())) return;
      stop();
      resolve();
    });
  });

async function answerBegins(): Promise<number> {
  const recording = until(({ canSubmitRecording }) => canSubmitRecording);
  await talk.toggleVoiceAssistant();
  await recording;
  const [speaking, ended] = [
    until(({ activity }) => activity === 'speaking'),
    until(({ status }) => status === 'ended'),
  ];
  const begin = performance.now();
  await talk.toggleVoiceAssistant();
  await speaking;
  const begun = performance.now() - begin - 3 * modelMs;
  await ended;
  return begun;
}

async function bareProcess(): Promise<number> {
  const begin = performance.now();
  await run('gjs', ['-c', '0']);
  return performance.now() - begin;
}

await answerBegins();
const times: Record<'answer' | 'bare', number[]> = { answer: [], bare: [] };
for (let round = 0; round < rounds; round++) {
  times.answer.push(await answerBegins());
  times.bare.push(await bareProcess());
}
console.log(`median of ${rounds}; a bare process of this kind: ${ms(median(times.bare))}`);
console.log(`  last word to first sound of the answer ${ms(median(times.answer))} (aim: below 150)`);
await talk.stopVoiceAssistantHost();
await voice.shutdownPluginVoice();
end();
for (const listener of listeners) listener.kill();
room.stop();
