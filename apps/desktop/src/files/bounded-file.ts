import { constants } from 'node:fs';
import { type FileHandle, lstat, open } from 'node:fs/promises';
import { resolve } from 'node:path';

/**
 * Reads a file that comes from outside. `label` names it in messages. Only the last part of the path is protected
 * against links.
 */
export async function readBoundedRegularFile(path: string, maxBytes: number, label: string): Promise<Buffer> {
  const file = resolve(path);
  const seen = await lstat(file);
  if (seen.isSymbolicLink()) throw new Error(`${label} cannot be a symlink.`);
  if (!seen.isFile()) throw new Error(`${label} must be a file.`);
  const fits = seen.size > 0 && seen.size <= maxBytes;
  const bytes = fits ? await readRegularFile(file, size => size === seen.size) : undefined;
  if (!bytes) throw new Error(`${label} size is invalid.`);
  return bytes;
}

/** None for anything but a regular file of a fitting size. Fails on a link. */
export async function readRegularFile(
  file: string,
  fits: (size: number) => boolean,
): Promise<Buffer | undefined> {
  // Without O_NONBLOCK, opening a pipe that nobody writes to would never return.
  const handle = await open(file, constants.O_RDONLY | constants.O_NOFOLLOW | constants.O_NONBLOCK);
  try {
    const opened = await handle.stat();
    return opened.isFile() && fits(opened.size) ? await readExactly(handle, opened.size) : undefined;
  } finally {
    await handle.close();
  }
}

/** None when the file grew or shrank meanwhile. */
async function readExactly(handle: FileHandle, size: number): Promise<Buffer | undefined> {
  const bytes = Buffer.allocUnsafe(size + 1);
  let length = 0;
  while (length < bytes.length) {
    const { bytesRead } = await handle.read(bytes, length, bytes.length - length, length);
    if (bytesRead === 0) break;
    length += bytesRead;
  }
  return length === size ? bytes.subarray(0, size) : undefined;
}
