/** The pictures that agents show. */
import { randomUUID } from 'node:crypto';
import { mkdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { IpcProtocolError, maxMediaFileBytes } from '@burrowly/client';
import { assertFewPixels } from '@burrowly/pet-package';
import { asSmallPicture } from '../../pets';

/** Twice the bubble's, for fine screens. */
const longestSide = 600;
/** No more pets than that show one at a time. */
const mostCopies = 20;

export interface Media {
  /** Of a photograph this is a copy as small as a pet shows it, since a page takes four bytes for each pixel. */
  path: string;
  bytes: number;
}

/** `folder` holds the copies, and nothing else. */
export function createMediaReader(folder: string): (path: string) => Promise<Media> {
  const copies: string[] = [];
  /** A run that was killed has left its own. */
  let emptied: Promise<void> | undefined;

  async function keep(picture: Uint8Array, ending: string): Promise<string> {
    await (emptied ??= rm(folder, { recursive: true, force: true }));
    await mkdir(folder, { recursive: true, mode: 0o700 });
    const copy = join(folder, `${randomUUID()}${ending}`);
    await writeFile(copy, picture, { mode: 0o600 });
    copies.push(copy);
    if (copies.length > mostCopies) await rm(copies.shift() as string, { force: true });
    return copy;
  }

  return async path => {
    const found = await stat(path).catch(() => undefined);
    if (!found) throw refusal('path does not exist or is not readable');
    if (!found.isFile()) throw refusal('path is not a file');
    if (found.size > maxMediaFileBytes) throw refusal('file is too large');
    const picture = await readFile(path).catch(() => undefined);
    if (!picture) throw refusal('path does not exist or is not readable');
    let small: Uint8Array;
    try {
      assertFewPixels(picture);
      small = await asSmallPicture(picture, longestSide);
    } catch {
      throw refusal('file is too heavy to draw');
    }
    return { path: small === picture ? path : await keep(small, extname(path)), bytes: found.size };
  };
}

const refusal = (reason: string) => new IpcProtocolError('invalid_params', `Media ${reason}.`);
