/**
 * Files that nobody else may touch and that no link leads away from, and the order in which they reach the disk: what
 * a power cut leaves must be as sound as what a crash leaves.
 */
import type { Stats } from 'node:fs';
import { chmod, lstat, mkdir, open, readdir, realpath, rm } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { inTurn } from './in-turn';

/** Windows reports made-up permission bits. */
const isPrivateMode = (mode: number): boolean => process.platform === 'win32' || (mode & 0o077) === 0;

export async function assertPrivateCanonicalDirectory(path: string, label: string): Promise<string> {
  const { absolute } = await assertPrivateCanonical(path, label, 'a directory', stats => stats.isDirectory());
  return absolute;
}

export async function assertPrivateCanonicalFile(path: string, label: string): Promise<Stats> {
  const { stats } = await assertPrivateCanonical(path, label, 'a regular file', found => found.isFile());
  return stats;
}

async function assertPrivateCanonical(
  path: string,
  label: string,
  kind: string,
  isKind: (stats: Stats) => boolean,
): Promise<{ absolute: string; stats: Stats }> {
  const absolute = resolve(path);
  const stats = await lstat(absolute);
  if (stats.isSymbolicLink()) throw new Error(`${label} cannot be a symlink.`);
  if (!isKind(stats)) throw new Error(`${label} must be ${kind}.`);
  if (!isPrivateMode(stats.mode)) throw new Error(`${label} must be private.`);
  if ((await realpath(absolute)) !== absolute) throw new Error(`${label} path is not canonical.`);
  return { absolute, stats };
}

/** The folder, made if it is missing. */
export function ensurePrivateDirectory(path: string, label: string): Promise<string> {
  const absolute = resolve(path);
  return inTurn(absolute, async () => {
    const existing = await unlessMissing(assertPrivateCanonicalDirectory(absolute, label));
    if (existing) return existing;
    await unlessMissing(assertPrivateCanonicalDirectory(dirname(absolute), `${label} parent`));
    return createPrivateDirectory(absolute, label);
  });
}

/** Fails when anything stands under that name already. */
export async function createPrivateDirectory(path: string, label: string): Promise<string> {
  await mkdir(path, { mode: 0o700 });
  await chmod(path, 0o700); // Whatever the process's umask took away.
  const folder = await assertPrivateCanonicalDirectory(path, label);
  await flush(dirname(folder));
  return folder;
}

/** Fails when anything stands under that name already. The content is on the disk when this returns, its name isn't. */
export async function createPrivateFile(path: string, text: string, label: string): Promise<void> {
  const file = await open(path, 'wx', 0o600);
  try {
    await file.chmod(0o600);
    await file.writeFile(text);
    await file.sync();
  } finally {
    await file.close();
  }
  await assertPrivateCanonicalFile(path, label);
}

/**
 * Shuts a folder and the folders in it to others. People and other tools put pets there too, and what others can reach
 * is neither replaced nor removed.
 */
export async function makePrivate(folder: string): Promise<void> {
  if (!(await unlessMissing(lstat(folder)))?.isDirectory()) return;
  const inside = (await readdir(folder, { withFileTypes: true })).filter(entry => entry.isDirectory());
  for (const path of [folder, ...inside.map(({ name }) => join(folder, name))]) {
    const { mode } = await lstat(path);
    if (!isPrivateMode(mode)) await chmod(path, 0o700);
  }
}

/** Deletes a folder that must stand directly in the pets folder. */
export async function removeManagedDirectory(path: string, root: string, label: string): Promise<void> {
  if (dirname(path) !== root) throw new Error(`${label} path is not a direct child of the pets root.`);
  await assertPrivateCanonicalDirectory(path, label);
  await rm(path, { recursive: true });
}

/** Writes a file's content, or a folder's list of names, through to the disk. */
export async function flush(path: string): Promise<void> {
  const handle = await open(path, 'r');
  try {
    await handle.sync();
  } finally {
    await handle.close();
  }
}

export async function flushTree(folder: string): Promise<void> {
  for (const entry of await readdir(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name);
    await (entry.isDirectory() ? flushTree(path) : flush(path));
  }
  await flush(folder);
}

export async function pathExists(path: string): Promise<boolean> {
  return (await unlessMissing(lstat(path))) !== undefined;
}

export async function unlessMissing<T>(found: Promise<T>): Promise<T | undefined> {
  return found.catch(error => {
    if (isMissing(error)) return undefined;
    throw error;
  });
}

export function isMissing(error: unknown): boolean {
  return (error as NodeJS.ErrnoException | undefined)?.code === 'ENOENT';
}

/** The system's word, as of a full disk, too many open files or a network that is gone: it may go well next time. */
export function isSystemFailure(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  const { code } = error as NodeJS.ErrnoException;
  // Node.js gives its own complaints codes that begin with `ERR_`, and has no names for a quota or a stale handle of NFS.
  return (
    /^(E(?!RR_)[A-Z0-9_]+$|UNKNOWN$|Unknown system error)/.test(String(code)) || isSystemFailure(error.cause)
  );
}
