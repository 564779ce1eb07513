/** Where a pet is drawn in the course of an animation, in a few boxes. */
import type { SpriteSheet } from './sprite-sheet';

export type Box = { x: number; y: number; width: number; height: number };

/** The boxes are as fine as this part of a frame. */
const steps = 48;

/** All frames of these rows of an atlas together, and a step wider on every side. In shares of a frame. */
export function outlineOf(
  sheet: SpriteSheet,
  columns: number,
  rows: number,
  shown: readonly number[],
): Box[] {
  const frame = { width: sheet.width / columns, height: sheet.height / rows };
  const frames = shown.flatMap(row => Array.from({ length: columns }, (_, column) => ({ row, column })));
  const marked = Array.from({ length: steps + 2 }, () => new Uint8Array(steps + 2));
  for (let down = 0; down < steps; down++)
    for (let across = 0; across < steps; across++) {
      const isDrawn = frames.some(({ row, column }) =>
        sheet.isDrawnIn(
          (column + across / steps) * frame.width,
          (row + down / steps) * frame.height,
          frame.width / steps,
          frame.height / steps,
        ),
      );
      if (isDrawn) for (const line of marked.slice(down, down + 3)) line.fill(1, across, across + 3);
    }
  return asBoxes(marked).map(({ x, y, width, height }) => ({
    x: (x - 1) / steps,
    y: (y - 1) / steps,
    width: width / steps,
    height: height / steps,
  }));
}

/** One for each run of marks, together with the rows below that have the same. */
function asBoxes(marked: readonly Uint8Array[]): Box[] {
  const boxes: Box[] = [];
  let above = new Map<string, Box>();
  marked.forEach((line, y) => {
    const here = new Map<string, Box>();
    for (let x = line.indexOf(1); x >= 0; ) {
      const gap = line.indexOf(0, x);
      const end = gap < 0 ? line.length : gap;
      const run = `${x}-${end}`;
      const box = above.get(run) ?? { x, y, width: end - x, height: 0 };
      if (box.height === 0) boxes.push(box);
      box.height++;
      here.set(run, box);
      x = line.indexOf(1, end);
    }
    above = here;
  });
  return boxes;
}

/** As far beside what is drawn as an outline reaches: a click there must find the pet, since what lies below doesn't get it. */
export function belongsToDrawn(
  sheet: SpriteSheet,
  { columns, rows }: { columns: number; rows: number },
  x: number,
  y: number,
): boolean {
  const across = (2 * sheet.width) / columns / steps;
  const down = (2 * sheet.height) / rows / steps;
  return sheet.isDrawnIn(x - across, y - down, 2 * across + 1, 2 * down + 1);
}
