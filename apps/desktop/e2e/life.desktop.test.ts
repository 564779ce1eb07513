/*
 * Starts the real program as a process of its own and judges it from outside: by what it prints,
 * its exit code, its logs and what it leaves on disk. Before each test `home` is replaced by a
 * fresh one, and the test launches from it and waits for a sentence in the output before it sends
 * a signal, opens a link or reads a file. Without that wait a signal could arrive before the
 * program is ready for it. The tests share `home`, `process.env` and one display, so they have to
 * run one after another.
 */
import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, test } from 'node:test';
import { until, xdotool } from '../src/platform/gtk/test-rig';
import { createHome, type Home, isDialogOpen } from './program';

const ready = 'Burrowly desktop shell ready.';

let home: Home;
beforeEach(() => {
  home = createHome();
});
afterEach(() => home.remove());

/**
 * Compared before and after a second launch: equal lists mean that it left no folder of its own
 * behind and did not take away the first one's.
 */
const exchangeFolders = () =>
  readdirSync(String(process.env.XDG_RUNTIME_DIR)).filter(name => name.startsWith('burrowly-exchange-'));
const log = (name = 'burrowly.log') => readFileSync(join(home.userData, 'logs', name), 'utf8');
/**
 * Runs what the program registered for its links, word by word as simple desktops do, which know no quotes. Only a
 * checkout with a space in its path needs some.
 */
function openLink(link: string): number | null {
  const entry = readFileSync(join(home.path, '.local/share/applications/burrowly-links.desktop'), 'utf8');
  // The link goes in as the last word, in place of the `%u` cut off here. Without such a line the
  // command becomes the word `undefined`, which cannot be started, and the status is null instead
  // of 0.
  const command = String(/^Exec=(.*) %u$/m.exec(entry)?.[1]);
  const [program, ...args] = import.meta.dirname.includes(' ')
    ? (command.match(/"[^"]+"|\S+/g) ?? []).map(word => word.replaceAll('"', ''))
    : command.split(' ');
  // By the XDG standard the configuration then lies in `.config` under HOME, so HOME alone decides
  // where the second launch looks.
  const { XDG_CONFIG_HOME: _, ...env } = process.env;
  return spawnSync(String(program), [...args, link], { env: { ...env, HOME: home.path } }).status;
}

/**
 * This is not the pid of the process that `launch()` returns: after a SIGKILL to this one, the
 * other still prints a sentence and exits with 1. Without a match it is NaN, which `process.kill`
 * refuses with an error.
 */
const pidIn = (output: string) => Number(/startup begin .* pid=(\d+)/.exec(output)?.[1]);

test('one program runs, hears of later launches, and ends in order', async () => {
  const first = home.launch();
  await first.says(ready);
  const before = exchangeFolders();
  assert.equal(openLink('burrowly://install?url=https://example.org/pet.zip'), 0);
  await first.says('Second Burrowly launch requested; keeping existing instance.');
  assert.deepEqual(exchangeFolders(), before);

  first.process.kill('SIGTERM');
  assert.equal(await first.ended, 0);
  assert.match(log(), /^\S+Z INFO {2}app {10}logger initialized logFile="/);
  // The `s` flag lets the dot cross lines, and `$` without `m` is the end of the file, so nothing
  // may be logged after the exit code.
  assert.match(log(), /before quit cleanup begin\n.* ended exitCode=0\n$/s);

  await home.launch().says(ready);
  assert.match(log('burrowly.previous.log'), /before quit cleanup begin\n/);
});

test('Ctrl+C ends it in order, although it reaches the program twice', async () => {
  const program = home.launch();
  const pid = pidIn(await program.says(ready));
  // A terminal interrupts both processes, and the first one passes its own on.
  process.kill(pid, 'SIGINT');
  program.process.kill('SIGINT');
  assert.equal(await program.ended, 0);
  assert.match(log(), /before quit cleanup begin\n/);
});

test('a program outlives its terminal', async () => {
  const program = home.launch();
  await program.says(ready);
  // With the reading ends closed, what the program prints next fails to be written. The link gives
  // it something to report, and the log file shows that it did.
  program.process.stdout?.destroy();
  program.process.stderr?.destroy();
  assert.equal(openLink('burrowly://'), 0);
  program.process.kill('SIGTERM');
  assert.equal(await program.ended, 0);
  assert.match(log(), /second instance requested\n/);
});

test('after a kill nothing is left running, and the next start finds its state', async () => {
  const first = home.launch();
  const pid = pidIn(await first.says(ready));
  // Read before the kill, because the entry in `/proc` goes away together with the process.
  const windowProcess = readFileSync(`/proc/${pid}/task/${pid}/children`, 'utf8').trim().split(' ')[0];
  assert.ok(existsSync(`/proc/${windowProcess}`));
  process.kill(pid, 'SIGKILL');
  await first.says('Burrowly was ended by SIGKILL.');
  assert.equal(await first.ended, 1);
  while (existsSync(`/proc/${windowProcess}`)) await new Promise(resolve => setTimeout(resolve, 20));

  await home.launch().says(ready);
  assert.equal(JSON.parse(readFileSync(join(home.userData, 'burrowly-state.json'), 'utf8')).version, 1);
});

test('a start on a display that is gone says so', async () => {
  const { DISPLAY } = process.env;
  process.env.DISPLAY = ':60000';
  const program = home.launch();
  process.env.DISPLAY = DISPLAY;
  await program.says('Burrowly needs a display');
  assert.equal(await program.ended, 1);
});

test('a start during a direct pet install is refused', async () => {
  const lock = join(home.userData, '.hatchkit.lock');
  mkdirSync(lock, { recursive: true });
  // The owner is this test's own process, which is alive during the whole start, so the lock
  // cannot pass for one left behind.
  writeFileSync(join(lock, 'owner.json'), JSON.stringify({ pid: process.pid, createdAt: Date.now() }));
  const program = home.launch();
  await program.says('Failed to start Burrowly desktop shell.');
  await program.says('Wait for hatchkit to finish, then reopen Burrowly.');
  // It stays until somebody has read why.
  await until(() => isDialogOpen('Burrowly'));
  xdotool('key', 'Return');
  assert.equal(await program.ended, 1);
  // A start that was refused must leave a lock it doesn't own.
  assert.ok(existsSync(lock));
});
