import assert from 'node:assert/strict';
import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { type TestContext, test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { createBurrowlyHookSettingsPreview } from '@burrowly/claude';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { bundleProgram } from '../files/testing';
import { startTestAgents, until } from './testing';

const root = fileURLToPath(new URL('../../../../', import.meta.url));
const [cli, mcp] = ['cli', 'mcp'].map(name =>
  bundleProgram(name, { entryPoints: [join(root, 'packages', name, 'src/index.ts')] }),
) as [string, string];

/** No agent waits longer than a moment for its pet. A busy machine may need more. */
const slowClock = `
  const wait = setTimeout;
  globalThis.setTimeout = (run, ms, ...rest) => wait(run, 600 * ms, ...rest);`;
const preload = (script: string) => ({
  NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(script)}`,
});
const patience = preload(slowClock);

/** Runs the command as a hook does: without a terminal. */
const burrowly = (args: readonly string[], input = '', environment = {}) =>
  run(process.execPath, [cli, ...args], input, environment);

function run(
  program: string,
  args: readonly string[],
  input: string,
  environment = {},
): Promise<{ status: number; said: string }> {
  const env = { ...process.env, ...patience, ...environment };
  return new Promise(resolve => {
    const child = execFile(program, args, { cwd: root, env }, (_, stdout, stderr) =>
      resolve({ status: child.exitCode ?? -1, said: stdout + stderr }),
    );
    // Not every hook reads its event.
    child.stdin?.on('error', () => {}).end(input);
  });
}

const quiet = { status: 0, said: '' };

test('the command speaks to people and leaves agents in peace', async t => {
  const { defaultPet, state } = await startTestAgents(t, { pool: ['fern'] });
  assert.deepEqual(await burrowly(['react', 'success']), quiet);
  await until(defaultPet.isDefaultPetVisible);
  assert.deepEqual(await burrowly(['say', 'All', 'done', '--react=celebrating']), quiet);
  assert.deepEqual(await burrowly(['say', 'see /etc/passwd/x']), {
    status: 0,
    said: "Your pet won't do that. Message contains a URL or path-like content.\n",
  });
  assert.match((await burrowly(['say', '--help'])).said, /^burrowly: tell your desktop pet/);
  assert.deepEqual(await burrowly(['say', 'Done', '--reaction', 'success']), {
    status: 1,
    said: 'burrowly say knows no "--reaction". burrowly --help shows what it can do.\n',
  });
  const { reactionCounts, messagesSent } = state.getAppStateSnapshot().activity;
  assert.deepEqual([reactionCounts.success, reactionCounts.celebrating, messagesSent], [1, 1, 1]);

  const status = 'Burrowly 4.1.0 is running. Quillby is on your desktop.\n';
  assert.deepEqual(await burrowly(['status']), { status: 0, said: status });
  assert.deepEqual(await burrowly(['pets']), {
    status: 0,
    said: 'builtin  Quillby (your pet)\nfern     FERN\n',
  });

  const { status: refused, said } = await burrowly(['react', 'dance']);
  assert.deepEqual(
    [refused, /No pet knows the reaction "dance"\. Choose one of: idle, /.test(said)],
    [1, true],
  );
});

test('without the desktop program, hooks end well and people are told', async () => {
  const away = { BURROWLY_DISCOVERY_FILE: join(root, 'no-such-file.json') };
  const event = JSON.stringify({ hook_event_name: 'Notification', message: 'safe' });
  assert.deepEqual(await burrowly(['hook', '--burrowly-managed'], event, away), quiet);
  assert.deepEqual(await burrowly(['react', 'testing'], '', away), quiet);
  assert.deepEqual(await burrowly(['status'], '', away), {
    status: 1,
    said: "Burrowly isn't running. Start it, and your pet will hear you.\n",
  });
});

test('a program that hangs hears later what the hooks have told it', async t => {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-hung-'));
  const [discovery, endpoint] = [join(folder, 'ipc.json'), join(folder, 'socket')];
  const server = createServer({ pauseOnConnect: true }).listen(endpoint);
  t.after(() => {
    server.close();
    rmSync(folder, { recursive: true });
  });
  await once(server, 'listening');
  writeFileSync(discovery, JSON.stringify({ endpoint, token: 't' }));
  const connected = once(server, 'connection') as Promise<[Socket]>;
  const event = JSON.stringify({ hook_event_name: 'UserPromptSubmit' });
  const hung = { BURROWLY_DISCOVERY_FILE: discovery, NODE_OPTIONS: '' };
  assert.deepEqual(await burrowly(['hook'], event, hung), quiet);
  // The session's own pet will take over from the default one.
  assert.ok(existsSync(join(folder, `agent-${process.pid}.stand-in`)));
  const [socket] = await connected;
  assert.deepEqual(JSON.parse(await text(socket)).params, { reaction: 'thinking' });
});

async function connectAgent(
  t: TestContext,
  args: readonly string[] = [],
  environment = patience,
): Promise<Client> {
  const agent = new Client({ name: 'an agent', version: '1' });
  await agent.connect(
    new StdioClientTransport({
      command: process.execPath,
      args: [mcp, ...args],
      cwd: root,
      env: { ...process.env, ...environment } as Record<string, string>,
    }),
  );
  t.after(() => agent.close());
  return agent;
}

test('an agent gets three tools and a pet for its session', async t => {
  const { sessionPets, defaultPet } = await startTestAgents(t, { pool: ['fern', 'moss'] });
  const agent = await connectAgent(t, ['--pet', 'moss']);
  const { tools } = await agent.listTools();
  assert.deepEqual(
    tools.map(({ name }) => name),
    ['burrowly_react', 'burrowly_say', 'burrowly_status'],
  );
  const use = async (name: string, args = {}) => {
    const { content, isError = false } = await agent.callTool({ name, arguments: args });
    return [isError, (content as { text: string }[])[0]?.text];
  };
  assert.deepEqual(await use('burrowly_react', { reaction: 'testing' }), [false, 'Shown.']);
  assert.deepEqual(await use('burrowly_say', { message: 'export const x' }), [
    true,
    'Message looks like code.',
  ]);
  assert.deepEqual(await use('burrowly_status'), [
    false,
    'Burrowly is running. MOSS stands for this session alone.',
  ]);
  assert.equal(sessionPets().length, 1);
  assert.equal(defaultPet.getDefaultPetWindow(), undefined);

  await agent.close();
  await until(() => sessionPets().length === 0);
});

test("an agent's hooks move the pet of its session, and the default pet until that is there", async t => {
  const { state } = await startTestAgents(t, { pool: ['fern'] });
  const tell = (hook_event_name: string) => burrowly(['hook'], JSON.stringify({ hook_event_name }));
  const activity = () => state.getAppStateSnapshot().activity;
  assert.deepEqual(await tell('UserPromptSubmit'), quiet);
  assert.deepEqual(activity().perPetActivityCounts, { builtin: 1 });

  // This process has started both, as an agent would.
  const agent = await connectAgent(t);
  await until(() => activity().perPetActivityCounts.fern);
  const { reactionCounts, perPetActivityCounts } = activity();
  assert.deepEqual([reactionCounts.thinking, reactionCounts.idle], [2, 1]);
  await tell('Stop');
  assert.deepEqual(activity().perPetActivityCounts, { ...perPetActivityCounts, fern: 2 });

  await agent.close();
  const builtin = activity().perPetActivityCounts.builtin ?? 0;
  // Its end is no business of the default pet, unless that has taken over.
  await tell('SessionEnd');
  assert.equal(activity().perPetActivityCounts.builtin, builtin);
  await tell('UserPromptSubmit');
  await tell('SessionEnd');
  await tell('SessionEnd');
  assert.equal(activity().perPetActivityCounts.builtin, builtin + 2);

  // An MCP server that was killed took nothing back.
  const runtime = join(process.env.XDG_RUNTIME_DIR ?? '', 'burrowly');
  writeFileSync(join(runtime, `agent-${process.pid}.lease`), 'no longer known');
  await tell('UserPromptSubmit');
  const { perPetActivityCounts: last, reactionCounts: shown } = activity();
  assert.deepEqual([last.builtin, shown.idle], [builtin + 3, 2]);
});

test('a pet shows what its agent is at for as long as it is', async t => {
  const { state } = await startTestAgents(t, { pool: ['fern'] });
  const reactions = () => state.getAppStateSnapshot().activity.reactionCounts;
  const noteOf = (kind: string) =>
    join(process.env.XDG_RUNTIME_DIR ?? '', 'burrowly', `agent-${process.pid}.${kind}`);
  const quickClock = `
    const repeat = setInterval;
    globalThis.setInterval = (run, ms) => repeat(run, ms / 50);`;
  const agent = await connectAgent(t, [], preload(slowClock + quickClock));
  await until(() => existsSync(noteOf('lease')));
  const tell = (event: object) => burrowly(['hook'], JSON.stringify(event));

  await tell({ hook_event_name: 'PreToolUse', tool_name: 'Edit' });
  const longAgo = new Date(Date.now() - 115_000);
  utimesSync(noteOf('work'), longAgo, longAgo);
  await until(() => reactions().editing === 2);

  // What the user allows may take long.
  await tell({ hook_event_name: 'PermissionRequest' });
  const build = spawn('sleep', ['1000']);
  t.after(() => build.kill());
  await until(() => reactions().running === 1);

  await agent.close();
  await until(() => !existsSync(noteOf('lease')));
  await tell({ hook_event_name: 'PermissionRequest' });
  // It is over, and then the next tool, for which nobody was asked.
  const hooks = createBurrowlyHookSettingsPreview(`${process.execPath} ${cli} hook`);
  const line = String(hooks.PostToolUse?.[0]?.hooks?.[0]?.command);
  for (const _ of [1, 2]) {
    assert.deepEqual(
      await run('sh', ['-c', line], JSON.stringify({ hook_event_name: 'PostToolUse' })),
      quiet,
    );
    assert.equal(reactions().thinking, 1);
  }
});

test('who needs the user stays to be seen on the pet that agents share', async t => {
  const { state } = await startTestAgents(t);
  const reactions = () => state.getAppStateSnapshot().activity.reactionCounts;
  const tell = (hook_event_name: string) => burrowly(['hook'], JSON.stringify({ hook_event_name }));
  const neighbour = spawn('sleep', ['1000']);
  t.after(() => neighbour.kill());
  const noteOf = (kind: string) =>
    join(process.env.XDG_RUNTIME_DIR ?? '', 'burrowly', `agent-${neighbour.pid}.${kind}`);

  writeFileSync(noteOf('work'), `waiting ${Date.now()}`);
  await tell('UserPromptSubmit');
  await tell('Stop');
  assert.deepEqual([reactions().thinking, reactions().success], [0, 1]);
  assert.equal(statSync(noteOf('work')).mtimeMs, 0, 'and then it is told again');

  writeFileSync(noteOf('lease'), 'lease own');
  await tell('UserPromptSubmit');
  assert.equal(reactions().thinking, 1, 'a pet of its own tells of the neighbour');
});
