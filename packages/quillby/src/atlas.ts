/** Renders frames and packs them into atlases. */
import sharp from 'sharp';
import { assemble, frame, type Part, posture, type Species, stand } from './figure';
import { framesOf } from './motion';
import type { Outfit } from './outfits';
import { drawing } from './paint';
import { atRest, mirrored, type Pose } from './pose';
import { gaze, type Scene, type State, scenes } from './scenes';

export const columns = 8;
export const rows = 11;

/** Drawn this many times larger and then averaged, so that neighbouring shapes meet without seams. */
const finer = 4;

export type Cell = { row: number; column: number; pose: Pose; props: readonly Part[] };

/** The rows of an atlas from the top. */
export const states = Object.keys(scenes) as State[];

export function cellsOf(species: Species): Cell[] {
  const animated = states.flatMap((state, row) => {
    const scene: Scene = scenes[state];
    const poses = framesOf(species, scene);
    const facing = state === 'running-left' ? poses.map(mirrored) : poses;
    return facing.map((pose, column) => ({ row, column, pose, props: scene.props ?? [] }));
  });
  const own = species.manner ?? ((pose: Pose) => pose);
  const still = { row: 0, column: 6, pose: own(atRest), props: [] };
  const looks = Array.from({ length: 16 }, (_, index) => ({
    row: 9 + Math.floor(index / columns),
    column: index % columns,
    pose: own(gaze(index)),
    props: [],
  }));
  return [...animated, still, ...looks];
}

export function cellDrawing(species: Species, { pose, props }: Cell, outfit?: Outfit): string {
  const worn = Object.entries(species.parts).filter(([name]) => !outfit?.takesOff.includes(name));
  const parts = [...worn.map(([, part]) => part), ...(outfit?.parts ?? []), ...props];
  return drawing(assemble(parts, stand(species, pose)), species.contour, posture(species.build, pose));
}

/** One frame as straight RGBA bytes. */
export async function renderCell(markup: string): Promise<Buffer> {
  const { width, height } = frame;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width * finer}" height="${height * finer}" viewBox="0 0 ${width} ${height}">${markup}</svg>`;
  const fine = await sharp(Buffer.from(svg)).ensureAlpha().raw().toBuffer();
  const cell = Buffer.alloc(width * height * 4);
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) average(fine, x, y, cell, (y * width + x) * 4);
  return cell;
}

function average(fine: Buffer, x: number, y: number, cell: Buffer, at: number): void {
  let [red, green, blue, alpha] = [0, 0, 0, 0];
  for (let row = 0; row < finer; row++) {
    const start = ((y * finer + row) * frame.width * finer + x * finer) * 4;
    for (let byte = start; byte < start + finer * 4; byte += 4) {
      const weight = fine[byte + 3]!;
      red += fine[byte]! * weight;
      green += fine[byte + 1]! * weight;
      blue += fine[byte + 2]! * weight;
      alpha += weight;
    }
  }
  if (alpha === 0) return;
  cell[at] = Math.round(red / alpha);
  cell[at + 1] = Math.round(green / alpha);
  cell[at + 2] = Math.round(blue / alpha);
  cell[at + 3] = Math.round(alpha / finer ** 2);
}

export async function renderAtlas(species: Species, outfit?: Outfit): Promise<Buffer> {
  const pixels = Buffer.alloc(columns * frame.width * rows * frame.height * 4);
  const line = columns * frame.width * 4;
  await Promise.all(
    cellsOf(species).map(async cell => {
      const drawn = await renderCell(cellDrawing(species, cell, outfit));
      for (let y = 0; y < frame.height; y++)
        drawn.copy(
          pixels,
          (cell.row * frame.height + y) * line + cell.column * frame.width * 4,
          y * frame.width * 4,
          (y + 1) * frame.width * 4,
        );
    }),
  );
  return pixels;
}

export function packAtlas(pixels: Buffer): Promise<Buffer> {
  const size = { width: columns * frame.width, height: rows * frame.height, channels: 4 as const };
  return sharp(pixels, { raw: size }).webp({ lossless: true, exact: true, effort: 6 }).toBuffer();
}
