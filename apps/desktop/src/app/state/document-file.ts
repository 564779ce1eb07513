/**
 * One JSON document that is whole on disk at any moment: the new text is complete and flushed under another name
 * before it takes the old one's place.
 */
import {
  closeSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeSync,
} from 'node:fs';
import { open, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

export type StoredDocument =
  | { found: 'nothing' }
  | { found: 'document'; document: unknown }
  /** Read, but no JSON. */
  | { found: 'damage'; error: unknown }
  /** There, but not readable now. */
  | { found: 'locked'; error: unknown };

export interface DocumentFile {
  read(): StoredDocument;
  /** Gives a damaged file another name and answers it. */
  moveAside(): string;
  /** On disk when it returns. */
  save(document: unknown): void;
  /** Leaves the disk's work to other threads. What `save` wrote meanwhile is newer and stays. */
  saveInBackground(document: unknown): Promise<void>;
}

export function openDocumentFile(path: string): DocumentFile {
  const folder = dirname(path);
  const temporaryPath = `${path}.${process.pid}.tmp`;
  const backgroundPath = `${path}.${process.pid}.background.tmp`;
  let saves = 0;

  return {
    read() {
      let text: string;
      try {
        text = readFileSync(path, 'utf8');
      } catch (error) {
        return isMissing(error) ? { found: 'nothing' } : { found: 'locked', error };
      }
      try {
        return { found: 'document', document: JSON.parse(text) };
      } catch (error) {
        return { found: 'damage', error };
      }
    },
    moveAside() {
      const aside = `${path}.${Date.now()}.corrupt`;
      renameSync(path, aside);
      return aside;
    },
    save(document) {
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      writeFlushed(temporaryPath, textOf(document));
      renameSync(temporaryPath, path);
      saves++;
      flushFolder(folder);
    },
    async saveInBackground(document) {
      const savesBefore = saves;
      const file = await open(backgroundPath, 'w', 0o600);
      try {
        await file.writeFile(textOf(document));
        await file.sync();
      } finally {
        await file.close();
      }
      if (saves === savesBefore) renameSync(backgroundPath, path);
      else await rm(backgroundPath, { force: true });
    },
  };
}

/** Earlier processes that were killed while saving left their unfinished texts behind. */
export function removeUnfinishedSaves(path: string): void {
  const [folder, name] = [dirname(path), basename(path)];
  for (const file of readdirSync(folder))
    if (file.startsWith(`${name}.`) && file.endsWith('.tmp')) rmSync(join(folder, file), { force: true });
}

const textOf = (document: unknown): string => `${JSON.stringify(document, null, 2)}\n`;

function writeFlushed(path: string, text: string): void {
  const file = openSync(path, 'w', 0o600);
  try {
    const bytes = Buffer.from(text);
    for (let written = 0; written < bytes.length; ) written += writeSync(file, bytes, written);
    fsyncSync(file);
  } finally {
    closeSync(file);
  }
}

/** Without it a power cut can take the renaming back. Some file systems know no such call; the text is whole anyway. */
function flushFolder(folder: string): void {
  try {
    const handle = openSync(folder, 'r');
    fsyncSync(handle);
    closeSync(handle);
  } catch {}
}

const isMissing = (error: unknown): boolean => (error as NodeJS.ErrnoException).code === 'ENOENT';
