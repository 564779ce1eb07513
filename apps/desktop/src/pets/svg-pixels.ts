import { execFile } from 'node:child_process';
import { fileURLToPath } from 'node:url';

const mostPixels = 50_000_000;
const longestDrawingMs = 30_000;
const mostPictureBytes = 64 * 1024 * 1024;

/** WebP, PNG, JPEG, GIF, TIFF and AVIF, by their first bytes: a file's name may say anything. */
export const isMadeOfPixels = (atlas: Uint8Array): boolean =>
  /^(?:RIFF.{4}WEBP|\x89PNG|\xff\xd8\xff|GIF8|II\*\0|MM\0\*|.{4}ftyp)/s.test(
    Buffer.from(atlas.subarray(0, 12)).toString('latin1'),
  );

/**
 * An SVG atlas as a picture of pixels; one that is made of them as it is. A few filters keep a computer drawing for days, and
 * a thread that draws can't be stopped: it would hold up all work with files, and even the program's end. So this
 * happens in a process of its own.
 */
export async function asPixels(atlas: Uint8Array, withinMs = longestDrawingMs): Promise<Uint8Array> {
  return isMadeOfPixels(atlas) ? atlas : drawInTime(atlas, withinMs);
}

/** Ends itself, so that it doesn't outlive the program either. */
const drawing = (withinMs: number) => `
  import sharp from 'sharp';
  setTimeout(() => process.kill(process.pid, 'SIGKILL'), ${withinMs}).unref();
  const picture = sharp({ limitInputPixels: ${mostPixels} }).png({ compressionLevel: 1 });
  process.stdin.pipe(picture).pipe(process.stdout);`;

function drawInTime(svg: Uint8Array, withinMs: number): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const child = execFile(
      process.execPath,
      ['--input-type=module', '--eval', drawing(withinMs)],
      // Its packages are found from there.
      { cwd: fileURLToPath(new URL('.', import.meta.url)), encoding: 'buffer', maxBuffer: mostPictureBytes },
      (cause, picture) => {
        if (cause) reject(new Error('SVG spritesheet could not be drawn in time.', { cause }));
        else resolve(picture);
      },
    );
    // It may be gone before it has read everything.
    child.stdin?.on('error', () => {}).end(svg);
  });
}
