/**
 * Cuts a picture into cells, each a picture file, and notes which of its pixels are drawn. In a process of its own, which takes
 * the memory for the whole picture along when it ends. What it has cut stays on the disk: pets look the same every day, and
 * shall be there at once.
 */
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { readFile, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import type { DrawnPixels } from '../../../protocol/pet-page';
import { defaultPetSprite, drawingProcess, megabytesOfAtlas } from '../../pets';

export interface Cuts {
  columns: number;
  rows: number;
  /** Comes before the others. */
  firstRow: number;
  /** An SVG to lay under each cell, as wide as one, which may go on below it by this share of its height. */
  ground?: { drawing: string; depth: number };
}

export interface CutPicture {
  /** Answer when they are there. */
  filesOf(row: number, column: number, count: number): Promise<string[]>;
  drawnPixels(): Promise<DrawnPixels>;
}

/** Pets may share a picture. */
const underWay = new Map<string, CutPicture>();

/** Each picture and each way to cut it has a folder of its own below `kept`. */
export async function cutPicture(picture: Uint8Array, cuts: Cuts, kept: string): Promise<CutPicture> {
  const { firstRow, ...way } = cuts;
  const name = createHash('sha256').update(JSON.stringify(way)).update(cutting).update(picture).digest('hex');
  const folder = join(kept, name);
  const finished = await readFinishedCut(folder);
  return finished ?? underWay.get(folder) ?? beginCut(picture, cuts, folder);
}

function beginCut(picture: Uint8Array, cuts: Cuts, folder: string): CutPicture {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const { rows, firstRow } = cuts;
  const order = [...new Set([firstRow, ...Array(rows).keys()])];
  const { command, args, ...place } = drawingProcess(
    cutting,
    { seconds: secondsOfWork, megabytes: megabytesOfAtlas },
    JSON.stringify({ ...cuts, order, folder }),
  );
  const child = spawn(command, args, { ...place, stdio: ['pipe', 'pipe', 'ignore'] });
  // It may be gone before it has read everything.
  child.stdin.on('error', () => {}).end(picture);

  const rowsAwaited = Array.from({ length: rows }, () => awaited<void>());
  const size = awaited<Omit<DrawnPixels, 'bits'>>();
  const fail = () => {
    for (const { reject } of [...rowsAwaited, size]) reject(new Error('The picture could not be cut.'));
  };
  child.once('error', fail).once('close', fail);
  child.once('close', () => underWay.delete(folder));
  createInterface({ input: child.stdout }).on('line', line => {
    const told = JSON.parse(line);
    if (typeof told === 'number') rowsAwaited[told]?.resolve();
    else size.resolve(told);
  });

  const cut: CutPicture = {
    async filesOf(row, column, count) {
      await rowsAwaited[row]?.promise;
      return filesIn(folder, row, column, count);
    },
    async drawnPixels() {
      return { ...(await size.promise), bits: await readFile(join(folder, 'drawn')) };
    },
  };
  underWay.set(folder, cut);
  return cut;
}

/** The size is the last thing that is written. */
async function readFinishedCut(folder: string): Promise<CutPicture | undefined> {
  const text = await readFile(join(folder, 'size.json'), 'utf8').catch(() => undefined);
  if (!text) return undefined;
  // Pictures that nobody has shown for long are thrown away by this date.
  const now = new Date();
  await utimes(folder, now, now).catch(() => {});
  return {
    filesOf: async (row, column, count) => filesIn(folder, row, column, count),
    drawnPixels: async () => ({ ...JSON.parse(text), bits: await readFile(join(folder, 'drawn')) }),
  };
}

const filesIn = (folder: string, row: number, column: number, count: number): string[] =>
  Array.from({ length: count }, (_, at) => join(folder, `${row}-${column + at}.png`));

function awaited<Result>() {
  let resolve = (_: Result) => {};
  let reject = (_: Error) => {};
  const promise = new Promise<Result>((done, failed) => {
    resolve = done;
    reject = failed;
  });
  // Nobody may ever want it.
  promise.catch(() => {});
  return { promise, resolve, reject };
}

const secondsOfWork = 60;
/** As many as an atlas may have that is installed. Otherwise its page would decode it whole. */
const mostPixels = 50_000_000;
/** Twice as large as a pet, for fine screens. */
const largestCell = { width: 2 * defaultPetSprite.frameWidth, height: 2 * defaultPetSprite.frameHeight };
/** Only an SVG has any. */
const usualDensity = 72;
/** From this alpha on a pixel counts as drawn. */
const drawnFrom = 64;

/** Tells each row that is there, and the picture's size with its drawn pixels. */
const cutting = `
  import sharp from 'sharp';
  import { writeFile } from 'node:fs/promises';
  import { buffer } from 'node:stream/consumers';
  const { columns, rows, order, folder, ground } = JSON.parse(process.argv[1]);
  const pixels = picture => picture.ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  const source = await buffer(process.stdin);
  // Twice the usual one is sharp on fine screens too, as pages show it. Filters would take four times as long for it.
  const density = ${usualDensity} * (source.includes('<filter') ? 1 : 2);
  const limits = { limitInputPixels: ${mostPixels}, density };
  // Larger cells would only take memory, half a gigabyte for the largest pictures.
  const room = { width: columns * ${largestCell.width}, height: rows * ${largestCell.height} };
  const { data, info } = await pixels(
    sharp(source, limits).resize({ ...room, fit: 'inside', withoutEnlargement: true }),
  );
  const size = { width: info.width, height: info.height };
  const [width, height] = [Math.floor(info.width / columns), Math.floor(info.height / rows)];
  const frame = { width, height: Math.round(height * (1 + (ground?.depth ?? 0))), channels: 4 };
  const below = ground && await pixels(sharp(Buffer.from(ground.drawing)).resize({ ...frame, fit: 'fill' }));

  for (const row of order) {
    await Promise.all(Array.from({ length: columns }, (_, column) => cutCell(row, column)));
    console.log(row);
    if (row === order[0]) await noteDrawnPixels();
  }
  await writeFile(folder + '/size.json', JSON.stringify(size));

  function cutCell(row, column) {
    const cell = Buffer.alloc(frame.width * frame.height * 4);
    for (let y = 0; y < height; y++) {
      const from = ((row * height + y) * info.width + column * width) * 4;
      data.copy(cell, y * width * 4, from, from + width * 4);
    }
    if (below) layUnder(cell, below.data);
    const path = folder + '/' + row + '-' + column + '.png';
    return sharp(cell, { raw: frame }).png({ compressionLevel: 1 }).toFile(path);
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
  }

  async function noteDrawnPixels() {
    const bits = Buffer.alloc(Math.ceil(data.length / 32));
    for (let at = 0; at < data.length / 4; at++)
      if (data[at * 4 + 3] >= ${drawnFrom}) bits[at >> 3] |= 1 << (at & 7);
    await writeFile(folder + '/drawn', bits);
    console.log(JSON.stringify(size));
  }`;
