/*
 * Runs the installs against a real catalog server on this machine, which publishes four small pets
 * from a temporary folder. That folder is filled once, while each test gets a server and a home of
 * its own, so requests, missing files and installed pets don't carry over. The tests follow the
 * catalog from its pages to the single document and on to what the program carries, and install,
 * dress and remove pets on the way. The last one tries the limit on simultaneous work without any
 * server.
 */
import assert from 'node:assert/strict';
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, afterEach, beforeEach, mock, test } from 'node:test';
import { type CatalogServer, startCatalogServer } from '@burrowly/catalog-server';
import { packCarriedCatalog } from '@burrowly/catalog-server/carried';
import sharp from 'sharp';
import {
  type Files,
  newFolder,
  openTestInstalls,
  readFiles,
  type TestInstalls,
  writeFiles,
} from '../testing';
import { forEachAtOnce } from './at-once';
import type { CatalogHosts } from './hosts';

mock.method(console, 'log', () => {});

const published = newFolder('published');
after(() => rmSync(published, { recursive: true }));

/**
 * One transparent picture serves as the atlas of all pets and as the outfit, so that a download
 * can be compared with it byte by byte.
 */
const atlas = await sharp({ create: { width: 1536, height: 1872, channels: 4, background: '#0000' } })
  .webp()
  .toBuffer();
const cape = { id: 'cape', displayName: 'Cape', spritesheetPath: 'outfits/cape.webp' };

// Each pet stands for one case: ash is plain and featured, elm has an outfit, fern asks for a
// version that the program doesn't reach, and quillby is the built-in one that lists leave out.
publish('ash', { notes: { featured: true } });
publish('elm', { wardrobe: { outfits: [cape], schedule: [] } });
publish('fern', { notes: { minBurrowlyVersion: '99.0.0' } });
publish('quillby');

/**
 * The calls above work because declarations like this are hoisted. They still have to stand below
 * `atlas` and `cape`, which exist only once their own lines have run.
 */
function publish(id: string, { notes = {}, wardrobe }: { notes?: object; wardrobe?: object } = {}): void {
  const petJson = {
    id,
    displayName: id.toUpperCase(),
    description: 'A pet',
    spritesheetPath: 'spritesheet.webp',
    wardrobe,
  };
  // The empty `outfits` makes the folder into which the loop below writes the cape. Without a
  // wardrobe, `JSON.stringify` leaves that key out of pet.json.
  writeFiles(join(published, id), {
    'pet.json': JSON.stringify(petJson),
    'catalog.json': JSON.stringify(notes),
    outfits: {},
  });
  for (const name of ['spritesheet.webp', ...(wardrobe ? ['outfits/cape.webp'] : [])])
    writeFileSync(join(published, id, name), atlas);
}

let server: CatalogServer;
let home: string;
let burrowly: TestInstalls;

beforeEach(async () => {
  // With two pets to a page, the four published ones make two pages.
  server = await startCatalogServer({ petsFolder: published, pageSize: 2 });
  home = newFolder('catalog');
  burrowly = openTestInstalls(home, { BURROWLY_CATALOG_URL: server.origin });
});
afterEach(async () => {
  await server.close();
  rmSync(home, { recursive: true });
});

test('the catalog shows its pets page by page, without the built-in one', async () => {
  const { getCatalogUiState, getCatalogPageUiState, getCatalogSearchUiState } = burrowly.installs;
  const first = await getCatalogUiState();
  // The total is 4 and not 3, because the built-in pet counts although no list shows it.
  assert.deepEqual(
    [first.source, first.version, first.total, first.page, first.pageCount, first.error],
    ['remote', 3, 4, 0, 2, undefined],
  );
  assert.deepEqual(
    first.pets.map(({ id }) => id),
    ['ash', 'elm'],
  );
  // The second page is made of fern and quillby, and the latter is dropped after the page was cut.
  // So one pet is left, with the version that it asks for.
  const second = await getCatalogPageUiState(1);
  assert.deepEqual(
    second.pets.map(({ id, requiresBurrowlyVersion }) => [id, requiresBurrowlyVersion]),
    [['fern', '99.0.0']],
  );
  const found = (await getCatalogSearchUiState()).pets.map(({ id, catalogPage }) => [id, catalogPage]);
  assert.deepEqual(found, [
    ['ash', 0],
    ['elm', 0],
    ['fern', 1],
  ]);
  // Pages count from 0, so with two of them page 2 is the first that doesn't exist.
  await assert.rejects(getCatalogPageUiState(2), { message: 'Catalog page is out of range.' });
  await assert.rejects(getCatalogPageUiState(-1), {
    message: 'Catalog page must be a non-negative integer.',
  });
});

test('a pet from the catalog comes with its outfits, and only once', async () => {
  const { installPet } = burrowly.installs;
  const { pets } = await installPet('elm');
  assert.deepEqual(pets.installed[1]?.source, {
    kind: 'catalog',
    catalogVersion: 2,
    zip: `${server.origin}/pets/elm-outfits.zip`,
    preview: `${server.origin}/pets/elm/thumbnail.webp`,
  });
  const { outfits } = readFiles(join(burrowly.petsRoot, 'elm')) as { outfits: Files };
  assert.deepEqual(Object.keys(outfits), ['cape.webp']);

  // An unchanged number of requests shows that a pet already here is refused before anything is
  // asked of the network.
  const asked = server.requests.length;
  await assert.rejects(installPet('elm'), { message: 'Pet is already installed: elm' });
  assert.equal(server.requests.length, asked);
  // Lists show fern with its requirement, but installing it is refused.
  await assert.rejects(installPet('fern'), {
    message: 'FERN needs Burrowly 99.0.0 or newer. Update Burrowly to install it.',
  });
  await assert.rejects(installPet('yew'), { message: 'Pet is not available in the validated catalog: yew' });
});

test('a pet that came without outfits gets them later', async () => {
  const { installPetWardrobe, installPetFromFolder, installPet } = burrowly.installs;
  await assert.rejects(installPetWardrobe('elm'), { message: 'Pet is not installed: elm' });
  // A pet from a folder has no catalog behind it, even if the catalog has one with the same id.
  await installPetFromFolder(join(published, 'elm'));
  await assert.rejects(installPetWardrobe('elm'), {
    message: 'Only pets installed from the catalog can get outfits from the catalog.',
  });
  await installPet('ash');
  await assert.rejects(installPetWardrobe('ash'), { message: 'This pet has no outfits in the catalog.' });

  // Turns the pet into one that came from the catalog before it had outfits: the source names the
  // plain ZIP, and the outfits are deleted from its folder. The name is changed as well, to see
  // that fetching outfits leaves it alone.
  const source = { catalogVersion: 2, zip: `${server.origin}/pets/elm.zip`, preview: '' } as const;
  burrowly.state.upsertPetState({ id: 'elm', displayName: 'My Elm', source });
  rmSync(join(burrowly.petsRoot, 'elm', 'outfits'), { recursive: true });
  const { pets } = await installPetWardrobe('elm');
  const elm = pets.installed.find(({ id }) => id === 'elm');
  assert.equal(elm?.displayName, 'My Elm');
  assert.ok('outfits' in readFiles(join(burrowly.petsRoot, 'elm')));
});

test('without its pages the catalog falls back, and asks again for what failed', async () => {
  const { getCatalogUiState, getCatalogPageUiState } = burrowly.installs;
  const [pages, list] = ['/pets/catalog.v3.json', '/pets/catalog.v2.json'] as const;
  server.missing.add(pages).add(list);
  // Nothing has been packed into this home, so the carried catalog fails too, and the message
  // lists all three reasons in the order in which they were tried.
  const nothing = await getCatalogUiState();
  assert.equal(nothing.source, 'error');
  assert.match(
    nothing.error ?? '',
    /^Catalog unavailable: HTTP 404; v2 unavailable: HTTP 404\. Fixture unavailable: ENOENT/,
  );

  server.missing.delete(list);
  // The pets come from the single document now. `error` still says why the pages were not used,
  // though the source is a working one.
  const whole = await getCatalogUiState();
  assert.deepEqual(
    [whole.source, whole.version, whole.error, whole.fallbackReason],
    ['remote', 2, 'v3 unavailable: HTTP 404', 'v3_to_v2_remote'],
  );
  assert.deepEqual(
    whole.pets.map(({ id }) => id),
    ['ash', 'elm', 'fern'],
  );
  assert.deepEqual(await getCatalogPageUiState(0), { source: 'error', pets: [], error: 'HTTP 404' });

  server.missing.delete(pages);
  // The earlier failures were not remembered, so the pages are used again as soon as they are
  // back.
  assert.equal((await getCatalogUiState()).version, 3);
});

/**
 * Packs into the home of the current `burrowly`, so a test that opens another one must do so
 * before it calls this. The hosts end up in the pets' addresses, and have to be those that the
 * installs accept.
 */
const carry = (hosts: CatalogHosts) =>
  packCarriedCatalog({ petsFolder: published, programFolder: burrowly.home, hosts });

test('as long as no catalog is published, the pets that the program carries are there at once', async () => {
  const placeholder = 'https://catalog.example';
  burrowly = openTestInstalls(home, { BURROWLY_CATALOG_URL: placeholder });
  await carry({ catalog: placeholder, downloads: placeholder });
  const { installs } = burrowly;
  const { source, error, pets } = await installs.getCatalogUiState();
  assert.deepEqual([source, error], ['fixture', undefined]);
  // Online, fern asks for 99.0.0. Among the carried pets it has no such requirement.
  assert.deepEqual(
    pets.map(({ id, requiresBurrowlyVersion }) => [id, requiresBurrowlyVersion]),
    [
      ['ash', undefined],
      ['elm', undefined],
      ['fern', undefined],
    ],
  );
  assert.equal((await installs.getCatalogSearchUiState()).error, undefined);
  // The small picture is a file of its own, while the atlas has to be found inside the pet's ZIP.
  // Both are read by address, as for pets online.
  for (const { preview, spritesheet = '' } of pets) {
    assert.equal((await sharp(await installs.readCatalogAtlas(preview)).metadata()).width, 192);
    assert.deepEqual(await installs.readCatalogAtlas(spritesheet), atlas);
  }

  // The second round shows that removing a pet leaves the carried catalog whole, so that it can be
  // installed again.
  for (let time = 0; time < 2; time++) {
    await installs.installPet('elm');
    const elm = burrowly.state.getAppStateSnapshot().pets.installed.find(({ id }) => id === 'elm');
    // So nobody is offered outfits that the pet has.
    assert.equal(elm?.source?.kind === 'catalog' && elm.source.zip, pets[1]?.wardrobeZip);
    assert.ok('outfits' in readFiles(join(burrowly.petsRoot, 'elm')));
    await installs.removePet('elm');
  }
});

test('when the catalog can’t be reached, the program says so and shows what it carries', async () => {
  await carry({ catalog: server.origin, downloads: server.origin });
  server.missing.add('/pets/catalog.v3.json').add('/pets/catalog.v2.json');
  const { getCatalogUiState, getCatalogSearchUiState, installPet, readCatalogAtlas } = burrowly.installs;
  const { source, error, pets } = await getCatalogUiState();
  // The pets are there, and the error tells why they are not the online ones.
  assert.deepEqual([source, error], ['fixture', 'Catalog unavailable: HTTP 404; v2 unavailable: HTTP 404']);
  assert.equal((await getCatalogSearchUiState()).error, 'HTTP 404');
  // Counts requests for pictures and ZIPs, and leaves out those for the catalog's documents. It is
  // a function because the number is needed twice.
  const asked = () => server.requests.filter(path => !path.startsWith('/pets/catalog')).length;
  assert.deepEqual(await readCatalogAtlas(pets[0]?.spritesheet ?? ''), atlas);
  await installPet('ash');
  assert.equal(asked(), 0);
  // The program carries nothing under this address, so it goes to the server and makes the one
  // request.
  assert.deepEqual(await readCatalogAtlas(`${server.origin}/pets/ash/spritesheet.webp`), atlas);
  assert.equal(asked(), 1);
});

test('a catalog of a thousand pages never causes a thousand requests at once', async () => {
  let running = 0;
  let most = 0;
  // Waiting for a turn of the event loop lets the other visits begin before this one ends.
  // Otherwise `running` would never rise above 1, and the limit would not be tested.
  const visit = async (page: number) => {
    most = Math.max(most, ++running);
    await new Promise(setImmediate);
    running--;
    if (page === 500) throw new Error('lost');
    return page * 2;
  };
  assert.deepEqual(await forEachAtOnce([1, 2, 3], visit), [2, 4, 6]);
  // In their order, whichever comes first.
  const turns = async (count: number) => {
    for (let left = count; left > 0; left--) await new Promise(setImmediate);
    return count;
  };
  // The item 3 takes the most turns and ends last, yet its result stays first.
  assert.deepEqual(await forEachAtOnce([3, 2, 1], turns), [3, 2, 1]);
  const visited: number[] = [];
  await assert.rejects(
    forEachAtOnce([...Array(1000).keys()], page => {
      visited.push(page);
      return visit(page);
    }),
    { message: 'lost' },
  );
  assert.ok(most <= 6);
  // Pages 0 to 500 are 501 visits, and a few that ran beside the failing one come on top. Without
  // the stop, the rest of the thousand would follow.
  assert.ok(visited.length < 510);
});
