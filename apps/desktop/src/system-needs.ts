/** What the system has to bring. Without it no window would come up that could say so. */
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { isDisplayThere } from './display-socket';

/** By the names of Debian's packages. */
const libraries = {
  'gir1.2-gtk-3.0': ['Gtk', '3.0'],
  'gir1.2-webkit2-4.1': ['WebKit2', '4.1'],
  'gir1.2-secret-1': ['Secret', '1'],
} as const;

const libraryFolders = ['/usr/lib/x86_64-linux-gnu', '/usr/lib64', '/usr/lib'].map(folder =>
  join(folder, 'girepository-1.0'),
);

/** For whoever started the program, in their terminal. */
export async function explainWhatIsMissing(): Promise<string | undefined> {
  const missing = findMissingPackages();
  if (missing.length > 0)
    return `Burrowly can't start, because your system lacks ${missing.join(', ')}.
On Debian and Ubuntu, install them with: sudo apt install ${missing.join(' ')}
Other systems may call them by other names.`;
  if (addressSpace() < neededAddressSpace)
    return `Burrowly can't start, because programs get too little memory here: "ulimit -v" says ${addressSpace() / 1024}.
It needs ${neededAddressSpace / 1024}, though most of it stays unused. Ask whoever looks after this computer to raise the limit.`;
  const backend = process.env.BURROWLY_NATIVE_WAYLAND === '1' ? 'wayland' : undefined;
  if (await isDisplayThere(process.env, backend)) return undefined;
  return 'Burrowly needs a display: start it in a desktop session.';
}

/** The web engine sets more than eight gigabytes of addresses aside, and ends its process where it can't. */
const neededAddressSpace = 9 * 1024 ** 3;

function addressSpace(): number {
  const [, limit] = /^Max address space +(\d+)/m.exec(readFileSync('/proc/self/limits', 'utf8')) ?? [];
  return limit === undefined ? Number.POSITIVE_INFINITY : Number(limit);
}

function findMissingPackages(): string[] {
  const hasGjs = (process.env.PATH ?? '').split(delimiter).some(folder => existsSync(join(folder, 'gjs')));
  const missing = Object.entries(libraries).filter(([, [name, version]]) => {
    const isInPlace = libraryFolders.some(folder => existsSync(join(folder, `${name}-${version}.typelib`)));
    return !isInPlace && !(hasGjs && canLoad(name, version));
  });
  return [...(hasGjs ? [] : ['gjs']), ...missing.map(([packageName]) => packageName)];
}

/** Some systems keep them elsewhere. It takes a moment to ask, so most starts don't. */
const canLoad = (name: string, version: string): boolean =>
  spawnSync('gjs', ['-c', `imports.gi.versions.${name} = '${version}'; imports.gi.${name};`]).status === 0;

/** As one of the desktop's own messages, with what nearly every desktop has. It comes once this process has ended. */
export function notify(text: string): void {
  const service = 'org.freedesktop.Notifications';
  const method = ['--dest', service, '--object-path', `/${service.replaceAll('.', '/')}`, '--method'];
  const message = ['Burrowly', '0', 'dialog-error', 'Burrowly', text, '[]', '{"urgency": <byte 2>}', '0'];
  const call = ['call', '--session', ...method, `${service}.Notify`, ...message];
  spawn('gdbus', call, { detached: true, stdio: 'ignore' })
    .on('error', () => {})
    .unref();
}
