/** The packaged program, as it runs where nobody has its sources. */
import assert from 'node:assert/strict';
import { execFileSync, spawnSync } from 'node:child_process';
import {
  copyFileSync,
  existsSync,
  mkdtempSync,
  readFileSync,
  readlinkSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { before, test } from 'node:test';
import { request } from '@burrowly/client';
import { until } from '../../apps/desktop/src/platform/gtk/test-rig';
import { root } from '../setup.mjs';
import { checkPackageOutput, getPackagingTarget } from './check-packaging-contract';
import { packageOutput, programFolder } from './layout';

// Builds the package once for all tests here. A failed build throws, with npm's output kept in the
// error.
before(() => {
  execFileSync('npm', ['run', 'package:dir', '--workspace=@burrowly/desktop'], { cwd: root, stdio: 'pipe' });
});

test('it is whole', () => checkPackageOutput(packageOutput, getPackagingTarget([])));

function createHome(variables: NodeJS.ProcessEnv = {}) {
  const home = mkdtempSync(join(tmpdir(), 'burrowly-packaged-'));
  // The variables come last, so a test can override what it inherits, such as `PATH` or `DISPLAY`.
  // The new `HOME` keeps settings and logs apart from the user's own.
  const env = { ...process.env, HOME: home, ...variables };
  return {
    home,
    burrowly: (...args: string[]) =>
      spawnSync(join(programFolder, 'burrowly'), args, { env, encoding: 'utf8' }),
    startFrom: (folder: string) => spawnSync(join(folder, 'burrowly'), { env }),
    // Between two starts there is none.
    readLog: () =>
      spawnSync('cat', [join(home, '.config/Burrowly/logs/burrowly.log')], { encoding: 'utf8' }).stdout,
    remove: () => rmSync(home, { recursive: true, force: true, maxRetries: 9 }),
  };
}

test('it lets go of its terminal, brings pets along, and starts anew once it was replaced', async t => {
  const { home, burrowly, startFrom, readLog, remove } = createHome();
  const isRunning = () => /^Burrowly .* is running/.test(burrowly('status').stdout);
  // Without a log this is NaN, which differs from any earlier pid.
  const pid = () => Number(/startup begin .* pid=(\d+)/.exec(readLog())?.[1]);
  // The log lies in the home folder, so the program must have ended before that folder is removed.
  t.after(async () => {
    process.kill(pid(), 'SIGTERM');
    await until(() => readLog().includes(' ended '));
    remove();
  });
  assert.equal(burrowly().status, 0);
  await until(isRunning);
  // Drawn by the Node.js that came along, within the memory that drawings may take.
  await until(() => spawnSync('find', [home, '-path', '*/atlases/*/size.json']).stdout.length > 0);

  await request('pets.install', { petId: 'fern' }, { timeoutMs: 60_000 });
  assert.match(burrowly('pets').stdout, /^fern +Fern$/m);

  const script = join(programFolder, 'app/dist/windows/main.js');
  // The windows run as a child of the main process, found by the script in its command line. If
  // there is none, `pgrep` fails and the test with it.
  const loseWindows = () =>
    process.kill(Number(execFileSync('pgrep', ['--parent', `${pid()}`, '--full', script])), 'SIGKILL');
  // Renaming puts a new file with the same content under the old name in one step, so there is no
  // moment without the script.
  const upgrade = () => {
    copyFileSync(script, `${script}.new`);
    renameSync(`${script}.new`, script);
  };
  // The pid is read before anything happens, since afterwards the log may already name the next
  // process. A changed pid alone can mean that the log is just gone, hence the second wait.
  const startsAnew = async (happens: () => void) => {
    const first = pid();
    happens();
    await until(() => pid() !== first);
    await until(isRunning);
  };
  upgrade();
  await startsAnew(loseWindows);
  // No panel shows an icon here, so each start leads to the Control Center, an upgrade or not.
  const isOpen = () =>
    execFileSync('xwininfo', ['-root', '-tree'], { encoding: 'utf8' }).includes('Control Center');
  // Starts the program again at every try, until it both succeeds and shows the window.
  await until(() => burrowly().status === 0 && isOpen());
  upgrade();
  await startsAnew(burrowly);
  await until(isOpen);

  const unpackedBeside = join(home, 'burrowly');
  // Hard links make a second program folder without copying any contents. They need both folders
  // to be on one file system.
  execFileSync('cp', ['-rl', programFolder, unpackedBeside]);
  await startsAnew(() => startFrom(unpackedBeside));
  // Shows that the new process really runs from the second folder, and that the old one hasn't
  // merely been started again.
  assert.match(readlinkSync(`/proc/${pid()}/exe`), new RegExp(`^${unpackedBeside}/`));
});

test('it says what it lacks, and fails', async t => {
  const withoutGjs = mkdtempSync(join(tmpdir(), 'burrowly-tools-'));
  t.after(() => rmSync(withoutGjs, { recursive: true }));
  // This folder becomes the whole `PATH` of the first case, so gjs can't be found even where it is
  // installed.
  for (const name of ['dirname', 'readlink']) symlinkSync(`/usr/bin/${name}`, join(withoutGjs, name));
  const told = join(withoutGjs, 'told');
  // Writes its arguments to a file, so that the test can read what would have been shown on the
  // desktop.
  writeFileSync(join(withoutGjs, 'gdbus'), `#!/bin/sh\necho "$*" > ${told}\n`, { mode: 0o755 });
  for (const [variables, complaint] of [
    [{ PATH: withoutGjs }, /^Burrowly can't start, because your system lacks gjs\.$/m],
    [{ DISPLAY: '' }, /^Burrowly needs a display/],
    // As in a terminal that has outlived its session.
    [{ DISPLAY: ':65000' }, /^Burrowly needs a display/],
  ] as const) {
    const { burrowly, remove } = createHome(variables);
    const { status, stderr } = burrowly();
    // Removed before the assertions, so that a failing one leaves no folder behind.
    remove();
    assert.equal(status, 1);
    assert.match(stderr, complaint);
  }
  // On the desktop, too, for who started it there.
  await until(() => existsSync(told) && readFileSync(told, 'utf8').includes('lacks gjs'));
});
