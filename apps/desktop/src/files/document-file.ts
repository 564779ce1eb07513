/** One JSON document that is whole on disk at any moment. */
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { isMissing } from './private-files';
import { replaceFile } from './replace-file';
import { lookAnew } from './seen-late';

export type StoredDocument =
  | { found: 'nothing' }
  | { found: 'document'; document: unknown }
  /** Read, but no JSON. */
  | { found: 'damage' }
  /** There, but not readable now. */
  | { found: 'locked'; error: unknown };

export interface DocumentFile {
  read(): StoredDocument;
  /** On disk when it returns. */
  save(document: unknown): void;
}

export function openDocumentFile(path: string): DocumentFile {
  return {
    read() {
      try {
        const { document } = readJson(path);
        return document === undefined ? { found: 'damage' } : { found: 'document', document };
      } catch (error) {
        return isMissing(error) ? { found: 'nothing' } : { found: 'locked', error };
      }
    },
    save: document => void replaceFile(path, `${JSON.stringify(document, null, 2)}\n`),
  };
}

/** No document for a text that is none. Fails where there is no file, and while it can't be read. */
export function readJson(path: string): { text: string; document?: unknown } {
  const read = () => readFileSync(path, 'utf8');
  const text = read();
  const document = parse(text);
  if (document !== undefined) return { text, document };
  // It may only be cut short.
  lookAnew(path);
  const whole = read();
  return { text: whole, document: parse(whole) };
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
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
    if (found && found.mtimeMs < Date.now() - abandonedAfterMs)
      rmSync(file, { force: true, recursive: true });
  }
}

/** Files whose name begins with this one's. */
function neighboursOf(path: string): string[] {
  const [folder, name] = [dirname(path), basename(path)];
  return readdirSync(folder)
    .filter(file => file.startsWith(`${name}.`))
    .map(file => join(folder, file));
}
