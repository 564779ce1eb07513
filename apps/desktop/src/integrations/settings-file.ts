/** Files that belong to the agents and their users: read with care, and never written to when they are damaged. */
import { readFileSync, rmSync } from 'node:fs';
import { isMissing, replaceFile } from '../files';
import { messageOf } from '../log';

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
  if (text === undefined) rmSync(path, { force: true });
  else replaceFile(path, text);
}

/** What the user is told when a file was left alone; `path` as the user knows it. */
export function explainFile(path: string, error: unknown): string {
  const { code } = error as NodeJS.ErrnoException;
  if (error instanceof SyntaxError)
    return `${path} is damaged, so Burrowly leaves it alone. ${error.message}`;
  if (code === 'EACCES' || code === 'EPERM') return `Burrowly may not read or change ${path}.`;
  if (code === 'EISDIR') return `${path} is a folder, not a file.`;
  return `${path} could not be read or changed: ${messageOf(error)}`;
}
