/** Writes ZIP archives. */
import { readdir, readFile } from 'node:fs/promises';
import { join, relative } from 'node:path';
import { crc32, deflateRawSync } from 'node:zlib';

export interface ZipContent {
  /** As it shall stand in the archive. A folder's ends with a slash. */
  name: string;
  bytes?: Buffer | string;
  /** What the archive says of the file where that isn't the truth, to try out its readers. */
  claims?: Partial<ZipClaims>;
}

export interface ZipClaims {
  method: number;
  flags: number;
  compressedSize: number;
  uncompressedSize: number;
  /** The Unix file mode, or none for an archive that wasn't made on Unix. */
  mode: number | undefined;
}

/** All files of a folder, always in the same order. */
export async function readContents(folder: string): Promise<ZipContent[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const names = entries
    .filter(entry => entry.isFile())
    .map(entry => relative(folder, join(entry.parentPath, entry.name)));
  return Promise.all(names.sort().map(async name => ({ name, bytes: await readFile(join(folder, name)) })));
}

const stored = 0;
const deflated = 8;
const namesAreUtf8 = 0x800;

export function writeZip(contents: readonly ZipContent[]): Buffer {
  const files: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const { name, bytes = '', claims } of contents) {
    const plain = Buffer.from(bytes);
    const data = claims?.method === stored ? plain : deflateRawSync(plain);
    const said: ZipClaims = {
      method: deflated,
      flags: namesAreUtf8,
      compressedSize: data.length,
      uncompressedSize: plain.length,
      mode: name.endsWith('/') ? 0o040755 : 0o100644,
      ...claims,
    };
    const file = Buffer.concat([localHeader(name, crc32(plain), said), data]);
    directory.push(directoryHeader(name, crc32(plain), said, offset));
    files.push(file);
    offset += file.length;
  }
  const index = Buffer.concat(directory);
  return Buffer.concat([...files, index, endOfDirectory(contents.length, index.length, offset)]);
}

function localHeader(name: string, checksum: number, said: ZipClaims): Buffer {
  const header = Buffer.alloc(30);
  header.writeUInt32LE(0x04034b50, 0);
  header.writeUInt16LE(20, 4);
  writeCommonFields(header.subarray(6), name, checksum, said);
  return Buffer.concat([header, Buffer.from(name)]);
}

function directoryHeader(name: string, checksum: number, said: ZipClaims, offset: number): Buffer {
  const header = Buffer.alloc(46);
  header.writeUInt32LE(0x02014b50, 0);
  header.writeUInt16LE(said.mode === undefined ? 20 : (3 << 8) | 20, 4);
  header.writeUInt16LE(20, 6);
  writeCommonFields(header.subarray(8), name, checksum, said);
  header.writeUInt32LE(((said.mode ?? 0) << 16) >>> 0, 38);
  header.writeUInt32LE(offset, 42);
  return Buffer.concat([header, Buffer.from(name)]);
}

function writeCommonFields(header: Buffer, name: string, checksum: number, said: ZipClaims): void {
  header.writeUInt16LE(said.flags, 0);
  header.writeUInt16LE(said.method, 2);
  header.writeUInt16LE(0x21, 6); // The first of January 1980: the same pets give the same archive.
  header.writeUInt32LE(checksum, 8);
  header.writeUInt32LE(said.compressedSize, 12);
  header.writeUInt32LE(said.uncompressedSize, 16);
  header.writeUInt16LE(Buffer.byteLength(name), 20);
}

function endOfDirectory(entries: number, size: number, offset: number): Buffer {
  const end = Buffer.alloc(22);
  end.writeUInt32LE(0x06054b50, 0);
  end.writeUInt16LE(entries, 8);
  end.writeUInt16LE(entries, 10);
  end.writeUInt32LE(size, 12);
  end.writeUInt32LE(offset, 16);
  return end;
}
