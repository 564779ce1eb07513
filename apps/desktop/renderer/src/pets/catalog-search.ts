/**
 * The catalog's whole search list, fetched once for the page's life. Requests are numbered: an answer that comes after
 * the user has gone elsewhere or asked anew is dropped.
 */
import type { CatalogSearchUiState, CatalogV3SearchPet } from '../../../protocol/catalog';
import { stripIpcErrorPrefix } from '../app/api';

export type CatalogSearchState =
  | { status: 'idle' | 'loading'; pets?: undefined; error?: undefined }
  | { status: 'success'; pets: CatalogV3SearchPet[]; error?: undefined }
  | { status: 'error'; pets?: undefined; error: string };

export const initialCatalogSearchState: CatalogSearchState = { status: 'idle' };

/** An answer with an error counts as failed, whatever pets it brings. */
const succeeded = ({ pets, error }: CatalogSearchUiState): CatalogSearchState =>
  error ? { status: 'error', error } : { status: 'success', pets };

const failed = (failure: unknown): CatalogSearchState => ({
  status: 'error',
  error: stripIpcErrorPrefix(failure),
});

export interface CatalogSearchController {
  getState(): CatalogSearchState;
  /** Does nothing unless the list is missing and the pets are shown. */
  startFetch(petsAreShown: boolean, fetcher: () => Promise<CatalogSearchUiState>): Promise<void>;
  cancelPending(): void;
  /** Forgets everything, so that the next fetch starts over. */
  retry(): void;
  /** Away from the pets, a failure is forgotten, and the next visit tries again. */
  leave(): void;
}

export function createCatalogSearchController(
  onChange: (state: CatalogSearchState) => void = () => {},
): CatalogSearchController {
  let state = initialCatalogSearchState;
  let generation = 0;

  function set(next: CatalogSearchState): void {
    state = next;
    onChange(state);
  }

  return {
    getState: () => state,
    async startFetch(petsAreShown, fetcher) {
      if (!petsAreShown || state.status !== 'idle') return;
      const mine = ++generation;
      set({ status: 'loading' });
      const answer = await fetcher().then(succeeded, failed);
      if (mine === generation) set(answer);
    },
    cancelPending() {
      generation++;
      if (state.status === 'loading') set(initialCatalogSearchState);
    },
    retry() {
      generation++;
      set(initialCatalogSearchState);
    },
    leave() {
      generation++;
      if (state.status === 'loading' || state.status === 'error') set(initialCatalogSearchState);
    },
  };
}
