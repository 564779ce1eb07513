/** Cuts atlases into the frames that a window shows beside its page: each a picture file of the pet on its shadow. */
import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import { asPixels } from '../../pets';
import { drawGroundShadow } from '../page';

/** Cells of an atlas, from one on to the right. */
export interface AtlasCells {
  atlas: string;
  columns: number;
  rows: number;
  row: number;
  column: number;
  count: number;
}

export interface AtlasFrames {
  /** Answers their files. An atlas is cut once, and whole: reading it takes as long for one cell as for all. */
  framesOf(cells: AtlasCells): Promise<string[]>;
}

const mostPixels = 50_000_000;

/** The files of each row's cells. */
type CutAtlas = Promise<string[]>[];

export function createAtlasFrames(
  folder: string,
  readAtlas: (url: string) => Promise<Uint8Array>,
): AtlasFrames {
  const atlases = new Map<string, Promise<CutAtlas>>();
  let emptied: Promise<void> | undefined;
  let cuts = 0;

  async function cut({ atlas, columns, rows, row: wanted }: AtlasCells): Promise<CutAtlas> {
    const own = join(folder, `${++cuts}`);
    // The last run has left its own. Not before there is a pet: a second instance comes by here as well.
    emptied ??= rm(folder, { recursive: true, force: true });
    await emptied;
    await mkdir(own, { recursive: true });
    const pixels = await asPixels(await readAtlas(atlas));
    const { data, info } = await sharp(pixels, { limitInputPixels: mostPixels })
      .ensureAlpha()
      .raw()
      .toBuffer({ resolveWithObject: true });
    const cell = { width: Math.floor(info.width / columns), height: Math.floor(info.height / rows) };
    const shadow = await sharp(Buffer.from(drawGroundShadow(cell)))
      .ensureAlpha()
      .raw()
      .toBuffer({ resolveWithObject: true });

    function cutCell(row: number, column: number): Promise<string> {
      const frame = Buffer.alloc(shadow.data.length);
      for (let y = 0; y < cell.height; y++) {
        const from = ((row * cell.height + y) * info.width + column * cell.width) * 4;
        data.copy(frame, y * cell.width * 4, from, from + cell.width * 4);
      }
      layUnder(frame, shadow.data);
      const path = join(own, `${row}-${column}.png`);
      return sharp(frame, { raw: shadow.info })
        .png({ compressionLevel: 1 })
        .toFile(path)
        .then(() => path);
    }

    // One row after the other, the wanted one first: so the pet is there soon, and the computer stays free.
    const files: CutAtlas = [];
    let before: Promise<unknown> = Promise.resolve();
    for (const row of new Set([wanted, ...Array(rows).keys()]))
      before = files[row] = before.then(() =>
        Promise.all(Array.from({ length: columns }, (_, column) => cutCell(row, column))),
      );
    before.catch(() => {});
    return files;
  }

  return {
    async framesOf(cells) {
      const { atlas, columns, rows, row, column, count } = cells;
      const name = [atlas, columns, rows].join();
      const cutting = atlases.get(name) ?? cut(cells);
      atlases.set(name, cutting);
      try {
        const files = await (await cutting)[row];
        return files?.slice(column, column + count) ?? [];
      } catch (error) {
        atlases.delete(name);
        throw error;
      }
    },
  };
}

/** Four bytes a pixel, colours not premultiplied. */
function layUnder(picture: Buffer, ground: Buffer): void {
  for (let at = 0; at < picture.length; at += 4) {
    const seen = (picture[at + 3] as number) / 255;
    const below = ((ground[at + 3] as number) / 255) * (1 - seen);
    if (below === 0) continue;
    for (let part = at; part < at + 3; part++)
      picture[part] = ((picture[part] as number) * seen + (ground[part] as number) * below) / (seen + below);
    picture[at + 3] = (seen + below) * 255;
  }
}
