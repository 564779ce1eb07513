/** Which programs the user may choose to run in place of an agent's default command. */
import { accessSync, constants, realpathSync, statSync } from 'node:fs';
import { basename, isAbsolute, normalize } from 'node:path';

const longestPath = 4096;

/**
 * The path to store, or nothing for an empty choice. Throws what the user is told. With Node.js agents start their
 * helpers, so what its path really leads to must be Node.js.
 */
export function normalizeOptionalCommandPath(
  value: unknown,
  label: string,
  kind: 'tool' | 'node' = 'tool',
): string | undefined {
  const path = judge(value, label, kind);
  if (path && !isRunnable(path)) throw notExecutable(label);
  return path;
}

/** What is stored. Whether a program is there now decides only whether the choice counts: its disk may be away. */
export const normalizeCommandPath = (value: unknown) =>
  typeof value === 'string' && isAbsolute(value.trim()) ? value.trim() : undefined;

/** The choice, if it names a program now. */
export const findCommand = (value: unknown, kind: 'tool' | 'node') =>
  unlessRefused(() => judge(value, '', kind));

function judge(value: unknown, label: string, kind: 'tool' | 'node'): string | undefined {
  const refusal = (reason: string) => new Error(`${label} command path ${reason}`);
  if (value === undefined || value === null) return undefined;
  if (typeof value !== 'string') throw refusal('must be text.');
  const path = value.trim();
  if (!path) return undefined;
  if (path.length > longestPath || /[\r\n\0]/.test(path)) throw refusal('is invalid.');
  if (!isAbsolute(path)) throw refusal('must be a full absolute path.');
  const target = kind === 'node' ? realPath(path) : normalize(path);
  if (![path, target ?? ''].every(isSafeForShell)) throw refusal('contains unsupported shell characters.');
  if (!target) throw notExecutable(label);
  if (kind === 'node' && !isNodeExecutable(target)) throw refusal('is invalid.');
  if (!isFile(target)) throw notExecutable(label);
  return kind === 'node' ? path : target;
}

const notExecutable = (label: string) =>
  new Error(`${label} command path must point to an existing executable file.`);

function unlessRefused(read: () => string | undefined): string | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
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

const isRunnable = (path: string): boolean => {
  try {
    // Windows has no such right, and there the call only looks whether the file is there.
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
};
