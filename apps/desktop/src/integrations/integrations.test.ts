import assert from 'node:assert/strict';
import { execFileSync, spawnSync } from 'node:child_process';
import {
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { hostname } from 'node:os';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { setImmediate as turn } from 'node:timers/promises';
import { createTestAppState } from '../app/testing';
import { newFolder } from '../files/testing';
import { createTestLog } from '../log/testing';
import { isProcessAlive } from '../platform';
import { createCommandRunner } from './commands/runner';
import { createSanitizer } from './commands/sanitize';
import { createIntegrations, type IntegrationsDeps } from './integrations';
import { keepConfigText } from './openclaw-config';
import { installFakeClaude, installFakeOpenClaw } from './testing';

function setUp(variables: NodeJS.ProcessEnv = {}) {
  const app = createTestAppState();
  const home = join(app.userDataPath, 'home');
  mkdirSync(home);
  const environment = { PATH: process.env.PATH, HOME: home, ...variables };
  const start = (deps: Partial<IntegrationsDeps>) =>
    createIntegrations({ ...app, ...createTestLog(), home, environment, ...deps });
  const startFrom = (programFolder: string) => start({ programFolder });
  const installClaude = () => installFakeClaude(home);
  const journal = () =>
    JSON.parse(readFileSync(join(app.userDataPath, 'agent-setup-actions.json'), 'utf8')) as {
      action: string;
      command: string[];
    }[];
  return { ...app, home, integrations: start({}), start, startFrom, installClaude, journal };
}

test('Claude Code is connected and disconnected, and the user’s own settings stay', async () => {
  const { integrations, installClaude, home, state, addPetFiles, journal } = setUp();
  const { getAgentSetupSnapshot: look, runAgentSetupAction: run } = integrations;
  assert.equal((await look()).status?.label, 'Not detected');
  installClaude();
  assert.equal((await look()).status?.label, 'Needs setup');

  const folder = join(home, '.claude');
  const own = { 'settings.json': '{"hooks": {}, "model": "x"}', 'CLAUDE.md': 'Be kind.\n' };
  mkdirSync(folder);
  for (const [name, text] of Object.entries(own)) writeFileSync(join(folder, name), text);
  for (const [action, label, message] of [
    [
      'configure',
      // Its pet would know nothing of the work yet.
      'Needs update',
      'Configured Claude Code Burrowly MCP entry. Added Claude Burrowly instructions.',
    ],
    [
      'install-hooks',
      'Configured',
      'Installed Burrowly Claude hooks. Backup: ~/.claude/settings.json.before-burrowly',
    ],
  ] as const) {
    const { status, lastAction } = await run(action);
    assert.deepEqual([status?.label, lastAction], [label, { action, ok: true, message, changed: true }]);
  }
  const { hookStatus, memoryStatus } = await look();
  assert.deepEqual([hookStatus?.status, memoryStatus?.status], ['installed', 'installed']);

  addPetFiles('fern');
  state.installPetState({ id: 'fern', displayName: 'Fern' });
  assert.equal((await look('fern')).status?.label, 'Configured');
  const entry = () => readFileSync(join(home, 'entry'), 'utf8');
  const petOf = async (chosen?: string) => (await run('replace', chosen)).status?.petId;
  // Who chooses nothing keeps what there is.
  assert.deepEqual([await petOf('fern'), await petOf(), await petOf('')], ['fern', 'fern', undefined]);
  for (const [stands, label] of [
    [entry().replace('/packages/', '/old-packages/'), 'Needs update'],
    ['npx -y @burrowly/mcp@4.0.0 --pet fern', 'Needs update'],
    ['my-own server', 'Installed — custom'],
  ] as const) {
    writeFileSync(join(home, 'entry'), `${stands.trim()}\n`);
    assert.equal((await look()).status?.label, label);
  }

  assert.equal((await run('remove')).status?.label, 'Needs setup');
  assert.equal((await run('uninstall-hooks')).hookStatus?.status, 'needs_setup');
  assert.equal(
    (await run('uninstall-hooks')).lastAction?.message,
    'Claude Code has no Burrowly hooks yet, so your pet can’t see it work.',
  );
  const left = readdirSync(folder).map(name => [name, readFileSync(join(folder, name), 'utf8')]);
  assert.deepEqual(Object.fromEntries(left), own);
  assert.deepEqual(
    journal().map(({ action }) => action),
    ['configure', 'update', ...Array(6).fill('replace'), 'remove', 'remove', 'remove'],
  );
});

for (const [step, breaks, entryAfter, changed] of [
  ['remove', 'rm "$entry"', 'my-own server\n', false],
  ['add', 'shift 6; echo "$*" > "$entry"', undefined, true],
] as const)
  test(`a replacement whose ${step} fails says what is left`, async () => {
    const { integrations, installClaude, home } = setUp();
    installClaude();
    const [program, entry] = [join(home, 'bin/claude'), join(home, 'entry')];
    writeFileSync(entry, 'my-own server\n');
    writeFileSync(program, readFileSync(program, 'utf8').replace(breaks, 'echo "out of order" >&2; exit 1'));
    const { lastAction } = await integrations.runAgentSetupAction('replace');
    assert.deepEqual([lastAction?.ok, lastAction?.changed], [false, changed]);
    assert.match(lastAction?.message ?? '', new RegExp(`^Claude MCP ${step} failed: out of order`));
    assert.equal(/use this command to restore/.test(lastAction?.message ?? ''), changed);
    assert.equal(existsSync(entry) ? readFileSync(entry, 'utf8') : undefined, entryAfter);
  });

test('an entry of Claude Code’s user is replaced when they ask for it, and never by a mere set-up', async () => {
  const { integrations, installClaude, home } = setUp();
  const can = async () => {
    const { status } = await integrations.getAgentSetupSnapshot();
    return [status?.canConfigure, status?.canReplace, status?.canRemove];
  };
  assert.deepEqual(await can(), [false, false, false]);
  installClaude();
  assert.deepEqual(await can(), [true, false, false]);
  const entry = join(home, 'entry');
  writeFileSync(entry, 'my-own server\n');
  assert.deepEqual(await can(), [false, true, true]);
  const { lastAction } = await integrations.runAgentSetupAction('configure');
  assert.deepEqual([lastAction?.ok, lastAction?.changed], [false, false]);
  assert.equal(readFileSync(entry, 'utf8'), 'my-own server\n');
  await integrations.runAgentSetupAction('replace');
  assert.deepEqual(await can(), [false, false, true]);
});

test('people choose among their pets, and see which one is theirs and what is going on', async () => {
  const { integrations, state, addPetFiles, home } = setUp();
  for (const id of ['fern', 'damaged', 'moss']) {
    addPetFiles(id);
    state.installPetState({ id, displayName: id.toUpperCase() });
  }
  state.setDefaultPet('moss');
  state.markPetBroken('damaged', 'It cannot be drawn.');
  const action = integrations.runAgentSetupAction('cursor-install', 'fern');
  const { petOptions, busy, runningAction, selectedPetId } = await integrations.getAgentSetupSnapshot(
    'fern',
    undefined,
    'cursor',
  );
  assert.deepEqual([busy, runningAction, selectedPetId], [true, 'cursor-install', 'fern']);
  assert.deepEqual(petOptions, [
    { id: 'fern', displayName: 'FERN', default: false },
    { id: 'moss', displayName: 'MOSS', default: true },
  ]);
  await action;
  const later = await integrations.getAgentSetupSnapshot();
  assert.deepEqual([later.busy, later.runningAction], [false, undefined]);
  assert.match(readFileSync(join(home, '.cursor/mcp.json'), 'utf8'), /fern/);
});

test('who has rules for Claude Code’s tools is never told to add a second block of them', async () => {
  const { integrations, installClaude, home } = setUp();
  installClaude();
  mkdirSync(join(home, '.claude'));
  for (const [settings, missing] of [
    ['{}', undefined],
    ['{"model": "x"}', 'block'],
    ['{"permissions": {"deny": ["Read(.env)"]}}', 'entry'],
    ['{"permissions": {"allow": ["Bash(ls)"]}}', 'entry'],
    ['{"permissions": {"allow": ["Bash(ls)", "mcp__burrowly"]}}', undefined],
  ] as const) {
    writeFileSync(join(home, '.claude', 'settings.json'), settings);
    const { hookStatus } = await integrations.getAgentSetupSnapshot();
    assert.equal(hookStatus?.missingPermission, missing, settings);
  }
});

test('damaged settings are named, and never written to', async () => {
  const { integrations, installClaude, home } = setUp();
  installClaude();
  mkdirSync(join(home, '.claude'));
  const path = join(home, '.claude', 'settings.json');
  writeFileSync(path, '{"permissions": ');
  for (const action of ['install-hooks', 'uninstall-hooks']) {
    const { lastAction, hookStatus } = await integrations.runAgentSetupAction(action);
    assert.equal(lastAction?.ok, false);
    assert.match(lastAction?.message ?? '', /^~\/\.claude\/settings\.json is damaged/);
    assert.equal(hookStatus?.message, lastAction?.message);
  }
  assert.equal(readFileSync(path, 'utf8'), '{"permissions": ');

  // Claude Code would skip them, hooks and all.
  writeFileSync(path, '{\n  // mine\n}\n');
  const commented = await integrations.runAgentSetupAction('install-hooks');
  assert.match(commented.lastAction?.message ?? '', /is damaged.* Claude Code skips it/);
  assert.equal(commented.hookStatus?.status, 'error');
  writeFileSync(path, '{}');
  chmodSync(path, 0o444);
  const { message } = (await integrations.runAgentSetupAction('install-hooks')).lastAction ?? {};
  assert.equal(message, '~/.claude/settings.json could not be read or changed: it is read-only.');
  assert.equal(readFileSync(path, 'utf8'), '{}');
  assert.ok(!existsSync(`${path}.before-burrowly`));

  writeFileSync(join(home, '.claude.json'), '{');
  const { lastAction, status } = await integrations.runAgentSetupAction('configure');
  for (const told of [lastAction?.message, status?.details])
    assert.match(told ?? '', /~\/\.claude\.json is damaged/);
});

test('one action runs at a time, for a pet that exists, and the last 20 are kept', async () => {
  const { integrations, journal } = setUp();
  const { getAgentSetupSnapshot: look, runAgentSetupAction: run } = integrations;
  const first = run('remove');
  await assert.rejects(run('remove', 7), {
    message: 'Another integration setup operation is already running.',
  });
  const { busy, lastAction } = await first;
  assert.deepEqual([busy, lastAction?.ok], [false, false]);
  await assert.rejects(run('remove', 7), { message: 'Invalid selected pet id.' });
  await assert.rejects(look('fern'), { message: 'Selected pet is not installed or is broken.' });
  await assert.rejects(run('Remove'), { message: 'Invalid agent setup action.' });
  assert.deepEqual((await look('builtin')).petOptions, []);
  for (let count = 0; count < 24; count++) await run('remove');
  await run('zed-remove');
  assert.deepEqual([journal().length, journal().at(-1)?.command], [20, ['zed', 'remove']]);
});

test('a program of the user’s choice is taken only when it can be run', () => {
  const { integrations, home } = setUp();
  const { updateAgentSetupCommandPaths: update } = integrations;
  const [script, node] = [join(home, 'script'), join(home, 'my-node')];
  writeFileSync(script, '');
  symlinkSync(process.execPath, node);
  const none = { claude: '', node: '', opencode: '', openclaw: '' };

  assert.deepEqual(update({}), none);
  // A link that leads to Node.js stays a link: version managers move it.
  assert.deepEqual(update({ claude: ` ${home}/../home/my-node `, node }), { ...none, claude: node, node });
  for (const [patch, message] of [
    [[], 'Invalid command path settings.'],
    [{ cursor: '' }, 'Invalid command path setting.'],
    [{ claude: '', node: 7 }, 'Node.js command path must be text.'],
    [{ claude: 'claude' }, 'Claude command path must be a full absolute path.'],
    [{ opencode: '/a\nb' }, 'OpenCode command path is invalid.'],
    [{ openclaw: script }, 'OpenClaw command path must point to an existing executable file.'],
    [{ node: '/no/such/node' }, 'Node.js command path must point to an existing executable file.'],
    [{ node: script }, 'Node.js command path is invalid.'],
  ] as const)
    assert.throws(() => update(patch), { message });
  assert.deepEqual(update({ claude: ' ' }), { ...none, node });
});

test('what programs print is shown without secrets and folders', () => {
  const sanitize = createSanitizer('/home/ana');
  for (const [printed, shown] of [
    ['OPENAI_API_KEY=sk-1 rest', 'OPENAI_API_KEY=<redacted> rest'],
    ['{"token": "a b", "n": 1}', '{"token=<redacted>, "n": 1}'],
    ["access_token='x'", 'access_token=<redacted>'],
    ['password: hunter2 stays', 'password=<redacted> stays'],
    ['AWS_SECRET_ACCESS_KEY=abc', 'AWS_SECRET_ACCESS_KEY=<redacted>'],
    ['Authorization: Bearer a.b-c== next', 'Authorization: Bearer <redacted> next'],
    ['-----BEGIN RSA PRIVATE KEY-----\nx\n-----END RSA PRIVATE KEY-----', '<redacted-private-key>'],
    ['no /etc/passwd in C:\\Users\\ana', 'no <path> in <path>'],
    ['use 24.16+/26.1+ or /opt/node+/26', 'use 24.16+/26.1+ or <path>'],
    ['/home/ana/.claude failed', '~<path> failed'],
    ['x'.repeat(600), 'x'.repeat(500)],
  ] as const)
    assert.equal(sanitize(printed), shown);
});

for (const [agent, path, own] of [
  ['cursor', '.cursor/mcp.json', '{"mcpServers": {"other": {"command": "test"}}, "topLevelField": 1}'],
  ['zed', '.config/zed/settings.json', '// Mine.\n{\n  "theme": "dark", // so\n}\n'],
  ['devin', '.config/devin/mcp_config.json', '{\n  "mcpServers": {\n    // "other": {}\n  }\n}\n'],
] as const)
  test(`${agent} gets its server beside what the user has, and gives it back`, async () => {
    const { integrations, home, state, addPetFiles } = setUp();
    addPetFiles('fixer');
    state.installPetState({ id: 'fixer', displayName: 'Fixer' });
    const file = join(home, path);
    const run = async (step: string, petId?: string) => {
      const snapshot = await integrations.runAgentSetupAction(`${agent}-${step}`, petId);
      return [snapshot.lastAction?.ok, snapshot[`${agent}Status`]?.label];
    };
    assert.deepEqual(await run('remove'), [false, 'Not configured']);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, own);
    assert.deepEqual(await run('install', 'fixer'), [true, 'Configured']);
    assert.match(readFileSync(file, 'utf8'), /"--pet",\s*"fixer"/);
    const look = async () => (await integrations.getAgentSetupSnapshot(''))[`${agent}Status`];
    assert.deepEqual([(await look())?.label, (await look())?.petId], ['Configured', 'fixer']);
    assert.deepEqual(await run('replace'), [true, 'Configured']);
    assert.match(readFileSync(file, 'utf8'), /"--pet",\s*"fixer"/);
    assert.deepEqual(await run('replace', ''), [true, 'Configured']);
    assert.doesNotMatch(readFileSync(file, 'utf8'), /--pet|npx|@burrowly\/mcp@/);
    assert.deepEqual(await run('remove'), [true, 'Not configured']);
    assert.equal(readFileSync(file, 'utf8'), own);

    const servers = agent === 'zed' ? 'context_servers' : 'mcpServers';
    writeFileSync(file, `{"${servers}": {"burrowly": {"command": "mine"}}}`);
    assert.deepEqual(await run('install'), [false, 'Conflict']);
    const published = '{"command": "npx", "args": ["-y", "@burrowly/mcp@4.0.0"]}';
    writeFileSync(file, `{"${servers}": {"burrowly": ${published}}}`);
    assert.equal((await look())?.label, 'Needs update');
    // Among a list nobody would find it again.
    for (const damaged of ['{', `{"${servers}": []}`]) {
      writeFileSync(file, damaged);
      assert.deepEqual(await run('install'), [false, 'Config error']);
      assert.equal(readFileSync(file, 'utf8'), damaged);
    }

    renameSync(dirname(file), join(home, 'elsewhere'));
    symlinkSync(join(home, 'elsewhere'), dirname(file));
    writeFileSync(file, own);
    assert.equal((await run('install'))[0], false);
    assert.equal(readFileSync(file, 'utf8'), own);
  });

test('agents whose settings are elsewhere get their server there', async t => {
  const folder = newFolder('settings');
  t.after(() => rmSync(folder, { recursive: true }));
  const { integrations, home } = setUp({ XDG_CONFIG_HOME: folder });
  for (const action of ['zed-install', 'devin-install'] as const)
    assert.equal((await integrations.runAgentSetupAction(action)).lastAction?.ok, true, action);
  assert.deepEqual(readdirSync(folder).sort(), ['devin', 'zed']);
  assert.ok(!existsSync(join(home, '.config')));
});

for (const packagesArePublished of [false, true])
  test(`agents are told to fetch our packages only where those are published: ${packagesArePublished}`, async () => {
    const { start, home } = setUp();
    const { runAgentSetupAction: run } = start({ packagesArePublished });
    for (const action of ['cursor-install', 'zed-install', 'devin-install', 'devin-install-hooks'])
      assert.ok((await run(action, '', 'published')).lastAction?.ok);
    const { lastAction, piPackage } = await run('opencode-install', '', 'published');
    assert.ok(lastAction?.ok);
    const files = ['.cursor/mcp.json', '.config/zed/settings.json', '.config/opencode/opencode.jsonc'];
    const devin = ['mcp_config.json', 'config.json'].map(name => `.config/devin/${name}`);
    const written = [...files, ...devin].map(file => readFileSync(join(home, file), 'utf8'));
    for (const text of [...written, piPackage ?? ''])
      assert.equal(/npx|npm:|@burrowly\/\w+@/.test(text), packagesArePublished, text);
    const hooks = readFileSync(join(home, '.config/devin/config.json'), 'utf8');
    assert.equal(hooks.includes('"command": "npx -y @burrowly/cli@'), packagesArePublished);
  });

test('Devin’s programs get their hooks each by itself, beside the user’s own', async () => {
  const { integrations, home, journal } = setUp();
  const cli = join(home, '.config/devin/config.json');
  const desktop = join(home, '.codeium/windsurf/hooks.json');
  const own =
    '{\n  // Mine.\n  "hooks": {"Stop": [{"hooks": [{"type": "command", "command": "ring"}]}]}\n}\n';
  for (const path of [cli, desktop]) mkdirSync(dirname(path), { recursive: true });
  writeFileSync(cli, own);
  writeFileSync(desktop, '{');
  const run = async (step: string) => {
    const { lastAction, devinStatus } = await integrations.runAgentSetupAction(`devin-${step}-hooks`);
    return { ...lastAction, labels: [devinStatus?.hooks.cli.label, devinStatus?.hooks.desktop.label] };
  };

  const half = await run('install');
  assert.deepEqual([half.ok, half.changed, half.labels], [false, true, ['Installed', 'Config error']]);
  assert.match(
    half.message ?? '',
    /^Installed Burrowly hooks for Devin CLI \(~.* Not changed: Devin Desktop: ~/,
  );
  assert.match(readFileSync(cli, 'utf8'), /"ring".*hook --burrowly-managed/s);
  assert.equal(readFileSync(desktop, 'utf8'), '{');

  writeFileSync(desktop, '{}');
  assert.deepEqual((await run('install')).labels, ['Installed', 'Installed']);
  // Another version has written them.
  const age = () => {
    for (const path of [cli, desktop])
      writeFileSync(path, readFileSync(path, 'utf8').replaceAll('/dist/', '/old/'));
  };
  age();
  assert.deepEqual((await run('install')).labels, ['Installed', 'Installed']);
  age();
  assert.deepEqual((await run('remove')).labels, ['Not installed', 'Not installed']);
  assert.equal(readFileSync(cli, 'utf8'), own);
  assert.equal((await run('remove')).message, 'Burrowly hooks are not installed for Devin.');
  assert.deepEqual(journal().at(-1)?.command, ['devin', 'remove-hooks']);

  for (const path of [cli, desktop]) writeFileSync(path, '[');
  assert.match((await run('install')).message ?? '', /^Not changed: Devin CLI: .* Devin Desktop: /);
});

test('agents run our programs with the Node.js that comes along, wherever its folder is moved', async () => {
  const { startFrom, installClaude, home } = setUp();
  installClaude();
  const downloads = join(home, 'Downloads');
  mkdirSync(downloads);
  symlinkSync(process.execPath, join(downloads, 'node'));
  await startFrom(downloads).runAgentSetupAction('configure');
  const [command] = readFileSync(join(home, 'entry'), 'utf8').split(' ') as [string];

  const programs = join(home, 'Programs');
  renameSync(downloads, programs);
  assert.ok((await startFrom(programs).getAgentSetupSnapshot()).status?.burrowlyEntry.matchesExpected);
  assert.equal(execFileSync(command, ['-p', '1 + 1'], { encoding: 'utf8' }), '2\n');
  // Agents go on in peace where the program was thrown away.
  rmSync(programs, { recursive: true });
  assert.equal(execFileSync(command, ['-p', '1 + 1'], { encoding: 'utf8' }), '');
});

test('agents find the programs themselves at a place that stays, too', async () => {
  const { startFrom, state, installClaude, home, userDataPath } = setUp();
  installClaude();
  state.updatePreferences({ nodeCommandPath: process.execPath });
  await startFrom(join(import.meta.dirname, '../../../..')).runAgentSetupAction('configure');
  const [, script = ''] = readFileSync(join(home, 'entry'), 'utf8').trim().split(' ');
  assert.ok(script.startsWith(join(userDataPath, 'program')), script);
});

test('agents find the program where it lies if the home can hold none', async () => {
  const { startFrom, installClaude, home, userDataPath } = setUp();
  installClaude();
  const program = join(home, 'Programs');
  mkdirSync(program);
  symlinkSync(process.execPath, join(program, 'node'));
  writeFileSync(join(userDataPath, 'program'), 'in the way');
  assert.ok((await startFrom(program).runAgentSetupAction('configure')).lastAction?.ok);
  assert.ok(readFileSync(join(home, 'entry'), 'utf8').startsWith(`${join(program, 'node')} `));
});

test('agents find the program on each of two computers that have one home', async () => {
  const { startFrom, home, userDataPath } = setUp();
  const script = 'app/node_modules/@burrowly/mcp/dist/index.js';
  const unpack = (name: string, text: string) => {
    const folder = join(home, name);
    mkdirSync(dirname(join(folder, script)), { recursive: true });
    symlinkSync(process.execPath, join(folder, 'node'));
    writeFileSync(join(folder, script), text);
    return folder;
  };
  const program = join(userDataPath, 'program');
  // As earlier versions led agents there.
  symlinkSync(home, program);
  const run = () => execFileSync(join(program, 'node'), [join(program, script)], { encoding: 'utf8' });
  const there = unpack('there', 'console.log("there")');
  await startFrom(there).getAgentSetupSnapshot();
  assert.equal(run(), 'there\n');
  // So it looks from a computer of another name, which has no such folder.
  renameSync(join(program, 'node-on', hostname()), join(program, 'node-on/another'));
  rmSync(there, { recursive: true });
  assert.equal(run(), '');
  await startFrom(unpack('here', 'console.log("here")')).getAgentSetupSnapshot();
  assert.equal(run(), 'here\n');
});

test('an agent whose hooks need a program that is gone works on without complaint', async () => {
  const { integrations, installClaude, home } = setUp();
  installClaude();
  await integrations.runAgentSetupAction('install-hooks');
  const { hooks } = JSON.parse(readFileSync(join(home, '.claude/settings.json'), 'utf8'));
  const command: string = hooks.Stop[0].hooks[0].command;
  for (const afterRemoval of [
    command.replaceAll('/packages/', '/removed/'),
    command.replaceAll(/\bnode /g, 'no-such-node '),
  ]) {
    assert.notEqual(afterRemoval, command);
    const { status, stdout, stderr } = spawnSync('sh', ['-c', afterRemoval], { encoding: 'utf8' });
    assert.deepEqual([status, stdout, stderr], [0, '', '']);
  }
});

test('hooks start our programs wherever people keep them', async () => {
  const { integrations, installClaude, home, state } = setUp();
  installClaude();
  const node = join(home, "Ana's programs", 'node');
  mkdirSync(dirname(node));
  writeFileSync(node, '#!/bin/sh\nif [ "$1" = --version ]; then echo v24.0.0; else echo "ran $2"; fi\n', {
    mode: 0o755,
  });
  state.updatePreferences({ nodeCommandPath: node });
  assert.ok((await integrations.runAgentSetupAction('install-hooks')).lastAction?.ok);
  const { hooks } = JSON.parse(readFileSync(join(home, '.claude/settings.json'), 'utf8'));
  const { stdout, stderr } = spawnSync('sh', ['-c', hooks.Stop[0].hooks[0].command], { encoding: 'utf8' });
  assert.deepEqual([stdout, stderr], ['ran hook\n', '']);
});

test('without the agent, or without Node.js, nothing is written that couldn’t run', async () => {
  const bare = setUp();
  const node = join(bare.userDataPath, 'node');
  writeFileSync(node, '#!/bin/sh\nexit 1\n', { mode: 0o755 });
  bare.state.updatePreferences({ nodeCommandPath: node });
  for (const action of ['install-hooks', 'opencode-install', 'devin-install-hooks'] as const) {
    const { lastAction } = await bare.integrations.runAgentSetupAction(action);
    assert.deepEqual([lastAction?.ok, lastAction?.changed], [false, false], action);
    assert.ok(lastAction?.message);
  }
  assert.deepEqual(readdirSync(bare.home), []);
});

for (const [action, folder] of [
  ['opencode-install', '.config/opencode'],
  ['devin-install-hooks', '.config/devin'],
  // Also one further up.
  ['zed-install', '.config'],
] as const)
  test(`${action} changes nothing where ${folder} is somewhere else`, async () => {
    const { integrations, home } = setUp();
    const shared = join(home, 'shared');
    mkdirSync(shared);
    mkdirSync(dirname(join(home, folder)), { recursive: true });
    symlinkSync(shared, join(home, folder));
    const { lastAction } = await integrations.runAgentSetupAction(action);
    assert.equal(lastAction?.ok, false);
    assert.deepEqual(readdirSync(shared), []);
  });

test('people see whether OpenCode is there, and what they can do about it', async () => {
  const { integrations, home, state } = setUp({ PATH: `/usr/bin:/bin:${dirname(process.execPath)}` });
  const look = async () => {
    const { opencodeStatus } = await integrations.getAgentSetupSnapshot();
    const { label, canInstall, canRemove } = opencodeStatus ?? {};
    return [label, canInstall, canRemove];
  };
  assert.deepEqual(await look(), ['Not detected', true, false]);
  const program = join(home, 'opencode');
  writeFileSync(program, '#!/bin/sh\necho 1.0.0\n', { mode: 0o755 });
  state.updatePreferences({ opencodeCommandPath: program });
  assert.deepEqual(await look(), ['Ready', true, false]);
  await integrations.runAgentSetupAction('opencode-install');
  assert.deepEqual(await look(), ['Installed', false, true]);
  writeFileSync(join(home, '.config/opencode/opencode.jsonc'), '{');
  assert.deepEqual((await look()).slice(1), [false, false]);
});

test('OpenCode gets its setup beside what the user has, and gives it back once', async () => {
  const { integrations, home } = setUp();
  const path = join(home, '.config/opencode/opencode.jsonc');
  const own = '{\n  // Mine.\n  "theme": "dark" // so\n}\n';
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, own);
  const run = async (step: string) => {
    const { lastAction, opencodeStatus } = await integrations.runAgentSetupAction(`opencode-${step}`);
    return [opencodeStatus?.label, lastAction?.changed, lastAction?.message];
  };
  const folder = '~/.config/opencode';
  const installed = `Installed global OpenCode Burrowly setup. Config: ${folder}/opencode.jsonc. Instructions: ${folder}/burrowly.md.`;
  assert.deepEqual(await run('install'), ['Installed', true, installed]);
  // It finds the plugin there without a network, and nobody clears it away.
  const written = readFileSync(path, 'utf8');
  const [, plugin = ''] = /"dark", \/\/ so\n {2}"mcp": .*"(file:.*\/opencode)"/s.exec(written) ?? [];
  assert.ok(existsSync(new URL(`${plugin}/dist/server.js`)));
  writeFileSync(path, written.replace(plugin, '@burrowly/opencode@4.0.0'));
  assert.equal((await integrations.getAgentSetupSnapshot()).opencodeStatus?.label, 'Needs update');
  assert.equal((await run('install'))[0], 'Installed');
  assert.equal(readFileSync(path, 'utf8'), written);
  assert.deepEqual((await run('remove')).slice(1), [true, 'Removed global OpenCode Burrowly setup.']);
  assert.equal(readFileSync(path, 'utf8'), own);
  const absent = 'Global OpenCode Burrowly setup was already absent.';
  assert.deepEqual((await run('remove')).slice(1), [false, absent]);
});

test('OpenCode has the pet that was chosen last, whoever installs it again', async () => {
  const { integrations, home, state, addPetFiles } = setUp();
  for (const id of ['fern', 'moss']) {
    addPetFiles(id);
    state.installPetState({ id, displayName: id });
  }
  const petAfter = async (chosen?: string) => {
    const { opencodeStatus, lastAction } = await integrations.runAgentSetupAction('opencode-install', chosen);
    assert.ok(lastAction?.ok);
    const settings = readFileSync(join(home, '.config/opencode/opencode.jsonc'), 'utf8');
    const written = ['fern', 'moss'].find(id => settings.includes(`"${id}"`));
    assert.equal(opencodeStatus?.petId, written);
    return written;
  };
  assert.deepEqual(
    [await petAfter('fern'), await petAfter(), await petAfter('moss'), await petAfter('')],
    ['fern', 'fern', 'moss', undefined],
  );
});

test('damaged settings of OpenCode are named, and never written to', async () => {
  const { integrations, home } = setUp();
  const path = join(home, '.config/opencode/opencode.jsonc');
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, '{"mcp": ');
  for (const step of ['install', 'remove']) {
    const { lastAction, opencodeStatus } = await integrations.runAgentSetupAction(`opencode-${step}`);
    assert.deepEqual([lastAction?.ok, lastAction?.changed, opencodeStatus?.state], [false, false, 'error']);
    assert.match(lastAction?.message ?? '', /^Nothing was changed in ~\/\.config\/opencode\. /);
  }
  assert.equal(readFileSync(path, 'utf8'), '{"mcp": ');
  assert.deepEqual(readdirSync(dirname(path)), ['opencode.jsonc']);

  // It would look for instructions that aren't there.
  writeFileSync(path, '{}');
  const instructions = join(dirname(path), 'burrowly.md');
  writeFileSync(instructions, 'Mine.\n');
  chmodSync(instructions, 0o444);
  assert.equal((await integrations.runAgentSetupAction('opencode-install')).lastAction?.ok, false);
  assert.equal(readFileSync(path, 'utf8'), '{}');
});

test('hooks go out of settings that their user has changed since, and a copy of those stays', async () => {
  const { integrations, installClaude, home } = setUp();
  installClaude();
  await integrations.runAgentSetupAction('install-hooks');
  const path = join(home, '.claude/settings.json');
  const changed = readFileSync(path, 'utf8').replace('{', '{\n  "model": "x",');
  writeFileSync(path, changed);
  const { lastAction } = await integrations.runAgentSetupAction('uninstall-hooks');
  assert.match(lastAction?.message ?? '', /Backup: ~\/\.claude\/settings\.json\.before-burrowly$/);
  assert.deepEqual(JSON.parse(readFileSync(path, 'utf8')), { model: 'x' });
  assert.equal(readFileSync(`${path}.before-burrowly`, 'utf8'), changed);
});

test('Claude Code of a newer version gets its hooks too', async () => {
  const { integrations, installClaude, home } = setUp();
  installClaude();
  const program = join(home, 'bin/claude');
  const install = async () => {
    const { hookStatus } = await integrations.runAgentSetupAction('install-hooks');
    assert.equal(hookStatus?.status, 'installed');
    return Object.keys(hookStatus.preview).length;
  };
  const old = await install();
  writeFileSync(program, readFileSync(program, 'utf8').replace('2.1.0', '3.0.0'));
  assert.ok((await install()) > old);
});

test('an agent is found where a version manager or npm has put it, and runs with the Node.js beside it', async () => {
  const { home } = setUp();
  const environment = { PATH: '/usr/bin:/bin', HOME: home };
  const runner = createCommandRunner({ home, environment, getCommandPaths: assert.fail });
  const put = (folder: string, name: string, script: string) => {
    mkdirSync(join(home, folder), { recursive: true });
    writeFileSync(join(home, folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  };
  const versionOf = async (command: string) => (await runner.run({ command, args: [] })).stdout.trim();
  for (const version of ['9.9.0', '20.1.0', '24.16.0'])
    put(`.nvm/versions/node/v${version}/bin`, 'node', `echo ${version}`);
  put('.nvm/versions/node/v9.9.0/bin', 'old-agent', 'node');
  for (const version of ['20.1.0', '24.16.0'])
    put(`.nvm/versions/node/v${version}/bin`, 'agent', `echo ${version}; node`);
  put('.npm-global/bin', 'prefixed', 'echo here');
  writeFileSync(join(home, '.npmrc'), `prefix = \${HOME}/.npm-global\n`);
  assert.deepEqual(
    [await versionOf('old-agent'), await versionOf('agent'), await versionOf('prefixed')],
    ['9.9.0', '24.16.0\n24.16.0', 'here'],
  );
});

test('a program that doesn’t answer in time is ended', async t => {
  const { home } = setUp();
  const { run } = createCommandRunner({ home, environment: process.env, getCommandPaths: assert.fail });
  const noted = join(home, 'pid');
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const result = run({ command: 'sh', args: ['-c', 'echo $$ > pid.new && mv pid.new pid; exec sleep 600'] });
  while (!existsSync(noted)) await turn();
  t.mock.timers.tick(6000);
  assert.ok((await result).timedOut);
  while (isProcessAlive(Number(readFileSync(noted, 'utf8')))) await turn();
});

test('an agent whose first start takes long is there all the same', async t => {
  const { integrations, installClaude, home } = setUp();
  installClaude();
  writeFileSync(join(home, 'bin/opencode'), '#!/bin/sh\n: > "$HOME/opencode-began"\nexec sleep 600\n', {
    mode: 0o755,
  });
  const claude = join(home, 'bin/claude');
  const slowAtFirst =
    '"mcp list") [ -e "$HOME/claude-began" ] || { : > "$HOME/claude-began"; exec sleep 600; };';
  writeFileSync(
    claude,
    readFileSync(claude, 'utf8').replace('"mcp list")', () => slowAtFirst),
  );
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const lookAt = async (agent: string) => {
    const look = integrations.getAgentSetupSnapshot(undefined, undefined, agent);
    while (!existsSync(join(home, `${agent}-began`))) await turn();
    t.mock.timers.tick(6000);
    const { status, opencodeStatus } = await look;
    return (status ?? opencodeStatus)?.label;
  };
  assert.deepEqual([await lookAt('claude'), await lookAt('opencode')], ['Needs setup', 'Ready']);
});

test('OpenClaw gets its plugin, and what it is like afterwards counts', async () => {
  const { start, home } = setUp();
  const integrations = start({ packagesArePublished: true });
  const run = async (step: string) => {
    const { lastAction, openclawStatus } = await integrations.runAgentSetupAction(
      `openclaw-${step}`,
      '',
      'published',
    );
    return [openclawStatus?.state, lastAction?.changed, lastAction?.message];
  };
  assert.match(String(await run('install')), /^unavailable,false,OpenClaw was not found/);
  installFakeOpenClaw(home);
  const isSo = 'OpenClaw Burrowly setup is already in the requested state.';
  assert.deepEqual(await run('remove'), ['not-installed', false, isSo]);
  const done = 'Burrowly is installed and enabled in OpenClaw.';
  assert.deepEqual(await run('install'), ['installed-enabled', true, done]);
  assert.deepEqual(await run('install'), ['installed-enabled', false, isSo]);

  const plugin = join(home, 'plugin');
  writeFileSync(plugin, readFileSync(plugin, 'utf8').replace(/\d+\.\d+\.\d+/, '0.9.0'));
  assert.deepEqual(await run('update'), ['installed-enabled', true, done]);
  assert.deepEqual(await run('remove'), ['not-installed', true, 'Removed Burrowly from OpenClaw.']);

  writeFileSync(plugin, '{"plugin": {"enabled": true}, "install": {"resolvedName": "other"}}');
  assert.equal((await run('remove'))[0], 'conflict');
  writeFileSync(plugin, '{');
  assert.equal((await run('remove'))[0], 'indeterminate');
});

test('OpenClaw writes its settings anew, and people’s comments and links outlast that', async () => {
  const { start, home } = setUp();
  installFakeOpenClaw(home);
  const [config, dotfile] = [join(home, 'openclaw.json'), join(home, 'dotfile')];
  writeFileSync(dotfile, "// Mine.\n{\n  port: 0x1, // so\n  plugins: [/* none */],\n  'old': 1,\n}\n");
  symlinkSync('dotfile', config);
  const { runAgentSetupAction } = start({ packagesArePublished: true });
  await runAgentSetupAction('openclaw-install', '', 'published');
  assert.equal(readlinkSync(config), 'dotfile');
  assert.equal(
    readFileSync(dotfile, 'utf8'),
    '// Mine.\n{\n  port: 0x1, // so\n  plugins: [\n    "burrowly"/* none */],\n}\n',
  );
});

test('what OpenClaw’s settings include keeps its comments, too', () => {
  const { home } = setUp();
  const [main, other] = [join(home, 'openclaw.json'), join(home, 'plugins.json5')];
  writeFileSync(main, '{\n  // Mine.\n  port: 1,\n  plugins: { $include: "./plugins.json5" },\n}\n');
  writeFileSync(other, '{\n  // The list.\n  entries: [],\n}\n');
  const restore = keepConfigText(main);
  writeFileSync(other, '{\n  "entries": [\n    "burrowly"\n  ]\n}\n');
  const before = readFileSync(main, 'utf8');
  restore();
  assert.equal(readFileSync(main, 'utf8'), before);
  assert.match(readFileSync(other, 'utf8'), /\/\/ The list\..*burrowly/s);
});

test('an OpenClaw that doesn’t tell of its plugins is left as it is', async () => {
  const { integrations, home } = setUp();
  installFakeOpenClaw(home);
  const program = join(home, 'bin/openclaw');
  const script = readFileSync(program, 'utf8');
  writeFileSync(program, script.replace(/"plugins list --json"\) .*;;/, '"plugins list --json") exit 1 ;;'));
  for (const step of ['install', 'remove']) {
    const { openclawStatus, lastAction } = await integrations.runAgentSetupAction(`openclaw-${step}`);
    assert.deepEqual([openclawStatus?.state, lastAction?.ok], ['indeterminate', false]);
  }
  assert.doesNotMatch(readFileSync(join(home, 'told'), 'utf8'), /plugins (install|enable|uninstall)/);
});

test('OpenClaw isn’t asked again for what its list tells of our plugin', async () => {
  const { integrations, home } = setUp();
  installFakeOpenClaw(home);
  const trust = { installSource: 'path' };
  const listed = { id: 'burrowly', rootDir: home, trust, version: '0.9.0', enabled: true, status: 'loaded' };
  writeFileSync(join(home, 'listed'), JSON.stringify({ plugins: [listed] }));
  writeFileSync(join(home, 'package.json'), '{"name": "@burrowly/openclaw"}');
  const { openclawStatus } = await integrations.getAgentSetupSnapshot();
  assert.deepEqual([openclawStatus?.state, openclawStatus?.canUpdate], ['installed-enabled', true]);
  assert.doesNotMatch(readFileSync(join(home, 'told'), 'utf8'), /inspect/);
  // Another's plugin of the same name.
  writeFileSync(join(home, 'package.json'), '{}');
  writeFileSync(join(home, 'plugin'), '{"plugin": {"enabled": true}, "install": {"resolvedName": "other"}}');
  assert.equal((await integrations.getAgentSetupSnapshot()).openclawStatus?.state, 'conflict');
});

test('OpenClaw isn’t even started where Nix manages it', async () => {
  const { integrations, home } = setUp({ OPENCLAW_NIX_MODE: '1' });
  installFakeOpenClaw(home);
  const { openclawStatus, lastAction } = await integrations.runAgentSetupAction('openclaw-install');
  assert.deepEqual([openclawStatus?.label, lastAction?.ok], ['Managed externally', false]);
  assert.equal(existsSync(join(home, 'told')), false);
});
