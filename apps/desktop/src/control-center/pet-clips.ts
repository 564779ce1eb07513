/** Makes small moving pictures of the frames that a page shows, so that it needn't hold the whole atlas. */
import { assertFewPixels } from '@burrowly/pet-package';
import { isStillPicture, type PetClip, parsePetClipUrl } from '../../protocol/pet-clip';
import { inTurn } from '../files';
import { asPixels, asSmallPicture, pictureLibrary } from '../pets';
import type { SchemeRequest, SchemeResponse } from '../platform';

/** One screen shows the same pet in several places, and each asks. The page may keep a picture as long. */
const keptMs = 60_000;
const largestAtlas = 2048;
const largestThumbnail = 1500;

export function createPetClips(readAtlas: (url: string) => Promise<Uint8Array>) {
  /** Oldest first. */
  const recent = new Map<string, { at: number; picture: Promise<Buffer> }>();

  function makeOnce(url: string, clip: PetClip): Promise<Buffer> {
    const now = Date.now();
    for (const [other, { at }] of recent) {
      if (now - at < keptMs) break;
      recent.delete(other);
    }
    const known = recent.get(url);
    if (known) return known.picture;
    // Each holds a whole atlas of 14 MB while it is made.
    const picture = inTurn('pet clips', async () => makeClip(await readAtlas(clip.atlas), clip));
    recent.set(url, { at: now, picture });
    picture.catch(() => recent.delete(url));
    return picture;
  }

  return async ({ method, url }: SchemeRequest): Promise<SchemeResponse> => {
    if (method !== 'GET') return { status: 405 };
    const clip = parsePetClipUrl(url);
    const picture = clip && (await makeOnce(url, clip).catch(() => undefined));
    if (!picture) return { status: 404 };
    const headers = { 'Content-Type': 'image/webp', 'Cache-Control': `private, max-age=${keptMs / 1000}` };
    return { status: 200, headers, body: picture };
  };
}

async function makeClip(atlas: Uint8Array, clip: PetClip): Promise<Buffer> {
  const { columns, rows, row, first, count, width, height, durationMs } = clip;
  const sharp = await pictureLibrary();
  const pixels = await asPixels(atlas);
  if (isStillPicture(clip)) {
    assertFewPixels(pixels);
    // A photograph would take 100 MB of this process.
    const image = sharp(await asSmallPicture(pixels, largestThumbnail));
    const room = { width, height, fit: 'inside', withoutEnlargement: true } as const;
    return image.resize(room).webp({ quality: 92 }).toBuffer();
  }
  // An atlas may be twenty times as large as usual.
  const image = sharp(await asSmallPicture(pixels, largestAtlas));
  const whole = await image.metadata();
  const cell = { width: Math.floor(whole.width / columns), height: Math.floor(whole.height / rows) };
  const strip = await image
    .extract({
      left: first * cell.width,
      top: row * cell.height,
      width: count * cell.width,
      height: cell.height,
    })
    .resize({ width: count * width, height, fit: 'fill' })
    .ensureAlpha()
    .raw()
    .toBuffer();
  return sharp(stacked(strip, { count, width, height }), {
    raw: { width, height: count * height, channels: 4, pageHeight: height },
  })
    .webp({ quality: 92, effort: 0, loop: 0, delay: Array(count).fill(Math.round(durationMs / count)) })
    .toBuffer();
}

/** Frames lie side by side in an atlas, and one below the other in a moving picture. */
function stacked(
  strip: Buffer,
  { count, width, height }: Pick<PetClip, 'count' | 'width' | 'height'>,
): Buffer {
  const frames = Buffer.alloc(strip.length);
  const line = width * 4;
  for (let frame = 0; frame < count; frame++)
    for (let y = 0; y < height; y++) {
      const from = (y * count + frame) * line;
      strip.copy(frames, (frame * height + y) * line, from, from + line);
    }
  return frames;
}
