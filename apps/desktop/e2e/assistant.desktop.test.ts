import assert from 'node:assert/strict';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { json } from 'node:stream/consumers';
import { after, test } from 'node:test';
import { writeFiles } from '../src/installs/testing';
import { until } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

const home = createHome({ hasOfficialPlugins: true });
const session = join(home.path, 'session');
after(() => home.remove());

const ask = (method: string, params = {}) => askCaptureSession(session, method, params);
const click = (selector: string) =>
  until(async () => (await ask('ui.click', { window: 'control-center', selector })).ok);

interface Question {
  messages: { role: string; content: string }[];
  tools: { function: { name: string } }[];
}

/** Does with its tools what it is told to, and says what came of it. */
async function startModel(): Promise<string> {
  const server = createServer(async (request, response) => {
    const { messages, tools } = (await json(request)) as Question;
    const { role, content } = messages.at(-1)!;
    const [name, input] = content.split(' ', 2);
    const call = { id: `${messages.length}`, function: { name, arguments: input } };
    const isTool = role === 'user' && tools.some(tool => tool.function.name === name);
    const message = isTool ? { content: null, tool_calls: [call] } : { content };
    response.end(JSON.stringify({ choices: [{ message }] }));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  after(() => server.close());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

test('a pet reminds people when they ask for it, and forgets what was said', async () => {
  const profile = { id: 'local', label: 'Local', adapter: 'openai-compatible-text', model: 'tiny' };
  writeFiles(join(session, 'profile'), {
    'burrowly-plugin-platform.json': JSON.stringify({
      version: 1,
      profiles: { local: { ...profile, baseUrl: await startModel() } },
      selections: { text: 'local' },
    }),
  });
  process.env.BURROWLY_CAPTURE_SESSION_DIR = session;
  const program = home.launch();
  await program.says('Burrowly desktop shell ready.');

  await until(async () => JSON.stringify(await ask('status')).includes('"reminders","enabled":true'));
  await until(async () => (await ask('chat.send', { message: 'Hello' })).ok);
  await ask('chat.send', { message: 'reminders_add {"text":"Stretch","minutes":10}' });
  await ask('chat.send', { message: 'reminders_list {}' });
  const archive = () =>
    JSON.parse(readFileSync(join(session, 'profile/burrowly-conversation-history.json'), 'utf8')).messages;
  const { result } = JSON.parse(archive().at(-1).text);
  assert.equal(result.reminders.at(-1).text, 'Stretch');

  await ask('control-center.open', { route: 'assistant' });
  await click('.side-nav button:nth-of-type(3)');
  await click('[aria-label^="Delete message"]:enabled');
  await until(() => archive().length === 5);
  await click('.archive-actions .btn-danger:enabled');
  await click('.archive-question .btn-danger');
  await until(() => archive().length === 0);
});
