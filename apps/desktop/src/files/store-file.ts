/**
 * A document that the program keeps in memory and on the disk. Others may change the file meanwhile: the program on another
 * computer with the same home, a folder that is mounted late, somebody who puts a backup back. So nothing is ever saved
 * over what this program hasn't read.
 */
import { closeSync, copyFileSync, fstatSync, openSync, readFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { isRecord } from '../../protocol/check';
import type { Log } from '../log';
import { alone } from './alone';
import { changeThere, lacksChange } from './changes';
import { keepCorrupt, readJson, removeUnfinishedSaves } from './document-file';
import { isMissing } from './private-files';
import { type Replacement, replaceFile, replaceFileInBackground } from './replace-file';
import { markOf } from './seen-late';

export interface StoreFileOptions<T> extends Replacement {
  log: Log;
  /** Names the document in the log. */
  what: string;
  /** Nothing for a document that can't be used. */
  read(document: unknown): T | undefined;
  /** Where the file has another form. */
  write?(value: T): unknown;
  /** What `next` becomes beside others' changes, where a change isn't simply made to theirs as well. */
  join?(joined: T, of: { theirs: T; before: T; next: T }): T;
  /** Leaves out what others have removed on purpose. Of the rest, a copy is kept once it isn't in the file any more. */
  worthKeeping?(value: T): T;
}

export interface StoreFile<T> {
  /** Nothing without a file, and for one that can't be used: that is kept aside. Fails while it can't be read. */
  read(): T | undefined;
  /** What others have written since, if that can be used. Never fails, and costs nothing while nobody has. */
  readChanges(): T | undefined;
  /**
   * Puts `next`, which was made of `before`, on the disk. Where others have written, what stands there now is changed in
   * the same way. Answers what the file holds then. On a failure it stays as it was.
   */
  save(next: T, before: T | undefined): T;
  /**
   * Leaves the disk's work to other threads. What `save` wrote meanwhile is newer and stays. False where others have
   * written: that is for `save`.
   */
  saveInBackground(value: T): Promise<boolean>;
}

/** Who couldn't be waited for may write as often. */
const mostTries = 5;

/** As it stands in the file. */
interface Found<T> {
  text: string;
  document: unknown;
  value: T;
}

export function openStoreFile<T>(path: string, options: StoreFileOptions<T>): StoreFile<T> {
  const { log, what, read, write = value => value, join = joined => joined, worthKeeping } = options;
  /** What this program has last read or written. */
  let known: string | undefined;
  /** Tells the file that held it when somebody last looked. */
  let knownMark: string | undefined;
  /** The last of it that it hasn't written itself. */
  let theirs: unknown;
  /** A newer version of the program has written it, and may come back for it. */
  let isNewer = false;
  let saves = 0;

  const textOf = (document: unknown) => `${JSON.stringify(document, null, 2)}\n`;

  function look(): ReturnType<typeof readJson> | undefined {
    try {
      return readJson(path);
    } catch (error) {
      return unlessMissing(error);
    }
  }

  function judge({ text, document }: ReturnType<typeof readJson>): Found<T> | undefined {
    const value = document === undefined ? undefined : read(document);
    return value === undefined ? undefined : { text, document, value };
  }

  function keepAside(why: string, keep?: (from: string, to: string) => void): void {
    log.warn('state', `${what} kept aside`, { why, rescued: keepCorrupt(path, keep) });
  }

  /** Changes of this program that aren't in what others wrote would be nowhere any more. */
  function keepLost({ document }: Found<T>): void {
    const ours = known;
    if (ours === undefined || !lacksChange(document, theirs, worthIn(JSON.parse(ours)), true)) return;
    keepAside('others have replaced it', (_, rescued) => replaceFile(rescued, ours, { isSecret: true }));
  }

  function worthIn(ours: unknown): unknown {
    const value = worthKeeping && read(ours);
    return value === undefined ? ours : plain(write(worthKeeping?.(value) ?? value));
  }

  function take({ text, document, value }: Found<T>): T {
    known = text;
    theirs = document;
    isNewer = versionOf(document) > versionOf(write(value));
    return value;
  }

  return {
    read() {
      const there = look();
      if (!there) return undefined;
      removeUnfinishedSaves(path);
      const found = judge(there);
      if (found) return take(found);
      keepAside('it is damaged');
      return undefined;
    },

    readChanges() {
      try {
        // Before the text: whatever comes between the two is seen the next time.
        const mark = markNow(path);
        if (mark && mark === knownMark) return undefined;
        const there = look();
        knownMark = mark;
        const found = there && there.text !== known ? judge(there) : undefined;
        if (!found) return undefined;
        keepLost(found);
        return take(found);
      } catch {
        return undefined;
      }
    },

    save(next, before) {
      return alone(path, () => {
        for (let triesLeft = mostTries; ; ) {
          const saved = trySave(next, before, --triesLeft === 0);
          if (saved) return saved.value;
        }
      });
    },

    async saveInBackground(value) {
      const savesBefore = saves;
      const found = await readFile(path, 'utf8').catch(unlessMissing);
      if (saves !== savesBefore) return true;
      if (isNewer || (found !== undefined && found !== known)) return false;
      const text = textOf(write(value));
      let isOthers = false;
      await replaceFileInBackground(path, text, {
        ...options,
        isStillWanted() {
          if (saves !== savesBefore) return false;
          isOthers = readText(path) !== found;
          if (isOthers) return false;
          // The file says so from now on, and `save` may come before this call is over.
          known = text;
          return true;
        },
      });
      return !isOthers;
    },
  };

  /** Nothing where others have written at the same moment. */
  function trySave(next: T, before: T | undefined, isLast: boolean): { value: T } | undefined {
    const seen = readText(path);
    const others = seen === undefined || seen === known ? undefined : look();
    const text = others?.text ?? seen;
    const found = others && judge(others);
    let [value, document] = [next, write(next)];
    if (found) {
      keepLost(found);
      document = changeThere(found.document, plain(before && write(before)), plain(document));
      value = read(document) ?? next;
      if (before) value = join(value, { theirs: found.value, before, next });
      document = write(value);
    } else if (others) keepAside('it is damaged');
    const newest = found?.document ?? (isNewer ? theirs : undefined);
    if (versionOf(newest) > versionOf(document)) keepAside('it is of a newer version', copyFileSync);

    const saved = textOf(document);
    const isStillWanted = () => isLast || readText(path) === text;
    if (!replaceFile(path, saved, { ...options, isStillWanted })) return undefined;
    saves++;
    known = saved;
    // Without a file, the values with which the program began are nobody's changes.
    theirs = found?.document ?? theirs ?? plain(before && write(before));
    isNewer = false;
    return { value };
  }
}

function markNow(path: string): string | undefined {
  const file = openSync(path, 'r');
  try {
    return markOf(fstatSync(file, { bigint: true }));
  } finally {
    closeSync(file);
  }
}

function readText(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    return unlessMissing(error);
  }
}

function unlessMissing(error: unknown): undefined {
  if (!isMissing(error)) throw error;
}

/** As it comes out of a file. */
const plain = (document: unknown): unknown => document && JSON.parse(JSON.stringify(document));

const versionOf = (document: unknown): number => Number((isRecord(document) && document.version) || 0);
