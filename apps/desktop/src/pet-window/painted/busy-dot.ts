/** The light that swells in the dot of a busy pet's badge, over the page's own dot at its dimmest. */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import { busyDot, swing } from '../page';

/** Sharp on screens of double density as well. */
const pixelsPerPixel = 2;

export async function drawBusyDot(folder: string): Promise<string[]> {
  await mkdir(folder, { recursive: true });
  const side = busyDot.size * pixelsPerPixel;
  return Promise.all(
    swing(busyDot.steps).map(async (share, step) => {
      const path = join(folder, `busy-${step}.png`);
      const circle = `<circle cx="${side / 2}" cy="${side / 2}" r="${side / 2}" fill="#fff" fill-opacity="${share}"/>`;
      const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="${side}" height="${side}">${circle}</svg>`;
      await sharp(Buffer.from(drawing)).png().toFile(path);
      return path;
    }),
  );
}
