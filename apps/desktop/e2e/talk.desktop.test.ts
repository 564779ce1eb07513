/*
 * Holds a whole spoken conversation with the pet: the shortcut starts the recording, a hum stands
 * for speech, and a local server plays both the transcription and the text model. The profiles
 * that point to this server are written before the launch. The test follows the talk through the
 * program's output and its visible elements, and at the end compares the requests that the server
 * noted and the history file with what should have been said.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { writeFiles } from '../src/installs/testing';
import { startSoundRoom } from '../src/platform/gtk/sound/test-room';
import { until, xdotool } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

const home = createHome();
const session = join(home.path, 'session');
after(() => home.remove());

/** Hears and answers the same whatever is said, and notes what it was asked for. */
async function startVendor(asked: string[]): Promise<string> {
  const answers: Record<string, unknown> = {
    '/audio/transcriptions': { text: 'Are you there?' },
    '/chat/completions': { choices: [{ message: { content: 'Always.' } }] },
  };
  const server = createServer((request, response) => {
    const path = request.url ?? '';
    asked.push(path);
    // The body isn't looked at, but it has to be drained, since 'end' comes only once the request
    // has been read.
    request.resume().on('end', () => response.end(JSON.stringify(answers[path])));
  });
  // Port 0 lets the system pick a free one, which address() knows only after 'listening'.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  after(() => server.close());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

test('press the keys, speak, press again: the pet answers, and remembers it', async () => {
  const room = await startSoundRoom();
  after(room.stop);
  // Silence would be sent to nobody.
  room.hum();
  const asked: string[] = [];
  const baseUrl = await startVendor(asked);
  // Both profiles differ only in id and adapter, and the computed key lets them be spread into one
  // object. With tts null no voice is selected.
  const profile = (id: string, adapter: string) => ({
    [id]: { id, label: id, adapter, model: 'tiny', baseUrl },
  });
  writeFiles(join(session, 'profile'), {
    'burrowly-plugin-platform.json': JSON.stringify({
      version: 1,
      profiles: {
        ...profile('mind', 'openai-compatible-text'),
        ...profile('ears', 'openai-compatible-transcription'),
      },
      selections: { text: 'mind', stt: 'ears', tts: null },
    }),
  });
  process.env.BURROWLY_CAPTURE_SESSION_DIR = session;
  const program = home.launch();
  await program.says('Voice assistant host ready');
  // Scrolling to an element serves as the question whether it is there. A request that fails
  // counts as not shown, so that until asks again.
  const isShown = async (selector: string) =>
    (await askCaptureSession(session, 'ui.scroll', { selector }).catch(() => ({ ok: false }))).ok;
  const press = () => xdotool('key', 'ctrl+shift+space');

  // On a busy machine the keys are the program's a moment later. Once it listens, another press would end that.
  let hasFelt = false;
  // Not awaited, because the line comes only after a press that the program has felt. The flag
  // tells the loop below when to stop pressing.
  void program.says('talk session started').then(() => {
    hasFelt = true;
  });
  await until(async () => {
    press();
    // Gives each press up to 50 looks of 100 ms, five seconds, before the keys are pressed again.
    for (let look = 0; look < 50 && !hasFelt; look++) await sleep(100);
    return hasFelt;
  });
  await program.says('stt requested');
  await until(() => isShown('.burrowly-talk-button.is-active'));
  // Nobody says anything in less.
  await sleep(2000);
  press();
  await until(() => isShown('.bubble-text'));
  await program.says('talk session ended');
  // Compares the whole list, so a second recording or a repeated question would fail here too.
  assert.deepEqual(asked, ['/audio/transcriptions', '/chat/completions']);
  const archive = JSON.parse(
    readFileSync(join(session, 'profile/burrowly-conversation-history.json'), 'utf8'),
  );
  assert.deepEqual(
    archive.messages.map(({ text }: { text: string }) => text),
    ['Are you there?', 'Always.'],
  );
});
