/** Finds the module with which a plugin's code begins. */
import { lstat, realpath } from 'node:fs/promises';
import { resolve } from 'node:path';
import { isUnderPath } from '../package';

/** Answers its real path, which lies in the plugin's folder whatever links lead there. */
export async function resolveJavascriptEntry(installPath: string, entry: string): Promise<string> {
  const folder = resolve(installPath);
  const path = resolve(folder, entry);
  if (path === folder || !isUnderPath(path, folder)) throw new Error(outside);
  const found = await lstat(path);
  if (found.isSymbolicLink()) throw new Error('JavaScript plugin entry must not be a symlink.');
  if (!found.isFile()) throw new Error('JavaScript plugin entry must be a file.');
  const real = await realpath(path);
  if (!isUnderPath(real, await realpath(folder))) throw new Error(outside);
  return real;
}

const outside = 'JavaScript plugin entry is outside install path.';
