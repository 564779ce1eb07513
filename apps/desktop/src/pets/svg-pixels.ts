import { execFile } from 'node:child_process';
import { countPixels, mostPicturePixels, PictureTooHeavy } from '@burrowly/pet-package';
import { inTurn } from '../files';
import { type DrawingLimits, drawingProcess, megabytesOfAtlas } from './drawing-process';

const mostPixels = 50_000_000;
const mostPictureBytes = 64 * 1024 * 1024;

/** WebP, PNG, JPEG, GIF, TIFF and AVIF, by their first bytes: a file's name may say anything. */
export const isMadeOfPixels = (atlas: Uint8Array): boolean =>
  /^(?:RIFF.{4}WEBP|\x89PNG|\xff\xd8\xff|GIF8|II\*\0|MM\0\*|.{4}ftyp)/s.test(
    Buffer.from(atlas.subarray(0, 12)).toString('latin1'),
  );

/**
 * A pet with a soft shadow in each of its frames takes one, others next to nothing. Whoever draws waits meanwhile. The same work
 * takes a busy computer longer, so whoever was let in has twice the time from then on.
 */
export const secondsToJudge = 4;

/** An SVG atlas as a picture of pixels; one that is made of them as it is. */
export const asPixels = async (atlas: Uint8Array, seconds = 2 * secondsToJudge): Promise<Uint8Array> =>
  isMadeOfPixels(atlas)
    ? atlas
    : draw(atlas, drawWhole(seconds), { seconds: 1.5 * seconds, megabytes: megabytesOfAtlas });

/** For what is small in the end. It takes a tenth of one, for photographs half. */
const secondsForSmall = 3;

/**
 * A drawing that shows the same, and costs nothing to draw: one picture, whose longer side has so many pixels. It takes the
 * other's room on a page.
 */
export async function asOnePicture(svg: string, side: number): Promise<string> {
  const answer = await draw(Buffer.from(svg), drawSmall(side), { seconds: secondsForSmall, megabytes: 60 });
  const { width, height, picture } = JSON.parse(answer.toString());
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}"><image width="${width}" height="${height}" href="data:image/webp;base64,${picture}"></image></svg>`;
}

/**
 * What is made of pixels, with no more of them than this on its longer side, and `most` in all its frames, moving as before.
 * Smaller ones stay as they are: a page takes four bytes for each, however small it shows the picture.
 */
export async function asSmallPicture(
  picture: Uint8Array,
  side: number,
  most = mostPicturePixels,
): Promise<Uint8Array> {
  if (countPixels(picture) <= Math.min(side ** 2, most)) return picture;
  const small = await draw(picture, shrink(side, most), {
    seconds: secondsForSmall,
    megabytes: megabytesOfAtlas,
  });
  // It may have many frames, none of which is large.
  return countPixels(small) < countPixels(picture) ? small : picture;
}

const shrink = (side: number, most: number) => `
  import sharp from 'sharp';
  import { buffer } from 'node:stream/consumers';
  const bytes = await buffer(process.stdin);
  const { pages = 1 } = await sharp(bytes, { limitInputPixels: false }).metadata();
  // A still one is decoded as small as it is needed, which takes less memory.
  const picture = sharp(bytes, { animated: pages > 1, failOn: 'none', limitInputPixels: ${mostPixels} });
  const side = Math.max(Math.min(${side}, Math.floor(Math.sqrt(${most} / pages))), 1);
  const room = { width: side, height: side, fit: 'inside', withoutEnlargement: true };
  picture.rotate().resize(room).pipe(process.stdout);`;

/**
 * How fast the work grows with the size tells how long the whole takes, before it does. From a quarter that holds to within a
 * third, for blurs, noise, masks, shadows and thousands of lines. From an eighth it only tells what would take far too long.
 */
const drawWhole = (seconds: number) => `
  import sharp from 'sharp';
  import { buffer } from 'node:stream/consumers';
  const svg = await buffer(process.stdin);
  let last = await workFor(1 / 16);
  for (const [halvings, most] of [[3, ${3 * seconds}], [2, ${seconds}]]) {
    const work = await workFor(0.5 ** halvings);
    if (1.4 * work * (work / last) ** halvings > most) process.exit(1);
    last = work;
  }
  sharp(svg, { limitInputPixels: ${mostPixels} }).png({ compressionLevel: 1 }).pipe(process.stdout);

  async function workFor(scale) {
    const before = process.cpuUsage();
    await sharp(svg, { density: 72 * scale }).raw().toBuffer();
    const { user, system } = process.cpuUsage(before);
    return (user + system) / 1e6;
  }`;

/** An SVG is drawn as dense as it takes, 72 being its own size. */
const drawSmall = (side: number) => `
  import sharp from 'sharp';
  import { buffer } from 'node:stream/consumers';
  const svg = await buffer(process.stdin);
  const { width, height } = await sharp(svg, { limitInputPixels: false }).metadata();
  const density = Math.min(Math.max((72 * ${side}) / Math.max(width, height), 1), 100_000);
  const picture = await sharp(svg, { density, limitInputPixels: ${mostPixels} })
    .resize({ width: ${side}, height: ${side}, fit: 'inside' }).webp({ quality: 90 }).toBuffer();
  process.stdout.write(JSON.stringify({ width, height, picture: picture.toString('base64') }));`;

/** One at a time: each takes up to 160 MB, and strangers may send dozens. */
const draw = (picture: Uint8Array, script: string, limits: DrawingLimits): Promise<Buffer> =>
  inTurn('draw pictures', () => drawNow(picture, script, limits));

function drawNow(picture: Uint8Array, script: string, limits: DrawingLimits): Promise<Buffer> {
  const { command, args, ...place } = drawingProcess(script, limits);
  return new Promise((resolve, reject) => {
    const options = { ...place, encoding: 'buffer', maxBuffer: mostPictureBytes } as const;
    const child = execFile(command, args, options, (cause, pixels) => {
      const what = isMadeOfPixels(picture) ? 'The picture' : 'SVG spritesheet';
      if (cause) reject(new PictureTooHeavy(`${what} is too heavy to draw.`, { cause }));
      else resolve(pixels);
    });
    // It may be gone before it has read everything.
    child.stdin?.on('error', () => {}).end(picture);
  });
}
