/** What the pets screen knows and does. It outlives the screen: whoever comes back finds it as it was. */
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { CatalogUiState, CodexPetEntry } from '../../../protocol/catalog';
import type { PetsStateSnapshot } from '../../../protocol/control-center';
import { controlCenterApi, stripIpcErrorPrefix } from '../app/api';
import { useFocusKept } from '../app/use-focus-kept';
import { logPetsEvent, redactImageUrl } from '../kit/pet-images';
import {
  type CatalogSearchState,
  createCatalogSearchController,
  initialCatalogSearchState,
} from './catalog-search';
import {
  buildPetGalleryEntries,
  type CatalogPages,
  missingCatalogPages,
  type PetGalleryEntry,
  type PetGalleryFilter,
} from './gallery-entries';

export interface Pets {
  entries: PetGalleryEntry[];
  /** Unknown until the first load. */
  defaultPetId: string | undefined;
  isLoaded: boolean;
  filter: PetGalleryFilter;
  setFilter(filter: PetGalleryFilter): void;
  searchText: string;
  setSearchText(text: string): void;
  selected: PetGalleryEntry | undefined;
  select(petId: string): void;
  /** Opens a pet's details whatever the gallery was showing. */
  open(petId: string): void;

  /** Not empty while something runs: nothing else may start then. */
  busyLabel: string;
  run(busyLabel: string, action: () => Promise<unknown>): Promise<void>;
  reload(): Promise<void>;

  catalogSearch: CatalogSearchState;
  retryCatalogSearch(): void;
  catalogPages: CatalogPages;
  currentPage: number;
  pageCount: number;
  goToPage(page: number, busyLabel: string): void;

  error: string;
  showError(failure: unknown): void;
}

export function usePets(isShown: boolean, startPetId = ''): Pets {
  const [petsState, setPetsState] = useState<PetsStateSnapshot>();
  const [catalogState, setCatalogState] = useState<CatalogUiState>();
  const [catalogPages, setCatalogPages] = useState<CatalogPages>(new Map());
  const [currentPage, setCurrentPage] = useState(0);
  const [codexPets, setCodexPets] = useState<CodexPetEntry[]>([]);
  const [selectedPetId, select] = useState(startPetId);
  const [filter, setFilter] = useState<PetGalleryFilter>('all');
  const [searchText, setSearchText] = useState('');
  const [busyLabel, setBusyLabel] = useState('');
  const [error, setError] = useState('');
  const showError = useCallback((failure: unknown) => setError(stripIpcErrorPrefix(failure)), []);
  useFocusKept(busyLabel !== '');

  // Loading

  const newestLoad = useRef(0);
  /** Ends once the user's own pets are there. The catalog may keep us waiting, and follows when it can. */
  const reload = useCallback(async () => {
    const mine = ++newestLoad.current;
    setError('');
    const installed = controlCenterApi.getPetsState();
    Promise.all([installed, controlCenterApi.getCatalog(), controlCenterApi.getCodexPets()])
      .then(([pets, catalog, codex]) => {
        if (mine !== newestLoad.current) return;
        logLoad(pets, catalog, codex);
        const page = catalog.page ?? 0;
        setCatalogState(catalog);
        setCodexPets(codex.pets);
        setCurrentPage(page);
        setCatalogPages(new Map([[page, catalog.pets]]));
        const known = new Set([...pets.pets.installed, ...catalog.pets, ...codex.pets].map(({ id }) => id));
        select(id => (known.has(id) ? id : ''));
      })
      .catch(showError);
    const pets = await installed;
    if (mine === newestLoad.current) setPetsState(pets);
  }, [showError]);

  useEffect(() => {
    if (isShown) reload().catch(showError);
  }, [isShown, reload, showError]);

  // The catalog's search list

  const [catalogSearch, setCatalogSearch] = useState(initialCatalogSearchState);
  const [search] = useState(() => createCatalogSearchController(setCatalogSearch));
  const fetchSearch = useCallback(
    () => search.startFetch(isShown, controlCenterApi.getCatalogSearch),
    [search, isShown],
  );
  useEffect(() => {
    if (!isShown) search.leave();
    fetchSearch();
    return search.cancelPending;
  }, [isShown, search, fetchSearch]);

  // The list, and the pages that it lacks

  const sources = useMemo(
    () => ({ installed: petsState?.pets.installed ?? [], catalogPages, codexPets }),
    [petsState, catalogPages, codexPets],
  );
  const entries = useMemo(
    () => buildPetGalleryEntries(sources, filter, searchText),
    [sources, filter, searchText],
  );

  useEffect(() => {
    if (!isShown || !catalogSearch.pets) return;
    const missing = missingCatalogPages(sources, catalogSearch.pets, filter, searchText);
    if (missing.length === 0) return;
    let superseded = false;
    Promise.all(missing.map(fetchPage)).then(answers => {
      if (superseded) return;
      const loaded = answers.filter(({ source }) => source !== 'error');
      if (loaded.length > 0)
        setCatalogPages(
          pages => new Map([...pages, ...loaded.map(({ page, pets }) => [page, pets] as const)]),
        );
      const failure = answers.find(answer => answer.error)?.error;
      if (failure) setError(failure);
    });
    return () => {
      superseded = true;
    };
  }, [isShown, catalogSearch.pets, sources, filter, searchText]);

  const open = useCallback((petId: string) => {
    setFilter('all');
    setSearchText('');
    select(petId);
  }, []);

  async function goToPage(page: number, label: string): Promise<void> {
    if (catalogPages.has(page)) return setCurrentPage(page);
    setBusyLabel(label);
    setError('');
    try {
      const answer = await controlCenterApi.getCatalogPage(page);
      if (answer.source === 'error') return setError(answer.error ?? '');
      setCatalogState(answer);
      setCurrentPage(answer.page ?? page);
      setCatalogPages(pages => new Map([...pages, [answer.page ?? page, answer.pets]]));
    } catch (failure) {
      showError(failure);
    } finally {
      setBusyLabel('');
    }
  }

  return {
    entries,
    defaultPetId: petsState?.preferences.defaultPetId,
    isLoaded: petsState !== undefined,
    filter,
    setFilter,
    searchText,
    setSearchText,
    selected: entries.find(({ id }) => id === selectedPetId),
    select,
    open,
    busyLabel,
    async run(label, action) {
      setBusyLabel(label);
      setError('');
      try {
        await action();
        await reload();
      } catch (failure) {
        showError(failure);
      } finally {
        setBusyLabel('');
      }
    },
    reload,
    catalogSearch,
    retryCatalogSearch() {
      search.retry();
      fetchSearch();
    },
    catalogPages,
    currentPage,
    pageCount: catalogState?.pageCount ?? 0,
    goToPage,
    error,
    showError,
  };
}

async function fetchPage(page: number): Promise<CatalogUiState & { page: number }> {
  try {
    return { page, ...(await controlCenterApi.getCatalogPage(page)) };
  } catch (failure) {
    return { source: 'error', pets: [], error: stripIpcErrorPrefix(failure), page };
  }
}

function logLoad(
  { preferences, pets }: PetsStateSnapshot,
  catalog: CatalogUiState,
  codex: { pets: CodexPetEntry[]; error?: string },
): void {
  const [first] = catalog.pets;
  logPetsEvent('load-complete', {
    installed: pets.installed.length,
    defaultPetId: preferences.defaultPetId,
    catalogSource: catalog.source,
    catalogPets: catalog.pets.length,
    catalogPage: catalog.page,
    catalogPageCount: catalog.pageCount,
    codexPets: codex.pets.length,
    catalogError: catalog.error,
    codexError: codex.error,
    firstCatalogPet: first && {
      id: first.id,
      preview: redactImageUrl(first.preview),
      spritesheet: redactImageUrl(first.spritesheet),
    },
  });
}
