/**
 * What plugins store: a file for each, with JSON values under their keys. A small change in a large file must not hold up
 * the program, so each value is kept as the bytes that stand in the file.
 */
import { createHash } from 'node:crypto';
import { copyFileSync } from 'node:fs';
import { open as openFile, realpath, rm } from 'node:fs/promises';
import { join } from 'node:path';
import {
  changeThere,
  inTurn,
  keepCorrupt,
  lacksChange,
  lookAnew,
  markOf,
  readRegularFile,
  removeUnfinishedSaves,
  replaceFileInBackground,
  unlessMissing,
} from '../../../files';
import type { Log } from '../../../log';
import type { Stop } from '../../../platform';
import { pluginHasEnded } from '../context';
import {
  type Content,
  createContent,
  createMember,
  type Member,
  piecesOf,
  put,
  readContent,
  take,
} from './content';

export interface PluginStorage {
  /** For one start of a plugin. Nothing is changed after its signal. */
  open(pluginId: string, signal: AbortSignal): StoredValues;
  /** For a plugin that has ended. */
  remove(pluginId: string): Promise<void>;
}

export interface StoredValues {
  get(key: string): Promise<unknown>;
  /** In the file when it settles, as for `delete`. */
  set(key: string, value: unknown): Promise<void>;
  delete(key: string): Promise<void>;
  /** Whole numbers first, then the others as they came. */
  keys(): Promise<string[]>;
  /**
   * Tells what others have changed: the same plugin on another computer with this home. The plugin doesn't build upon that
   * before it has asked for it.
   */
  followOthers(changed: (key: string, value: unknown) => void): Stop;
}

/** How soon that is told. Nobody sits at both. */
const lookEveryMs = 30_000;

/** Another computer may write as often. */
const mostTries = 20;

const mostBytes = 5 * 1024 * 1024;

interface OpenFile extends Content {
  /** Tells the file that was last read or written from any other. */
  mark?: string | undefined;
  /** By the keys whose values the file doesn't have yet: what stood there before. */
  unsaved: Map<string, Member | undefined>;
  /** Takes along whatever changes until it begins. */
  nextWrite?: Promise<void>;
  /** It no longer says what the file does. */
  isLost?: boolean;
}

export function createPluginStorage({ folder, log }: { folder: string; log: Log }): PluginStorage {
  const pathOf = (pluginId: string) => join(folder, `${pluginId}.json`);

  const openContent = (content = createContent(), mark?: string): OpenFile => ({
    ...content,
    mark,
    unsaved: new Map(),
  });

  async function read(path: string): Promise<OpenFile | undefined> {
    const found = await readOnce(path);
    if (found) return found;
    // It may only be cut short.
    lookAnew(path);
    return readOnce(path);
  }

  /** Nothing for a damaged file, and no mark without one. */
  async function readOnce(path: string): Promise<OpenFile | undefined> {
    const target = await unlessMissing(realpath(path));
    if (!target) return openContent();
    const mark = await markAt(path);
    const file = await readRegularFile(target, () => true);
    if (!file) throw new Error('Plugin storage could not be read.');
    const content = await readContent(file);
    return content && openContent(content, mark);
  }

  function keepDamaged(path: string): OpenFile {
    log.error('plugin', 'damaged plugin storage kept aside', { rescued: keepCorrupt(path) });
    return openContent();
  }

  async function readFirst(path: string): Promise<OpenFile> {
    const content = (await read(path)) ?? keepDamaged(path);
    if (content.mark) removeUnfinishedSaves(path);
    return content;
  }

  /**
   * Where others have replaced the file, as the program on another computer with the same home, or a folder that is mounted
   * late, only what changed here is put into theirs. Answers the keys whose values are others now, and nothing where theirs is
   * damaged: somebody may be writing it just now.
   */
  async function takeOthers(path: string, content: OpenFile): Promise<string[] | undefined> {
    if (!(await isReplaced(path, content))) return [];
    const theirFile = await read(path);
    if (!theirFile?.mark) return theirFile && [];
    const { members, mark } = theirFile;
    content.mark = mark;
    const { unsaved } = content;
    const changed: string[] = [];
    let isAnyLost = false;
    for (const [key] of [...content.members.entries()])
      if (!unsaved.has(key) && !members.get(key)) {
        take(content, key);
        changed.push(key);
      }
    for (const [key, theirs] of members.entries()) {
      const ours = content.members.get(key);
      const before = unsaved.get(key);
      const member = unsaved.has(key) ? ours && changeMember(key, theirs, before, ours) : theirs;
      if (unsaved.has(key)) isAnyLost ||= isLost(key, theirs, before, member);
      if (!member || ours?.lines.equals(member.lines)) continue;
      put(content, key, member);
      changed.push(key);
    }
    if (isAnyLost) {
      const rescued = keepCorrupt(path, copyFileSync);
      log.warn('plugin', 'plugin storage of others kept aside', { rescued });
    }
    return changed;
  }

  function open(pluginId: string, signal: AbortSignal): StoredValues {
    const path = pathOf(pluginId);
    let reading: Promise<OpenFile> | undefined;
    /** As the plugin has last read or written them. It builds upon that, whatever others have done since. */
    const known = new Map<string, Member>();
    const followers = new Set<(key: string, value: unknown) => void>();

    async function use(): Promise<OpenFile> {
      reading ??= inTurn(path, () => readFirst(path));
      const content = await reading.catch(error => {
        reading = undefined;
        throw error;
      });
      if (signal.aborted) throw new Error(pluginHasEnded);
      return content;
    }

    /** With what others have written. */
    async function readLatest(): Promise<OpenFile> {
      const content = await use();
      // What is still to be saved is put into theirs then.
      const isFree = () => content.unsaved.size === 0 && !content.isLost;
      // Where the disk can't be reached, the plugin goes on with what it has.
      if (isFree() && (await isReplaced(path, content).catch(() => false)))
        await inTurn(path, async () => isFree() && tell(content, await takeOthers(path, content))).catch(
          () => {},
        );
      return content;
    }

    function tell({ members }: OpenFile, changed: string[] = []): void {
      for (const hear of followers)
        for (const key of changed) {
          const member = members.get(key);
          try {
            hear(key, member && readValue(key, member));
          } catch {
            // Theirs is damaged.
          }
        }
    }

    function save(content: OpenFile): Promise<void> {
      content.nextWrite ??= inTurn(path, async () => {
        content.nextWrite = undefined;
        // An earlier change failed, which this one may have built upon.
        if (content.isLost) throw new Error('Plugin storage could not be saved.');
        try {
          for (let triesLeft = mostTries; !(await write(content, --triesLeft === 0)); );
        } catch (error) {
          content.isLost = true;
          reading = undefined;
          throw error;
        }
      });
      return content.nextWrite;
    }

    /** Answers whether it has, which it hasn't where others have written at the same moment. */
    async function write(content: OpenFile, isLast: boolean): Promise<boolean> {
      const changed = await takeOthers(path, content);
      if (changed) tell(content, changed);
      else keepDamaged(path);
      const { unsaved } = content;
      content.unsaved = new Map();
      const isWritten = await replaceFileInBackground(path, piecesOf(content), {
        async isStillWanted(complete) {
          lookAnew(path);
          if (!isLast && (await isReplaced(path, content))) return false;
          content.mark = await markAt(complete);
          return true;
        },
      });
      // What has changed since is of the earlier ones, too.
      if (!isWritten) content.unsaved = new Map([...content.unsaved, ...unsaved]);
      return isWritten;
    }

    async function remove(key: string): Promise<void> {
      const content = await use();
      noteChange(content, key);
      take(content, key);
      known.delete(key);
      await save(content);
    }

    return {
      async get(key) {
        const member = (await readLatest()).members.get(key);
        if (member) known.set(key, member);
        return member && readValue(key, member);
      },
      async set(key, value) {
        if (value === undefined) return remove(key);
        const content = await use();
        const wanted = createMember(key, value);
        const [earlier, built] = [content.members.get(key), known.get(key)];
        const isOthers = earlier && built && earlier !== built;
        const member = isOthers ? changeMember(key, earlier, built, wanted) : wanted;
        if (content.bytes - (earlier?.bytes ?? 0) + member.bytes > mostBytes)
          throw new Error('Plugin storage quota exceeded.');
        noteChange(content, key);
        put(content, key, member);
        known.set(key, wanted);
        await save(content);
      },
      delete: remove,
      keys: async () => Array.from((await readLatest()).members.entries(), ([key]) => key),
      followOthers(changed) {
        followers.add(changed);
        let timer: NodeJS.Timeout;
        const lookLater = () => {
          timer = setTimeout(async () => {
            await readLatest().catch(() => {});
            if (followers.has(changed)) lookLater();
          }, lookEveryMs).unref();
        };
        lookLater();
        return () => {
          followers.delete(changed);
          clearTimeout(timer);
        };
      },
    };
  }

  return {
    open,
    remove: pluginId => {
      const path = pathOf(pluginId);
      // After its last write, which would bring the file back.
      return inTurn(path, () => rm(path, { force: true }));
    },
  };
}

function noteChange({ members, unsaved }: OpenFile, key: string): void {
  if (!unsaved.has(key)) unsaved.set(key, members.get(key));
}

const readValue = (key: string, { lines }: Member): unknown => JSON.parse(`{${lines}}`)[key];

/** `theirs` with what leads from `before` to `ours`. */
function changeMember(key: string, theirs: Member, before: Member | undefined, ours: Member): Member {
  try {
    const [there, after] = [readValue(key, theirs), readValue(key, ours)];
    return createMember(key, changeThere(there, before && readValue(key, before), after));
  } catch {
    // Theirs is damaged.
    return ours;
  }
}

/** Whether something that others have changed is nowhere any more. */
function isLost(key: string, theirs: Member, before: Member | undefined, kept: Member | undefined): boolean {
  try {
    const [there, earlier, now] = [theirs, before, kept].map(member => member && readValue(key, member));
    return lacksChange(now, earlier, there);
  } catch {
    return true;
  }
}

const isReplaced = async (path: string, { mark }: OpenFile): Promise<boolean> =>
  ![undefined, mark].includes(await markAt(path));

async function markAt(path: string): Promise<string | undefined> {
  const file = await unlessMissing(openFile(path));
  if (!file) return undefined;
  try {
    return markOf(await file.stat({ bigint: true })) ?? digestOf(await file.readFile());
  } finally {
    await file.close();
  }
}

const digestOf = (bytes: Buffer): string => createHash('sha1').update(bytes).digest('hex');
