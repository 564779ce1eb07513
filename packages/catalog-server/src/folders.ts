/** The folders from which catalogs are made: one a pet or plugin. */
import { existsSync } from 'node:fs';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

export const catalogNotesName = 'catalog.json';

/** What a folder says about its place in the catalog. */
export const readCatalogNotes = (folder: string): Promise<object> =>
  readFile(join(folder, catalogNotesName), 'utf8').then(JSON.parse, () => ({}));

export async function foldersWith(fileName: string, parent: string): Promise<string[]> {
  const entries = await readdir(parent, { withFileTypes: true });
  return entries
    .filter(entry => entry.isDirectory() && existsSync(join(parent, entry.name, fileName)))
    .map(({ name }) => join(parent, name))
    .sort((a, b) => a.localeCompare(b));
}
