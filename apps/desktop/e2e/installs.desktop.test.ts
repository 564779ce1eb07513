import assert from 'node:assert/strict';
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, afterEach, before, beforeEach, test } from 'node:test';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { type CatalogServer, startCatalogServer } from '@burrowly/catalog-server';
import { until, xdotool } from '../src/platform/gtk/test-rig';
import { askProgram, createHome, type Home, isDialogOpen } from './program';

const ready = 'Burrowly desktop shell ready.';

const shelf = createHome();
let catalog: CatalogServer;
before(async () => {
  for (const id of ['fern', 'moss']) createPet(id, 'pajamas');
  catalog = await startCatalogServer({ petsFolder: join(shelf.path, 'pets') });
  process.env.BURROWLY_CATALOG_URL = catalog.origin;
});
after(async () => {
  await catalog.close();
  await shelf.remove();
});

let home: Home;
beforeEach(() => {
  home = createHome();
});
afterEach(() => home.remove());

function createPet(id: string, looks: string): string {
  const folder = join(shelf.path, 'pets', id);
  const pet = { id, displayName: id, description: id, spritesheetPath: 'spritesheet.webp' };
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'pet.json'), JSON.stringify({ ...pet, spriteVersionNumber: 2 }));
  const atlas = join(import.meta.dirname, '../assets/default-pet-outfits', `${looks}.webp`);
  cpSync(atlas, join(folder, 'spritesheet.webp'));
  return folder;
}

const petsIn = ({ userData }: Home) => readdirSync(join(userData, 'pets')).sort();

test('a link asks, then adds its pet; the catalog adds another', async () => {
  const url = encodeURIComponent(`${catalog.origin}/pets/fern.zip`);
  await home.launch(`burrowly://install?url=${url}&name=Fern`).says(ready);
  await until(() => isDialogOpen('Add pet to Burrowly'));
  assert.ok(!existsSync(join(home.userData, 'pets')));
  xdotool('key', 'Return');
  await until(async () => (await askProgram('pets.list', {})).pets.some(({ id }) => id === 'fern'));

  assert.equal((await askProgram('pets.install', { petId: 'moss' })).installed, true);
  assert.deepEqual(petsIn(home), ['fern', 'moss']);
});

test('the power goes while a pet is exchanged, and one of both is there afterwards', async () => {
  const first = home.launch();
  const pid = Number(/startup begin .* pid=(\d+)/.exec(await first.says(ready))?.[1]);
  const folder = join(shelf.path, 'pets', 'fern');
  const looks = [readFileSync(join(folder, 'spritesheet.webp'))];
  await askProgram('pets.install-local', { path: folder, kind: 'folder' });

  createPet('fern', 'summer');
  looks.push(readFileSync(join(folder, 'spritesheet.webp')));
  let isOver = false;
  const exchange = askProgram('pets.install-local', { path: folder, kind: 'folder' })
    .catch(() => {})
    .finally(() => {
      isOver = true;
    });
  // It takes a few milliseconds, so this may come too late, and finds the new pet then.
  while (!isOver && !petsIn(home).includes('.burrowly-pet-transactions')) await nextTurn();
  process.kill(pid, 'SIGKILL');
  await exchange;
  await first.ended;

  await home.launch().says(ready);
  assert.deepEqual(petsIn(home), ['fern']);
  const atlas = readFileSync(join(home.userData, 'pets', 'fern', 'spritesheet.webp'));
  assert.ok(looks.some(bytes => bytes.equals(atlas)));
  const { pets } = await askProgram('pets.list', {});
  assert.deepEqual(
    pets.map(({ id, broken }) => [id, broken]),
    [
      ['builtin', false],
      ['fern', false],
    ],
  );
});
