/**
 * Which names a pet's ZIP may hold, and where each goes. The files lie at the top of the archive or together in one
 * folder; anything else refuses the whole archive.
 */
import { resolve, sep } from 'node:path';
import { dangerOfZipName } from '../../files';

interface ZipEntryPath {
  originalName: string;
  normalizedName: string;
  /** Empty where the files lie at the top. */
  topLevelDirectory: string;
  /** Where a file goes in the pet's folder. Folders have none: they are made as they are needed. */
  relativeOutputPath?: string;
  isDirectory: boolean;
  isOutfitAtlas: boolean;
}

const packageFiles = ['pet.json', 'spritesheet.webp', 'spritesheet.svg'];
const outfitAtlasFileName = /^[a-z0-9][a-z0-9_-]{0,31}\.(?:webp|svg)$/;

function validateZipEntryName(originalName: string): ZipEntryPath {
  const danger = dangerOfZipName(originalName);
  if (danger) throw new Error(danger);
  const segments = originalName.split('/').filter(segment => segment !== '');
  const place = originalName.endsWith('/') ? placeOfFolder(segments) : placeOfFile(segments);
  return { originalName, normalizedName: segments.join('/'), ...place };
}

type Place = Omit<ZipEntryPath, 'originalName' | 'normalizedName'>;

function placeOfFolder(segments: string[]): Place {
  const [first = '', second] = segments;
  if (segments.length !== 1 && !(segments.length === 2 && second === 'outfits'))
    throw new Error('Zip directory layout is unsupported.');
  const isTopLevelOutfits = segments.length === 1 && first === 'outfits';
  return { topLevelDirectory: isTopLevelOutfits ? '' : first, isDirectory: true, isOutfitAtlas: false };
}

function placeOfFile(segments: string[]): Place {
  const leaf = segments.at(-1) ?? '';
  const isOutfitAtlas = !packageFiles.includes(leaf);
  if (isOutfitAtlas) {
    const fits = segments.length <= 3 && segments.at(-2) === 'outfits' && outfitAtlasFileName.test(leaf);
    if (!fits) throw new Error(`Unexpected zip file: ${leaf}`);
  } else if (segments.length > 2) {
    throw new Error('Zip must contain pet files at the root or under exactly one top-level directory.');
  }
  const relativeOutputPath = isOutfitAtlas ? `outfits/${leaf}` : leaf;
  const hasTopLevelDirectory = segments.length > relativeOutputPath.split('/').length;
  return {
    topLevelDirectory: hasTopLevelDirectory ? (segments[0] as string) : '',
    relativeOutputPath,
    isDirectory: false,
    isOutfitAtlas,
  };
}

/** Holds the entries of one archive to one layout, and to names that no file system confuses. */
export class ZipEntryPathTracker {
  readonly #names = new Set<string>();
  readonly #lowerCaseNames = new Set<string>();
  #topLevelDirectory: string | undefined;

  accept(name: string): ZipEntryPath {
    const entry = validateZipEntryName(name);
    const { normalizedName, topLevelDirectory } = entry;
    this.#topLevelDirectory ??= topLevelDirectory;
    if (topLevelDirectory !== this.#topLevelDirectory)
      throw new Error('Zip contains mixed or multiple top-level layouts.');
    if (this.#names.has(normalizedName)) throw new Error(`Duplicate zip entry path: ${normalizedName}`);
    const lowerCaseName = normalizedName.toLocaleLowerCase('en-US');
    if (this.#lowerCaseNames.has(lowerCaseName))
      throw new Error(`Case-insensitive zip entry collision: ${normalizedName}`);
    this.#names.add(normalizedName);
    this.#lowerCaseNames.add(lowerCaseName);
    return entry;
  }
}

export function assertOutputPathInside(directory: string, outputPath: string): void {
  const [outer, inner] = [resolve(directory), resolve(outputPath)];
  if (inner !== outer && !inner.startsWith(outer + sep))
    throw new Error('Zip entry output path escapes temp directory.');
}

/** A file's header, or the end of an archive without files. */
export function hasSupportedZipMagic(bytes: Buffer): boolean {
  return bytes.length >= 4 && [0x04034b50, 0x06054b50].includes(bytes.readUInt32LE(0));
}
