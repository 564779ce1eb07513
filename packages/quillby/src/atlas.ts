/** Which pose stands in which cell of an atlas, and the atlas itself. */

import { frame, type Part, type Species } from './figure';
import { framesOf } from './motion';
import type { Outfit } from './outfits';
import { portrait } from './portrait';
import { atRest, mirrored, type Pose } from './pose';
import { type Box, image, rasterize } from './render';
import { gaze, type Scene, type State, scenes } from './scenes';

/**
 * An animation can have at most this many frames, as each takes one column of its row.
 */
export const columns = 8;

/** Nine animations and two rows of looks. */
export const rows = 11;

export type Cell = { row: number; column: number; pose: Pose; props: readonly Part[] };

/** The rows of an atlas from the top. */
export const states = Object.keys(scenes) as State[];

/**
 * The order of the keys in `scenes` decides the row of each animation. A scene of the species' own
 * replaces the shared one entirely, props included.
 */
export function cellsOf(species: Species): Cell[] {
  const animated = states.flatMap((state, row) => {
    const scene: Scene = species.scenes?.[state] ?? scenes[state];
    const poses = framesOf(species, scene);
    // Both directions of a run can share one scene, as the gaits do, so the left one gets its
    // direction here.
    const facing = state === 'running-left' ? poses.map(mirrored) : poses;
    return facing.map((pose, column) => ({ row, column, pose, props: scene.props ?? [] }));
  });
  const own = species.manner ?? ((pose: Pose) => pose);
  // The pose at rest takes the seventh cell of the top row, so the animation there may fill only
  // the six before it.
  const still = { row: 0, column: 6, pose: own(atRest), props: [] };
  const looks = Array.from({ length: 16 }, (_, index) => ({
    row: 9 + Math.floor(index / columns),
    column: index % columns,
    pose: own(gaze(index)),
    props: [],
  }));
  return [...animated, still, ...looks];
}

const whole: Box = { left: 0, top: 0, ...frame };

export const renderCell = (species: Species, { pose, props }: Cell, outfit?: Outfit): Promise<Buffer> =>
  rasterize(portrait(species, { pose, props, outfit }), whole, frame.width, frame.height);

/**
 * The cells are drawn at the same time and may finish in any order, since each writes only to its
 * own rectangle. Cells without a pose keep the zeros of the new buffer and stay transparent.
 */
export async function renderAtlas(species: Species, outfit?: Outfit): Promise<Buffer> {
  const [width, height] = [columns * frame.width, rows * frame.height];
  const pixels = Buffer.alloc(width * height * 4);
  await Promise.all(
    cellsOf(species).map(async cell => {
      const drawn = await renderCell(species, cell, outfit);
      for (let y = 0; y < frame.height; y++) {
        // Where line y of the cell begins in the atlas, in bytes. The cell in row 0, column 1
        // starts at 192 * 4 = 768.
        const start = ((cell.row * frame.height + y) * width + cell.column * frame.width) * 4;
        drawn.copy(pixels, start, y * frame.width * 4, (y + 1) * frame.width * 4);
      }
    }),
  );
  // A third smaller than without a loss, and no channel is off by more than 4 of 255.
  return image(pixels, width, height).webp({ nearLossless: true, quality: 40, effort: 6 }).toBuffer();
}
