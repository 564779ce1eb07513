/**
 * What plugins store: a file for each, with JSON values under their keys. A small change in a large file must not hold up
 * the program, so each value is kept as the bytes that stand in the file.
 */
import { realpath, rm } from 'node:fs/promises';
import { join } from 'node:path';
import {
  inTurn,
  keepCorrupt,
  readRegularFile,
  removeUnfinishedSaves,
  replaceFileInBackground,
  unlessMissing,
} from '../../../files';
import type { Log } from '../../../log';
import { pluginHasEnded } from '../context';
import { type Content, createContent, createMember, piecesOf, put, readContent } from './content';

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
}

const mostBytes = 5 * 1024 * 1024;

interface OpenFile extends Content {
  /** Takes along whatever changes until it begins. */
  nextWrite?: Promise<void>;
  /** It no longer says what the file does. */
  isLost?: boolean;
}

export function createPluginStorage({ folder, log }: { folder: string; log: Log }): PluginStorage {
  const pathOf = (pluginId: string) => join(folder, `${pluginId}.json`);

  async function read(path: string): Promise<OpenFile> {
    const target = await unlessMissing(realpath(path));
    if (!target) return createContent();
    const file = await readRegularFile(target, () => true);
    if (!file) throw new Error('Plugin storage could not be read.');
    removeUnfinishedSaves(path);
    const content = await readContent(file);
    if (content) return content;
    log.error('plugin', 'damaged plugin storage kept aside', { rescued: keepCorrupt(path) });
    return createContent();
  }

  function open(pluginId: string, signal: AbortSignal): StoredValues {
    const path = pathOf(pluginId);
    let reading: Promise<OpenFile> | undefined;

    async function use(): Promise<OpenFile> {
      reading ??= inTurn(path, () => read(path));
      const content = await reading.catch(error => {
        reading = undefined;
        throw error;
      });
      if (signal.aborted) throw new Error(pluginHasEnded);
      return content;
    }

    function save(content: OpenFile): Promise<void> {
      content.nextWrite ??= inTurn(path, async () => {
        content.nextWrite = undefined;
        // An earlier change failed, which this one may have built upon.
        if (content.isLost) throw new Error('Plugin storage could not be saved.');
        try {
          await replaceFileInBackground(path, piecesOf(content));
        } catch (error) {
          content.isLost = true;
          reading = undefined;
          throw error;
        }
      });
      return content.nextWrite;
    }

    async function remove(key: string): Promise<void> {
      const content = await use();
      content.bytes -= content.members.get(key)?.bytes ?? 0;
      content.members.delete(key);
      await save(content);
    }

    return {
      async get(key) {
        const member = (await use()).members.get(key);
        return member && JSON.parse(`{${member.lines}}`)[key];
      },
      async set(key, value) {
        if (value === undefined) return remove(key);
        const content = await use();
        const member = createMember(key, value);
        const earlierBytes = content.members.get(key)?.bytes ?? 0;
        if (content.bytes - earlierBytes + member.bytes > mostBytes)
          throw new Error('Plugin storage quota exceeded.');
        put(content, key, member);
        await save(content);
      },
      delete: remove,
      keys: async () => Array.from((await use()).members.entries(), ([key]) => key),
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
