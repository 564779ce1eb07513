/**
 * A home may go while the program runs, as when the connection to its server ends. Where it was, an empty folder is left.
 * What is saved there goes onto the disk below, and nobody finds it once the home is back.
 */
import { existsSync, statSync } from 'node:fs';
import { dirname, join, sep } from 'node:path';
import { isMissing } from './private-files';

let home: { folder: string; disk: number | undefined; mark: string } | undefined;

/** From now on nothing is saved in this folder while another disk lies there, unless that has the file `mark`, too. */
export function saveOnlyIn(folder: string, mark: string): void {
  home = { folder, disk: diskOf(folder), mark: join(folder, mark) };
}

/** Fails where that is so for a file. */
export function assertHomeIsThere(path: string): void {
  if (!home || !path.startsWith(home.folder + sep)) return;
  if (diskOf(home.folder) === home.disk || existsSync(home.mark)) return;
  // As the system calls a folder whose server has gone.
  throw Object.assign(new Error('ENOTCONN: the home folder is not there'), { code: 'ENOTCONN' });
}

/** Or that of the folder in which somebody has deleted it: then it's made anew. */
function diskOf(folder: string): number | undefined {
  try {
    return statSync(folder).dev;
  } catch (error) {
    return isMissing(error) ? diskOf(dirname(folder)) : undefined;
  }
}
