/**
 * Agents keep the paths of our programs. But people move the folder that they have unpacked, or unpack the next version
 * beside it. So agents are told of a link, which each start lets lead to where the program lies now.
 */
import { lstatSync, readlinkSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';

/** Answers the link. */
export function linkProgramFolder(folder: string, userDataPath: string): string {
  const link = join(userDataPath, 'program');
  if (lstatSync(link, { throwIfNoEntry: false })) {
    if (readlinkSync(link) === folder) return link;
    rmSync(link);
  }
  symlinkSync(folder, link);
  return link;
}
