/*
 * Starts the bundled command and the bundled MCP server as real child processes and checks what
 * they print, how they exit and what the pets then show. Hooks go through `burrowly` and `run`,
 * which feed an event to standard input, while `connectAgent` keeps a client open over standard
 * streams. On the other side is either a whole test desktop from `startTestAgents` or a bare
 * socket, found through BURROWLY_DISCOVERY_FILE. All children descend from this process, so its
 * own pid stands for the agent, and that ties a hook to the session's pet.
 */
import assert from 'node:assert/strict';
import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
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
import { until } from '../testing';
import { startTestAgents } from './testing';

/**
 * Four levels up from this folder lies the workspace root. The children also run there, so the
 * bundles find the same working directory whatever folder the tests were started from.
 */
const root = fileURLToPath(new URL('../../../../', import.meta.url));
const [cli, mcp] = ['cli', 'mcp'].map(name =>
  bundleProgram(name, { entryPoints: [join(root, 'packages', name, 'src/index.ts')] }),
) as [string, string];

/** No agent waits longer than a moment for its pet. A busy machine may need more. */
const slowClock = `
  const wait = setTimeout;
  globalThis.setTimeout = (run, ms, ...rest) => wait(run, 600 * ms, ...rest);`;
/**
 * Node loads this script before the program itself, so timers are already replaced when the
 * program's own code first runs. The encoding matters because NODE_OPTIONS is split at spaces.
 */
const preload = (script: string) => ({
  NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(script)}`,
});
/**
 * Stretches each timeout 600 times, so that a limit of 50 ms becomes 30 s. A test that needs a
 * program to give up quickly must not use this.
 */
const patience = preload(slowClock);

/** Runs the command as a hook does: without a terminal. */
const burrowly = (args: readonly string[], input = '', environment = {}) =>
  run(process.execPath, [cli, ...args], input, environment);

/**
 * Never rejects, so a test can compare failures like any other result. The status is -1 if the
 * child has no exit code, as when a signal ended it. Both streams are joined, standard output
 * first.
 */
function run(
  program: string,
  args: readonly string[],
  input: string,
  environment = {},
): Promise<{ status: number; said: string }> {
  // The caller's environment comes last and wins. If it brings its own NODE_OPTIONS, that replaces
  // the slowed clock instead of adding to it.
  const env = { ...process.env, ...patience, ...environment };
  return new Promise(resolve => {
    const child = execFile(program, args, { cwd: root, env }, (_, stdout, stderr) =>
      resolve({ status: child.exitCode ?? -1, said: stdout + stderr }),
    );
    // Not every hook reads its event.
    child.stdin?.on('error', () => {}).end(input);
  });
}

/**
 * Compared as a whole, so a single word on either stream fails the test, even with exit code 0.
 */
const quiet = { status: 0, said: '' };

test('the command speaks to people and leaves agents in peace', async t => {
  const { defaultPet, state } = await startTestAgents(t, { pool: ['fern'] });
  assert.deepEqual(await burrowly(['react', 'success']), quiet);
  await until(defaultPet.isDefaultPetVisible);
  assert.deepEqual(await burrowly(['say', 'All', 'done', '--react=celebrating']), quiet);
  // A message that the pet refuses still ends with 0, whereas the misspelled option further down
  // ends with 1.
  assert.deepEqual(await burrowly(['say', 'see /etc/passwd/x']), {
    status: 0,
    said: "Your pet won't do that. Message contains a URL or path-like content.\n",
  });
  assert.match((await burrowly(['say', 'x'.repeat(180)])).said, /140 characters at most/);
  assert.match((await burrowly(['say', '--help'])).said, /^burrowly: tell your desktop pet/);
  assert.deepEqual(await burrowly(['say', 'Done', '--reaction', 'success']), {
    status: 1,
    said: 'burrowly say knows no "--reaction". burrowly --help shows what it can do.\n',
  });
  const { reactionCounts, messagesSent } = state.getAppStateSnapshot().activity;
  // Success stays at 1 although it was asked for twice, since the call with the unknown option
  // must do nothing. The refused message and the one of 180 characters aren't counted either.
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
  // No such file exists, which is how the command learns that no desktop program runs. Hooks and
  // reactions must then stay silent, and only `status` reports it and fails.
  const away = { BURROWLY_DISCOVERY_FILE: join(root, 'no-such-file.json') };
  const event = JSON.stringify({ hook_event_name: 'Notification', message: 'safe' });
  assert.deepEqual(await burrowly(['hook', '--burrowly-managed'], event, away), quiet);
  assert.deepEqual(await burrowly(['react', 'testing'], '', away), quiet);
  assert.deepEqual(await burrowly(['status'], '', away), {
    status: 1,
    said: "Burrowly isn't running. Start it, and your pet will hear you.\n",
  });
});

test('where another computer has the pets, people hear of it', async t => {
  const settings = mkdtempSync(join(tmpdir(), 'burrowly-shared-home-'));
  t.after(() => rmSync(settings, { recursive: true }));
  mkdirSync(join(settings, 'Burrowly'));
  // The lock lies where XDG_CONFIG_HOME points, and its host is the name that the command repeats.
  // The discovery file is missing on purpose, since otherwise the command would have a program to
  // ask.
  writeFileSync(join(settings, 'Burrowly/instance.lock'), JSON.stringify({ host: 'the-other-desk' }));
  const environment = { XDG_CONFIG_HOME: settings, BURROWLY_DISCOVERY_FILE: join(settings, 'none.json') };
  const { said } = await burrowly(['status'], '', environment);
  assert.match(said, /last started on the computer the-other-desk,/);
});

test('a program that starts hears what an agent has asked before, and one that never ran leaves no trace', async t => {
  const { agents, defaultPet, lines } = await startTestAgents(t);
  defaultPet.showDefaultPet();
  await until(defaultPet.isDefaultPetVisible);
  // Reads the log anew at each call, so `until` can poll it. The last refresh tells what the pet
  // shows now.
  const status = () => lines.findLast(({ message }) => message === 'refresh content')?.fields?.badge;
  const event = JSON.stringify({ hook_event_name: 'PermissionRequest', tool_name: 'Bash' });
  // Only the socket goes away and the desktop's state stays, so the hooks below find nobody
  // listening and have to leave word otherwise.
  agents.stopLocalIpcServer();
  const elsewhere = mkdtempSync(join(tmpdir(), 'burrowly-never-'));
  t.after(() => rmSync(elsewhere, { recursive: true }));
  // An empty runtime folder looks like that of a machine on which the desktop program never ran.
  // The hook must not create anything in it.
  assert.deepEqual(await burrowly(['hook'], event, { XDG_RUNTIME_DIR: elsewhere }), quiet);
  assert.deepEqual(readdirSync(elsewhere), []);
  assert.deepEqual(await burrowly(['hook'], event), quiet);
  await agents.startLocalIpcServer();
  // This can only come from the second hook's event, which was told while the server was down. The
  // first one had its runtime folder elsewhere.
  await until(() => status() === 'waiting');
});

test('a program that hangs hears later what the hooks have told it', async t => {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-hung-'));
  const [discovery, endpoint] = [join(folder, 'ipc.json'), join(folder, 'socket')];
  // Connections are accepted but nothing is read from them, as with a program that hangs. What the
  // hook writes stays in the socket until somebody reads it.
  const server = createServer({ pauseOnConnect: true }).listen(endpoint);
  t.after(() => {
    server.close();
    rmSync(folder, { recursive: true });
  });
  await once(server, 'listening');
  writeFileSync(discovery, JSON.stringify({ endpoint, token: 't' }));
  // Listens before the hook starts. Afterwards the event would already have passed, and the wait
  // would never end.
  const connected = once(server, 'connection') as Promise<[Socket]>;
  const event = JSON.stringify({ hook_event_name: 'UserPromptSubmit' });
  // Setting NODE_OPTIONS here displaces the slowed clock. The hook has to give up on a server that
  // never answers, and stretched 600 times that would take far too long.
  const hung = { BURROWLY_DISCOVERY_FILE: discovery, NODE_OPTIONS: '' };
  assert.deepEqual(await burrowly(['hook'], event, hung), quiet);
  const [socket] = await connected;
  // Reading resumes the paused socket and lasts until the hook's end of the connection closes. The
  // hook exited long ago, yet its message is complete and names its parent, this process, as the
  // agent.
  assert.deepEqual(JSON.parse(await text(socket)).params, { reaction: 'thinking', agentPid: process.pid });
});

/**
 * An environment given here replaces the default one, so callers that need the slowed clock as
 * well must spread `patience` into theirs.
 */
async function connectAgent(
  t: TestContext,
  args: readonly string[] = [],
  environment: NodeJS.ProcessEnv = patience,
): Promise<Client> {
  const agent = new Client({ name: 'an agent', version: '1' });
  // The whole environment is handed on because the transport by itself passes only a few
  // variables, and the discovery and clock settings would be lost.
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
  // Boils an answer down to whether it failed and its first text. A successful result may leave
  // out `isError`, hence the default.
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
    'Burrowly is running. The pet named "MOSS" stands for this session.',
  ]);
  assert.equal(sessionPets().length, 1);
  // The default pet never got a window, so the reaction went to the session's pet alone.
  assert.equal(defaultPet.getDefaultPetWindow(), undefined);

  await agent.close();
  // The pet goes once the desktop hears of the agent's end, which happens in another process and
  // therefore takes a moment.
  await until(() => sessionPets().length === 0);
});

/** A desktop program of which only the answers count. Those without a result refuse a lease. */
async function standIn(
  t: TestContext,
  answer: (method: string, params: { leaseId?: string }) => object | undefined,
): Promise<NodeJS.ProcessEnv> {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-stand-in-'));
  const [discovery, endpoint] = [join(folder, 'ipc.json'), join(folder, 'socket')];
  // Each connection carries one request and gets one answer. The first chunk is taken for the
  // whole JSON line, which suits the short requests of these tests.
  const server = createServer(async socket => {
    const [line] = (await once(socket.setEncoding('utf8'), 'data')) as [string];
    const { id, method, params } = JSON.parse(line);
    const result = answer(method, params);
    const error = { code: 'unknown_lease', message: 'Unknown or expired lease.' };
    socket.end(`${JSON.stringify(result ? { id, ok: true, result } : { id, ok: false, error })}\n`);
  }).listen(endpoint);
  t.after(() => {
    server.close();
    rmSync(folder, { recursive: true });
  });
  writeFileSync(discovery, JSON.stringify({ endpoint, token: 't' }));
  return { BURROWLY_DISCOVERY_FILE: discovery };
}

const react = { name: 'burrowly_react', arguments: { reaction: 'success' } };
const shown = [{ type: 'text', text: 'Shown.' }];

test('an agent that outlives its terminal still tells the default pet', async t => {
  // Refuses every lease and every call that names one. "Shown." can therefore only come from a
  // call without a lease, which goes to the default pet.
  const desktop = await standIn(t, (method, { leaseId }) =>
    method === 'lease.acquire' || leaseId ? undefined : { shown: true },
  );
  const agent = await connectAgent(t, [], { ...patience, ...desktop });
  assert.deepEqual((await agent.callTool(react)).content, shown);
});

test('a silent agent keeps its pet, and gets one again from a program that has started anew', async t => {
  // The one lease that counts at the moment. Changing it later acts like a restart, after which
  // the desktop has forgotten the old lease.
  let known = 'before';
  let renewals = 0;
  const heard: (string | undefined)[] = [];
  const desktop = await standIn(t, (method, { leaseId }) => {
    if (method === 'lease.acquire') renewals++;
    else heard.push(leaseId);
    if (method === 'lease.acquire') return { leaseId: known };
    return leaseId === known ? { shown: true } : undefined;
  });
  // Intervals run 50 times as fast while timeouts stay slow, so the agent renews its lease several
  // times within a short test.
  const quickly = preload(`${slowClock}
    const every = setInterval;
    globalThis.setInterval = (run, ms, ...rest) => every(run, ms / 50, ...rest);`);
  const agent = await connectAgent(t, [], { ...quickly, ...desktop });
  await until(() => renewals > 3);
  assert.deepEqual((await agent.callTool(react)).content, shown);
  known = 'after';
  assert.deepEqual((await agent.callTool(react)).content, shown);
  // Only the first and the last call are compared. How many calls still name the old lease depends
  // on whether a renewal comes before the agent's next use.
  assert.deepEqual([heard[0], heard.at(-1)], ['before', 'after']);
});

test("an agent's hooks move the pet of its session, and the default pet until that is there", async t => {
  const { state, lines } = await startTestAgents(t, { pool: ['fern'] });
  const tell = (hook_event_name: string) => burrowly(['hook'], JSON.stringify({ hook_event_name }));
  const activity = () => state.getAppStateSnapshot().activity.perPetActivityCounts;
  // Without an id this finds the default pet, whose log lines carry no `petId`.
  const statusOf = (petId?: string) =>
    lines.findLast(({ message, fields }) => /render begin$/.test(message) && fields?.petId === petId)?.fields
      ?.badge;
  assert.deepEqual(await tell('UserPromptSubmit'), quiet);
  assert.deepEqual([activity(), statusOf()], [{ builtin: 1 }, 'thinking']);

  // This process has started both, as an agent would.
  const agent = await connectAgent(t);
  // The session's pet takes over what the hook told before it existed, and the default pet must
  // stop showing it. Sending "Stop" earlier could still reach the wrong pet.
  await until(() => statusOf('fern') === 'thinking' && statusOf() === undefined);
  await tell('Stop');
  assert.deepEqual(activity(), { builtin: 1, fern: 1 });

  await agent.close();
  // Its end is no business of the default pet, unless that has taken over.
  await tell('SessionEnd');
  assert.deepEqual(activity(), { builtin: 1, fern: 1 });
  await tell('UserPromptSubmit');
  await tell('SessionEnd');
  await tell('SessionEnd');
  // Of the last three events two count, which takes the default pet from 1 to 3. A second end has
  // nothing left to end.
  assert.deepEqual(activity(), { builtin: 3, fern: 1 });
});

test('an agent that may go on is seen to', async t => {
  const { state, lines } = await startTestAgents(t);
  const status = () => lines.findLast(({ message }) => message === 'refresh content')?.fields?.badge;
  const bash = (command: string) => ({ tool_name: 'Bash', tool_input: { command } });
  const tell = (hook_event_name: string, tool: object) =>
    burrowly(['hook'], JSON.stringify({ hook_event_name, ...tool }));

  // What the user allows may take long.
  for (const event of ['PreToolUse', 'PermissionRequest']) await tell(event, bash('sleep  "1000"'));
  assert.equal(status(), 'waiting');
  // No hook tells of this process. It is found as a child of the agent, and its arguments must
  // match the command asked about despite the doubled space and the quotes there.
  const build = spawn('sleep', ['1000']);
  t.after(() => build.kill());
  await until(() => status() === 'running');

  // Another tool is over, and then the next, for which nobody was asked.
  await tell('PermissionRequest', bash('touch a'));
  const hooks = createBurrowlyHookSettingsPreview(`"${process.execPath}" "${cli}" hook`);
  // Takes the very shell line that would be written to the agent's settings and runs it with `sh`,
  // so its quoting and any conditions in it are tested too.
  const line = String(hooks.PostToolUse?.[0]?.hooks?.[0]?.command);
  for (const command of ['touch a', 'touch b']) {
    const event = JSON.stringify({ hook_event_name: 'PostToolUse', ...bash(command) });
    assert.deepEqual(await run('sh', ['-c', line], event), quiet);
    // "touch a" was asked about, so its end raises the count from 0 to 1. "touch b" was not, and
    // the count must stay at 1.
    assert.equal(state.getAppStateSnapshot().activity.reactionCounts.thinking, 1);
  }

  // Refused, with another idea.
  await tell('PermissionRequest', bash('touch c'));
  assert.equal(status(), 'waiting');
  // A new command while "touch c" still waits means that the user has answered, so the pet must
  // stop waiting.
  await tell('PreToolUse', bash('touch d'));
  assert.equal(status(), 'running');
});
