/** Unpacks a pet's ZIP, file by file. What the archive says of itself is a limit at most, never a measure. */
import { mkdir, open } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { crc32 } from 'node:zlib';
import { assertPetPackageFiles } from '@burrowly/pet-package';
import { type Entry, fromBufferPromise, getFileNameLowLevel, type ZipFile } from 'yauzl';
import { maxCodexPetJsonBytes } from '../../pets';
import { assertOutputPathInside, ZipEntryPathTracker } from './entry-paths';

export const maxZipBytes = 50 * 1024 * 1024;
const maxIndividualFileBytes = 100 * 1024 * 1024;
const maxExtractedTotalBytes = 200 * 1024 * 1024;
const maxFiles = 500;

/** Into an empty folder. After a failure the caller throws away what is in it. */
export async function extractPetZip(bytes: Buffer, candidateDir: string): Promise<void> {
  // Raw names: the reader would turn a backslash into a slash, and refuse names before our own rules see them.
  const zip = await fromBufferPromise(bytes, { decodeStrings: false, validateEntrySizes: true });
  const tracker = new ZipEntryPathTracker();
  const written: string[] = [];
  let extractedBytes = 0;
  try {
    for await (const entry of zip.eachEntry()) {
      validateEntryMetadata(entry);
      const { relativeOutputPath, isOutfitAtlas } = tracker.accept(nameOf(entry));
      if (relativeOutputPath === undefined) continue;

      const isPetJson = relativeOutputPath === 'pet.json';
      extractedBytes += entry.uncompressedSize;
      if (written.length === maxFiles) throw new Error('Zip contains too many files.');
      if (isPetJson && entry.uncompressedSize > maxCodexPetJsonBytes)
        throw new Error('pet.json is too large.');
      if (extractedBytes > maxExtractedTotalBytes) throw new Error('Zip extracted total is too large.');

      const path = join(candidateDir, relativeOutputPath);
      assertOutputPathInside(candidateDir, path);
      if (isOutfitAtlas) await mkdir(dirname(path), { recursive: true, mode: 0o700 });
      await writeEntry(zip, entry, path, isPetJson ? maxCodexPetJsonBytes : maxIndividualFileBytes);
      written.push(relativeOutputPath);
    }
  } finally {
    zip.close();
  }
  const topLevelNames = written.filter(path => !path.includes('/'));
  assertPetPackageFiles(topLevelNames, topLevelNames.find(name => name !== 'pet.json') ?? 'spritesheet.webp');
}

const nameOf = ({ generalPurposeBitFlag, fileNameRaw, extraFields }: Entry): string =>
  getFileNameLowLevel(generalPurposeBitFlag, fileNameRaw, extraFields, true);

function validateEntryMetadata(entry: Entry): void {
  if (entry.isEncrypted()) throw new Error('Encrypted zip entries are not supported.');
  if (entry.compressionMethod !== 0 && entry.compressionMethod !== 8)
    throw new Error('Unsupported zip entry compression method.');
  if (entry.compressedSize > maxZipBytes) throw new Error('Zip entry compressed size is too large.');
  if (entry.uncompressedSize > maxIndividualFileBytes)
    throw new Error('Zip entry uncompressed size is too large.');
  if (!isPlain(entry)) throw new Error('Zip entry special files are not supported.');
}

/** Only archives made on Unix tell links, pipes and devices from files and folders. */
function isPlain({ versionMadeBy, externalFileAttributes }: Entry): boolean {
  const isMadeOnUnix = versionMadeBy >> 8 === 3;
  const fileType = (externalFileAttributes >>> 16) & 0o170000;
  return !isMadeOnUnix || fileType === 0 || fileType === 0o100000 || fileType === 0o040000;
}

async function writeEntry(zip: ZipFile, entry: Entry, path: string, maxBytes: number): Promise<void> {
  const file = await open(path, 'wx', 0o600);
  const output = file.createWriteStream();
  let length = 0;
  let checksum = 0;
  try {
    // No await between both: a stream that fails while nobody listens ends the whole process.
    const content = await zip.openReadStreamPromise(entry);
    await pipeline(content, checkUpTo(maxBytes), output);
  } finally {
    output.destroy();
  }
  if (length !== entry.uncompressedSize) throw new Error('Zip entry extracted size did not match metadata.');
  if (checksum !== entry.crc32) throw new Error('Zip entry is damaged.');

  function checkUpTo(most: number) {
    return async function* (chunks: AsyncIterable<Buffer>) {
      for await (const chunk of chunks) {
        length += chunk.length;
        if (length > most) throw new Error('Zip entry exceeded individual size limit.');
        checksum = crc32(chunk, checksum);
        yield chunk;
      }
    };
  }
}
