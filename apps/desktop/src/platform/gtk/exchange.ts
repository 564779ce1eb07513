/** The folder through which bulk passes to and from the window process. Whoever reads a file there deletes it. */
import { randomUUID } from 'node:crypto';
import {
  closeSync,
  existsSync,
  fstatSync,
  mkdtempSync,
  openSync,
  readdirSync,
  readSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fromBytes, type Parcel, toBytes } from '../../../protocol/parcel';
import { largestParcel, longestInlineText, type WirePicture } from '../../../protocol/window-process';
import { isUsableFolder } from '../../session-folders';
import type { Picture } from '../platform';
import { isProcessAlive } from '../process-alive';

export type WireParcel = { text?: string | undefined; file?: string | undefined };

export interface Exchange {
  readonly folder: string;
  store(bytes: Uint8Array): Promise<string>;
  take(file: string): Promise<Uint8Array>;
  /** For what comes many times a second: at once, and only until the next call. */
  glanceAt(file: string): Uint8Array;
  /** A short text goes as it is; a long one, or one with bytes, as a file. */
  send(parcel: Parcel, alwaysAsFile?: boolean): WireParcel | Promise<WireParcel>;
  receive(wire: WireParcel): Parcel | Promise<Parcel>;
  /** The same for a bare text. */
  sendText(text: string): WireParcel | Promise<WireParcel>;
  receiveText(wire: WireParcel): Promise<string>;
  /** Nobody will read it. */
  discard(wire: { file?: string | undefined }): void;
  /** Nobody will read what is here: the process that it was for, or that wrote it, has ended. */
  clear(): void;
  /** A picture that stays readable as long as the program runs. */
  keep(picture: Picture): WirePicture;
}

const prefix = 'burrowly-exchange-';
/** What has it stays until the program ends. */
export const keptPrefix = 'kept-';
const lookEveryMs = 5000;

export function createExchange(): Exchange {
  const ownName = `${prefix}${process.pid}-`;
  /** A link, so that everybody keeps this path when the folder behind it has to be another one. */
  const folder = join(tmpdir(), `${ownName}${randomUUID()}`);
  let target = '';
  removeAbandoned(tmpdir());
  makeFolder();
  process.once('exit', () => {
    for (const path of [folder, target]) rmSync(path, { recursive: true, force: true });
  });
  // The window process can't do it, and may be the next to need it.
  setInterval(() => {
    try {
      makeFolder();
    } catch {
      // Whoever needs it next says why.
    }
  }, lookEveryMs).unref();

  /** Something that tidies up may take it away, and the desktop the user's runtime folder when another login ends. */
  function makeFolder(): void {
    if (existsSync(folder)) return;
    // The user's own folder in memory where there is one. After `su` the variable names somebody else's.
    const { XDG_RUNTIME_DIR } = process.env;
    const parent = isUsableFolder(XDG_RUNTIME_DIR) ? XDG_RUNTIME_DIR : tmpdir();
    rmSync(folder, { force: true });
    // Systems remove what has lain among temporary files for days, and so the link alone.
    if (!existsSync(target)) {
      removeAbandoned(parent);
      target = mkdtempSync(join(parent, ownName));
    }
    symlinkSync(target, folder);
  }

  async function store(bytes: Uint8Array): Promise<string> {
    const file = randomUUID();
    makeFolder();
    try {
      await writeFile(join(folder, file), bytes, { mode: 0o600 });
    } catch (error) {
      // What was written so far would keep the disk full.
      discard({ file });
      throw error;
    }
    return file;
  }

  function discard({ file }: { file?: string | undefined }): void {
    if (file) rmSync(join(folder, file), { force: true });
  }

  async function take(file: string): Promise<Uint8Array> {
    const path = join(folder, file);
    const bytes = await readFile(path);
    await rm(path);
    return bytes;
  }

  let glance = Buffer.alloc(0);
  function glanceAt(file: string): Uint8Array {
    const path = join(folder, file);
    const source = openSync(path, 'r');
    try {
      const { size } = fstatSync(source);
      // New memory each time would cost more than all the rest.
      if (glance.length < size) glance = Buffer.allocUnsafeSlow(size);
      return glance.subarray(0, readSync(source, glance, 0, size, 0));
    } finally {
      closeSync(source);
      rmSync(path);
    }
  }

  /** Pages refuse to send more, but a damaged one may not. */
  async function takeParcel(file: string): Promise<Parcel> {
    const path = join(folder, file);
    if ((await stat(path)).size <= largestParcel) return fromBytes(exactBuffer(await take(file)));
    await rm(path);
    throw new Error('The message is too large');
  }

  const kept = new WeakMap<Picture, WirePicture>();

  function keep(picture: Picture): WirePicture {
    if ('path' in picture) return { path: picture.path };
    const known = kept.get(picture);
    if (known && existsSync(known.path)) return known;
    makeFolder();
    const { width, height, data } = picture.bitmap;
    const path = join(folder, keptPrefix + randomUUID());
    writeFileSync(path, data, { mode: 0o600 });
    const wire = { path, size: { width, height } };
    kept.set(picture, wire);
    return wire;
  }

  return {
    folder,
    keep,
    store,
    take,
    glanceAt,
    discard,
    clear() {
      makeFolder();
      for (const name of readdirSync(folder))
        if (!name.startsWith(keptPrefix)) rmSync(join(folder, name), { recursive: true, force: true });
    },
    send: (parcel, alwaysAsFile = false) =>
      alwaysAsFile || parcel.bytes.length > 0 || parcel.text.length > longestInlineText
        ? store(toBytes(parcel)).then(file => ({ file }))
        : { text: parcel.text },
    sendText: text =>
      text.length > longestInlineText ? store(Buffer.from(text)).then(file => ({ file })) : { text },
    receiveText: async ({ text = '', file }) =>
      file === undefined ? text : Buffer.from(await take(file)).toString(),
    receive: ({ text, file }) => (file === undefined ? { text: text ?? '', bytes: [] } : takeParcel(file)),
  };
}

const exactBuffer = ({ buffer, byteOffset, byteLength }: Uint8Array) =>
  buffer.slice(byteOffset, byteOffset + byteLength) as ArrayBuffer;

/** What a killed program left behind. */
function removeAbandoned(parent: string): void {
  for (const name of readdirSync(parent)) {
    const pid = name.startsWith(prefix) ? Number.parseInt(name.slice(prefix.length), 10) : 0;
    if (!(pid > 0) || isProcessAlive(pid)) continue;
    try {
      rmSync(join(parent, name), { recursive: true, force: true });
    } catch {
      // Another user's, in a shared folder.
    }
  }
}
