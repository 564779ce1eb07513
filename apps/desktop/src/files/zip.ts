/** Reads a ZIP in memory, file by file. What the archive says of itself is a limit at most, never a measure. */
import { crc32 } from 'node:zlib';
import { type Entry, fromBufferPromise, getFileNameLowLevel, type ZipFile } from 'yauzl';

export interface ZipEntry {
  /** As the archive has it: slashes, dots and all. */
  name: string;
  compressedSize: number;
  uncompressedSize: number;
  isEncrypted: boolean;
  /** Stored or deflated, the two ways that every program knows. */
  isCommonlyCompressed: boolean;
  /** No link, pipe or device. Only archives made on Unix tell. */
  isPlain: boolean;
  /** Its bytes, checked against the archive's own size and checksum. `tooLarge` is the message above `maxBytes`. */
  read(maxBytes: number, tooLarge: string): Promise<AsyncIterable<Buffer>>;
}

export async function* readZip(bytes: Buffer): AsyncGenerator<ZipEntry> {
  // Raw names: the reader would turn a backslash into a slash, and refuse names before our own rules see them.
  const zip = await fromBufferPromise(bytes, { decodeStrings: false, validateEntrySizes: true });
  try {
    for await (const entry of zip.eachEntry()) yield describe(zip, entry);
  } finally {
    zip.close();
  }
}

function describe(zip: ZipFile, entry: Entry): ZipEntry {
  const { generalPurposeBitFlag, fileNameRaw, extraFields, compressionMethod } = entry;
  const { compressedSize, uncompressedSize } = entry;
  return {
    name: getFileNameLowLevel(generalPurposeBitFlag, fileNameRaw, extraFields, true),
    compressedSize,
    uncompressedSize,
    isEncrypted: entry.isEncrypted(),
    isCommonlyCompressed: compressionMethod === 0 || compressionMethod === 8,
    isPlain: isPlain(entry),
    async read(maxBytes, tooLarge) {
      const content = await zip.openReadStreamPromise(entry);
      // A stream that fails while nobody listens ends the whole process; whoever reads it meets the failure too.
      content.on('error', () => {});
      return checked(content, entry, maxBytes, tooLarge);
    },
  };
}

function isPlain({ versionMadeBy, externalFileAttributes }: Entry): boolean {
  const isMadeOnUnix = versionMadeBy >> 8 === 3;
  const fileType = (externalFileAttributes >>> 16) & 0o170000;
  return !isMadeOnUnix || fileType === 0 || fileType === 0o100000 || fileType === 0o040000;
}

async function* checked(
  content: AsyncIterable<Buffer>,
  entry: Entry,
  maxBytes: number,
  tooLarge: string,
): AsyncGenerator<Buffer> {
  let length = 0;
  let checksum = 0;
  for await (const chunk of content) {
    length += chunk.length;
    if (length > maxBytes) throw new Error(tooLarge);
    checksum = crc32(chunk, checksum);
    yield chunk;
  }
  if (length !== entry.uncompressedSize) throw new Error('Zip entry extracted size did not match metadata.');
  if (checksum !== entry.crc32) throw new Error('Zip entry is damaged.');
}

const unsafeNames: [isUnsafe: (name: string) => boolean, message: string][] = [
  [name => name.includes('\0'), 'Zip entry contains NUL byte.'],
  [name => name.includes('\\'), 'Zip entry contains backslash separator.'],
  [name => name.startsWith('/'), 'Zip entry is absolute.'],
  [name => /^[A-Za-z]:\//.test(name), 'Zip entry contains Windows drive path.'],
  [name => name.includes('//'), 'Zip entry contains empty path segment.'],
  [name => name.split('/').includes('..'), 'Zip entry contains parent traversal.'],
  [name => name.split('/').includes('.'), 'Zip entry contains current-directory segment.'],
];

/** What is wrong with an entry's name, where it may lead out of the folder that the archive is unpacked into. */
export const dangerOfZipName = (name: string): string | undefined =>
  unsafeNames.find(([isUnsafe]) => isUnsafe(name))?.[1];
