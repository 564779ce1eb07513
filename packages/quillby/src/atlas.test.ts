import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import sharp from 'sharp';
import { cellDrawing, cellsOf, columns, renderCell, rows } from './atlas';
import { frame } from './figure';
import { outfits } from './outfits';
import { quillby } from './species/quillby';

const assets = join(import.meta.dirname, '../../../apps/desktop/assets');

const atlases = [
  { name: 'default-pet-spritesheet.webp', outfit: undefined },
  ...Object.entries(outfits).map(([id, outfit]) => ({ name: `default-pet-outfits/${id}.webp`, outfit })),
];

/** Alpha of a pixel of a cell, as pages test it for a hit. */
async function alphaOf(name: string): Promise<(row: number, column: number, x: number, y: number) => number> {
  const { data, info } = await sharp(join(assets, name)).raw().toBuffer({ resolveWithObject: true });
  assert.deepEqual(
    [info.width, info.height, info.channels],
    [columns * frame.width, rows * frame.height, 4],
    `${name} is no atlas with transparency`,
  );
  return (row, column, x, y) =>
    data[((row * frame.height + y) * info.width + column * frame.width + x) * 4 + 3]!;
}

for (const { name } of atlases)
  test(`${name}: every pose lies whole inside its cell, and the other cells are empty`, async () => {
    const alpha = await alphaOf(name);
    const drawn = new Set(cellsOf(quillby).map(({ row, column }) => `${row}:${column}`));
    for (let row = 0; row < rows; row++)
      for (let column = 0; column < columns; column++) {
        let [inside, border] = [0, 0];
        for (let y = 0; y < frame.height; y++)
          for (let x = 0; x < frame.width; x++) {
            if (alpha(row, column, x, y) === 0) continue;
            const edge = Math.min(x, y, frame.width - 1 - x, frame.height - 1 - y) < 2;
            edge ? border++ : inside++;
          }
        assert.equal(border, 0, `row ${row}, column ${column} is cut off`);
        assert.equal(inside > 0, drawn.has(`${row}:${column}`), `row ${row}, column ${column}`);
      }
  });

test('the committed atlas is what the rig draws', async () => {
  const cell = cellsOf(quillby).find(({ row }) => row === 4)!;
  const bytes = await renderCell(cellDrawing(quillby, cell));
  const { width, height } = frame;
  const committed = await sharp(join(assets, 'default-pet-spritesheet.webp'))
    .extract({ left: cell.column * width, top: cell.row * height, width, height })
    .raw()
    .toBuffer();
  assert.ok(bytes.equals(committed), 'run `npm run art`');
});
