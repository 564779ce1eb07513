import type { PluginSpriteLayout } from '../../../protocol/plugins';

/** Of the largest strip that a manifest can declare. */
const mostPixels = 16 * 512 * 512;

/** Whether the bytes are a WebP picture in which exactly these frames stand side by side. */
export async function isSpriteStrip(
  bytes: Buffer,
  { frameWidth, frameHeight, frames }: PluginSpriteLayout,
): Promise<boolean> {
  // A drawing would be read whole for its size, whatever memory that takes.
  if (!/^RIFF.{4}WEBP/s.test(bytes.toString('latin1', 0, 12))) return false;
  const { default: sharp } = await import('sharp');
  const picture = await sharp(bytes, { limitInputPixels: mostPixels })
    .metadata()
    .catch(() => undefined);
  return picture?.width === frameWidth * frames && picture.height === frameHeight;
}
