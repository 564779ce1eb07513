/** What a plugin has stored, as bytes that can stand in its file as they are. */
import { setImmediate } from 'node:timers/promises';
import { isRecord } from '../../../../protocol/check';
import { createMembers, type Members } from './members';

export interface Content {
  members: Members<Member>;
  /** Of the whole file without its spaces. */
  bytes: number;
}

export interface Member {
  /** Its key and its value. */
  lines: Buffer;
  /** Without spaces, and with a comma. */
  bytes: number;
}

/** The braces, less the comma that the last member doesn't need. */
export const createContent = (): Content => ({ members: createMembers(), bytes: 1 });

export function put(content: Content, key: string, member: Member): void {
  content.bytes += member.bytes - (content.members.get(key)?.bytes ?? 0);
  content.members.set(key, member);
}

export function take(content: Content, key: string): void {
  content.bytes -= content.members.get(key)?.bytes ?? 0;
  content.members.delete(key);
}

export function createMember(key: string, value: unknown): Member {
  const object = { [key]: value };
  const text = JSON.stringify(object, null, 2);
  return {
    lines: Buffer.from(text.slice('{\n  '.length, -'\n}'.length)),
    bytes: Buffer.byteLength(JSON.stringify(object)) - '{}'.length + ','.length,
  };
}

const [first, between, last] = ['{\n  ', ',\n  ', '\n}'].map(text => Buffer.from(text)) as [
  Buffer,
  Buffer,
  Buffer,
];

/** What is done at once: so much that it's done quickly, and so little that nothing else has to wait. */
const pieceLength = 64 * 1024;

/** What changes meanwhile may be in it or not: another write follows. */
export function* piecesOf({ members }: Content): Iterable<Uint8Array> {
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
export async function readContent(file: Buffer): Promise<Content | undefined> {
  const content = createContent();
  try {
    if (file.length > pieceLength) {
      await readLargeFile(file, (key, member) => put(content, key, member));
      return content;
    }
    const object = JSON.parse(file.toString());
    if (!isRecord(object)) return undefined;
    for (const [key, value] of Object.entries(object)) put(content, key, createMember(key, value));
    return content;
  } catch {
    return undefined;
  }
}

const codeOf = (sign: string) => sign.charCodeAt(0);
const [quote, backslash, comma, opening, closing] = ['"', '\\', ',', '{', '}'].map(codeOf);
const space = codeOf(' ');
const steps = new Map([...'{[}]'].map((sign, at) => [codeOf(sign), at < 2 ? 1 : -1]));

/**
 * Tells the members of an object without making texts of their values, which takes a while. So a value that isn't JSON
 * shows only when somebody asks for it.
 */
async function readLargeFile(file: Buffer, found: (key: string, member: Member) => void): Promise<void> {
  let depth = 0;
  let isText = false;
  let [start, keyEnd, end, bytes] = [0, 0, 0, 0];
  for (let at = 0; at < file.length; at++) {
    if (at % pieceLength === 0) await setImmediate();
    const byte = file[at] as number;
    if (!isText && byte <= space) continue;
    if (depth === 0 && byte !== opening) throw new SyntaxError('Not an object');
    if (depth === 1 && !isText && (byte === comma || byte === closing)) {
      const lines = file.subarray(start, end);
      if (bytes > 0) found(JSON.parse(String(file.subarray(start, keyEnd))), { lines, bytes: bytes + 1 });
      [keyEnd, bytes] = [0, 0];
    } else if (depth > 0) {
      if (bytes === 0) start = at;
      bytes++;
    }
    end = at + 1;
    if (byte === quote) {
      if (isText) keyEnd ||= end;
      isText = !isText;
    } else if (isText && byte === backslash) {
      at++;
      bytes++;
    } else if (!isText) depth += steps.get(byte) ?? 0;
  }
  if (depth > 0) throw new SyntaxError('Cut off');
}
