/** Fetches the catalog's documents and keeps them for the rest of the run. */
import type { CatalogPet, CatalogV3SearchPet } from '../../../protocol/catalog';
import { fetchBounded } from '../../network';
import { forEachAtOnce } from './at-once';
import {
  type CatalogV2,
  type CatalogV3Index,
  createCatalogDocuments,
  normalizeRemoteCatalogSpriteVersionOne,
} from './documents';
import type { CatalogHosts } from './hosts';

/**
 * The version 2 catalog arrives as one document holding all its pets, so it gets the larger limit.
 * Documents fetched without a limit of their own fall back to the smaller one.
 */
const maxCatalogBytes = 1_000_000;
const maxCatalogV3PageBytes = 256_000;
const fetchTimeoutMs = 5_000;

export interface CatalogRemoteClient {
  getV2Catalog(): Promise<CatalogV2>;
  getV3Index(): Promise<CatalogV3Index>;
  getV3Page(page: number, index: CatalogV3Index): Promise<CatalogPet[]>;
  getV3Search(index: CatalogV3Index): Promise<CatalogV3SearchPet[]>;
}

export function createCatalogRemoteClient(hosts: CatalogHosts): CatalogRemoteClient {
  const documents = createCatalogDocuments(hosts);
  // Keyed by page number alone: once a page is kept, it is returned whatever index the caller
  // passes. A page gets in after it has passed validation, so a failed fetch leaves no trace and
  // can be repeated.
  const pages = new Map<number, CatalogPet[]>();

  const fetchJson = async (url: string, maxBytes = maxCatalogV3PageBytes): Promise<unknown> => {
    const bytes = await fetchBounded(url, {
      maxBytes,
      timeoutMs: fetchTimeoutMs,
      assertFinalUrl: finalUrl => {
        // The left side is in normal form, so `url` must be as well. A redirect to another address
        // is refused, even on the same host.
        if (new URL(finalUrl).href !== url) throw new Error('Catalog final URL is not allowed.');
      },
      texts: {
        badStatus: status => `HTTP ${status}`,
        tooLarge: 'Catalog response is too large.',
        noBody: 'Catalog response body is unavailable for bounded reading.',
      },
    });
    // This must come before validation, which accepts no mark but 2: one pet marked 1 would
    // otherwise refuse the whole document.
    return normalizeRemoteCatalogSpriteVersionOne(JSON.parse(new TextDecoder().decode(bytes)));
  };

  return {
    getV2Catalog: holdUntilFailure(async () =>
      documents.validateCatalogV2(await fetchJson(`${hosts.catalog}/pets/catalog.v2.json`, maxCatalogBytes)),
    ),

    getV3Index: holdUntilFailure(async () =>
      documents.validateCatalogV3Index(await fetchJson(`${hosts.catalog}/pets/catalog.v3.json`)),
    ),

    async getV3Page(page, index) {
      const known = pages.get(page);
      if (known) return known;
      const url = index.pages[page];
      // With three pages the numbers 0 to 2 have an address; 3 or -1 ends here before anything is
      // fetched.
      if (url === undefined) throw new Error('Catalog page is out of range.');
      const pets = documents.validateCatalogV3Page(await fetchJson(url), page);
      pages.set(page, pets);
      return pets;
    },

    getV3Search: holdUntilFailure(async (index: CatalogV3Index) => {
      const searchPages = documents.validateCatalogV3SearchIndex(await fetchJson(index.search));
      const pets = await forEachAtOnce(searchPages, async (url, page) =>
        documents.validateCatalogV3SearchPage(await fetchJson(url), page, index.pages.length),
      );
      // If the index says 41 and the search pages hold 40 pets together, the whole search is
      // refused. A pet listed twice counts twice.
      if (pets.flat().length !== index.total)
        throw new Error('Catalog v3 search total does not match index total.');
      return pets.flat();
    }),
  };
}

/** Everybody waits for the same answer and keeps it. After a failure, the next to ask tries again. */
function holdUntilFailure<A extends unknown[], T>(load: (...args: A) => Promise<T>) {
  let held: Promise<T> | undefined;
  return (...args: A): Promise<T> => {
    // The promise is held before it settles, so callers arriving meanwhile share one load, and the
    // arguments of later callers are ignored. Rethrowing lets those already waiting see the
    // failure.
    held ??= load(...args).catch(error => {
      held = undefined;
      throw error;
    });
    return held;
  };
}
