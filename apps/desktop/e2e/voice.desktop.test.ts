/** The program's ears and voice, from one end to the other: what a plugin hears, it says again. */
import assert from 'node:assert/strict';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { type TestContext, test } from 'node:test';
import { writeFiles } from '../src/installs/testing';
import { startSoundRoom } from '../src/platform/gtk/sound/test-room';
import { until } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

/**
 * The two voice permissions match the two calls in the code below, and commands lets it register
 * what the test runs.
 */
const manifest = {
  manifestVersion: 3,
  id: 'try.parrot',
  name: 'Parrot',
  version: '1.0.0',
  runtime: 'javascript',
  sdkVersion: '3.0.0',
  entry: './main.js',
  permissions: ['commands', 'voice:listen', 'voice:speak'],
};

/**
 * The first command repeats what it hears. The second doesn't await its listening, so that the
 * microphone and the voice are in use at once, and its sentence, said 20 times, lasts long enough
 * for the program to be killed in the middle.
 */
const code = `
export default () => ({
  async start(sdk) {
    await sdk.commands.register({ id: 'repeat', title: 'Repeat', timeoutMs: 30000 }, async () => {
      const { text } = await sdk.voice.listen({ timeoutMs: 1000 });
      await sdk.voice.speak(text);
    });
    await sdk.commands.register({ id: 'both', title: 'Both', timeoutMs: 30000 }, async () => {
      void sdk.voice.listen({ timeoutMs: 30000 });
      await sdk.voice.speak('This takes a while. '.repeat(20));
    });
  },
});`;

const ear = { id: 'ear', label: 'Ear', adapter: 'openai-compatible-transcription', model: 'whisper-1' };
const echo = {
  id: 'echo',
  label: 'Echo',
  adapter: 'openai-compatible-speech',
  model: 'tts-1',
  voice: 'alloy',
};

/** Understands nothing, but says again what it has heard. */
async function startVendor(t: TestContext): Promise<string> {
  // Shared by both kinds of request: a transcription stores the recording here, and a later speech
  // request sends it back.
  let heard: Blob | undefined;
  const server = createServer(async (request, response) => {
    if (request.url === '/audio/speech') {
      response.writeHead(200, { 'content-type': 'audio/webm' });
      // Before anything was heard this is an empty body.
      return void response.end(new Uint8Array((await heard?.arrayBuffer()) ?? []));
    }
    // Wrapping the request in a Response borrows its parser for forms. The content type has to be
    // passed along, because it carries the boundary between the parts.
    const body = new Response(Readable.toWeb(request) as ReadableStream, {
      headers: { 'content-type': request.headers['content-type'] ?? '' },
    });
    heard = (await body.formData()).get('file') as File;
    response.end('{"text":"whatever it was"}');
  });
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  t.after(() => server.close());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

test('a plugin hears and speaks, and a killed program does neither', async t => {
  const room = await startSoundRoom();
  t.after(room.stop);
  const home = createHome();
  t.after(home.remove);
  const session = join(home.path, 'session');
  const baseUrl = await startVendor(t);
  // Written before each launch. The tts argument selects who speaks: echo sends the recording back
  // through the local server, system uses the computer's own voice.
  const choose = (tts: string) =>
    writeFiles(join(session, 'profile'), {
      'burrowly-plugin-platform.json': JSON.stringify({
        version: 1,
        allowPluginVoice: true,
        allowMicrophone: true,
        profiles: {
          ear: { ...ear, baseUrl },
          echo: { ...echo, baseUrl },
          system: { id: 'system', label: 'System', adapter: 'system-tts', model: '' },
        },
        selections: { stt: 'ear', tts },
      }),
    });
  Object.assign(process.env, {
    BURROWLY_CAPTURE_SESSION_DIR: session,
    BURROWLY_DEV_PLUGIN_PATHS: writeFiles(join(home.path, 'parrot'), {
      'burrowly.plugin.json': JSON.stringify(manifest),
      'main.js': code,
    }),
  });
  async function launch() {
    const program = home.launch();
    await program.says('Burrowly desktop shell ready.');
    const status = async () => (await askCaptureSession(session, 'status')).result as { pid: number };
    // The plugin registers this command last, so once the status mentions it, both can be called.
    await until(async () => JSON.stringify(await status()).includes('"both"'));
    // Adds the pid that the program reports about itself, which is the one to kill later.
    return { ...program, pid: (await status()).pid };
  }
  async function command(commandId: string) {
    const order = { pluginId: 'try.parrot', commandId };
    // Compares the error and not only ok, so a failure shows what went wrong.
    assert.equal((await askCaptureSession(session, 'plugin.command', order)).error, undefined);
  }

  choose('echo');
  const first = await launch();
  room.hum();
  // Starts to listen before the command, so that the beginning isn't missed, and is awaited only
  // afterwards. The hum can be heard only if it went through the microphone, the server and the
  // voice.
  const hears = room.hear('hum');
  await command('repeat');
  await hears;
  first.process.kill('SIGTERM');
  await first.ended;

  choose('system');
  const { pid } = await launch();
  // Any sound will do here, as the system's voice doesn't repeat the hum.
  const speaks = room.hear('sound');
  await command('both');
  await speaks;
  // The program has to be seen among those that use sound before it is killed, or its absence
  // afterwards would prove nothing.
  await until(async () => (await room.programs()).includes('Burrowly'));
  process.kill(pid, 'SIGKILL');
  // It's the person who hums.
  await until(async () => (await room.programs()).join() === 'pacat');
});
