/** Waits for a colour on the screen, faster than a screenshot could. */
import { setTimeout as sleep } from 'node:timers/promises';
import { answerTo, xConnection } from '../src/platform/gtk/x-connection';

const wholePixmap = 2;
const allPlanes = 0xffffffff;

/** `colour` is `rrggbb`. */
export const pixelOnScreen = (x: number, y: number, colour: string): Promise<void> =>
  pixelThat(x, y, seen => seen === colour);

export async function pixelThat(x: number, y: number, fits: (colour: string) => boolean): Promise<void> {
  const { client, root } = await xConnection();
  for (;;) {
    const { data } = await answerTo<{ data: Buffer }>(reply =>
      client.GetImage(wholePixmap, root, x, y, 1, 1, allPlanes, reply),
    );
    if (fits(data.readUIntLE(0, 3).toString(16).padStart(6, '0'))) return;
    await sleep(1);
  }
}
