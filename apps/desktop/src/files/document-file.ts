/** One JSON document that is whole on disk at any moment. */
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { isMissing } from './private-files';
import { replaceFile, replaceFileInBackground } from './replace-file';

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
      replaceFile(path, textOf(document));
      saves++;
    },
    async saveInBackground(document) {
      const savesBefore = saves;
      await replaceFileInBackground(path, textOf(document), { isStillWanted: () => saves === savesBefore });
    },
  };
}

/** Beside the last one. Whoever changes between two versions of the program leaves one each time. */
const mostKept = 9;

/** Puts a file that can't be used where people find it, and answers where. What was kept there before stays too. */
export function keepCorrupt(path: string, keep: (from: string, to: string) => void = renameSync): string {
  const rescued = `${path}.corrupt`;
  if (existsSync(rescued)) renameSync(rescued, `${path}.${Date.now()}.corrupt`);
  keep(path, rescued);
  const earlier = neighboursOf(path).filter(file => /\.\d+\.corrupt$/.test(file));
  for (const file of earlier.sort().slice(0, -mostKept)) rmSync(file, { force: true });
  return rescued;
}

/** What is younger may be another computer's with the same home, which is saving just now. */
const abandonedAfterMs = 60_000;

/** Earlier processes that were killed while saving left their unfinished texts behind. */
export function removeUnfinishedSaves(path: string): void {
  for (const file of neighboursOf(path)) {
    if (!file.endsWith('.tmp')) continue;
    const found = statSync(file, { throwIfNoEntry: false });
    if (found && found.mtimeMs < Date.now() - abandonedAfterMs) rmSync(file, { force: true });
  }
}

/** Files whose name begins with this one's. */
function neighboursOf(path: string): string[] {
  const [folder, name] = [dirname(path), basename(path)];
  return readdirSync(folder)
    .filter(file => file.startsWith(`${name}.`))
    .map(file => join(folder, file));
}

const textOf = (document: unknown): string => `${JSON.stringify(document, null, 2)}\n`;
