/** Brings a fresh machine to the point where the program can be built: system packages, then npm packages. */
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));

/** What the running program needs, as Debian names it. */
export const runtimePackages = [
  'gjs',
  'gir1.2-gtk-3.0',
  'gir1.2-webkit2-4.1',
  'gir1.2-secret-1',
  // Pets on Wayland.
  'gir1.2-gtklayershell-0.1',
  'dbus',
  // Microphone, speaker and the system's voice.
  'gir1.2-gstreamer-1.0',
  'gstreamer1.0-plugins-good',
  // Sounds in `.m4a` files.
  'gstreamer1.0-libav',
  'speech-dispatcher',
  'speech-dispatcher-espeak-ng',
];

/** What the tests need on top: a display of their own, with a window manager, a compositor and a pointer. */
export const testPackages = [
  'xvfb',
  'openbox',
  'picom',
  'xdotool',
  'x11-utils',
  'x11-xserver-utils',
  'xterm',
  'imagemagick',
  // Window managers that tile, and a locked screen.
  ...['i3-wm', 'dwm', 'awesome', 'bspwm', 'i3lock'],
  // A Wayland desktop that needs no screen.
  'sway',
  'procps',
  // Keeps the key to the program's secrets.
  'gnome-keyring',
  // A sound server of their own. The two kinds don't get along, so it is of the one that the machine has.
  'pulseaudio-utils',
  ...(hasCommand('pulseaudio') ? [] : ['pipewire-pulse', 'wireplumber']),
  // Packs Debian packages.
  'xz-utils',
];

/**
 * What makes and unpacks release files of other kinds than ours, with the packages that hold it. Where some is missing, tests of
 * these files are left out. `.ci/run` has them all.
 */
const releaseFileTools = {
  '7za': 'p7zip-full',
  cpio: 'cpio',
  mksquashfs: 'squashfs-tools',
  rpmbuild: 'rpm',
  unzip: 'unzip',
};

export async function ensureReleaseFileTools() {
  await ensureSystemPackages(Object.values(releaseFileTools));
  const missing = Object.keys(releaseFileTools).filter(name => !hasCommand(name));
  if (missing.length > 0) fail(`No package has brought ${missing.join(', ')}.`);
}

export const ensureTestPackages = () => ensureSystemPackages([...runtimePackages, ...testPackages]);

/**
 * Takes one answer at most, and goes on once everything is there. Packages that are only welcome come along when others are
 * missing. Answers whether any were.
 */
export async function ensureSystemPackages(needed, welcome = []) {
  // What root builds in somebody's folder, they could never build again.
  if (isRoot && Number(process.env.SUDO_UID ?? 0) !== 0 && statSync(root).uid !== 0)
    fail('Please run this without sudo. It asks where it needs more rights.');
  const missing = missingPackages(needed);
  if (missing.length === 0) return false;

  if (!hasCommand('apt-get')) fail(`These packages are missing: ${missing.join(', ')}. Please install them.`);
  const packages = [...missing, ...welcome];
  const install = shownInstall(packages);
  const needs = 'Burrowly needs some packages of your system.';
  if (!isRoot && hasSudo && !(await agrees(`${needs} Install them now?\n\n  ${install}\n\n`)))
    fail(`${needs} To install them:\n\n  ${install}\n`);

  if (mayInstall()) {
    console.log(`Installing system packages: ${packages.join(' ')}`);
    if (!installPackages(packages)) fail(`That failed. ${askRoot(packages)}`);
    return true;
  }
  const request = `${needs} ${askRoot(packages)}`;
  if (!process.stdin.isTTY) fail(request);
  console.log(`${request}\nOnce that is done, Burrowly goes on by itself.`);
  while (missingPackages(missing).length > 0) await sleep(1000);
  return true;
}

const isRoot = process.getuid?.() === 0;
const hasSudo = hasCommand('sudo');
export const canBecomeRoot = isRoot || hasSudo;

/** Many have `sudo`, but aren't among those who may use it. */
const mayInstall = () =>
  isRoot || (hasSudo && spawnSync('sudo', ['--validate'], { stdio: 'inherit' }).status === 0);

export function installPackages(packages) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  return installCommands(packages).every(
    ([program, ...args]) => spawnSync(program, args, { stdio: 'inherit', env }).status === 0,
  );
}

/** For whoever may not do it themselves. */
export const askRoot = packages => `This is what root has to run:\n\n  ${shownInstall(packages, [])}\n`;

export const shownInstall = (packages, before) =>
  installCommands(packages, before)
    .map(command => command.join(' '))
    .join(' && ');

const installCommands = (packages, before = isRoot ? [] : ['sudo']) => [
  [...before, 'apt-get', 'update', '-qq'],
  [...before, 'apt-get', 'install', '-y', '--no-install-recommends', ...packages],
];

/** Installs from the lock file when it changed since the last install. */
export function ensureNpmPackages() {
  const stamp = join(root, 'node_modules', '.burrowly-lock');
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;

  console.log('Installing npm packages');
  runNpm(['ci', '--no-audit', '--no-fund']);
  writeFileSync(stamp, wanted);
}

/** To load something. What it says beside errors is for its own developers, and frightens others. */
export function runNpm(args, options = {}) {
  const env = { ...process.env, NODE_NO_WARNINGS: '1' };
  run(['npm', ...args, '--loglevel=error'], { env, complaint: notLoaded, ...options });
}

/** What npm says itself leads few people further. It fails in the same way after Ctrl+C, so this has to be true then, too. */
const notLoaded =
  '\nBurrowly is not complete yet. To load the rest, please try again while this computer is online.';

export function run(command, { complaint = '', ...options } = {}) {
  const [program, ...args] = command;
  // Ctrl+C reaches the command as well. Whoever begins again at once would meet what is still left of it.
  process.on('SIGINT', () => {});
  const { status, error } = spawnSync(program, args, { cwd: root, stdio: 'inherit', ...options });
  if (error) fail(`${program} could not be started: ${error.message}`);
  if (status && complaint) fail(complaint);
  if (status !== 0) process.exit(status ?? 1);
}

/** Runs a TypeScript file of this folder. Starting it through npx would take longer than most of them do. */
export const runTool = (name, ...args) => run(['node', '--import', 'tsx', `tools/${name}.ts`, ...args]);

export function hasCommand(name) {
  return spawnSync('sh', ['-c', `command -v ${name}`], { stdio: 'ignore' }).status === 0;
}

function missingPackages(packages) {
  if (!hasCommand('dpkg-query')) return hasCommand('gjs') ? [] : packages;
  const { stdout } = spawnSync('dpkg-query', ['-W', '-f', '${Package} ${db:Status-Status}\\n', ...packages], {
    encoding: 'utf8',
  });
  // A package whose triggers are still to run is there all the same.
  const installed = new Set(
    stdout
      .split('\n')
      .filter(line => / (installed|triggers-(pending|awaited))$/.test(line))
      .map(line => line.split(' ')[0]),
  );
  return packages.filter(name => !installed.has(name));
}

export async function agrees(question) {
  if (!process.stdin.isTTY) return false;
  const terminal = createInterface({ input: process.stdin, output: process.stdout });
  const answer = await terminal.question(`${question} [Y/n] `);
  terminal.close();
  return /^(y|yes|)$/i.test(answer.trim());
}

export function fail(message) {
  console.error(message);
  process.exit(1);
}
