/**
 * The documents of the pet catalog, checked field by field. What comes out holds the known fields alone; the first
 * broken rule refuses the whole document.
 */
import type { CatalogPet } from '../../../protocol/catalog';
import { isRecord } from '../../../protocol/check';
import { isSafePetId } from '../../pets';
import { acceptCatalogUrl, type CatalogHosts, type CatalogUrlKind } from './hosts';

/**
 * These types are derived from what the validators return, so a field added to a result reaches
 * the client and the listing without a second declaration.
 */
export type CatalogDocuments = ReturnType<typeof createCatalogDocuments>;
export type CatalogV2 = ReturnType<CatalogDocuments['validateCatalogV2']>;
export type CatalogV3Index = ReturnType<CatalogDocuments['validateCatalogV3Index']>;

/**
 * The hosts are bound once, and the readers built here are shared by the validators below. None of
 * these uses `this`, so they can be handed around as plain functions.
 */
export function createCatalogDocuments(hosts: CatalogHosts) {
  // The kind serves twice: as the field name in messages and as the key to the place where the
  // address must lie. Length is checked before parsing, and the result is the normal form, which
  // the client needs when it compares the final address of a fetch.
  const url = (kind: CatalogUrlKind) => (value: unknown) =>
    acceptCatalogUrl(text(kind, 2048)(value), kind, hosts);
  const urls = (value: unknown[]) => value.map(url('catalog'));

  const packages = { zip: url('zip') };
  // Optional means that the key may be absent. A key holding null or undefined is still read, and
  // refused.
  const optionalPackages = {
    spriteVersionNumber: spriteVersion,
    wardrobeZip: url('zip'),
    minBurrowlyVersion: appVersion,
  };
  const marks = { original: flag('original'), featured: flag('featured') };
  const names = { displayName: text('displayName', 120), description: text('description', 500) };

  return {
    validateCatalogV2(value: unknown) {
      const { version, generatedAt, pets } = recordOf(value, 'Catalog must be an object.');
      if (version !== 2) throw new Error('Catalog version must be 2.');
      const date = readDate(generatedAt, 'Catalog generatedAt must be a valid date string.');
      const list = listOf(pets, 'Catalog pets must be an array.');
      if (list.length > 1000) throw new Error('Catalog has too many pets.');
      // Made anew for each call, so validating the same catalog twice finds no duplicates.
      const seenIds = new Set<string>();
      const readPet = (pet: unknown) =>
        readFields(
          recordOf(pet, 'Catalog pet must be an object.'),
          { id: newId(seenIds, 'Duplicate catalog pet id'), ...names, preview: url('preview'), ...packages },
          optionalPackages,
        );
      // `satisfies` checks that the pets fit the shared type while the narrower inferred type is
      // kept for `CatalogV2`.
      return { version: 2 as const, generatedAt: date, pets: list.map(readPet) satisfies CatalogPet[] };
    },

    validateCatalogV3Index(value: unknown) {
      const index = recordOf(value, 'Catalog v3 index must be an object.');
      if (index.version !== 3) throw new Error('Catalog v3 index version must be 3.');
      const generatedAt = readDate(index.generatedAt, 'Catalog v3 generatedAt must be a valid date string.');
      const total = wholeNumber('Catalog v3 total', 0, 10_000)(index.total);
      // The lower bound of 1 also keeps the division below from dividing by zero.
      const pageSize = wholeNumber('Catalog v3 pageSize', 1, 500)(index.pageSize);
      const search = url('catalog')(index.search);
      const { filters } = index;
      if (!isRecord(filters) || !Array.isArray(filters.categories))
        throw new Error('Catalog v3 filters are invalid.');
      const categories = filters.categories.map(entry =>
        readFields(recordOf(entry, 'Catalog v3 category must be an object.'), {
          id: category,
          label: text('category label', 40),
          count,
        }),
      );
      const pages = listOf(index.pages, 'Catalog v3 pages must be an array.');
      // 41 pets at 20 a page give 2.05, rounded up to 3 addresses. A total of 0 asks for an empty
      // list.
      if (pages.length !== Math.ceil(total / pageSize))
        throw new Error('Catalog v3 page count does not match total.');
      return {
        version: 3 as const,
        generatedAt,
        total,
        pageSize,
        search,
        pages: urls(pages),
        filters: { categories, ...readFields(filters, {}, { originalsCount: count, featuredCount: count }) },
      };
    },

    // The expected number is the position in the index from which the caller took the address, so
    // a page published under the wrong address is noticed.
    validateCatalogV3Page(value: unknown, expectedPage: number) {
      const page = recordOf(value, 'Catalog v3 page must be an object.');
      if (page.version !== 3) throw new Error('Catalog v3 page version must be 3.');
      if (page.page !== expectedPage) throw new Error('Catalog v3 page index mismatch.');
      const pageSize = wholeNumber('Catalog v3 pageSize', 1, 500)(page.pageSize);
      const pets = listOf(page.pets, 'Catalog v3 pets must be an array.');
      // This is an upper bound alone: a page with fewer pets than its size passes, as the last one
      // often must.
      if (pets.length > pageSize) throw new Error('Catalog v3 page has too many pets.');
      // Duplicates are found within this page; the same id on two pages passes here.
      const seenIds = new Set<string>();
      return pets.map(pet =>
        toCatalogPetV2Compat(
          readFields(
            recordOf(pet, 'Catalog v3 pet must be an object.'),
            {
              id: newId(seenIds, 'Duplicate catalog v3 pet id on page'),
              category,
              ...names,
              thumbnail: url('preview'),
              spritesheet: url('preview'),
              ...packages,
            },
            { ...optionalPackages, subcategory: text('subcategory', 80), ...marks },
          ),
        ),
      );
    },

    // Total, page size and date are checked but not returned, since the caller needs just the
    // addresses of the search pages.
    validateCatalogV3SearchIndex(value: unknown): string[] {
      const index = recordOf(value, 'Catalog v3 search index must be an object.');
      if (index.version !== 3) throw new Error('Catalog v3 search index version must be 3.');
      readDate(index.generatedAt, 'Catalog v3 search generatedAt must be a valid date string.');
      const total = wholeNumber('Catalog v3 search total', 0, 10_000)(index.total);
      const pageSize = wholeNumber('Catalog v3 search pageSize', 1, 1000)(index.pageSize);
      const pages = listOf(index.pages, 'Catalog v3 search pages must be an array.');
      if (pages.length !== Math.ceil(total / pageSize))
        throw new Error('Catalog v3 search page count does not match total.');
      return urls(pages);
    },

    validateCatalogV3SearchPage(value: unknown, expectedPage: number, catalogPages: number) {
      const page = recordOf(value, 'Catalog v3 search page must be an object.');
      if (page.version !== 3) throw new Error('Catalog v3 search page version must be 3.');
      if (page.page !== expectedPage) throw new Error('Catalog v3 search page index mismatch.');
      const pageSize = wholeNumber('Catalog v3 search pageSize', 1, 1000)(page.pageSize);
      const pets = listOf(page.pets, 'Catalog v3 search pets must be an array.');
      if (pets.length > pageSize) throw new Error('Catalog v3 search page has too many pets.');
      // With five catalog pages the last number is 4. With none, the bound stays at 0 instead of
      // falling to -1, below the least number allowed.
      const lastPage = Math.max(0, catalogPages - 1);
      // No set of seen ids is kept here, so an id may occur twice, unlike on a catalog page.
      return pets.map(pet =>
        readFields(
          recordOf(pet, 'Catalog v3 search pet must be an object.'),
          {
            catalogPage: wholeNumber('Catalog v3 search catalogPage', 0, lastPage),
            id: petId,
            displayName: names.displayName,
            searchText: text('searchText', 400),
            category,
          },
          { spriteVersionNumber: spriteVersion, ...marks },
        ),
      );
    },
  };
}

/**
 * As published in version 3: the picture is called `thumbnail`, and there is no `preview` until
 * the conversion below.
 */
type CatalogV3Pet = Omit<CatalogPet, 'preview'> & { thumbnail: string };

/** The rest of the program knows one kind of entry. */
function toCatalogPetV2Compat({ thumbnail, subcategory, ...pet }: CatalogV3Pet): CatalogPet {
  // An empty subcategory is falsy, and spreading it adds no key. The result then looks like that
  // of a pet published without one.
  return { ...pet, preview: thumbnail, ...(subcategory && { subcategory }) };
}

/** Published documents may mark version 1 atlases. Here, they are those without a mark. */
export function normalizeRemoteCatalogSpriteVersionOne(value: unknown): unknown {
  // Anything without a list of pets passes through unchanged, such as an index. Refusing a wrong
  // shape is left to the validators, which run afterwards.
  if (!isRecord(value) || !Array.isArray(value.pets)) return value;
  const withoutMark = (pet: unknown) => {
    if (!isRecord(pet) || pet.spriteVersionNumber !== 1) return pet;
    const { spriteVersionNumber, ...others } = pet;
    return others;
  };
  // Document and marked pets are copied, so the parsed value stays as it was. Marks other than the
  // number 1 are kept for the validator to judge.
  return { ...value, pets: value.pets.map(withoutMark) };
}

// Fields

type Reader<T> = (value: unknown) => T;
type Readers = Record<string, Reader<unknown>>;
/**
 * Gives each key the type its reader returns: `{ id: petId }` reads as `{ id: string }`.
 */
type Read<F extends Readers> = { [K in keyof F]: ReturnType<F[K]> };

/** In the order given. A key that is there must fit, even where it may be missing. */
function readFields<F extends Readers, O extends Readers = Record<never, never>>(
  value: Record<string, unknown>,
  fields: F,
  optionalFields = {} as O,
): Read<F> & Partial<Read<O>> {
  // Just the object's own keys count as given. One holding null is among them, so its reader runs
  // and refuses it.
  const given = Object.entries(optionalFields).filter(([name]) => Object.hasOwn(value, name));
  // Required fields are read first, then the optional ones, and the first to throw decides the
  // message. A missing required field reaches its reader as undefined and is refused there. Keys
  // without a reader are not copied.
  const read = [...Object.entries(fields), ...given].map(([name, reader]) => [name, reader(value[name])]);
  // The compiler does not check this result against the return type, so the two must be kept in
  // step by hand.
  return Object.fromEntries(read);
}

function recordOf(value: unknown, refusal: string): Record<string, unknown> {
  if (!isRecord(value)) throw new Error(refusal);
  return value;
}

function listOf(value: unknown, refusal: string): unknown[] {
  if (!Array.isArray(value)) throw new Error(refusal);
  return value;
}

function readDate(value: unknown, refusal: string): string {
  // The pattern comes first because `Date.parse` may accept looser forms, such as 'March 1, 2026'.
  // The parse then catches what the pattern lets through, such as month 13. The text itself is
  // returned unchanged.
  const isDate =
    typeof value === 'string' && /^\d{4}-\d{2}-\d{2}(T|$)/.test(value) && !Number.isNaN(Date.parse(value));
  if (!isDate) throw new Error(refusal);
  return value;
}

function petId(value: unknown): string {
  if (typeof value !== 'string') throw new Error('Catalog pet id must be a string.');
  // Asked before the general check, so that the reserved id gets its own message.
  if (value === 'builtin') throw new Error("Catalog pet id 'builtin' is reserved.");
  if (!isSafePetId(value)) throw new Error(`Invalid catalog pet id: ${value}`);
  return value;
}

/**
 * Each pet gets a new reader, but all those of one document share the set, and that is how a
 * repeated id is found. Reading adds the id, so the reader must run once per pet.
 */
const newId = (seenIds: Set<string>, refusal: string) => (value: unknown) => {
  const id = petId(value);
  if (seenIds.has(id)) throw new Error(`${refusal}: ${id}`);
  seenIds.add(id);
  return id;
};

/**
 * The empty text passes. Length is counted in UTF-16 units, so an emoji may count as two or more.
 */
function text(field: string, longest: number): Reader<string> {
  return value => {
    if (typeof value !== 'string') throw new Error(`Catalog pet ${field} must be a string.`);
    if (value.length > longest) throw new Error(`Catalog pet ${field} is too long.`);
    return value;
  };
}

function wholeNumber(field: string, least: number, most: number): Reader<number> {
  return value => {
    // Both bounds are included. `Number.isInteger` refuses texts such as '20', as well as NaN,
    // infinity and fractions, which is why the casts after it hold.
    if (!Number.isInteger(value) || (value as number) < least || (value as number) > most)
      throw new Error(`${field} is invalid.`);
    return value as number;
  };
}

/**
 * Also reads the counts of originals and featured pets, so a bad one of those is refused with this
 * same message.
 */
const count = wholeNumber('Catalog category count', 0, 10_000);

function flag(field: string): Reader<boolean> {
  return value => {
    if (typeof value !== 'boolean') throw new Error(`Catalog pet ${field} must be a boolean.`);
    return value;
  };
}

/**
 * A closed list: a single pet or filter with another category refuses the document it stands in.
 */
function category(value: unknown): string {
  if (value !== 'western' && value !== 'asian') throw new Error(`Invalid catalog category: ${value}`);
  return value;
}

function spriteVersion(value: unknown): number {
  // Version 1 is expressed by leaving the field out, so 2 is the one value left.
  if (value !== 2) throw new Error('Catalog pet spriteVersionNumber must be 2 when provided.');
  return value;
}

function appVersion(value: unknown): string {
  // Three groups of digits and nothing else: '4.2' and '4.2.0-beta' are both refused.
  if (typeof value !== 'string' || !/^\d+\.\d+\.\d+$/.test(value))
    throw new Error('Catalog pet minBurrowlyVersion must be MAJOR.MINOR.PATCH.');
  return value;
}
