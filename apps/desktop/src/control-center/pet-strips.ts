/** Cuts the frames that a page shows out of their atlas, so that the page needn't hold the whole. */
import sharp from 'sharp';
import { type PetStrip, parsePetStripUrl } from '../../protocol/pet-strip';
import type { SchemeRequest, SchemeResponse } from '../platform';

/** As long as the page may keep an atlas. */
const keptMs = 60_000;
/**
 * sharp refuses an atlas with more pixels than this, which bounds the memory that decoding takes.
 */
const mostPixels = 50_000_000;

export function createPetStrips(readAtlas: (url: string) => Promise<Uint8Array>) {
  /** Oldest first. */
  const recent = new Map<string, { at: number; strip: Promise<Buffer> }>();

  function cutOnce(url: string, wanted: PetStrip): Promise<Buffer> {
    const now = Date.now();
    // Entries keep their place and time when they are used again, so the order of insertion is the
    // order of age, and the first young one ends the search.
    for (const [other, { at }] of recent) {
      if (now - at < keptMs) break;
      recent.delete(other);
    }
    const known = recent.get(url);
    if (known) return known.strip;
    const strip = readAtlas(wanted.atlas).then(atlas => cut(atlas, wanted));
    // The promise is stored before the work is done, so requests that arrive meanwhile share it. A
    // failed one is removed, so the next request tries again.
    recent.set(url, { at: now, strip });
    strip.catch(() => recent.delete(url));
    return strip;
  }

  return async ({ method, url }: SchemeRequest): Promise<SchemeResponse> => {
    if (method !== 'GET') return { status: 405 };
    const wanted = parsePetStripUrl(url);
    const strip = wanted && (await cutOnce(url, wanted).catch(() => undefined));
    if (!strip) return { status: 404 };
    const headers = { 'Content-Type': 'image/webp', 'Cache-Control': 'private, max-age=60' };
    return { status: 200, headers, body: strip };
  };
}

async function cut(atlas: Uint8Array, strip: PetStrip): Promise<Buffer> {
  const image = sharp(atlas, { limitInputPixels: mostPixels });
  const { width = 0, height = 0 } = await image.metadata();
  // Rounded down, so that the cut stays inside the image: 1000 pixels in 3 columns make frames of
  // 333, and a strip starting at frame 2 begins at 666.
  const frame = { width: Math.floor(width / strip.columns), height: Math.floor(height / strip.rows) };
  return image
    .extract({
      left: strip.first * frame.width,
      top: strip.row * frame.height,
      width: strip.count * frame.width,
      height: frame.height,
    })
    .resize({ width: strip.count * strip.width, height: strip.height, fit: 'fill' })
    .webp({ quality: 92, effort: 0 })
    .toBuffer();
}
