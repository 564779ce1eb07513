/** The light that swells in the dot of a busy pet's badge, over the page's own dot at its dimmest. */
import { busyDot, swing } from '../page';
import { cutPicture } from './cut-picture';

const side = busyDot.size;

export async function drawBusyDot(folder: string): Promise<string[]> {
  const circles = swing(busyDot.steps).map(
    (share, step) =>
      `<circle cx="${(step + 0.5) * side}" cy="${side / 2}" r="${side / 2}" fill="#fff" fill-opacity="${share}"/>`,
  );
  const strip = `<svg xmlns="http://www.w3.org/2000/svg" width="${circles.length * side}" height="${side}">${circles.join('')}</svg>`;
  const cuts = { columns: circles.length, rows: 1, firstRow: 0 };
  const frames = await cutPicture(Buffer.from(strip), cuts, folder);
  return frames.filesOf(0, 0, circles.length);
}
