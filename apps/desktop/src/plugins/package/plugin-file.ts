import { lstat, realpath } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissing, readRegularFile } from '../../files';

export interface PluginFileRules {
  maxBytes: number;
  /** What to say of anything but a regular file that no link leads to. */
  invalid: string;
  tooLarge: string;
  /** What to say where there is nothing. Callers that can do without it leave this out. */
  missing?: string;
}

/** Reads a file of a plugin's folder, which must be given by its real path. */
export async function readPluginFile(
  folder: string,
  path: string,
  { maxBytes, invalid, tooLarge, missing }: PluginFileRules,
): Promise<Buffer> {
  const file = join(folder, path);
  const seen = await lstat(file).catch(error => {
    throw missing !== undefined && isMissing(error) ? new Error(missing) : error;
  });
  if (!seen.isFile()) throw new Error(invalid);
  if (seen.size > maxBytes) throw new Error(tooLarge);
  if ((await realpath(file)) !== file) throw new Error(invalid);
  const bytes = await readRegularFile(file, size => size <= maxBytes);
  if (!bytes) throw new Error(tooLarge);
  return bytes;
}
