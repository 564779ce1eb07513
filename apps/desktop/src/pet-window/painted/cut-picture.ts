/**
 * Cuts a picture into cells, each a picture file, and notes which of its pixels are drawn. In a process of its own, which takes
 * the memory for the whole picture along when it ends.
 */
import { spawn } from 'node:child_process';
import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import type { DrawnPixels } from '../../../protocol/pet-page';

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

export async function cutPicture(picture: Uint8Array, cuts: Cuts, folder: string): Promise<CutPicture> {
  await mkdir(folder, { recursive: true });
  const { rows, firstRow } = cuts;
  const order = [...new Set([firstRow, ...Array(rows).keys()])];
  const child = spawn(
    process.execPath,
    ['--input-type=module', '--eval', cutting, JSON.stringify({ ...cuts, order, folder })],
    // Its packages are found from there.
    { cwd: fileURLToPath(new URL('.', import.meta.url)), stdio: ['pipe', 'pipe', 'ignore'] },
  );
  // It may be gone before it has read everything.
  child.stdin.on('error', () => {}).end(picture);

  const rowsAwaited = Array.from({ length: rows }, () => awaited<void>());
  const size = awaited<Omit<DrawnPixels, 'bits'>>();
  const fail = () => {
    for (const { reject } of [...rowsAwaited, size]) reject(new Error('The picture could not be cut.'));
  };
  child.once('error', fail).once('close', fail);
  createInterface({ input: child.stdout }).on('line', line => {
    const told = JSON.parse(line);
    if (typeof told === 'number') rowsAwaited[told]?.resolve();
    else size.resolve(told);
  });

  return {
    async filesOf(row, column, count) {
      await rowsAwaited[row]?.promise;
      return Array.from({ length: count }, (_, at) => join(folder, `${row}-${column + at}.png`));
    },
    async drawnPixels() {
      return { ...(await size.promise), bits: await readFile(join(folder, 'drawn')) };
    },
  };
}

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

const longestCutMs = 30_000;
const mostPixels = 32 * 1024 * 1024;
/** Only an SVG has any. Twice the usual one: it is sharp on fine screens too, as pages show it. */
const density = 2 * 72;
/** From this alpha on a pixel counts as drawn. */
const drawnFrom = 64;

/**
 * Tells each row that is there, and the picture's size with its drawn pixels. An SVG may keep a computer drawing for days, so
 * it ends itself in time.
 */
const cutting = `
  import sharp from 'sharp';
  import { writeFile } from 'node:fs/promises';
  import { buffer } from 'node:stream/consumers';
  setTimeout(() => process.kill(process.pid, 'SIGKILL'), ${longestCutMs}).unref();
  const { columns, rows, order, folder, ground } = JSON.parse(process.argv[1]);
  const pixels = picture => picture.ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  const limits = { limitInputPixels: ${mostPixels}, density: ${density} };
  const { data, info } = await pixels(sharp(await buffer(process.stdin), limits));
  const [width, height] = [Math.floor(info.width / columns), Math.floor(info.height / rows)];
  const frame = { width, height: Math.round(height * (1 + (ground?.depth ?? 0))), channels: 4 };
  const below = ground && await pixels(sharp(Buffer.from(ground.drawing)).resize({ ...frame, fit: 'fill' }));

  for (const row of order) {
    await Promise.all(Array.from({ length: columns }, (_, column) => cutCell(row, column)));
    console.log(row);
    if (row === order[0]) await noteDrawnPixels();
  }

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
    console.log(JSON.stringify({ width: info.width, height: info.height }));
  }`;
