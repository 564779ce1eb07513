/** Small pictures of pets that aren't installed. */
import { lstat } from 'node:fs/promises';
import type { PetSpriteLayout } from '../../../protocol/atlas';
import { asPixels, maxCodexThumbnailSourceBytes, pictureLibrary } from '../../pets';

const thumbnailSize = { width: 54, height: 58 };
const mostPixels = 50_000_000;

/**
 * Answers a `data:` address, or nothing for an atlas that is too large or changes meanwhile. The atlas is read, and
 * checked by whoever reads it, only once as long as its file stays the same.
 */
export type DrawThumbnail = (
  path: string,
  layout: PetSpriteLayout,
  readAtlas: () => Promise<Buffer>,
) => Promise<string>;

export function createCodexThumbnails(): DrawThumbnail {
  /** Also those that failed: it may take long to find out that an atlas can't be drawn. */
  const drawn = new Map<string, Promise<string>>();

  return async (path, layout, readAtlas) => {
    const key = await versionOf(path, layout);
    const preview = drawn.get(key) ?? draw(readAtlas, layout);
    drawn.set(key, preview);
    const picture = await preview;
    if ((await versionOf(path, layout)) === key) return picture;
    drawn.delete(key);
    return '';
  };
}

async function draw(readAtlas: () => Promise<Buffer>, layout: PetSpriteLayout): Promise<string> {
  const atlas = await readAtlas();
  const picture =
    atlas.length > maxCodexThumbnailSourceBytes ? undefined : await drawFirstFrame(atlas, layout);
  return picture ? `data:image/png;base64,${picture.toString('base64')}` : '';
}

async function versionOf(path: string, layout: PetSpriteLayout): Promise<string> {
  const { ino, size, mtimeNs, ctimeNs } = await lstat(path, { bigint: true });
  return [path, layout.version, ino, size, mtimeNs, ctimeNs].join(':');
}

async function drawFirstFrame(atlas: Buffer, layout: PetSpriteLayout): Promise<Buffer | undefined> {
  const sharp = await pictureLibrary();
  const image = sharp(await asPixels(atlas), { limitInputPixels: mostPixels });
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
