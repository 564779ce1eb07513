/** Starts this program again as it runs now. */
import { spawn } from 'node:child_process';
import { statSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { PlatformOptions } from '../options';
import { instanceLock } from './single-instance';

export function startCommand({ name, packaged, resources }: PlatformOptions): string[] {
  // An image brings everything, and its own folder goes with its process.
  if (process.env.APPIMAGE) return [process.env.APPIMAGE];
  if (packaged && resources) return [join(resources, name.toLowerCase())];
  return [process.execPath, resolve(process.argv[1] ?? '')];
}

/** As soon as this process has ended. */
export function startAnewAfterEnd(options: PlatformOptions, args: readonly string[] = []): void {
  const script = 'flock "$0" true; exec "$@"';
  const command = ['-c', script, instanceLock(options.userData), ...startCommand(options), ...args];
  spawn('sh', command, { detached: true, stdio: 'ignore' }).unref();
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
