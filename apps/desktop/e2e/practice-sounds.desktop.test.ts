/** A plugin's narration, from a server to the ear, in every kind of file that the engine plays. */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { createMp3Encoder } from 'wasm-media-encoders';
import { writeFiles } from '../src/installs/testing';
import { startSoundRoom } from '../src/platform/gtk/sound/test-room';
import { until } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

/**
 * Plays a plugin's narration in three formats and follows each to its end, then asks for a file
 * that the server doesn't have. The plugin offers one command for each file and registers another
 * for each event of the session, so the test can read its progress from the list of commands. The
 * sounds are made or read first and served locally in place of the internet, and the program is
 * launched with that address.
 */
const manifest = {
  manifestVersion: 3,
  id: 'try.story',
  name: 'Story',
  version: '1.0.0',
  runtime: 'javascript',
  sdkVersion: '3.0.0',
  entry: './main.js',
  permissions: ['commands', 'ui:session', 'network'],
  network: { hosts: ['story.example'] },
};

/** What the plugin hears becomes a command, since these can be seen from outside. */
const code = `
export default () => ({
  async start(sdk) {
    for (const name of ['told.mp3', 'told.ogg', 'told.wav', 'lost.mp3'])
      await sdk.commands.register({ id: name, title: name }, async () => {
        const segments = [{ audioUrl: 'https://story.example/' + name, caption: 'Once upon a time' }];
        const tracks = [{ id: name, title: name, segments }];
        const session = await sdk.ui.session({ kind: 'player', title: 'Story', countdownSeconds: 0, tracks });
        session.onEvent(({ type, patternId }) =>
          sdk.commands.register({ id: type + '.' + patternId, title: type }, () => {}),
        );
      });
  },
});`;

/**
 * Length of the two sounds that are made here. The ogg file is taken from the program's assets.
 */
const seconds = 30;

async function createSounds(): Promise<Record<string, Buffer>> {
  const encoder = await createMp3Encoder();
  encoder.configure({ sampleRate: 44_100, channels: 1, bitrate: 32 });
  // One radian every 20 samples is a quiet tone of about 351 Hz.
  const tone = new Float32Array(44_100 * seconds).map((_, at) => 0.1 * Math.sin(at / 20));
  // The encoder holds back its last frames until finalize. Its output is copied each time, because
  // the encoder may reuse that memory on the next call.
  const mp3 = Buffer.concat([Buffer.from(encoder.encode([tone])), Buffer.from(encoder.finalize())]);
  const header = Buffer.from(
    '524946460000000057415645666d74201000000001000100401f0000401f00000100080064617461',
    'hex',
  );
  // One byte for each sample, and 128 is the middle of the unsigned range, so this is silence.
  const samples = Buffer.alloc(8000 * seconds, 128);
  // This field counts what follows the first eight bytes, including the four of the size that is
  // put in after the header: 40 - 4 + 240,000 = 240,036.
  header.writeUInt32LE(header.length - 4 + samples.length, 4);
  const size = Buffer.alloc(4);
  size.writeUInt32LE(samples.length);
  return {
    'told.mp3': mp3,
    'told.ogg': readFileSync(join(import.meta.dirname, '../assets/sounds/rain.ogg')),
    'told.wav': Buffer.concat([header, size, samples]),
  };
}

/** Every host of the internet. The path begins with the name of the one that was meant. */
async function serve(t: TestContext, files: Record<string, Buffer>): Promise<string> {
  // "/story.example/told.mp3" becomes "told.mp3". A name that isn't in the table gets a 404, which
  // is how "lost.mp3" fails.
  const server = createServer(({ url }, response) => {
    const file = files[url?.replace('/story.example/', '') ?? ''];
    response.writeHead(file ? 200 : 404).end(file);
  });
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  t.after(() => server.close());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

test('people hear what a plugin tells, and read what can’t be had', async t => {
  const home = createHome();
  t.after(home.remove);
  // Without a speaker, all of it is there to be read.
  const room = await startSoundRoom();
  t.after(room.stop);
  const session = join(home.path, 'session');
  Object.assign(process.env, {
    BURROWLY_CAPTURE_SESSION_DIR: session,
    BURROWLY_INTERNET_URL: await serve(t, await createSounds()),
    BURROWLY_DEV_PLUGIN_PATHS: writeFiles(join(home.path, 'story'), {
      'burrowly.plugin.json': JSON.stringify(manifest),
      'main.js': code,
    }),
  });
  await home.launch().says('Burrowly desktop shell ready.');
  const has = async (command: string) => {
    const { result } = await askCaptureSession(session, 'status');
    return (result as { plugins: { commands: string[] }[] }).plugins[0]?.commands.includes(command) === true;
  };
  // False while nothing matches, so waiting for an element and clicking it are one step.
  const click = async (selector: string) =>
    (await askCaptureSession(session, 'ui.click', { target: 'pet', selector })).ok;
  const tell = async (name: string) => {
    // The plugin registers its commands one after the other while it starts, so this one may not
    // be there yet.
    await until(() => has(name));
    const { ok, error } = await askCaptureSession(session, 'plugin.command', {
      pluginId: 'try.story',
      commandId: name,
    });
    assert.ok(ok, error);
  };

  for (const name of ['told.mp3', 'told.ogg', 'told.wav']) {
    await tell(name);
    // Only a sound that plays, and knows its length, fills the bar little by little: 1.7%.
    await until(() => click('.session-player-bar-fill[style*="."]'));
    // Goes on to the end instead of listening to all of it. The event carries the id of the track,
    // which makes the command "completed.told.mp3".
    await click('.is-next');
    await until(() => has(`completed.${name}`));
    await click('.session-close-btn:last-of-type');
  }
  await tell('lost.mp3');
  await until(() => click('.session-player-caption[data-status^="Audio unavailable"]'));
});
