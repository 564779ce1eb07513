/** A plugin's courier as its window shows it. Its strip is cut once and stays cut until the program's next start. */
import { rm } from 'node:fs/promises';
import { outlineOf } from '../../../../protocol/outline';
import { createSpriteSheet } from '../../../../protocol/sprite-sheet';
import { readRegularFile } from '../../../files';
import { cutPicture } from '../../../pet-window';
import type { Rect, Size } from '../../../platform';
import type { CourierSprite } from '../../capabilities';
import { pluginFileKinds } from '../../package';

export interface CourierPictures extends Size {
  frames: readonly string[];
  frameMs: number;
  /** Where it is drawn, from its corner. */
  outline: readonly Rect[];
}

const usualScale = 0.5;

/** None is higher than this. */
export function createCourierPictures(folder: string, highest: number) {
  // Shared by all calls: the first one starts the removal, and the others await that same promise.
  // A second removal would take away frames that an earlier call has cut and whose files a window
  // may still show.
  let emptied: Promise<void> | undefined;

  return async (sprite: CourierSprite): Promise<CourierPictures> => {
    emptied ??= rm(folder, { recursive: true, force: true });
    await emptied;
    const strip = await readRegularFile(sprite.path, size => size <= pluginFileKinds.sprites.maxBytes);
    if (!strip) throw new Error('Delivery courier is missing or too large.');
    const { frameWidth, frameHeight, frames, durationMs } = sprite;
    const cut = await cutPicture(strip, { columns: frames, rows: 1, firstRow: 0 }, folder);
    // The smaller factor wins, and width and height share it, so the proportions stay. With
    // `highest` at 80, a frame 200 high gets min(0.5, 0.4) and is drawn 80 high; one 100 high gets
    // 0.5 and is drawn 50 high.
    const scale = Math.min(usualScale, highest / frameHeight);
    const [width, height] = [Math.round(frameWidth * scale), Math.round(frameHeight * scale)];
    const drawn = createSpriteSheet(await cut.drawnPixels());
    // The outline is scaled by the rounded size, so it fits what is drawn. `durationMs` is for the
    // whole strip: 8 frames in 1200 ms stay 150 ms each.
    return {
      width,
      height,
      frames: await cut.filesOf(0, 0, frames),
      frameMs: durationMs / frames,
      outline: outlineOf(drawn, frames, 1, [0]).map(box => ({
        x: box.x * width,
        y: box.y * height,
        width: box.width * width,
        height: box.height * height,
      })),
    };
  };
}
