/** Which programs may stand in the preferences to run in place of an agent's default command. */
import { realpathSync, statSync } from 'node:fs';
import { basename, isAbsolute, normalize } from 'node:path';

const longestPath = 4096;

/** The path as it is stored, or nothing when it names no program that can be run as it stands. */
export function normalizeCommandPath(value: unknown): string | undefined {
  const path = acceptablePath(value);
  return path && isFile(normalize(path)) ? normalize(path) : undefined;
}

/** Agents start their helpers with it, so what it really leads to must be Node.js. */
export function normalizeNodeCommandPath(value: unknown): string | undefined {
  const path = acceptablePath(value);
  const target = path && realPath(path);
  return target && isNodeExecutable(target) && isSafeForShell(target) && isFile(target) ? path : undefined;
}

function acceptablePath(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined;
  const path = value.trim();
  const isAcceptable =
    path.length <= longestPath && !/[\r\n\0]/.test(path) && isAbsolute(path) && isSafeForShell(path);
  return isAcceptable ? path : undefined;
}

/** On Windows such commands pass through a shell. */
const isSafeForShell = (path: string): boolean => process.platform !== 'win32' || !/[&|<>^%!]/.test(path);

const isNodeExecutable = (path: string): boolean => /^node(js)?[\d.-]*(\.exe)?$/i.test(basename(path));

function realPath(path: string): string | undefined {
  try {
    // The plain one takes `..` by its letters, which is wrong behind a link.
    return realpathSync.native(path);
  } catch {
    return undefined;
  }
}

const isFile = (path: string): boolean => {
  try {
    return statSync(path).isFile();
  } catch {
    return false;
  }
};
