/** Scripts as gjs finds them. */
import { openSync } from 'node:fs';
import { basename, dirname } from 'node:path';

const openFolders = new Map<string, number>();

/** Newer versions, such as 1.82, load none from a folder like "Téléchargements". The kernel knows a way there in plain ASCII. */
export function gjsScript(path: string): string {
  if (/^[ -~]*$/.test(path)) return path;
  const folder = dirname(path);
  const descriptor = openFolders.get(folder) ?? openSync(folder, 'r');
  openFolders.set(folder, descriptor);
  return `/proc/${process.pid}/fd/${descriptor}/${basename(path)}`;
}
