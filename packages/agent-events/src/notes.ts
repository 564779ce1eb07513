/** Small files in which one run of a hook leaves something for the next. */
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

export function readNote(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return undefined;
  }
}

export function writeNote(path: string, text: string): void {
  const unfinished = `${path}.${process.pid}`;
  makeFolder(dirname(path));
  // Only a new file will do: in a shared folder somebody could have laid a link there.
  rmSync(unfinished, { force: true });
  writeFileSync(unfinished, text, { flag: 'wx', mode: 0o600 });
  renameSync(unfinished, path);
}

/** In a place like /proc, where nobody can make a folder, Node.js would try for ever to make it with all above it. */
function makeFolder(path: string): void {
  if (existsSync(path)) return;
  makeFolder(dirname(path));
  try {
    mkdirSync(path, { mode: 0o700 });
  } catch (error) {
    // Another hook may have been faster.
    if (!existsSync(path)) throw error;
  }
}
