/*
 * Runs the driver with its real processes in a sound room made for each test. The shared contract
 * comes first, then what is particular to this driver: silent recordings, a missing speaker and a
 * speech service that hangs.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { keepsTheSoundContract } from '../../sound-contract';
import { until } from '../test-rig';
import { createSound } from '.';
import { startSoundRoom } from './test-room';

async function openRoom() {
  const room = await startSoundRoom();
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-sound-'));
  const dist = fileURLToPath(new URL('../../../../dist', import.meta.url));
  return {
    sound: createSound({ dist, exchange: { folder }, language: () => 'en' }),
    ...room,
    // Read anew at each call, since every service that starts writes its own number.
    speechService: () => Number(readFileSync(join(folder, 'kept-speech/pid'), 'utf8')),
    letEnd() {},
    async stop() {
      await room.stop();
      rmSync(folder, { recursive: true });
    },
  };
}

keepsTheSoundContract('the GTK driver', openRoom);

test('of a recording in which nobody speaks nothing is left', async () => {
  const { sound, stop } = await openRoom();
  const microphone = await sound.openMicrophone(null, new AbortController().signal);
  await microphone.record();
  microphone.finish();
  // The recorder reports that it may not hold words, and the clip is then empty without the file
  // being read.
  assert.equal((await microphone.clip).length, 0);
  await stop();
});

test('nobody waits for words that can’t be heard', async () => {
  const { sound, stop } = await openRoom();
  await stop();
  await assert.rejects(sound.speak('Hello'));
});

test('a voice that hangs is given up, and the next text is heard', async () => {
  const { sound, hear, programs, speechService, stop } = await openRoom();
  const control = new AbortController();
  const stuck = sound.speak('This takes a while. '.repeat(20), { signal: control.signal });
  await hear('sound');
  // Stopped, it keeps its connections but doesn't react to `STOP`. After two seconds `giveUp`
  // kills it, which works on a stopped process, too.
  process.kill(speechService(), 'SIGSTOP');
  const reason = new Error('enough');
  control.abort(reason);
  await assert.rejects(stuck, reason);
  await until(async () => (await programs()).length === 0);
  // The killed service has been forgotten, so this starts another.
  await sound.speak('Hello.');
  await stop();
});
