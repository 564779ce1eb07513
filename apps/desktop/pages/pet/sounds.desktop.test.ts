/** What plugins let people hear, up to the speaker. */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { startSoundRoom } from '../../src/platform/gtk/sound/test-room';
import { until } from '../../src/platform/gtk/test-rig';
import { startPetRig } from './testing';

const rate = 8000;

/** Half a minute of the tone that the room knows, in a file without compression. */
function createTone(): string {
  // 30 × 8000 = 240,000 samples of two bytes each. The peak of 16,000 is about half of what 16
  // bits hold.
  const samples = Int16Array.from(
    { length: 30 * rate },
    (_, at) => 16_000 * Math.sin((2 * Math.PI * 440 * at) / rate),
  );
  const header = Buffer.from(
    '524946460000000057415645666d74201000000001000100401f0000803e00000200100064617461',
    'hex',
  );
  const size = Buffer.alloc(4);
  // The length of the samples, here 480,000 bytes, goes between header and sound, low byte first.
  size.writeUInt32LE(samples.byteLength);
  return `data:audio/wav;base64,${Buffer.concat([header, size, Buffer.from(samples.buffer)]).toString('base64')}`;
}

test('a pet plays a clip, unless that was stopped before', async t => {
  const room = await startSoundRoom();
  t.after(room.stop);
  const { petWindows } = await startPetRig(t);
  const window = petWindows.createDefaultPetWindow({
    position: { x: 600, y: 300 },
    content: { paused: false },
    onPositionChanged() {},
    onHideRequested() {},
    onWindowCloseRequested() {},
  });
  await until(() => window.page.getUrl() !== '' && !window.page.isLoading());
  let begun = 0;
  // Counts starts by a console message, so the test hangs on its wording. Listening begins before
  // the first `play`, so that no start is missed.
  window.page.on('console', ({ message }) => {
    if (message.includes('data sound playback started')) begun++;
  });
  const play = () =>
    petWindows.playPetWindowAudio(window, { kind: 'data', dataUrl: createTone(), volume: 1 });
  // Stopped while it is still being read.
  play();
  // Nothing is awaited between the two calls, so the stop follows at once.
  petWindows.stopPetWindowAudio(window);
  play();
  await room.hear('hum');
  // Hearing the tone shows that a clip plays; a count of one shows that the stopped one never
  // began.
  assert.equal(begun, 1);
});
