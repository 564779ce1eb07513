import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { after, test } from 'node:test';
import sharp from 'sharp';
import { carriedCatalog, packCarriedCatalog } from './carried';
import { publishCatalog } from './catalog';

const home = mkdtempSync(join(tmpdir(), 'burrowly-catalog-'));
after(() => rmSync(home, { recursive: true }));

/** Red is where pets of version 1 rest, and lime where those of version 2 do. */
function drawAtlas(height: number): Promise<Buffer> {
  const cell = (left: number, background: string) => ({
    ...{ input: { create: { width: 192, height: 208, channels: 4 as const, background } }, left, top: 0 },
  });
  return sharp({ create: { width: 1536, height, channels: 4, background: '#0000' } })
    .composite([cell(0, 'red'), cell(6 * 192, 'lime')])
    .webp({ effort: 0 })
    .toBuffer();
}

const atlases = { 1: await drawAtlas(1872), 2: await drawAtlas(2288) };

function putPet(petsFolder: string, id: string, version: 1 | 2, notes?: object): void {
  const folder = join(petsFolder, id);
  mkdirSync(folder, { recursive: true });
  const petJson = { id, displayName: id, description: id, spritesheetPath: 'spritesheet.webp' };
  const versioned = { ...petJson, ...(version === 2 && { spriteVersionNumber: 2 }) };
  writeFileSync(join(folder, 'pet.json'), JSON.stringify(versioned));
  writeFileSync(join(folder, 'spritesheet.webp'), atlases[version]);
  if (notes) writeFileSync(join(folder, 'catalog.json'), JSON.stringify(notes));
}

test('every pet stands on one page of the catalog, and looks there as it does at rest', async () => {
  const petsFolder = join(home, 'published');
  putPet(petsFolder, 'fern', 1);
  putPet(petsFolder, 'moss', 2, { featured: true });
  putPet(petsFolder, 'reed', 2);
  const files = await publishCatalog({ petsFolder, origin: '', pageSize: 2 });
  const read = (path: string) => JSON.parse(String(files.get(path)?.bytes));
  const { pages, search, filters } = read('/pets/catalog.v3.json');
  const idsOn = (path: string) => read(path).pets.map(({ id }: { id: string }) => id);
  for (const all of [pages, read(search).pages])
    assert.deepEqual(all.map(idsOn), [['fern', 'moss'], ['reed']]);
  assert.deepEqual([filters.featuredCount, filters.originalsCount], [1, 2]);
  for (const [id, colour] of [
    ['fern', [255, 0]],
    ['moss', [0, 255]],
  ] as const) {
    const { channels } = await sharp(files.get(`/pets/${id}/thumbnail.webp`)?.bytes).stats();
    assert.deepEqual(
      channels.slice(0, 2).map(({ mean }) => Math.round(mean / 255) * 255),
      colour,
      id,
    );
  }
});

test('the program carries the pets of its latest build, and no others', async () => {
  const petsFolder = join(home, 'carried');
  const programFolder = join(home, 'program');
  const pack = () =>
    packCarriedCatalog({
      petsFolder,
      programFolder,
      hosts: { catalog: 'https://c', downloads: 'https://d' },
    });
  for (const id of ['fern', 'moss']) putPet(petsFolder, id, 1);
  await pack();
  rmSync(join(petsFolder, 'moss'), { recursive: true });
  await pack();
  const document = JSON.parse(readFileSync(join(programFolder, carriedCatalog.document), 'utf8'));
  const [{ zip, preview }] = document.pets;
  const names = [zip, preview].map((address: string) => basename(address)).sort();
  assert.deepEqual(
    [document.pets.length, readdirSync(join(programFolder, carriedCatalog.pets)).sort()],
    [1, names],
  );
});
