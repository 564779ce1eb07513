/*
 * Exercises the command runner with real programs such as `sh`, so it needs a system that has
 * them, and checks the search path and the Windows command line through their builders. One runner
 * serves all tests that start something, and `sh` wraps it for short scripts. The paths in
 * `chosen` are shared and changed midway, so the order of the tests matters.
 */
import assert from 'node:assert/strict';
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { newFolder } from '../../files/testing';
import { createCommandRunner } from './runner';
import { buildExtraCommandPaths, buildSearchPath } from './search-path';
import { commandLineFor } from './windows-command';

/**
 * Empty strings mean that the user has chosen nothing. The runner asks for this object again at
 * each lookup, so changing it later takes effect without a new runner.
 */
const chosen = { claude: '', node: '', opencode: '', openclaw: '' };
const runner = createCommandRunner({
  home: process.cwd(),
  environment: process.env,
  getCommandPaths: () => chosen,
  getCarriedNode: () => '/carried/node',
});
const sh = (script: string, options = {}) => runner.run({ command: 'sh', args: ['-c', script] }, options);

test('of what a program prints, the end is kept, and of an answer in JSON the beginning', async () => {
  // The numbered lines add up to 70 + 720 + 8100 + 20,000 = 28,890 characters, well above the
  // 16,384 that are kept.
  const long = 'i=0; while [ $i -lt 3000 ]; do echo line-$i; i=$((i+1)); done';
  const { stdout, overflow, ok } = await sh(long);
  assert.deepEqual([ok, overflow, stdout.length], [true, false, 16_384]);
  assert.ok(stdout.endsWith('line-2999\n'));
  // Ten bytes hold 'line-0\n', which is seven, and three more of the next line.
  const cut = await sh(long, { structuredBytes: 10 });
  assert.deepEqual([cut.stdout, cut.overflow], ['line-0\nlin', true]);
  // A stream that fills its limit exactly is no overflow. The limit holds for each stream by
  // itself: five and three bytes pass, though together they are eight.
  const whole = await sh('printf 12345; printf 678 >&2', { structuredBytes: 5 });
  assert.deepEqual([whole.stdout, whole.stderr, whole.overflow], ['12345', '678', false]);
});

test('a run ends as its program did, and people read why', async () => {
  // The last column shows the order in which a reason is sought: error output, then normal output,
  // then the exit code.
  for (const [script, ok, exitCode, told] of [
    ['true', true, 0, 'exit code 0'],
    ['exit 7', false, 7, 'exit code 7'],
    ['echo out; echo "no luck" >&2; exit 1', false, 1, 'no luck'],
    ['echo out; exit 1', false, 1, 'out'],
  ] as const) {
    const result = await sh(script);
    assert.deepEqual([result.ok, result.exitCode, result.timedOut], [ok, exitCode, false], script);
    assert.equal(runner.summarize(result), told);
  }
  // A program that can't be started resolves with an error text; the promise does not reject.
  const missing = await runner.run({ command: 'no-such-program', args: [] });
  assert.equal(missing.ok, false);
  assert.match(runner.summarize(missing), /ENOENT/);
});

test('the first program that exists is asked, whatever it answers', async () => {
  const ask = (commands: string[]) => runner.runFirst('Claude', commands, ['-c', 'exit 3']);
  // The missing program is skipped. `sh` exists and ends with 3, so its answer stands and `true`,
  // which would have given 0, is not run.
  assert.equal((await ask(['no-such-program', 'sh', 'true'])).exitCode, 3);
  const nobody = await ask(['no-such-program']);
  assert.deepEqual([nobody.ok, nobody.error], [false, 'Claude command was not found.']);
});

test('what its user has chosen goes before what comes along', () => {
  assert.deepEqual([runner.getPreferredNodeCommand(), runner.isChosen('claude')], ['/carried/node', false]);
  assert.deepEqual(runner.candidatesOf('claude'), ['claude']);
  // Nothing sets this back, so a test that expects no chosen paths has to come earlier.
  Object.assign(chosen, { node: '/mine/node', claude: '/mine/claude' });
  assert.deepEqual([runner.getPreferredNodeCommand(), runner.isChosen('claude')], ['/mine/node', true]);
  assert.deepEqual(runner.candidatesOf('claude'), ['/mine/claude']);
});

test('programs are looked for where people’s package managers put them', () => {
  const home = newFolder('search-path');
  const make = (...names: string[]) => {
    const folder = join(home, ...names);
    mkdirSync(folder, { recursive: true });
    return folder;
  };
  const usual = [
    ['.volta', 'bin'],
    ['.bun', 'bin'],
    ['.local', 'share', 'mise', 'shims'],
    ['.asdf', 'shims'],
    ['.local', 'share', 'pnpm'],
    ['.nvm', 'current', 'bin'],
  ].map(names => make(...names));
  const found = buildExtraCommandPaths(home, {});
  for (const folder of usual) assert.ok(found.includes(folder), folder);
  for (const [variable, ...names] of [
    ['VOLTA_HOME', 'bin'],
    ['BUN_INSTALL', 'bin'],
    ['MISE_DATA_DIR', 'shims'],
    ['ASDF_DATA_DIR', 'shims'],
    ['PNPM_HOME'],
    ['NVM_DIR', 'current', 'bin'],
    ['FNM_DIR', 'aliases', 'default', 'bin'],
    ['NPM_CONFIG_PREFIX', 'bin'],
  ] as [string, ...string[]][]) {
    // Each variable is tried alone and points below 'own', so none of the usual folders made above
    // can account for the match.
    const folder = make('own', variable, ...names);
    const environment = { [variable]: join(home, 'own', variable) };
    assert.ok(buildExtraCommandPaths(home, environment).includes(folder), variable);
  }
  // What lies beside a program goes before everything else, and what the session knows before the rest.
  const [own, session] = [make('own'), make('session')];
  // The program's own folder is expected first because this file is named by its full path.
  writeFileSync(join(own, 'agent'), '');
  const path = buildSearchPath(join(own, 'agent'), home, { PATH: `${session}:/usr/bin` }).split(':');
  assert.deepEqual(path.slice(0, 3), [own, session, '/usr/bin']);
  // A set drops duplicates, so equal sizes mean that no folder is listed twice.
  assert.equal(new Set(path).size, path.length);
  rmSync(home, { recursive: true });
});

test('nothing that is told to a program of Windows is read as code', () => {
  // Between them, the arguments hold a blank, a quote, an ampersand, percent signs, a pipe, a
  // redirection and a backslash at the end.
  const args = ['a b', '"&calc', '%PATH%', 'x|y>z', 'end\\'];
  // An `.exe` on Windows, and any name elsewhere, is passed on unchanged. Only the batch file
  // further down goes through `cmd.exe`, and its upper-case ending counts as well.
  assert.deepEqual(commandLineFor('claude.exe', args, 'win32'), { command: 'claude.exe', args });
  assert.deepEqual(commandLineFor('claude.cmd', args, 'linux'), { command: 'claude.cmd', args });
  const { command, args: line, options } = commandLineFor('C:\\a b\\claude.CMD', args, 'win32');
  assert.deepEqual([command, options], ['cmd.exe', { windowsVerbatimArguments: true }]);
  const program = 'C:\\a^ b\\claude.CMD ';
  assert.ok(line.at(-1)?.startsWith(`"${program}`));
  // Cuts off the opening quote, the program with the blank after it, and the closing quote, which
  // leaves the escaped arguments.
  let text = line.at(-1)!.slice(program.length + 1, -1);
  // Two interpreters read it, one after the other.
  for (const reader of ['first', 'second']) {
    // With all escaped pairs taken out, no special character may remain. The next line then
    // removes one layer of carets, as an interpreter does, and the second round demands that
    // another layer was there.
    assert.doesNotMatch(text.replace(/\^./g, ''), /[&|<>%"]/, reader);
    text = text.replace(/\^(.)/g, '$1');
  }
  // What the program finally gets: the inner quote has a backslash before it, and the backslash of
  // `end\` is doubled so that it can't escape the closing quote.
  assert.equal(text, '"a b" "\\"&calc" "%PATH%" "x|y>z" "end\\\\"');
});
