/** The pet catalog as people see it, and the entry behind an install. */
import type {
  CatalogPet,
  CatalogSearchUiState,
  CatalogUiState,
  CatalogV3SearchPet,
} from '../../../protocol/catalog';
import { unlessMissing } from '../../files';
import { builtInPetCatalogIds } from '../../pets';
import { downloadZip } from '../download';
import { maxZipBytes } from '../zip/unpack';
import { forEachAtOnce } from './at-once';
import type { CarriedCatalog } from './carried';
import type { CatalogRemoteClient } from './client';
import type { CatalogV2, CatalogV3Index } from './documents';
import { type CatalogHosts, validateZipUrl } from './hosts';
import { findInstallable, listState, withInstallRequirements } from './listing';
import { readCatalogAtlas } from './pictures';

export interface CatalogDeps {
  client: CatalogRemoteClient;
  hosts: CatalogHosts;
  appVersion: string;
  /** For days without a network. */
  carried: CarriedCatalog;
}

/**
 * The carried catalog has this same shape, so it can answer in place of the network. States for
 * people carry a failure in `error`, while the methods that fetch a file or an entry reject.
 */
export interface Catalog {
  /** The first page, or whatever stands in for it. */
  getCatalogUiState(): Promise<CatalogUiState>;
  /** Fails for a page that doesn't exist. */
  getCatalogPageUiState(page: number): Promise<CatalogUiState>;
  getCatalogSearchUiState(): Promise<CatalogSearchUiState>;
  /** What a pet's previews are made of: its atlas, or a small picture. */
  readCatalogAtlas(url: string): Promise<Buffer>;
  /** A pet's package. */
  readCatalogZip(url: string): Promise<Buffer>;
  /** The entry to install, shown in the lists or not. */
  getCatalogPet(petId: string): Promise<CatalogPet>;
}

export function createCatalog({ client, hosts, appVersion, carried }: CatalogDeps): Catalog {
  return {
    // The carried files are asked first, which keeps their pets working without a network. An
    // address that has no file there goes on to the catalog's hosts.
    readCatalogAtlas: async url =>
      (await unlessMissing(carried.readCatalogAtlas(url))) ?? readCatalogAtlas(url, hosts),
    readCatalogZip: async url =>
      (await unlessMissing(carried.readCatalogZip(url))) ??
      downloadZip(url, { maxBytes: maxZipBytes, validateUrl: address => validateZipUrl(address, hosts) }),

    // Both the index and the first page have to arrive, or the whole state comes from the
    // fallback. Parts of the two are never mixed.
    async getCatalogUiState() {
      const index = await attempt(client.getV3Index());
      if (!index.ok) return fallBack(index.failure);
      const pets = await attempt(loadSurfaceablePage(0, index.value));
      if (!pets.ok) return fallBack(`v3 page unavailable: ${pets.failure}`);
      return pageState(0, index.value, pets.value);
    },

    // A page that makes no sense rejects, while a failed request comes back as a state with its
    // error. The range is known only from the index, so it is checked after that has arrived. With
    // no pets at all there are 0 pages, and even page 0 is out of range here.
    async getCatalogPageUiState(page) {
      if (!Number.isInteger(page) || page < 0)
        throw new Error('Catalog page must be a non-negative integer.');
      const index = await attempt(client.getV3Index());
      if (!index.ok) return { source: 'error', pets: [], error: index.failure };
      if (page >= surfaceablePageCount(index.value)) throw new Error('Catalog page is out of range.');
      const pets = await attempt(loadSurfaceablePage(page, index.value));
      if (!pets.ok) return { source: 'error', pets: [], error: pets.failure };
      return pageState(page, index.value, pets.value);
    },

    async getCatalogSearchUiState() {
      const pets = await attempt(client.getV3Index().then(getSurfaceableSearchPets));
      if (!pets.ok) return { source: 'error', pets: [], error: pets.failure };
      return { source: 'remote', pets: pets.value, total: pets.value.length };
    },

    async getCatalogPet(petId) {
      // A failed request and an id that the pages don't have end alike: the single document is
      // asked next. So an install can succeed while the pages are down.
      const pet = await findInPages(petId).catch(() => undefined);
      const pets = pet ? [pet] : (await getV2CatalogOrFixture()).pets;
      return findInstallable(pets, petId, appVersion);
    },
  };

  // The catalog in pages

  function pageState(page: number, index: CatalogV3Index, pets: CatalogPet[]): CatalogUiState {
    const { categories, ...counts } = index.filters;
    return {
      source: 'remote',
      pets: withInstallRequirements(pets, appVersion),
      generatedAt: index.generatedAt,
      version: 3,
      total: surfaceableTotal(index),
      categories,
      page,
      pageCount: surfaceablePageCount(index),
      supportsCategories: true,
      ...counts,
    };
  }

  /** The catalog's own pages hold pets that aren't shown, so the search list says what a shown page is made of. */
  async function loadSurfaceablePage(page: number, index: CatalogV3Index): Promise<CatalogPet[]> {
    // The filter has to come before the cut, or hidden pets would leave gaps. With a page size of
    // 2, page 1 holds the shown pets at 2 and 3.
    const shown = (await client.getV3Search(index))
      .filter(isSurfaceablePet)
      .slice(page * index.pageSize, (page + 1) * index.pageSize);
    // Shown pets often share one of the catalog's own pages, and each such page is fetched once.
    const catalogPages = [...new Set(shown.map(({ catalogPage }) => catalogPage))];
    const pets = (await forEachAtOnce(catalogPages, number => client.getV3Page(number, index))).flat();
    const petsById = new Map(pets.filter(isSurfaceablePet).map(pet => [pet.id, pet]));
    // The order is that of the search list, not that in which the pages hold the pets. One that
    // its page lacks is left out, so a shown page may be shorter than the page size.
    return shown.flatMap(({ id }) => petsById.get(id) ?? []);
  }

  /** Each names the page on which it is shown. The pages count the built-in pet's own entry, which nobody sees. */
  async function getSurfaceableSearchPets(index: CatalogV3Index): Promise<CatalogV3SearchPet[]> {
    // Numbering comes before the built-in pet is dropped. Take quillby, ash and elm at two to a
    // page: elm is at 2 and so on page 1. Dropped first, quillby would move elm to page 0, where
    // it isn't shown.
    return (await client.getV3Search(index))
      .filter(isSurfaceablePet)
      .map((pet, at) => ({ ...pet, catalogPage: Math.floor(at / index.pageSize) }))
      .filter(({ id }) => !builtInPetCatalogIds.has(id));
  }

  // Here `catalogPage` is still the catalog's own page, as the client gives it, and not the shown
  // one that the search list for people names. Nothing is filtered, so pets outside the lists are
  // found as well.
  async function findInPages(petId: string): Promise<CatalogPet | undefined> {
    const index = await client.getV3Index();
    const entry = (await client.getV3Search(index)).find(({ id }) => id === petId);
    return entry && (await client.getV3Page(entry.catalogPage, index)).find(({ id }) => id === petId);
  }

  // The catalog in one document, and the one that came with the program

  async function fallBack(reason: string): Promise<CatalogUiState> {
    // The single document comes next, and the carried catalog last. An error is set in both cases,
    // so people learn that they don't see the usual pages.
    const remote = await attempt(client.getV2Catalog());
    if (remote.ok)
      return {
        source: 'remote',
        ...listState(remote.value, appVersion),
        error: `v3 unavailable: ${reason}`,
        fallbackReason: 'v3_to_v2_remote',
      };
    const error = `Catalog unavailable: ${reason}; v2 unavailable: ${remote.failure}`;
    const state = await carried.getCatalogUiState();
    return { ...state, error: state.error ? `${error}. ${state.error}` : error };
  }

  // Takes the same two steps as `fallBack`, but gives the entries as they stand in the document,
  // for an install. With no state to hold an error, it throws with both reasons.
  async function getV2CatalogOrFixture(): Promise<CatalogV2> {
    const remote = await attempt(client.getV2Catalog());
    if (remote.ok) return remote.value;
    const fixture = await attempt(carried.readDocument());
    if (fixture.ok) return fixture.value;
    throw new Error(`Catalog unavailable: ${remote.failure}. Fixture unavailable: ${fixture.failure}`);
  }
}

/**
 * A pet with neither mark is not shown, though it can still be installed by its id.
 */
const isSurfaceablePet = ({ original, featured }: CatalogPet | CatalogV3SearchPet) =>
  original === true || featured === true;

/**
 * The index gives no total of shown pets, so it is added up from two counts, either of which may
 * be absent. This agrees with the filter above as long as no pet counts under both.
 */
const surfaceableTotal = ({ filters }: CatalogV3Index) =>
  (filters.originalsCount ?? 0) + (filters.featuredCount ?? 0);

/**
 * A last page that isn't full counts too: 5 pets at 2 to a page make 3 pages.
 */
const surfaceablePageCount = (index: CatalogV3Index) => Math.ceil(surfaceableTotal(index) / index.pageSize);

type Attempt<T> = { ok: true; value: T } | { ok: false; failure: string };

/**
 * Makes a rejection a value, so that callers can go on to the next source and still quote the
 * reason. Whatever was thrown without a message, or isn't an `Error`, becomes "unknown error".
 */
function attempt<T>(request: Promise<T>): Promise<Attempt<T>> {
  return request.then(
    value => ({ ok: true, value }),
    error => ({ ok: false, failure: (error instanceof Error && error.message) || 'unknown error' }),
  );
}
