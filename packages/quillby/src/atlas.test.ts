/*
 * Checks each listed atlas as it lies on disk, and then the default pet's atlas more closely. The
 * cells that the rig lists say where a picture must be, and the decoded pixels are measured
 * against that. Each group reads its atlas in a before hook, so the variable is filled when a test
 * runs but not yet while the tests are being declared. The measuring functions work on copies of
 * single cells, four bytes to a pixel. The test about dozing needs no picture, as it looks at
 * poses alone.
 */
import assert from 'node:assert/strict';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { before, describe, test } from 'node:test';
import sharp from 'sharp';
import { cellsOf, columns, renderCell, rows, states } from './atlas';
import { atlasFiles } from './atlas-files';
import { frame } from './figure';
import { type State, scenes } from './scenes';

const repository = join(import.meta.dirname, '../../..');
const { width, height } = frame;

/** Straight RGBA bytes of one cell. */
type CellPixels = Buffer;

/**
 * Clears the colour of fully transparent pixels, so that comparing frames or searching for a
 * colour finds only what can be seen. The steps of four bytes rely on an alpha channel, which the
 * layout test asserts.
 */
async function readAtlas(path: string) {
  const file = await readFile(join(repository, path));
  const { data, info } = await sharp(file).raw().toBuffer({ resolveWithObject: true });
  // Encoders put what they like into pixels that nobody sees.
  for (let at = 0; at < data.length; at += 4) if (data[at + 3] === 0) data.fill(0, at, at + 3);
  const cell = (row: number, column: number): CellPixels => {
    const pixels = Buffer.alloc(width * height * 4);
    for (let y = 0; y < height; y++) {
      // A cell's lines lie a whole atlas width apart. With 1536 pixels to a line, the cell in row
      // 1, column 2 starts at (208 * 1536 + 2 * 192) * 4 = byte 1279488.
      const start = ((row * height + y) * info.width + column * width) * 4;
      data.copy(pixels, y * width * 4, start, start + width * 4);
    }
    return pixels;
  };
  return { bytes: file.length, info, cell };
}

/**
 * Even the faintest edge pixel counts, as any alpha above 0 will do.
 */
const covers = (cell: CellPixels, x: number, y: number): boolean => cell[(y * width + x) * 4 + 3]! > 0;

function extent(cell: CellPixels) {
  const [xs, ys]: [number[], number[]] = [[], []];
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++)
      if (covers(cell, x, y)) {
        xs.push(x);
        ys.push(y);
      }
  // An empty list keeps the starting values, so an empty cell has left 999 and right -1. Callers
  // must look at `empty` before they trust the edges.
  const range = (values: number[]): [number, number] =>
    values.reduce(([low, high], value) => [Math.min(low, value), Math.max(high, value)], [999, -1]);
  const [[left, right], [top, bottom]] = [range(xs), range(ys)];
  return { left, right, top, bottom, empty: xs.length === 0, pixels: xs.length };
}

/** Pixels that can be reached from the first one without crossing a gap. */
function connectedPixels(cell: CellPixels): number {
  const seen = new Uint8Array(width * height);
  // The array of marks only lends its length here; the search itself looks at the alpha bytes of
  // the cell. It needs at least one visible pixel, or the index is -1.
  const first = seen.findIndex((_, at) => cell[at * 4 + 3]! > 0);
  const open = [first];
  seen[first] = 1;
  let count = 0;
  for (let at = open.pop(); at !== undefined; at = open.pop()) {
    count++;
    // Pixels that touch only at a corner don't count as connected. A step sideways from the edge
    // of a line would land on the neighbouring line, which the margin of two pixels, asserted
    // before this is called, rules out.
    for (const next of [at - 1, at + 1, at - width, at + width])
      if (next >= 0 && next < seen.length && !seen[next] && cell[next * 4 + 3]! > 0) {
        // Marked when it is put on the stack, not when it is taken off, or a pixel with several
        // neighbours would be counted more than once.
        seen[next] = 1;
        open.push(next);
      }
  }
  return count;
}

/** The mean place of the bytes' pixels that pass. */
function middleOf(passes: (at: number, y: number) => boolean): [x: number, y: number] {
  let [sumX, sumY, count] = [0, 0, 0];
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++)
      if (passes((y * width + x) * 4, y)) {
        sumX += x;
        sumY += y;
        count++;
      }
  // If no pixel passes, this is 0 / 0, and the NaN fails every comparison that the tests make with
  // it.
  return [sumX / count, sumY / count];
}

test('nobody seems to doze at rest, where each frame stands for nearly a second', () => {
  for (const { path, species } of atlasFiles)
    for (const { row, column, pose } of cellsOf(species))
      if (states[row] === 'idle' && Math.min(...pose.lids) < 0.5)
        assert.ok(
          pose.squint > 0.5 && pose.mouth > 0.2,
          `${path}: closed eyes that don't laugh in ${column}`,
        );
});

for (const { path, species } of atlasFiles)
  describe(path, () => {
    let atlas: Awaited<ReturnType<typeof readAtlas>>;
    before(async () => {
      atlas = await readAtlas(path);
    });

    test('has the layout, transparency and a size to ship', () => {
      const { info, bytes } = atlas;
      assert.deepEqual([info.width, info.height, info.channels], [columns * width, rows * height, 4]);
      assert.ok(bytes < 1_500_000, `${bytes} bytes`);
    });

    test('every pose is one whole figure that stands on the common ground', () => {
      // Later lookups use the same key of row and column. A cell that isn't in this map has to be
      // empty.
      const drawn = new Map(cellsOf(species).map(cell => [`${cell.row}:${cell.column}`, cell]));
      const feet = new Set<number>();
      for (let row = 0; row < rows; row++)
        for (let column = 0; column < columns; column++) {
          const place = `${states[row] ?? 'gaze'}, column ${column}`;
          const pixels = atlas.cell(row, column);
          const { left, right, top, bottom, empty, pixels: count } = extent(pixels);
          const cell = drawn.get(`${row}:${column}`);
          // The loops visit all 88 cells, so this catches a picture in a cell without a pose as
          // well as a pose without a picture.
          assert.equal(empty, !cell, place);
          if (!cell) continue;
          // Two clear pixels are needed on each side: a right edge at 189 leaves 192 - 1 - 189 = 2
          // and passes, while 190 fails.
          assert.ok(Math.min(left, top, width - 1 - right, height - 1 - bottom) >= 2, `${place} is cut off`);
          assert.equal(connectedPixels(pixels), count, `${place} has stray pixels`);
          // Only poses that aren't lifted tell where the ground is. They must all end in the same
          // pixel row, and a species that is lifted in every pose leaves the set empty.
          if (cell.pose.lift === 0) feet.add(bottom);
        }
      // A cloud has no feet.
      assert.ok(feet.size <= 1, `feet end in rows ${[...feet]}`);
    });
  });

describe('Quillby', () => {
  const [{ path, species }] = atlasFiles as [(typeof atlasFiles)[0]];
  let atlas: Awaited<ReturnType<typeof readAtlas>>;
  before(async () => {
    atlas = await readAtlas(path);
  });

  for (const state of ['idle', 'running-right', 'running-left', 'waiting', 'running', 'review'] as State[])
    test(`${state} goes round without a jump`, () => {
      const { frames } = scenes[state];
      const cells = Array.from({ length: frames }, (_, frame) => atlas.cell(states.indexOf(state), frame));
      const steps = cells.map((cell, index) => {
        // The remainder leads from the last frame back to the first, so the last step is the one
        // that closes the loop.
        const next = cells[(index + 1) % frames]!;
        return cell.reduce((sum, value, at) => sum + Math.abs(value - next[at]!), 0);
      });
      // Taken out of the list first, so that the closing step isn't measured against itself. If
      // the largest other step is 100000, it may be up to 120000.
      const last = steps.pop()!;
      assert.ok(last <= Math.max(...steps) * 1.2, `last step ${last}, others ${steps}`);
    });

  test('a planted foot moves back as fast as the pet moves on', () => {
    const contact = (column: number): number => {
      const cell = atlas.cell(states.indexOf('running-right'), column);
      const { bottom } = extent(cell);
      // The mean x of what is visible in the lowest three pixel rows, which stands for the place
      // where the foot touches the ground.
      return middleOf((at, y) => y > bottom - 3 && cell[at + 3]! > 0)[0];
    };
    for (const [from, to] of [
      [0, 1],
      [1, 2],
      [4, 5],
      [5, 6],
    ] as const) {
      // The pet runs to the right while its cell stays put, so a planted foot slides to the left
      // and the difference is positive. Anything between 17 and 23 pixels passes.
      const step = contact(from) - contact(to);
      assert.ok(Math.abs(step - 20) < 3, `frame ${from} to ${to}: ${step} pixels`);
    }
  });

  test('looks in sixteen directions with head and eyes, clockwise from straight up', () => {
    const [nose, pupil] = [
      [0x4b, 0x28, 0x46],
      [0x2a, 0x17, 0x38],
    ].map(colour => {
      const places = Array.from({ length: 16 }, (_, index) => {
        const cell = atlas.cell(9 + Math.floor(index / 8), index % 8);
        // Each channel may be off by up to 5. Cleared transparent pixels are black and too far
        // from both colours to match.
        return middleOf(at => colour.every((value, part) => Math.abs(cell[at + part]! - value) < 6));
      });
      // The mean over all sixteen looks serves as the centre, so no fixed place of the face has to
      // be known here.
      const centre = [0, 1].map(axis => places.reduce((sum, place) => sum + place[axis]!, 0) / 16);
      return places.map(([x, y]) => [x - centre[0]!, y - centre[1]!] as const);
    });
    for (let index = 0; index < 16; index++) {
      const [x, y] = nose![index]!;
      // y grows downwards, so with these arguments straight up is 0 degrees and right is 90.
      const angle = (Math.atan2(x, -y) / Math.PI) * 180;
      // Brings the difference into the range from -180 to 180. Look 15 should point to 337.5
      // degrees; a measured -20 gives (-20 - 337.5 + 540) % 360 - 180 = 2.5.
      const off = ((angle - index * 22.5 + 540) % 360) - 180;
      assert.ok(Math.abs(off) < 8, `the nose of look ${index} points ${angle.toFixed()} degrees from up`);
      const [eyeX, eyeY] = pupil![index]!;
      // How far the pupils move in the direction of the nose. A nose at (0, -10) and pupils at (2,
      // -7) give 70 / 10 = 7.
      const along = (eyeX * x + eyeY * y) / Math.hypot(x, y);
      assert.ok(along > 6, `the eyes of look ${index} go only ${along.toFixed(1)} pixels with the nose`);
    }
  });

  test('the committed atlas is what the rig draws', async () => {
    for (const row of [4, 8, 10]) {
      const cell = cellsOf(species).find(one => one.row === row)!;
      const drawn = await renderCell(species, cell);
      const saved = atlas.cell(cell.row, cell.column);
      // Weighs a colour by how opaque its pixel is drawn, while alpha itself counts in full. Red
      // that is off by 40 at an alpha of 25 counts as 3.9 and still passes.
      const seen = (at: number): number => (at % 4 === 3 ? 1 : drawn[at | 3]! / 255);
      const off = drawn.reduce(
        (most, value, at) => Math.max(most, Math.abs(value - saved[at]!) * seen(at)),
        0,
      );
      assert.ok(off <= 4, `row ${row}: run \`npm run art\``);
    }
  });
});
