/** Starts this program again as it runs now. */
import { spawn } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import type { PlatformOptions } from '../options';
import { instanceLock } from './single-instance';

export function startCommand({ name, packaged, resources }: PlatformOptions): string[] {
  // An image brings everything, and its own folder goes with its process.
  if (process.env.APPIMAGE) return [process.env.APPIMAGE];
  if (packaged && resources) return [join(resources, name.toLowerCase())];
  return [process.execPath, resolve(process.argv[1] ?? '')];
}

const wishVariable = 'BURROWLY_INHERITED_WISH';

export type NextStart = {
  args?: readonly string[];
  /** Where it lies, if not here. */
  folder?: string | undefined;
  /** What the next one finds as its `inheritedWish`. */
  wish?: object | undefined;
};

/** As soon as this process has ended. */
export function startAnewAfterEnd(options: PlatformOptions, { args = [], folder, wish }: NextStart): void {
  const script = 'flock "$0" true; exec "$@"';
  const program = startCommand(folder ? { ...options, resources: folder } : options);
  const command = ['-c', script, instanceLock(options.userData), ...program, ...args];
  const env = {
    ...process.env,
    ...options.ownEnvironment,
    ...(wish && { [wishVariable]: JSON.stringify(wish) }),
  };
  spawn('sh', command, { detached: true, stdio: 'ignore', env }).unref();
}

/** Once, for nobody whom this process starts shall find it. */
export function takeInheritedWish(): unknown {
  const wish = process.env[wishVariable];
  delete process.env[wishVariable];
  return wish && JSON.parse(wish);
}

/** The folder of a program like this one that isn't this one, such as a version that was unpacked beside it. */
export function findOtherProgram(executable: string): string | undefined {
  const folder = dirname(executable);
  const isOne = executable !== process.execPath && existsSync(join(folder, 'app/dist/windows/main.js'));
  return isOne ? folder : undefined;
}

/** Tells whether the file is another one than now, as after an upgrade. */
export function watchForReplacement(path: string): () => boolean {
  const identify = () => {
    const file = statSync(path, { throwIfNoEntry: false });
    return file && `${file.ino} ${file.mtimeMs}`;
  };
  const before = identify();
  return () => identify() !== before;
}

/**
 * Tells whether a folder lies on another disk than now, since one was mounted over it. Its own number says less: some file
 * systems give a new one now and then.
 */
export function watchForMount(folder: string): () => boolean {
  const findDisk = () => {
    try {
      return statSync(folder).dev;
    } catch {
      return undefined;
    }
  };
  const before = findDisk();
  return () => {
    const now = findDisk();
    return before !== undefined && now !== undefined && now !== before;
  };
}
