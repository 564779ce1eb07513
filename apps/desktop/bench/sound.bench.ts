/**
 * How soon a recording holds its first sample, the badge on the screen included, and how soon a clip is heard. Beside them
 * stands a bare process of the kind that each of them starts.
 */
import { spawn } from 'node:child_process';
import { createDefaultPetBody } from '../src/default-pet/testing';
import { startSoundRoom } from '../src/platform/gtk/sound/test-room';
import { createVoice } from '../src/voice';
import { createPets, median } from './pets';
import { bareProcess } from './processes';

const rounds = 15;
const room = await startSoundRoom();
// Pretended devices take two seconds to wake up.
const listeners = ['speaker.monitor', 'mic'].map(source =>
  spawn('parec', ['-d', source, '--latency-msec=20'], { stdio: 'ignore' }),
);
const { state, log, platform, petWindows, open, end } = await createPets();
await open(300, 300);
const voice = createVoice({
  ...{ platform, log, state },
  defaultPet: createDefaultPetBody(petWindows, () => undefined),
  gateway: {} as never,
});
const ms = (value: number) => `${value.toFixed(0)} ms`.padStart(7);

let clip = new Uint8Array();

/** From the call to the first sample. */
async function recordingBegins(): Promise<number> {
  const begin = performance.now();
  const test = voice.startProviderTranscriptionTest(async ({ bytes }) => {
    clip = new Uint8Array(bytes);
    return 'heard';
  });
  const begun = await new Promise<number>(resolve => {
    const stop = voice.subscribePluginVoiceOperation(() => {
      if (voice.getPluginVoiceOperation()?.phase !== 'recording') return;
      stop();
      resolve(performance.now() - begin);
    });
  });
  test.submit();
  await test.result;
  return begun;
}

async function clipBegins(): Promise<number> {
  const begin = performance.now();
  let begun = 0;
  await platform.sound.play(clip, {
    speaker: null,
    signal: new AbortController().signal,
    started: () => {
      begun = performance.now() - begin;
    },
  });
  return begun;
}

const first = await recordingBegins();
const times: Record<'recording' | 'clip' | 'bare', number[]> = { recording: [], clip: [], bare: [] };
for (let round = 0; round < rounds; round++) {
  times.recording.push(await recordingBegins());
  times.clip.push(await clipBegins());
  times.bare.push(await bareProcess());
}
console.log(`median of ${rounds}; a bare process of this kind: ${ms(median(times.bare))}`);
console.log(
  `  call to first recorded sample ${ms(median(times.recording))} (aim: below 250), the first time ${ms(first)}`,
);
console.log(`  call to first sound of a clip ${ms(median(times.clip))} (aim: below 100)`);
await voice.shutdownPluginVoice();
end();
for (const listener of listeners) listener.kill();
room.stop();
