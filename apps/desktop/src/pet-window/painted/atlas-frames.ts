/** Cuts atlases into the frames that a window shows beside its page: each a picture file of the pet on its shadow. */
import { spawn } from 'node:child_process';
import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import { defaultPetSprite } from '../../pets';
import { drawGroundShadow, groundShadowDepth } from '../page';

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

export function createAtlasFrames(
  folder: string,
  readAtlas: (url: string) => Promise<Uint8Array>,
): AtlasFrames {
  const atlases = new Map<string, Promise<CutAtlas>>();
  let emptied: Promise<void> | undefined;
  let cuts = 0;

  async function cut(cells: AtlasCells): Promise<CutAtlas> {
    const own = join(folder, `${++cuts}`);
    // The last run has left its own. Not before there is a pet: a second instance comes by here as well.
    emptied ??= rm(folder, { recursive: true, force: true });
    await emptied;
    await mkdir(own, { recursive: true });
    return startCutting(await readAtlas(cells.atlas), cells, own);
  }

  return {
    async framesOf(cells) {
      const { atlas, columns, rows, row, column, count } = cells;
      const name = [atlas, columns, rows].join();
      const cutting = atlases.get(name) ?? cut(cells);
      atlases.set(name, cutting);
      try {
        const { folder, rowIsCut } = await cutting;
        await rowIsCut[row];
        return Array.from({ length: count }, (_, at) => join(folder, `${row}-${column + at}.png`));
      } catch (error) {
        atlases.delete(name);
        throw error;
      }
    },
  };
}

interface CutAtlas {
  folder: string;
  rowIsCut: Promise<void>[];
}

/**
 * In a process of its own, which takes the memory for the whole picture along when it ends. The wanted row comes first, so
 * that the pet is soon there.
 */
function startCutting(
  atlas: Uint8Array,
  { columns, rows, row: wanted }: AtlasCells,
  folder: string,
): CutAtlas {
  const cell = { width: defaultPetSprite.frameWidth, height: defaultPetSprite.frameHeight };
  const order = [...new Set([wanted, ...Array(rows).keys()])];
  const task = { columns, rows, order, folder, shadow: drawGroundShadow(cell) };
  const child = spawn(
    process.execPath,
    ['--input-type=module', '--eval', cutting, JSON.stringify(task)],
    // Its packages are found from there.
    { cwd: fileURLToPath(new URL('.', import.meta.url)), stdio: ['pipe', 'pipe', 'ignore'] },
  );
  // It may be gone before it has read everything.
  child.stdin.on('error', () => {}).end(atlas);
  const rowsAwaited = Array.from({ length: rows }, () => awaited());
  const fail = () => {
    for (const { reject } of rowsAwaited) reject(new Error('The atlas could not be cut.'));
  };
  child.once('error', fail).once('close', fail);
  createInterface({ input: child.stdout }).on('line', row => rowsAwaited[Number(row)]?.resolve());
  return { folder, rowIsCut: rowsAwaited.map(({ promise }) => promise) };
}

function awaited() {
  let resolve = () => {};
  let reject = (_: Error) => {};
  const promise = new Promise<void>((done, failed) => {
    resolve = done;
    reject = failed;
  });
  // Nobody may ever want it.
  promise.catch(() => {});
  return { promise, resolve, reject };
}

const longestCutMs = 30_000;
const mostPixels = 50_000_000;

/** Tells each row that is there. An SVG atlas may keep a computer drawing for days, so it ends itself in time. */
const cutting = `
  import sharp from 'sharp';
  import { buffer } from 'node:stream/consumers';
  setTimeout(() => process.kill(process.pid, 'SIGKILL'), ${longestCutMs}).unref();
  const { columns, rows, order, folder, shadow } = JSON.parse(process.argv[1]);
  const pixels = picture => picture.ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  const atlas = await pixels(sharp(await buffer(process.stdin), { limitInputPixels: ${mostPixels} }));
  const [width, height] = [Math.floor(atlas.info.width / columns), Math.floor(atlas.info.height / rows)];
  const frame = { width, height: Math.round(height * ${1 + groundShadowDepth}), fit: 'fill' };
  const ground = await pixels(sharp(Buffer.from(shadow)).resize(frame));

  for (const row of order) {
    await Promise.all(Array.from({ length: columns }, (_, column) => cutCell(row, column)));
    console.log(row);
  }

  function cutCell(row, column) {
    const frame = Buffer.alloc(ground.data.length);
    for (let y = 0; y < height; y++) {
      const from = ((row * height + y) * atlas.info.width + column * width) * 4;
      atlas.data.copy(frame, y * width * 4, from, from + width * 4);
    }
    layUnder(frame, ground.data);
    const path = folder + '/' + row + '-' + column + '.png';
    return sharp(frame, { raw: ground.info }).png({ compressionLevel: 1 }).toFile(path);
  }

  function layUnder(picture, ground) {
    for (let at = 0; at < picture.length; at += 4) {
      const seen = picture[at + 3] / 255;
      const below = (ground[at + 3] / 255) * (1 - seen);
      if (below === 0) continue;
      for (let part = at; part < at + 3; part++)
        picture[part] = (picture[part] * seen + ground[part] * below) / (seen + below);
      picture[at + 3] = (seen + below) * 255;
    }
  }`;
