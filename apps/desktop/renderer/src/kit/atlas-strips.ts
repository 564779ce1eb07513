/**
 * Cuts the few frames that a preview shows out of its atlas. A whole atlas takes 14 MB in memory, and a page that
 * shrinks it at every frame draws it badly; a strip is small, and was shrunk once and well.
 */
import type { SpriteFrameSelection } from './sprites';

export interface Box {
  width: number;
  height: number;
}

/** Fills the canvas with the frames side by side. Fails when the atlas doesn't load. */
export async function drawStrip(
  canvas: HTMLCanvasElement,
  src: string,
  { atlasColumns, atlasRows, row, frameColumns }: SpriteFrameSelection,
  box: Box,
): Promise<void> {
  const atlas = await takeAtlas(src);
  const cell = { width: atlas.naturalWidth / atlasColumns, height: atlas.naturalHeight / atlasRows };
  // Twice the size on the page serves dense displays too.
  const shrink = Math.min(1, (2 * box.width) / cell.width);
  const width = Math.round(cell.width * shrink);
  const height = Math.round(cell.height * shrink);
  canvas.width = width * frameColumns.length;
  canvas.height = height;
  const pen = canvas.getContext('2d') as CanvasRenderingContext2D;
  pen.imageSmoothingQuality = 'medium';
  frameColumns.forEach((column, at) => {
    const from = [column * cell.width, row * cell.height, cell.width, cell.height] as const;
    pen.drawImage(atlas, ...from, at * width, 0, width, height);
  });
}

/** Atlases that are being cut. One that several previews show at once is loaded once. */
const atlases = new Map<string, Promise<HTMLImageElement>>();
const keptMs = 2000;

/** They decode one after another, so that the page stays quick while a gallery fills. */
let lastDecoded: Promise<unknown> = Promise.resolve();

function takeAtlas(src: string): Promise<HTMLImageElement> {
  const known = atlases.get(src);
  if (known) return known;
  const image = new Image();
  image.src = src;
  const decoded = lastDecoded.then(() => image.decode()).then(() => image);
  lastDecoded = decoded.catch(() => {});
  atlases.set(src, decoded);
  lastDecoded.then(() => setTimeout(() => atlases.delete(src), keptMs));
  return decoded;
}
