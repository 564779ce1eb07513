/** Unpacks a pet's ZIP into a folder. */
import { mkdir, open } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { assertPetPackageFiles } from '@burrowly/pet-package';
import { readZip, type ZipEntry } from '../../files';
import { maxCodexPetJsonBytes } from '../../pets';
import { assertOutputPathInside, ZipEntryPathTracker } from './entry-paths';

export const maxZipBytes = 50 * 1024 * 1024;
const maxIndividualFileBytes = 100 * 1024 * 1024;
const maxExtractedTotalBytes = 200 * 1024 * 1024;
const maxFiles = 500;

/** Into an empty folder. After a failure the caller throws away what is in it. */
export async function extractPetZip(bytes: Buffer, candidateDir: string): Promise<void> {
  // One tracker serves the whole archive: the first name it accepts fixes the layout for the rest,
  // and a duplicate shows only against names accepted before.
  const tracker = new ZipEntryPathTracker();
  const written: string[] = [];
  let extractedBytes = 0;
  for await (const entry of readZip(bytes)) {
    validateEntryMetadata(entry);
    const { relativeOutputPath, isOutfitAtlas } = tracker.accept(entry.name);
    if (relativeOutputPath === undefined) continue;

    const isPetJson = relativeOutputPath === 'pet.json';
    // The declared size is added before anything is written, so a file that would push the total
    // over the limit is refused without being unpacked.
    extractedBytes += entry.uncompressedSize;
    // Folders have left the loop by now and don't count. With 500 files written, the next one is
    // the 501st and is refused.
    if (written.length === maxFiles) throw new Error('Zip contains too many files.');
    if (isPetJson && entry.uncompressedSize > maxCodexPetJsonBytes) throw new Error('pet.json is too large.');
    if (extractedBytes > maxExtractedTotalBytes) throw new Error('Zip extracted total is too large.');

    const path = join(candidateDir, relativeOutputPath);
    assertOutputPathInside(candidateDir, path);
    if (isOutfitAtlas) await mkdir(dirname(path), { recursive: true, mode: 0o700 });
    // The sizes checked so far are only what the archive declares, so reading gets a limit of its
    // own.
    await writeEntry(entry, path, isPetJson ? maxCodexPetJsonBytes : maxIndividualFileBytes);
    written.push(relativeOutputPath);
  }
  // Outfits carry a slash and drop out here. With pet.json alone the atlas name falls back to
  // spritesheet.webp, and the package is refused for lacking it.
  const topLevelNames = written.filter(path => !path.includes('/'));
  assertPetPackageFiles(topLevelNames, topLevelNames.find(name => name !== 'pet.json') ?? 'spritesheet.webp');
}

function validateEntryMetadata(entry: ZipEntry): void {
  if (entry.isEncrypted) throw new Error('Encrypted zip entries are not supported.');
  if (!entry.isCommonlyCompressed) throw new Error('Unsupported zip entry compression method.');
  if (entry.compressedSize > maxZipBytes) throw new Error('Zip entry compressed size is too large.');
  if (entry.uncompressedSize > maxIndividualFileBytes)
    throw new Error('Zip entry uncompressed size is too large.');
  if (!entry.isPlain) throw new Error('Zip entry special files are not supported.');
}

async function writeEntry(entry: ZipEntry, path: string, maxBytes: number): Promise<void> {
  // With 'wx' opening fails if the path exists, so an entry can't overwrite a file.
  const file = await open(path, 'wx', 0o600);
  const output = file.createWriteStream();
  try {
    await pipeline(await entry.read(maxBytes, 'Zip entry exceeded individual size limit.'), output);
  } finally {
    // If entry.read fails, pipeline never starts and can't close the stream, so it is destroyed
    // here in any case.
    output.destroy();
  }
}
