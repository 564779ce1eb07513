/** Runs the `burrowly` command as on a server that was paired. */
import assert from 'node:assert/strict';
import { execFile } from 'node:child_process';
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join } from 'node:path';
import { pipeline } from 'node:stream';
import { type TestContext, test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { bundleProgram, newFolder } from '../files/testing';
import { until } from '../testing';
import { startPaired } from './testing';

const sources = fileURLToPath(new URL('../../../../packages/cli/src', import.meta.url));
/**
 * Bundled once for all tests here; each run then starts the same file in a new process.
 */
const command = bundleProgram('remote-cli', { entryPoints: [join(sources, 'index.ts')] });

/** On a busy machine, all takes longer than a hook waits, and than it holds things for news. */
const slowClock = `
  Date.now = () => 1_800_000_000_000;
  const wait = setTimeout;
  globalThis.setTimeout = (run, ms, ...rest) => wait(run, 60 * ms, ...rest);`;

/** Agents are told apart by their processes. */
const anotherAgent = [
  '--eval',
  `require('node:child_process').spawnSync(process.execPath, process.argv.slice(1), { stdio: 'inherit' })`,
];

/** A server with nothing on it but the command and what pairing told. */
async function startServer(t: TestContext, scopes = ['status', 'react', 'say']) {
  // Each test gets a desktop, a pairing and an empty home of its own, so nothing that hooks
  // remember passes from one test to the next.
  const desktop = await startPaired(t, {}, scopes);
  const home = newFolder('server');
  t.after(() => rmSync(home, { recursive: true }));
  // This replaces the environment of the child instead of adding to it, so settings of whoever
  // runs the tests don't reach the command.
  const environment = {
    PATH: process.env.PATH ?? '',
    HOME: home,
    BURROWLY_REMOTE_ENDPOINT: `tcp://127.0.0.1:${desktop.port}`,
    BURROWLY_REMOTE_TOKEN: desktop.token,
    BURROWLY_REMOTE_CLIENT_ID: desktop.clientId,
    NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(slowClock)}`,
  };
  // Resolves for failed runs too, so that tests can compare the status; a child without an exit
  // code counts as -1. What `agent` holds goes before the command, which puts another process
  // between the test and the command.
  const burrowly = (args: readonly string[], { input = '', env = {}, agent = [] as string[] } = {}) =>
    new Promise<{ status: number; said: string }>(resolve => {
      const child = execFile(
        process.execPath,
        [...agent, command, ...args],
        { env: { ...environment, ...env } },
        (_, stdout, stderr) => resolve({ status: child.exitCode ?? -1, said: stdout + stderr }),
      );
      // Closed even when there is no input, or a command that reads to the end would wait for
      // ever.
      child.stdin?.end(input);
    });
  return {
    ...desktop,
    home,
    environment,
    burrowly,
    /** For a session, with a clock that may be ahead. */
    async startMcp(aheadMs = 0) {
      // Time stands still here as well, `aheadMs` after the moment at which hooks run: 5000 gives
      // 1,800,000,005,000. Intervals run fifty times as fast, so what the server does now and then
      // happens within the test.
      const clock = `${slowClock}
        const now = Date.now() + ${aheadMs};
        Date.now = () => now;
        const repeat = setInterval;
        globalThis.setInterval = (run, ms) => repeat(run, ms / 50);`;
      const agent = new Client({ name: 'an agent', version: '1' });
      await agent.connect(
        new StdioClientTransport({
          command: process.execPath,
          args: [command, 'mcp'],
          env: { ...environment, NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(clock)}` },
        }),
      );
      // Closing the client also ends the server process that its transport has started.
      t.after(() => agent.close());
    },
    /** What an agent pipes to its hook. */
    hook: (event: object, agent?: string[]) =>
      burrowly(['hook'], { input: JSON.stringify(event), ...(agent && { agent }) }),
  };
}

/**
 * What an agent should see of its hooks: success, and not a word.
 */
const quiet = { status: 0, said: '' };

test('a server reaches the pet, and hears why it does not', async t => {
  const { burrowly, shown, service, clientId } = await startServer(t);
  assert.deepEqual(await burrowly(['status']), {
    status: 0,
    said: 'The pairing works: Burrowly is running. Your pet is on your desktop.\n',
  });
  assert.deepEqual(await burrowly(['react', 'success']), quiet);
  // Words given one by one are joined with spaces into one message.
  assert.deepEqual(await burrowly(['say', 'All', 'done', '--react=celebrating']), quiet);
  // A message that the desktop refuses is explained, yet the command ends with 0, so an agent
  // doesn't take it for a failure of its work. The list of what was shown proves that it didn't
  // get through.
  assert.deepEqual(await burrowly(['say', 'see /etc/passwd/x']), {
    status: 0,
    said: "Your pet won't do that. Message contains a URL or path-like content.\n",
  });
  assert.deepEqual(shown, [
    ['react', 'success'],
    ['say', 'All done', 'celebrating'],
  ]);
  // Unlike a refused message, a command that can't work here at all ends with 1.
  assert.deepEqual(await burrowly(['pets']), {
    status: 1,
    said: 'That works only on the machine where the pets live.\n',
  });
  // A variable that is empty counts as one that isn't set, so the advice is to set them all.
  const unset = await burrowly(['status'], { env: { BURROWLY_REMOTE_TOKEN: '' } });
  assert.match(unset.said, /^Burrowly isn't running here. .* set all variables/);
  // The token in the environment stays as it was; it is the desktop that no longer takes it.
  service.revokeClient(clientId);
  assert.match((await burrowly(['status'])).said, /^The pairing isn't valid any more/);
});

test('where others use the server too, a file of its own leads to the pet', async t => {
  const { burrowly, home, port } = await startServer(t);
  // A path instead of a tcp address makes the command connect to a socket file. Token and client
  // id still come from the environment.
  const path = join(home, '.burrowly.sock');
  // As SSH does.
  const tunnel = createServer(near => pipeline(near, connect(port), near, () => {}));
  t.after(() => tunnel.close());
  await new Promise<void>(resolve => tunnel.listen(path, resolve));
  const { said } = await burrowly(['status'], { env: { BURROWLY_REMOTE_ENDPOINT: path } });
  assert.match(said, /^The pairing works/);
});

test('hooks tell what is new, and always when somebody is needed', async t => {
  const { hook, shown } = await startServer(t);
  const permission = { hook_event_name: 'Notification', message: 'May I use Bash?' };
  // The clock stands still, so all nine events happen at one moment. Five are shown: the first
  // `Edit` comes right after the prompt, the second right after `Bash`, and the repeated
  // permission has nothing new, while the first request and its words both get through.
  for (const event of [
    { hook_event_name: 'UserPromptSubmit' },
    { hook_event_name: 'PreToolUse', tool_name: 'Edit' },
    { hook_event_name: 'PermissionRequest' },
    permission,
    permission,
    { hook_event_name: 'PreToolUse', tool_name: 'Bash' },
    { hook_event_name: 'PreToolUse', tool_name: 'Edit' },
    { hook_event_name: 'Stop' },
    // Nothing of this agent is left to end.
    { hook_event_name: 'SessionEnd' },
  ])
    assert.deepEqual(await hook(event), quiet);
  assert.deepEqual(shown, [
    ['react', 'thinking'],
    ['react', 'waiting'],
    ['say', 'May I use Bash?', 'waiting'],
    ['react', 'running'],
    ['react', 'success'],
  ]);
});

test('an agent that needs its user is seen to, whatever others do', async t => {
  const { hook, shown } = await startServer(t);
  await hook({ hook_event_name: 'PermissionRequest' });
  // The process in between makes this hook belong to a second agent. Neither its work nor its end
  // may replace the first agent's `waiting`.
  await hook({ hook_event_name: 'PreToolUse', tool_name: 'Edit' }, anotherAgent);
  await hook({ hook_event_name: 'SessionEnd' }, anotherAgent);
  assert.deepEqual(shown, [['react', 'waiting']]);
  // The same agent goes on working, so its question is settled and its work may be shown again.
  await hook({ hook_event_name: 'PreToolUse', tool_name: 'Edit' });
  assert.deepEqual(shown.at(-1), ['react', 'editing']);
});

test('an agent that still asks after two minutes is told of again', async t => {
  const { hook, shown, startMcp } = await startServer(t);
  await hook({ hook_event_name: 'PermissionRequest' });
  // No further hook runs, so the second `waiting` can only come from this server, whose clock is
  // 115 s past the request.
  await startMcp(115_000);
  await until(() => shown.length >= 2);
  assert.deepEqual(shown, [
    ['react', 'waiting'],
    ['react', 'waiting'],
  ]);
});

test('an agent that was killed while it asked is shown no longer', async t => {
  const { hook, shown, startMcp } = await startServer(t);
  // The process in between ends together with its hook, so by the time the server looks, the agent
  // that asked is gone. The clock isn't ahead, which leaves its end as the reason for `idle`.
  await hook({ hook_event_name: 'PermissionRequest' }, anotherAgent);
  await startMcp();
  await until(() => shown.length >= 2);
  assert.deepEqual(shown, [
    ['react', 'waiting'],
    ['react', 'idle'],
  ]);
});

test('an agent whose user has answered is seen to go on before its next event', async t => {
  const { hook, shown, startMcp, home } = await startServer(t);
  await hook({ hook_event_name: 'PermissionRequest' });
  // The agent's own notes on its sessions, one file for each process. This test is the parent of
  // its hooks and so plays the agent, which is why the file bears its process id.
  const words = join(home, '.claude/sessions');
  mkdirSync(words, { recursive: true });
  // One millisecond after the frozen clock of the hook, so the agent became busy after it had
  // asked. An earlier time would tell nothing of an answer.
  const word = { status: 'busy', statusUpdatedAt: 1_800_000_000_001 };
  writeFileSync(join(words, `${process.pid}.json`), JSON.stringify(word));
  await startMcp(5000);
  await until(() => shown.length >= 2);
  assert.deepEqual(shown, [
    ['react', 'waiting'],
    ['react', 'thinking'],
  ]);
});

test('a hook that may not speak reacts without words', async t => {
  // Without the scope `say`, the words of the notification are dropped and its reaction remains.
  const { hook, shown } = await startServer(t, ['status', 'react']);
  assert.deepEqual(await hook({ hook_event_name: 'Notification', message: 'May I?' }), quiet);
  assert.deepEqual(shown, [['react', 'waiting']]);
});

test('a machine that is silent is left alone by hooks, and not by people', async t => {
  const { hook, burrowly, service, port, shown } = await startServer(t);
  // Closes the door while the server still has its pairing. The hook fails to get through and must
  // not bother its agent with that.
  await service.configure({ enabled: false });
  assert.deepEqual(await hook({ hook_event_name: 'Stop' }), quiet);
  // The same port again, as the endpoint in the server's environment still names it.
  await service.configure({ enabled: true, address: '127.0.0.1', port });
  // The desktop would answer now, but the hook before found it silent, so this one doesn't try.
  // The empty list shows that neither got through.
  assert.deepEqual(await hook({ hook_event_name: 'Stop' }), quiet);
  assert.deepEqual(shown, []);
  // Nobody would tell again.
  await hook({ hook_event_name: 'PermissionRequest' });
  assert.deepEqual(shown, [['react', 'waiting']]);
  // A person who asks gets a fresh try and a true answer, whatever hooks have found before.
  assert.equal((await burrowly(['status'])).status, 0);
  const wrong = await burrowly(['status'], { env: { BURROWLY_REMOTE_ENDPOINT: '127.0.0.1' } });
  assert.match(wrong.said, /should look like tcp:/);
});

test("an agent's MCP server there moves the user's own pet", async t => {
  const { environment, shown, home } = await startServer(t);
  const agent = new Client({ name: 'an agent', version: '1' });
  // The server is told of a pet called `fern`, which has no effect from another machine: the
  // status speaks of the user's own pet.
  const transport = { command: process.execPath, args: [command, 'mcp', '--pet', 'fern'], env: environment };
  await agent.connect(new StdioClientTransport(transport));
  t.after(() => agent.close());
  const use = async (name: string, args = {}) => {
    const { content } = await agent.callTool({ name, arguments: args });
    return (content as { text: string }[])[0]?.text;
  };
  assert.equal(await use('burrowly_react', { reaction: 'testing' }), 'Shown.');
  assert.match((await use('burrowly_status')) ?? '', /shares the user's own pet/);
  // The empty folder shows that reacting and asking through MCP leave no files in the server's
  // home.
  assert.deepEqual([shown, readdirSync(home)], [[['react', 'testing']], []]);
});
