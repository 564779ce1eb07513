/** From drawings to pixels. */
import sharp, { type Sharp } from 'sharp';

export type Box = { left: number; top: number; width: number; height: number };

/** Drawn this many times larger and then averaged, so that neighbouring shapes meet without seams. */
const finer = 4;

/** What the box shows of a drawing, as straight RGBA bytes. */
export async function rasterize(markup: string, box: Box, width: number, height: number): Promise<Buffer> {
  const view = `${box.left} ${box.top} ${box.width} ${box.height}`;
  const size = `width="${width * finer}" height="${height * finer}"`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size} viewBox="${view}">${markup}</svg>`;
  const fine = await sharp(Buffer.from(svg)).ensureAlpha().raw().toBuffer();
  const pixels = Buffer.alloc(width * height * 4);
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) average(fine, width, x, y, pixels, (y * width + x) * 4);
  return pixels;
}

/** The mean colour of a block, each pixel counting as far as it covers. */
function average(fine: Buffer, width: number, x: number, y: number, pixels: Buffer, at: number): void {
  let [red, green, blue, alpha] = [0, 0, 0, 0];
  for (let row = 0; row < finer; row++) {
    const start = ((y * finer + row) * width + x) * finer * 4;
    for (let byte = start; byte < start + finer * 4; byte += 4) {
      const weight = fine[byte + 3]!;
      red += fine[byte]! * weight;
      green += fine[byte + 1]! * weight;
      blue += fine[byte + 2]! * weight;
      alpha += weight;
    }
  }
  if (alpha === 0) return;
  pixels[at] = Math.round(red / alpha);
  pixels[at + 1] = Math.round(green / alpha);
  pixels[at + 2] = Math.round(blue / alpha);
  pixels[at + 3] = Math.round(alpha / finer ** 2);
}

export const image = (pixels: Buffer, width: number, height: number): Sharp =>
  sharp(pixels, { raw: { width, height, channels: 4 } });
