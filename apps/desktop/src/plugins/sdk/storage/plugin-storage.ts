/**
 * What plugins store: a file for each, with JSON values under their keys. A small change in a large file must not hold up
 * the program, so each value is kept as the bytes that stand in the file.
 */
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { isRecord } from '../../../../protocol/check';
import { inTurn, isMissing, keepCorrupt, replaceFileInBackground } from '../../../files';
import type { Log } from '../../../log';
import { pluginHasEnded } from '../context';
import { createMembers, type Members } from './members';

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

/** Of the whole file without its spaces. */
const mostBytes = 5 * 1024 * 1024;

interface Content {
  members: Members<Member>;
  bytes: number;
  /** Takes along whatever changes until it begins. */
  nextWrite?: Promise<void>;
  /** It no longer says what the file does. */
  isLost?: boolean;
}

interface Member {
  /** Its lines in the file. */
  lines: Uint8Array;
  /** Without spaces, and with a comma. */
  bytes: number;
}

export function createPluginStorage({ folder, log }: { folder: string; log: Log }): PluginStorage {
  const pathOf = (pluginId: string) => join(folder, `${pluginId}.json`);

  async function read(path: string): Promise<Content> {
    let file: Buffer;
    try {
      file = await readFile(path);
    } catch (error) {
      if (isMissing(error)) return createContent();
      throw error;
    }
    const content = await readContent(file);
    if (content) return content;
    log.error('plugin', 'damaged plugin storage kept aside', { rescued: keepCorrupt(path) });
    return createContent();
  }

  function open(pluginId: string, signal: AbortSignal): StoredValues {
    const path = pathOf(pluginId);
    let reading: Promise<Content> | undefined;

    async function use(): Promise<Content> {
      reading ??= inTurn(path, () => read(path));
      const content = await reading.catch(error => {
        reading = undefined;
        throw error;
      });
      if (signal.aborted) throw new Error(pluginHasEnded);
      return content;
    }

    function save(content: Content): Promise<void> {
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

/** The braces, less the comma that the last member doesn't need. */
const createContent = (): Content => ({ members: createMembers(), bytes: 1 });

function put(content: Content, key: string, member: Member): void {
  content.bytes += member.bytes - (content.members.get(key)?.bytes ?? 0);
  content.members.set(key, member);
}

function createMember(key: string, value: unknown): Member {
  const object = { [key]: value };
  const text = JSON.stringify(object, null, 2);
  return { lines: Buffer.from(text.slice('{\n'.length, -'\n}'.length)), bytes: bytesOf(object) };
}

const bytesOf = (object: object) => Buffer.byteLength(JSON.stringify(object)) - '{}'.length + ','.length;

// The file

const [first, between, last] = ['{\n', ',\n', '\n}'].map(text => Buffer.from(text)) as [
  Buffer,
  Buffer,
  Buffer,
];

/** Long enough to be written quickly, short enough to be made in no time. */
const pieceLength = 64 * 1024;

/** What changes meanwhile may be in it or not: another write follows. */
function* piecesOf({ members }: Content): Iterable<Uint8Array> {
  let small: Uint8Array[] = [];
  let length = 0;
  let before = first;
  for (const [, { lines }] of members.entries()) {
    small.push(before);
    before = between;
    const isLong = lines.length >= pieceLength;
    if (!isLong) small.push(lines);
    length += lines.length;
    if (length < pieceLength) continue;
    yield Buffer.concat(small);
    if (isLong) yield lines;
    [small, length] = [[], 0];
  }
  yield before === first ? Buffer.from('{}') : Buffer.concat([...small, last]);
}

/** None for a damaged file. */
async function readContent(file: Buffer): Promise<Content | undefined> {
  const content = createContent();
  try {
    for await (const lines of splitMembers(file)) {
      const object = JSON.parse(`{${lines}}`);
      const keys = Object.keys(object);
      if (keys.length !== 1) throw new SyntaxError('Not as we write it');
      put(content, keys[0] as string, { lines, bytes: bytesOf(object) });
    }
    return content;
  } catch {
    return readByHand(file);
  }
}

/** As we write it, with every member on lines of its own and deeper ones further in. Others get their turn in between. */
async function* splitMembers(file: Buffer): AsyncIterable<Buffer> {
  if (!file.subarray(0, first.length).equals(first) || !file.subarray(-last.length).equals(last))
    throw new SyntaxError('Not as we write it');
  const end = file.length - last.length;
  let turnBegan = performance.now();
  for (let start = first.length, next: number; start < end; start = next + between.length) {
    next = file.indexOf(',\n  "', start);
    if (next === -1) next = end;
    yield file.subarray(start, next);
    if (performance.now() - turnBegan < 2) continue;
    await setImmediate();
    turnBegan = performance.now();
  }
}

/** Somebody may have changed it with an editor. */
function readByHand(file: Buffer): Content | undefined {
  const content = createContent();
  try {
    const object = JSON.parse(file.toString());
    if (!isRecord(object)) return undefined;
    for (const [key, value] of Object.entries(object)) put(content, key, createMember(key, value));
    return content;
  } catch {
    return undefined;
  }
}
