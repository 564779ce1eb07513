/** Files that belong to the agents and their users: read with care, and never written to when they are damaged. */
import { lstatSync, readFileSync, rmSync, statSync } from 'node:fs';
import { dirname } from 'node:path';
import { explainFailure } from '../app';
import { isMissing, replaceFile } from '../files';

/** Throws for a link among the folders above the file: what it leads to may belong to others. The home folder may be one. */
export function refuseLinkedFolders(path: string, home: string): void {
  const folder = dirname(path);
  if (folder === home || folder === path) return;
  if (lstatSync(folder, { throwIfNoEntry: false })?.isSymbolicLink())
    throw new Error('a folder above it is a link, and Burrowly follows none.');
  refuseLinkedFolders(folder, home);
}

/** Nothing when there is no such file. */
export function readText(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}

/** Keeps its rights, and the link that may lead to it. Without a text the file goes. */
export function writeText(path: string, text: string | undefined): void {
  refuseReadOnly(path);
  if (text === undefined) rmSync(path, { force: true });
  else replaceFile(path, text);
}

/** Another file could still take its place, but whoever has protected it wouldn't want that. */
export function refuseReadOnly(path: string): void {
  const status = statSync(path, { throwIfNoEntry: false });
  if (status && !(status.mode & 0o200)) throw new Error('it is read-only.');
}

/** What the user is told when a file was left alone; `path` as the user knows it. */
export function explainFile(path: string, error: unknown): string {
  const { code } = error as NodeJS.ErrnoException;
  if (error instanceof SyntaxError)
    return `${path} is damaged, so Burrowly leaves it alone. ${error.message}`;
  if (code === 'EACCES' || code === 'EPERM') return `Burrowly may not read or change ${path}.`;
  if (code === 'EISDIR') return `${path} is a folder, not a file.`;
  return `${path} could not be read or changed: ${explainFailure(error)}`;
}
