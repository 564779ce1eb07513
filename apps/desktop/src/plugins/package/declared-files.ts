/** The files that a plugin of version 3 ships beside its script, made safe before they are installed. */
import { existsSync } from 'node:fs';
import { lstat, readFile, rename } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import {
  assertFewPixels,
  countPixels,
  isLightDrawing,
  mostPicturePixels,
  PictureTooHeavy,
} from '@burrowly/pet-package';
import { replaceFileInBackground } from '../../files';
import { cleanSvgFile } from '../../pet-window';
import { asOnePicture, asSmallPicture } from '../../pets';
import {
  collectDeclaredPluginFiles,
  type DeclaredPluginFile,
  type PluginFileKind,
  type PluginManifest,
  pluginFileKinds,
  pluginLocaleMaxBytes,
  pluginLocalePaths,
} from './manifest';
import { injectPanelCsp } from './panel-policy';
import { readPluginFile } from './plugin-file';
import { isSpriteStrip } from './sprite-strip';

/** As many pixels as its place on the screen ever has. Panels may show images as large as themselves. */
const longestSides: Partial<Record<PluginFileKind, number>> = { icons: 128, svgs: 480, images: 1600 };

/**
 * Pets show them in bubbles, a hundred pixels wide, and one after the other. Their page needs room for all that it has shown
 * lately. So it gets copies, and panels the files themselves.
 */
const onPets = { side: 300, pixels: 500_000 };
const onPetsEnding = '.on-pets';

/** Nothing for pictures that are small enough themselves. */
async function copyForPets(
  { kind, relPath }: DeclaredPluginFile,
  picture: Buffer,
): Promise<Buffer | undefined> {
  if (kind !== 'images') return undefined;
  const small = await asSmallPicture(picture, onPets.side, onPets.pixels).catch(cause => {
    throw tooHeavy(kind, relPath, cause);
  });
  return small === picture ? undefined : Buffer.from(small);
}

/** The file that a pet shows for an installed picture. */
export function pathForPets(path: string): string {
  const copy = path + onPetsEnding;
  return existsSync(copy) ? copy : path;
}

/** The bytes to install. */
async function preparePluginFileBytes(file: DeclaredPluginFile, bytes: Buffer): Promise<Buffer> {
  const { kind, relPath } = file;
  if (bytes.length > pluginFileKinds[kind].maxBytes) throw new Error(tooLarge(kind, relPath));
  if (kind === 'panel') return Buffer.from(injectPanelCsp(bytes.toString()));
  const side = longestSides[kind];
  if (!side) return bytes;
  try {
    if (!isDrawing(file)) {
      assertFewPixels(bytes);
      const most = kind === 'icons' ? onPets.pixels : undefined;
      return Buffer.from(await asSmallPicture(bytes, side, most));
    }
    const drawing = cleanSvgFile(bytes.toString(), { isStill: kind === 'icons' });
    if (isLightDrawing(drawing)) return Buffer.from(drawing);
    return Buffer.from(cleanSvgFile(await asOnePicture(drawing, side)));
  } catch (cause) {
    if (cause instanceof PictureTooHeavy) throw tooHeavy(kind, relPath, cause);
    throw new Error(`Plugin ${kind} file is no SVG picture: ${relPath}`, { cause });
  }
}

const isDrawing = ({ kind, relPath }: DeclaredPluginFile): boolean =>
  kind === 'svgs' || (kind === 'icons' && relPath.toLowerCase().endsWith('.svg'));

const tooHeavy = (kind: PluginFileKind, relPath: string, cause?: unknown) =>
  new PictureTooHeavy(`Plugin ${kind} file is too heavy to draw: ${relPath}`, { cause });

const tooLarge = (kind: string, relPath: string) => `Plugin ${kind} file is too large: ${relPath}`;

/** A plugin's files before they are installed, wherever they lie. */
export interface DeclaredFileReader {
  read(file: DeclaredPluginFile): Promise<Buffer>;
  /** Nothing where there is none. */
  readLocale(relPath: string): Promise<Buffer | undefined>;
}

/** Every declared file and locale catalog, as it is to be installed, by its path. */
export async function prepareDeclaredPluginFiles(
  manifest: PluginManifest,
  reader: DeclaredFileReader,
): Promise<Map<string, Buffer>> {
  const files = new Map<string, Buffer>();
  let pixels = 0;
  for (const declared of collectDeclaredPluginFiles(manifest)) {
    const { kind, relPath, layout } = declared;
    const bytes = await preparePluginFileBytes(declared, await reader.read(declared));
    // One page may show them all.
    if (kind === 'icons' || kind === 'images') pixels += countPixels(bytes);
    if (pixels > mostPicturePixels) throw tooHeavy(kind, relPath);
    if (layout && !(await isSpriteStrip(bytes, layout)))
      throw new Error(`Plugin sprite dimensions are invalid: ${relPath}`);
    files.set(relPath, bytes);
    const copy = await copyForPets(declared, bytes);
    if (copy) files.set(relPath + onPetsEnding, copy);
  }
  for (const relPath of pluginLocalePaths) {
    const bytes = await reader.readLocale(relPath);
    if (bytes) files.set(relPath, bytes);
  }
  return files;
}

/** The same of a folder, which must be given by its real path. */
export const readDeclaredPluginFiles = (
  manifest: PluginManifest,
  folder: string,
): Promise<Map<string, Buffer>> =>
  prepareDeclaredPluginFiles(manifest, {
    read: ({ kind, relPath }) =>
      readPluginFile(folder, relPath, {
        maxBytes: pluginFileKinds[kind].maxBytes,
        invalid: `Plugin declared file is invalid: ${relPath}`,
        missing: `Plugin declared file is missing: ${relPath}`,
        tooLarge: tooLarge(kind, relPath),
      }),
    async readLocale(relPath) {
      const found = await lstat(join(folder, relPath)).catch(() => undefined);
      if (!found?.isFile()) return undefined;
      return readPluginFile(folder, relPath, {
        maxBytes: pluginLocaleMaxBytes,
        invalid: `Plugin locale file is invalid: ${relPath}`,
        tooLarge: tooLarge('locale', relPath),
      });
    },
  });

/** What a picture that no page may draw is called from then on, so that nothing shows it, and nobody loses it. */
export const tooHeavyEnding = '.too-heavy';

/** Brings the pictures of a plugin that an earlier version of the program installed to what is installed now. */
export async function mendInstalledPictures(manifest: PluginManifest, installPath: string): Promise<void> {
  const pictures = collectDeclaredPluginFiles(manifest).filter(({ kind }) =>
    ['icons', 'images', 'svgs'].includes(kind),
  );
  for (const picture of pictures) {
    const path = join(installPath, picture.relPath);
    const bytes = await readFile(path).catch(() => undefined);
    if (!bytes) continue;
    try {
      assertFewPixels(bytes);
      const prepared = await preparePluginFileBytes(picture, bytes);
      if (!prepared.equals(bytes)) await replaceFileInBackground(path, prepared);
      const copy = pathForPets(path) === path && (await copyForPets(picture, prepared));
      if (copy) await replaceFileInBackground(path + onPetsEnding, copy);
    } catch (error) {
      if (error instanceof PictureTooHeavy) await rename(path, path + tooHeavyEnding);
    }
  }
}

/** Where a declared file lies in an installed plugin. */
export function resolveDeclaredAssetPath(
  manifest: PluginManifest,
  installPath: string,
  kind: PluginFileKind,
  name: string,
): string {
  const file = collectDeclaredPluginFiles(manifest).find(file => file.kind === kind && file.name === name);
  if (file) return join(resolve(installPath), file.relPath);
  throw new Error(
    kind === 'panel'
      ? `Plugin panel is not declared: ${name}`
      : `Plugin asset is not declared: ${kind}/${name}`,
  );
}
