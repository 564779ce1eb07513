/*
 * Holds the catalog's validators to a table of small changes: each row takes a sound document,
 * replaces some of its top-level fields and expects either acceptance or one exact message. The
 * sound documents are built from shared constants on the makers' hosts, so a row differs from a
 * valid catalog just where it says. The tests after the table cover what the validators return,
 * how version 1 marks are dropped before validation, and which hosts are followed while developing
 * or when installed.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { createCatalogDocuments, normalizeRemoteCatalogSpriteVersionOne } from './documents';
import { findCatalogHosts, makersCatalogHosts, validateZipUrl } from './hosts';

const { catalog, downloads } = makersCatalogHosts;
const documents = createCatalogDocuments(makersCatalogHosts);

const names = { id: 'fern', displayName: 'Fern', description: 'A fox' };
/**
 * Packages live on the downloads host and pictures on the catalog host. The rows rely on this: a
 * preview set to `zip` is refused for its place alone.
 */
const zip = `${downloads}/pets/fern.zip`;
const picture = `${catalog}/pets/fern/picture.webp`;
/**
 * Both pets use the same picture and package, so the last step of the conversion test can compare
 * a version 3 pet with this one field by field.
 */
const v2Pet = { ...names, preview: picture, zip };
const v3Pet = { ...names, category: 'western', thumbnail: picture, spritesheet: picture, zip };
/**
 * Page 0 is within the five catalog pages that the search page rows pass in. There, 4 is the last
 * page accepted and 5 the first refused.
 */
const searchPet = { catalogPage: 0, id: 'fern', displayName: 'Fern', searchText: 'fox', category: 'asian' };
const generatedAt = '2026-03-01T10:00:00Z';
/**
 * The count must agree with total and pageSize of the document it goes into; `pages(3)` ends in
 * 0.json, 1.json and 2.json.
 */
const pages = (count: number) =>
  Array.from({ length: count }, (_, at) => `${catalog}/pets/catalog.v3/${at}.json`);

const v2 = { version: 2, generatedAt, pets: [v2Pet] };
/**
 * 41 pets at 20 a page need three pages, the last holding a single pet. A row that changes the
 * total or the page size must keep this sum right, unless the mismatch is what it tests.
 */
const index = {
  version: 3,
  generatedAt,
  total: 41,
  pageSize: 20,
  search: `${catalog}/pets/catalog.v3/search.json`,
  pages: pages(3),
  filters: { categories: [{ id: 'western', label: 'Western', count: 41 }], originalsCount: 3 },
};
/**
 * The number matches the page its rows ask for, which is 1. The comparison is strict, so the text
 * '1' is refused.
 */
const page = { version: 3, page: 1, pageSize: 20, pets: [v3Pet] };
const searchPage = { version: 3, page: 0, pageSize: 20, pets: [searchPet] };

/**
 * 2500 entries at 1000 a page make three pages. Search pages may hold twice as many entries as
 * catalog pages, 1000 against 500.
 */
const searchIndex = {
  version: 3,
  generatedAt,
  total: 2500,
  pageSize: 1000,
  pages: pages(3),
};

/**
 * Lengths are counted in UTF-16 units. The fox emoji takes two, so 119 letters and a fox make 121
 * and break the limit of 120, though a reader sees 120 characters.
 */
const long = (length: number) => 'x'.repeat(length);

/** Each change of a sound document, and what it is refused with; nothing where it is still sound. */
const cases: [string, (value: unknown) => unknown, object, [change: object, message?: string][]][] = [
  [
    'version 2',
    documents.validateCatalogV2,
    v2,
    [
      [{}],
      [{ version: 3 }, 'Catalog version must be 2.'],
      [{ generatedAt: 'yesterday' }, 'Catalog generatedAt must be a valid date string.'],
      [{ pets: Array.from({ length: 1000 }, (_, at) => ({ ...v2Pet, id: `p${at}` })) }],
      [{ pets: Array(1001) }, 'Catalog has too many pets.'],
      [{ pets: [v2Pet, v2Pet] }, 'Duplicate catalog pet id: fern'],
      ...(
        [
          [{ id: 'builtin' }, "Catalog pet id 'builtin' is reserved."],
          [{ id: 'Builtin' }, 'Invalid catalog pet id: Builtin'],
          [{ displayName: '' }],
          [{ displayName: long(120) }],
          [{ displayName: `${long(119)}🦊` }, 'Catalog pet displayName is too long.'],
          [{ spriteVersionNumber: null }, 'Catalog pet spriteVersionNumber must be 2 when provided.'],
          [{ minBurrowlyVersion: '4.2' }, 'Catalog pet minBurrowlyVersion must be MAJOR.MINOR.PATCH.'],
          [{ zip: zip.replace('/pets', ':443/pets') }],
          [{ zip: zip.replace('/pets', ':8443/pets') }, 'zip URL cannot include a custom port.'],
          [{ zip: zip.replace('https', 'http') }, 'zip URL must use https.'],
          [{ zip: zip.replace('//', '//me@') }, 'zip URL cannot include credentials.'],
          [{ zip: zip.replace('/pets', '/pets/../plugins') }, 'Zip URL host/path is not allowed.'],
          [{ preview: zip }, 'Preview URL host/path is not allowed.'],
        ] as [object, string?][]
      ).map(([change, message]): [object, string?] => [{ pets: [{ ...v2Pet, ...change }] }, message]),
    ],
  ],
  [
    'version 3 index',
    documents.validateCatalogV3Index,
    index,
    [
      [{}],
      [{ total: 0, pages: [] }],
      [{ pages: pages(2) }, 'Catalog v3 page count does not match total.'],
      [{ pageSize: 501 }, 'Catalog v3 pageSize is invalid.'],
      [{ version: 2 }, 'Catalog v3 index version must be 3.'],
      [{ total: 10_001 }, 'Catalog v3 total is invalid.'],
      [{ total: 10_000, pageSize: 500, pages: pages(20) }],
      [{ generatedAt: '2026-03-01 or so' }, 'Catalog v3 generatedAt must be a valid date string.'],
      [{ generatedAt: 'March 1, 2026' }, 'Catalog v3 generatedAt must be a valid date string.'],
      [{ pages: [...pages(2), 'https://example.org/2.json'] }, 'Catalog URL host/path is not allowed.'],
      [{ filters: [] }, 'Catalog v3 filters are invalid.'],
      [{ search: picture }, 'Catalog URL host/path is not allowed.'],
      [
        { filters: { categories: [{ id: 'western', label: long(41), count: 1 }] } },
        'Catalog pet category label is too long.',
      ],
      [{ filters: { categories: [], featuredCount: -1 } }, 'Catalog category count is invalid.'],
    ],
  ],
  [
    'version 3 page',
    value => documents.validateCatalogV3Page(value, 1),
    page,
    [
      [{}],
      [{ page: '1' }, 'Catalog v3 page index mismatch.'],
      [{ version: 2 }, 'Catalog v3 page version must be 3.'],
      [{ pageSize: 1, pets: [v3Pet, v3Pet] }, 'Catalog v3 page has too many pets.'],
      [{ pets: [v3Pet, v3Pet] }, 'Duplicate catalog v3 pet id on page: fern'],
      [{ pets: [{ ...v3Pet, category: 'eastern' }] }, 'Invalid catalog category: eastern'],
      [{ pets: [{ ...v3Pet, featured: 'yes' }] }, 'Catalog pet featured must be a boolean.'],
    ],
  ],
  [
    'search index',
    documents.validateCatalogV3SearchIndex,
    searchIndex,
    [
      [{}],
      [{ version: 2 }, 'Catalog v3 search index version must be 3.'],
      [{ generatedAt: undefined }, 'Catalog v3 search generatedAt must be a valid date string.'],
      [{ total: 10_000, pages: pages(10) }],
      [{ total: 10_001, pages: pages(11) }, 'Catalog v3 search total is invalid.'],
      [{ total: 1, pageSize: 0 }, 'Catalog v3 search pageSize is invalid.'],
      [{ pageSize: 1001 }, 'Catalog v3 search pageSize is invalid.'],
      [{ pages: pages(2) }, 'Catalog v3 search page count does not match total.'],
      [{ pages: ['https://example.org', ...pages(2)] }, 'Catalog URL host/path is not allowed.'],
    ],
  ],
  [
    'search page',
    value => documents.validateCatalogV3SearchPage(value, 0, 5),
    searchPage,
    [
      [{ pets: [searchPet, searchPet] }],
      [{ pets: [{ ...searchPet, catalogPage: 4 }] }],
      [{ pets: [{ ...searchPet, catalogPage: 5 }] }, 'Catalog v3 search catalogPage is invalid.'],
      [{ version: 2 }, 'Catalog v3 search page version must be 3.'],
      [{ page: 1 }, 'Catalog v3 search page index mismatch.'],
      [{ pageSize: 1, pets: [searchPet, searchPet] }, 'Catalog v3 search page has too many pets.'],
      [{ pets: [null] }, 'Catalog v3 search pet must be an object.'],
      [{ pets: [{ ...searchPet, id: '../fern' }] }, 'Invalid catalog pet id: ../fern'],
      [{ pets: [{ ...searchPet, searchText: 7 }] }, 'Catalog pet searchText must be a string.'],
      [{ pets: [{ ...searchPet, searchText: long(401) }] }, 'Catalog pet searchText is too long.'],
    ],
  ],
];

for (const [name, validate, sound, changes] of cases)
  describe(`catalog document, ${name}`, () => {
    // The title is cut to 90 characters because some changes hold a thousand pets. A row without a
    // message is named sound.
    for (const [change, message] of changes)
      test(`${JSON.stringify(change).slice(0, 90)}: ${message ?? 'sound'}`, () => {
        // The spread is shallow: a changed `pets` or `filters` replaces the whole value, so rows
        // spell out nested entries in full. The empty change proves that the document is sound to
        // begin with.
        const check = () => validate({ ...sound, ...change });
        // The message must match exactly, so a row also fails when another rule refuses the
        // document first. Without a message, a throw from the plain call fails the test.
        if (message) assert.throws(check, { message });
        else check();
      });
  });

test('what the catalog says beyond its fields is left out, and both versions give the same pet', () => {
  // No reader is declared for this key, so it must vanish without the pet being refused.
  const extra = { script: 'alert()' };
  const [fromV2] = documents.validateCatalogV2({ ...v2, pets: [{ ...v2Pet, ...extra }] }).pets;
  assert.deepEqual(fromV2, v2Pet);
  const [fromV3] = documents.validateCatalogV3Page(
    { ...page, pets: [{ ...v3Pet, ...extra, subcategory: '' }] },
    1,
  );
  // The thumbnail has become the preview, the empty subcategory is gone, and category and
  // spritesheet remain as extras of version 3.
  assert.deepEqual(fromV3, { ...v2Pet, category: 'western', spritesheet: picture });
});

test('a published mark of version 1 is none', () => {
  const marked = {
    ...v2,
    pets: [
      { ...v2Pet, spriteVersionNumber: 1 },
      { ...v2Pet, spriteVersionNumber: 2 },
    ],
  };
  // The strict comparison tells a missing key from one set to undefined, so the mark has to be
  // removed, not blanked.
  assert.deepEqual(normalizeRemoteCatalogSpriteVersionOne(marked), {
    ...v2,
    pets: [v2Pet, { ...v2Pet, spriteVersionNumber: 2 }],
  });
});

test('a catalog to try out is followed while developing, and never by an installed program', () => {
  const environment = { BURROWLY_CATALOG_URL: 'http://127.0.0.1:4870/' };
  assert.deepEqual(findCatalogHosts(true, environment), makersCatalogHosts);
  const trial = findCatalogHosts(false, environment);
  // Plain http passes here because the protocol is compared with that of the trial host. The call
  // returns nothing; not throwing is the success.
  validateZipUrl('http://127.0.0.1:4870/pets/fern.zip', trial);
  assert.throws(() => validateZipUrl('http://127.0.0.1:4871/pets/fern.zip', trial));
  // A trial replaces the makers' hosts instead of adding to them, so their own package address is
  // refused.
  assert.throws(() => validateZipUrl(zip, trial));
});
