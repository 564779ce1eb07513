/*
 * Checks how the gallery's list is merged, filtered and searched, and which catalog pages it still
 * needs. Most tests share one set of sources in which pets overlap on purpose, so a changed pet
 * there shifts several expectations at once. The ids helper turns a result into one string, which
 * makes order and duplicates part of each comparison.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { codexV1SpriteLayout, codexV2SpriteLayout } from '../../../protocol/atlas';
import type { CatalogPet, CatalogV3SearchPet, CodexPetEntry } from '../../../protocol/catalog';
import type { InstalledPetEntry } from '../../../protocol/control-center';
import { inTheirPlaces } from '../app/use-places-held';
import { buildPetGalleryEntries, missingCatalogPages, type PetSources } from './gallery-entries';

const pictures = 'https://catalog.burrowly.example/pets';
const installed = (id: string, more: Partial<InstalledPetEntry> = {}): InstalledPetEntry => ({
  id,
  displayName: id,
  builtIn: false,
  protected: false,
  installed: true,
  ...more,
});
const inCatalog = (id: string, more: Partial<CatalogPet> = {}): CatalogPet => ({
  id,
  displayName: id,
  description: `All about ${id}`,
  preview: `${pictures}/${id}.webp`,
  zip: `${pictures}/${id}.zip`,
  ...more,
});
const inCodex = (id: string): CodexPetEntry => ({
  id,
  displayName: id,
  description: '',
  preview: 'data:image/png;base64,AAAA',
  spritesheet: `burrowly-codex://spritesheet/${id}`,
  spriteLayout: codexV1SpriteLayout,
});

/**
 * Page 1 is put in before page 0, so the order must come from the page numbers. Fern is installed
 * and in the catalog, otis in the catalog and in Codex, and moss is featured and original at once.
 */
const sources: PetSources = {
  installed: [
    installed('builtin', { builtIn: true, protected: true, spriteLayout: codexV2SpriteLayout }),
    installed('pip'),
    installed('fern', { source: { kind: 'codex', path: '/pets/fern' } }),
  ],
  catalogPages: new Map([
    [1, [inCatalog('wren', { featured: true }), inCatalog('moss', { featured: true, original: true })]],
    [
      0,
      [
        inCatalog('fern', { spriteVersionNumber: 2 }),
        inCatalog('otis', { preview: 'http://elsewhere/a.webp' }),
      ],
    ],
  ]),
  codexPets: [inCodex('otis'), inCodex('inky')],
};
const entries = (filter: Parameters<typeof buildPetGalleryEntries>[1], search = '') =>
  buildPetGalleryEntries(sources, filter, search);
const ids = (...args: Parameters<typeof entries>) =>
  entries(...args)
    .map(({ id }) => id)
    .join(' ');

// Fern is left out of page 0 because it is installed, which leaves otis, then page 1 with wren and
// moss. Of the Codex pets only inky remains.
test('every pet is listed once: what is installed first, then the catalog, then the rest', () =>
  assert.equal(ids('all'), 'builtin pip fern otis wren moss inky'));

// Moss counts as an original and not as featured. Fern is under "codex" because of its source,
// while otis isn't, since its entry comes from the catalog.
for (const [filter, listed] of [
  ['installed', 'builtin pip fern'],
  ['originals', 'builtin moss'],
  ['featured', 'wren'],
  ['codex', 'fern inky'],
] as const)
  test(`the filter "${filter}" lists ${listed}`, () => assert.equal(ids(filter), listed));

test('a search looks at names, descriptions and ids', () => {
  // Trimmed and in lower case this is "about w", which stands in "All about wren".
  assert.equal(ids('all', ' ABOUT w'), 'wren');
  assert.equal(ids('all', 'zebra'), '');
});

test('a search finds the words that the catalog keeps for it', () => {
  // The word is in neither wren's name, description nor id, so only the search list can find it.
  const list = [{ id: 'wren', searchText: 'small zebra finch' }] as CatalogV3SearchPet[];
  const found = buildPetGalleryEntries(sources, 'all', 'zebra', list);
  assert.deepEqual(
    found.map(({ id }) => id),
    ['wren'],
  );
});

test('after an action every card keeps its place, also that of a pet that has gone, and new ones join their kind', () => {
  const before = entries('all');
  // Pip and fern are uninstalled here. Pip is gone for good, but fern is still in the catalog and
  // keeps its card. Moss stays behind wren although it is now installed, and "new" follows it as
  // the last installed pet.
  const after = buildPetGalleryEntries(
    { ...sources, installed: [...sources.installed.slice(0, 1), installed('moss'), installed('new')] },
    'all',
    '',
  );
  assert.deepEqual(
    inTheirPlaces(after, before).map(({ id, isGone }) => (isGone ? `(${id})` : id)),
    ['builtin', '(pip)', 'fern', 'otis', 'wren', 'moss', 'new', 'inky'],
  );
});

test('a pet shows what its best source has, and never an address that the page refuses', () => {
  const [builtIn, pip, fern, otis] = entries('all');
  assert.equal(pip?.spritesheet, 'burrowly-installed://spritesheet/pip');
  assert.equal(pip?.preview, pip?.spritesheet);
  assert.deepEqual([fern?.preview, fern?.spriteLayout], [`${pictures}/fern.webp`, codexV2SpriteLayout]);
  // Otis has a plain http address, which is refused, and a built-in pet gets no preview of its
  // own, so both are undefined.
  assert.equal(otis?.preview, builtIn?.preview);
  assert.equal(builtIn?.spritesheet, 'burrowly-installed://spritesheet/builtin');
});

/**
 * One pet per page: the installed pip is on page 30, and odd pages carry the word "odd".
 */
const searchList = Array.from(
  { length: 40 },
  (_, page): CatalogV3SearchPet => ({
    id: page === 30 ? 'pip' : `pet-${page}`,
    displayName: 'Pet',
    searchText: page % 2 ? 'odd' : 'even',
    category: 'all',
    catalogPage: page,
  }),
);

// Pages 0 and 1 are loaded already. Page 30 comes first for pip and counts towards the dozen, so
// eleven odd pages follow, 3 to 23.
for (const [title, search, pages] of [
  ['without a search, only installed pets need their page', '', [30]],
  ['a search wants its pages, a dozen at a time', 'odd', [30, 3, 5, 7, 9, 11, 13, 15, 17, 19, 21, 23]],
] as const)
  test(title, () => assert.deepEqual(missingCatalogPages(sources, searchList, 'all', search), pages));
