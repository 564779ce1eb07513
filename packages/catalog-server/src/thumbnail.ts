import sharp from 'sharp';

const frame = { width: 192, height: 208 };

/** The pet at rest: version 2 atlases have a frame for it. */
export function drawThumbnail(atlas: Buffer, version: 1 | 2): Promise<Buffer> {
  return sharp(atlas)
    .extract({ ...frame, left: version === 2 ? 6 * frame.width : 0, top: 0 })
    .webp()
    .toBuffer();
}
