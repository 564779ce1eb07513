import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { keepsTheSoundContract } from '../../sound-contract';
import { createSound } from '.';
import { startSoundRoom } from './test-room';

async function openRoom() {
  const room = await startSoundRoom();
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-sound-'));
  const dist = fileURLToPath(new URL('../../../../dist', import.meta.url));
  return {
    sound: createSound({ dist, exchange: { folder }, language: () => 'en' }),
    plugMicrophone: room.plugMicrophone,
    letEnd() {},
    async stop() {
      room.stop();
      rmSync(folder, { recursive: true });
    },
  };
}

keepsTheSoundContract('the GTK driver', openRoom);

test('nobody waits for words that can’t be heard', async () => {
  const { sound, stop } = await openRoom();
  await stop();
  await assert.rejects(sound.speak('Hello'));
});
