/** Small pictures of pets that aren't installed, drawn once as long as their atlas stays the same. */
import { lstat } from 'node:fs/promises';
import type { PetSpriteLayout } from '../../../protocol/atlas';
import { maxCodexThumbnailSourceBytes } from '../../pets';

const thumbnailSize = { width: 54, height: 58 };
const mostPixels = 50_000_000;

/** Draws a `data:` address, or nothing for an atlas that is too large or changes meanwhile. */
export type DrawThumbnail = (path: string, layout: PetSpriteLayout, atlas: Buffer) => Promise<string>;

export function createCodexThumbnails(): DrawThumbnail {
  const drawn = new Map<string, string>();

  return async (path, layout, atlas) => {
    const version = await versionOf(path);
    if (!version || atlas.length > maxCodexThumbnailSourceBytes) return '';
    const key = `${path}:v${layout.version}:${version}`;
    const known = drawn.get(key);
    if (known !== undefined) return known;

    const picture = await drawFirstFrame(atlas, layout);
    if (!picture || (await versionOf(path)) !== version) return '';
    const preview = `data:image/png;base64,${picture.toString('base64')}`;
    drawn.set(key, preview);
    return preview;
  };
}

async function versionOf(path: string): Promise<string | undefined> {
  const stats = await lstat(path);
  const fits = stats.isFile() && stats.size > 0 && stats.size <= maxCodexThumbnailSourceBytes;
  return fits ? `${stats.size}:${stats.mtimeMs}` : undefined;
}

async function drawFirstFrame(atlas: Buffer, layout: PetSpriteLayout): Promise<Buffer | undefined> {
  // Loaded with the first picture: the library is large, and most runs never look at these pets.
  const { default: sharp } = await import('sharp');
  const image = sharp(atlas, { limitInputPixels: mostPixels });
  const { width, height } = await image.metadata();
  if (!width || !height) return undefined;
  return image
    .extract({
      left: (layout.neutralPose?.column ?? 0) * layout.frameWidth,
      top: 0,
      width: Math.min(layout.frameWidth, width),
      height: Math.min(layout.frameHeight, height),
    })
    .resize({ ...thumbnailSize, fit: 'fill' })
    .png()
    .toBuffer();
}
