/**
 * Puts new content in a file's place. Whoever reads it meanwhile, or after a crash or a power cut, finds the old content
 * or the new one, whole: the new one is complete and flushed under another name before it takes the place.
 */
import {
  closeSync,
  fchmodSync,
  fchownSync,
  fsyncSync,
  lstatSync,
  mkdirSync,
  openSync,
  readlinkSync,
  realpathSync,
  renameSync,
  rmSync,
  type Stats,
  writeSync,
} from 'node:fs';
import { open, writeFile } from 'node:fs/promises';
import { dirname, resolve } from 'node:path';
import { aloneInBackground } from './alone';
import { assertHomeIsThere } from './home';
import { inTurn } from './in-turn';
import { flush, isMissing } from './private-files';

export interface Replacement {
  /**
   * For content that nobody else may read, in places where others may lay something: what stood there, a link or a file
   * with open rights, is replaced and not written through. Other files keep their links and rights.
   */
  isSecret?: boolean;
  /** Asked last, when only the name of `complete` is left to change. False leaves the file as it is. */
  isStillWanted?(complete: string): boolean;
}

/** Nobody else with the same home changes the file between the answer and what follows from it. */
interface BackgroundReplacement extends Pick<Replacement, 'isSecret'> {
  isStillWanted?(complete: string): boolean | Promise<boolean>;
}

/** On the disk when it returns. New files and folders are their owner's alone. Answers whether the file was replaced. */
export function replaceFile(
  path: string,
  content: string | Uint8Array,
  { isStillWanted = () => true, ...options }: Replacement = {},
): boolean {
  const { target, before } = findTarget(path, options);
  assertHomeIsThere(target);
  const temporary = `${target}.${process.pid}.tmp`;
  mkdirSync(dirname(target), { recursive: true, mode: 0o700 });
  rmSync(temporary, { force: true });
  try {
    // Only a new file will do: in a shared folder somebody could have laid a link there.
    const file = openSync(temporary, 'wx', 0o600);
    try {
      const bytes = Buffer.from(content);
      for (let written = 0; written < bytes.length; ) written += writeSync(file, bytes, written);
      takeRights(file, before);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    if (!isStillWanted(temporary)) {
      rmSync(temporary, { force: true });
      return false;
    }
    renameSync(temporary, target);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
  flushFolder(dirname(target));
  return true;
}

/**
 * The same, with the disk's work left to other threads. Answers whether the file was replaced. Others get their turn between
 * the pieces of a long content.
 */
export function replaceFileInBackground(
  path: string,
  content: string | Uint8Array | Iterable<Uint8Array>,
  { isStillWanted, ...options }: BackgroundReplacement = {},
): Promise<boolean> {
  return inTurn(`replace ${resolve(path)}`, async () => {
    const { target, before } = findTarget(path, options);
    assertHomeIsThere(target);
    const temporary = `${target}.${process.pid}.background.tmp`;
    mkdirSync(dirname(target), { recursive: true, mode: 0o700 });
    rmSync(temporary, { force: true });
    try {
      const file = await open(temporary, 'wx', 0o600);
      try {
        await writeFile(file, content);
        takeRights(file.fd, before);
        await file.sync();
      } finally {
        await file.close();
      }
      const settle = (isWanted: boolean) => {
        if (isWanted) renameSync(temporary, target);
        else rmSync(temporary, { force: true });
        return isWanted;
      };
      const isWanted = isStillWanted
        ? await aloneInBackground(path, () => {
            const answer = isStillWanted(temporary);
            // No await for what is known at once: what a caller replaced meanwhile must not be overtaken.
            return typeof answer === 'boolean' ? settle(answer) : answer.then(settle);
          })
        : settle(true);
      // As for `replaceFile`: the text is whole anyway.
      if (isWanted) await flush(dirname(target)).catch(() => {});
      return isWanted;
    } catch (error) {
      rmSync(temporary, { force: true });
      throw error;
    }
  });
}

/** The file itself, behind any links, and what it is now. */
function findTarget(path: string, { isSecret }: Replacement): { target: string; before?: Stats } {
  const place = resolve(path);
  if (isSecret) return { target: place };
  try {
    const stats = lstatSync(place);
    if (!stats.isSymbolicLink()) return { target: place, before: stats };
    const target = realpathSync(place);
    return { target, before: lstatSync(target) };
  } catch (error) {
    if (!isMissing(error)) throw error;
  }
  // Nothing there, or a link that leads to a file still to be made.
  try {
    return findTarget(resolve(dirname(place), readlinkSync(place)), {});
  } catch {
    return { target: place };
  }
}

function takeRights(file: number, before: Stats | undefined): void {
  if (!before) return;
  fchmodSync(file, before.mode & 0o777);
  try {
    fchownSync(file, before.uid, before.gid);
  } catch {
    // Only root may give a file away.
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
