/** A Debian as its installer leaves it, but without a desktop: programs in it show themselves on a display outside. */
import { execFile, execFileSync, spawn } from 'node:child_process';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { promisify } from 'node:util';
import { root } from '../setup.mjs';
import { startVirtualDesktop } from '../virtual-desktop';

const execute = promisify(execFile);

export interface CleanSystem {
  /** Runs a line of shell as root, and answers what it printed. */
  run(line: string): Promise<string>;
  /** The same as somebody without any rights, in their own session. */
  asPerson(line: string): Promise<string>;
  /** Lays a file into it, and answers where. */
  bring(file: string): string;
  /** What runs here sees the display on which the system shows its programs. */
  readonly outside: NodeJS.ProcessEnv;
}

/** Systems of one suite differ in their names. */
export type SystemChoice = { suite: string; name: string };

/** Systems as they were made, and the packages that were loaded for each trial. */
const store = join(root, '.setup', 'systems');

/** Opens a system for the time that its use takes, or until the signal: then the use hears that its commands failed. */
export async function useCleanSystem(
  choice: SystemChoice,
  signal: AbortSignal,
  use: (system: CleanSystem) => Promise<void>,
): Promise<void> {
  const desktop = await startVirtualDesktop();
  const end = new AbortController();
  try {
    await use(await openCleanSystem(choice, desktop.env, AbortSignal.any([signal, end.signal])));
  } finally {
    end.abort();
    await desktop.stop();
  }
}

async function openCleanSystem(
  { suite, name }: SystemChoice,
  outside: NodeJS.ProcessEnv,
  signal: AbortSignal,
): Promise<CleanSystem> {
  const image = await imageOf(suite, signal);
  const archives = join(store, `${name}-packages`);
  mkdirSync(join(archives, 'partial'), { recursive: true });
  const folder = mkdtempSync(join(tmpdir(), `burrowly-${name}-`));
  execFileSync('tar', ['-xf', image, '-C', folder]);
  // Nothing here has to outlive a power cut.
  writeFileSync(join(folder, 'etc/dpkg/dpkg.cfg.d/trial'), 'force-unsafe-io\n');
  copyFileSync('/etc/resolv.conf', join(folder, 'etc/resolv.conf'));

  const namespaces = ['unshare', '--mount', '--pid', '--fork', '--kill-child'];
  const command = ['--pdeathsig', 'KILL', ...namespaces, 'sh', '-ec', enter, folder, archives];
  const holder = spawn('setpriv', command, { stdio: ['ignore', 'pipe', 'inherit'] });
  signal.addEventListener('abort', () => {
    // It passes over everything else.
    holder.kill('SIGKILL');
    rmSync(folder, { recursive: true, maxRetries: 5 });
  });
  await new Promise((resolve, reject) => {
    holder.stdout.once('data', resolve);
    holder.once('exit', () => reject(new Error(`${name} has ended.`)));
  });
  const first = readFileSync(`/proc/${holder.pid}/task/${holder.pid}/children`, 'utf8').trim();

  const environment = {
    PATH: '/usr/local/sbin:/usr/local/bin:/usr/sbin:/usr/bin:/sbin:/bin',
    DEBIAN_FRONTEND: 'noninteractive',
    DISPLAY: outside.DISPLAY,
    XDG_RUNTIME_DIR: '/run/ann',
    DBUS_SESSION_BUS_ADDRESS: 'unix:path=/run/ann/bus',
  };
  async function inside(...command: string[]): Promise<string> {
    const into = ['--target', first, '--mount', '--pid', '--wdns=/'];
    const { stdout } = await execute('nsenter', [...into, ...command], { env: environment });
    return stdout;
  }
  const system: CleanSystem = {
    run: line => inside('sh', '-c', line),
    asPerson: line => inside('su', 'ann', '-c', line),
    bring(file) {
      copyFileSync(file, join(folder, 'srv', basename(file)));
      return join('/srv', basename(file));
    },
    outside,
  };
  await system.run('useradd --create-home ann && install -d -m 700 -o ann /run/ann');
  return system;
}

/** Makes the folder the only one, and keeps it so. A mere `chroot` would get no sandbox for plugins. */
const enter = `
  mount --bind "$0" "$0"
  cd "$0"
  mount -t proc proc proc
  mount -t sysfs sysfs sys
  mount --rbind /dev dev
  mount --bind "$1" var/cache/apt/archives
  mkdir -p tmp/.X11-unix before
  mount --bind /tmp/.X11-unix tmp/.X11-unix
  pivot_root . before
  umount --lazy /before
  rmdir /before
  echo ready
  sleep infinity &
  wait`;

const images = new Map<string, Promise<string>>();

/** Trials of the same Debian share it. */
function imageOf(suite: string, signal: AbortSignal): Promise<string> {
  const image = images.get(suite) ?? makeImage(suite, signal);
  images.set(suite, image);
  return image;
}

async function makeImage(suite: string, signal: AbortSignal): Promise<string> {
  const image = join(store, `${suite}.tar`);
  if (!existsSync(image)) {
    const options = [
      '--quiet',
      '--variant=minbase',
      '--format=tar',
      '--aptopt=Acquire::Check-Valid-Until "false"',
      // Networks fail now and then. The system keeps this, too.
      '--aptopt=Acquire::Retries "9"',
    ];
    mkdirSync(store, { recursive: true });
    await execute('mmdebstrap', [...options, suite, `${image}.new`], { signal });
    renameSync(`${image}.new`, image);
  }
  return image;
}
