/** What the pets screen knows and does. It outlives the screen: whoever comes back finds it as it was. */
import { useCallback, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import type { CatalogUiState, CodexPetEntry } from '../../../protocol/catalog';
import type { PetsStateSnapshot } from '../../../protocol/control-center';
import { controlCenterApi, stripIpcErrorPrefix } from '../app/api';
import { useI18n } from '../app/i18n';
import { type ScreenAction, useAction } from '../app/use-action';
import { useArrival } from '../app/use-arrival';
import { usePlacesHeld } from '../app/use-places-held';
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

/**
 * The words of useAction are passed on through this type, while its own run and forgetError stay
 * inside usePets: the run below wraps the first, and reload calls the second.
 */
export interface Pets extends Pick<ScreenAction, 'busyLabel' | 'error' | 'success' | 'showError'> {
  entries: PetGalleryEntry[];
  /** Unknown until the first load. */
  defaultPetId: string | undefined;
  isLoaded: boolean;
  isInstalled(petId: string): boolean;
  filter: PetGalleryFilter;
  setFilter(filter: PetGalleryFilter): void;
  searchText: string;
  setSearchText(text: string): void;
  /** How far people have scrolled what they have filtered. */
  scrolled: Map<string, number>;
  /**
   * Looked up among the entries that pass the filter and the search. A chosen pet that they leave
   * out is undefined here, yet its id is kept, so widening the filter brings it back.
   */
  selected: PetGalleryEntry | undefined;
  select(petId: string): void;
  /** Opens a pet's details whatever the gallery was showing. */
  open(petId: string): void;
  /** Leads to one that has just come in. */
  welcome(petId: string): void;

  /** `done` says how it went, if there is something to say. */
  run<T>(busyLabel: string, action: () => Promise<T>, done: (answer: T) => string | undefined): Promise<void>;
  /**
   * Settles with the user's own pets, so whoever awaits it can't count on the catalog being there.
   */
  reload(): Promise<void>;

  catalogSearch: CatalogSearchState;
  retryCatalogSearch(): void;
  catalogPages: CatalogPages;
  currentPage: number;
  pageCount: number;
  /**
   * True until the first catalog answer or until an error is shown. A later reload keeps the old
   * catalog state, so this doesn't turn true again.
   */
  isCatalogLoading: boolean;
  goToPage(page: number, busyLabel: string): void;
}

/**
 * The effects load and listen just while isShown is true. Hiding the screen leaves the state in
 * place, and showing it again starts a full reload over what is already there.
 */
export function usePets(isShown: boolean, startPetId = ''): Pets {
  const { t } = useI18n();
  const [petsState, setPetsState] = useState<PetsStateSnapshot>();
  const [catalogState, setCatalogState] = useState<CatalogUiState>();
  const [catalogPages, setCatalogPages] = useState<CatalogPages>(new Map());
  const [currentPage, setCurrentPage] = useState(0);
  const [codexPets, setCodexPets] = useState<CodexPetEntry[]>([]);
  // An empty id stands for no selection. startPetId counts for the first render alone, as later
  // values of it don't reach the state.
  const [selectedPetId, select] = useState(startPetId);
  const [filter, setFilter] = useState<PetGalleryFilter>('all');
  const [searchText, setSearchText] = useState('');
  /** Letters come first, and the gallery follows once there is time. */
  const sought = useDeferredValue(searchText);
  // One Map for the life of the hook. It is changed in place, so writing a scroll position causes
  // no render.
  const [scrolled] = useState(() => new Map<string, number>());
  const { run, forgetError, ...said } = useAction();
  const { busyLabel, error, showError } = said;
  const showArrival = useArrival();

  // Loading

  const newestLoad = useRef(0);
  /**
   * Ends once the user's own pets are there. The catalog waits for the network, another tool's pets for their pictures:
   * each follows when it can, in the order of the list, so that nothing is pushed away.
   */
  const reload = useCallback(async () => {
    // Each load takes a number, and its answers count just while that number is the newest. If
    // load 1 is slow and load 2 starts, the counter stands at 2, so whatever load 1 still brings
    // is dropped.
    const mine = ++newestLoad.current;
    forgetError();
    const installed = controlCenterApi.getPetsState();
    const catalogToo = Promise.all([installed, controlCenterApi.getCatalog()]);
    // A failure is swallowed here because the chain below waits for the same promise and shows it.
    // Without the empty catch it would also surface as an unhandled rejection.
    catalogToo
      .then(([, catalog]) => {
        if (mine !== newestLoad.current) return;
        const page = catalog.page ?? 0;
        setCatalogState(catalog);
        setCurrentPage(page);
        // A new map rather than an addition: pages from before the reload are dropped, and just
        // the page of this answer remains.
        setCatalogPages(new Map([[page, catalog.pets]]));
      })
      .catch(() => {});
    Promise.all([catalogToo, controlCenterApi.getCodexPets()])
      .then(([[pets, catalog], codex]) => {
        if (mine !== newestLoad.current) return;
        logLoad(pets, catalog, codex);
        setCodexPets(codex.pets);
        // The selection can be judged only when all three lists are in. Checked any earlier, a pet
        // from a list still on its way would be deselected.
        const known = new Set([...pets.pets.installed, ...catalog.pets, ...codex.pets].map(({ id }) => id));
        select(id => (known.has(id) ? id : ''));
      })
      .catch(showError);
    // Awaited last, so that both chains above are already attached. If this call fails, reload
    // rejects and the caller has to show it.
    const pets = await installed;
    if (mine === newestLoad.current) setPetsState(pets);
  }, [showError, forgetError]);

  // The function that onDashboardRefresh returns serves as the effect's cleanup, so the
  // subscription ends when the screen is hidden.
  useEffect(() => {
    if (!isShown) return;
    reload().catch(showError);
    // A pet may have come by a link. The catalog stays as far as it is loaded.
    return controlCenterApi.onDashboardRefresh(() => {
      // Read without being raised: a refresh doesn't outdate a running reload, but a reload that
      // starts meanwhile outdates this answer.
      const latest = newestLoad.current;
      controlCenterApi
        .getPetsState()
        .then(pets => latest === newestLoad.current && setPetsState(pets))
        .catch(showError);
    });
  }, [isShown, reload, showError]);

  // The catalog's search list

  const [catalogSearch, setCatalogSearch] = useState(initialCatalogSearchState);
  // The initializer makes one controller for the life of the hook. Created in the body, each
  // render would start with a fresh one.
  const [search] = useState(() => createCatalogSearchController(setCatalogSearch));
  const fetchSearch = useCallback(
    () => search.startFetch(isShown, controlCenterApi.getCatalogSearch),
    [search, isShown],
  );
  // Leaving comes before the fetch call, which then gets isShown as false. The cleanup hands over
  // cancelPending without its object, so that function must not depend on `this`.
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
  // Uses the deferred text, not searchText, so that typing doesn't wait for the list to be built
  // again.
  const entries = useMemo(
    () => buildPetGalleryEntries(sources, filter, sought, catalogSearch.pets),
    [sources, filter, sought, catalogSearch.pets],
  );
  // The second argument changes with the filter or the text, for example from `all cat` to
  // `installed cat`. The result goes to the gallery, while the selection is looked up in the
  // unheld entries.
  const { shown, hold } = usePlacesHeld(entries, `${filter} ${sought}`, busyLabel !== '');

  // Loading pages changes sources, which runs this effect again with fewer pages missing, until
  // none are left.
  useEffect(() => {
    if (!isShown || !catalogSearch.pets) return;
    const missing = missingCatalogPages(sources, catalogSearch.pets, filter, sought);
    if (missing.length === 0) return;
    // Set by the cleanup as soon as an input changes, so that answers to an earlier search or
    // filter are ignored.
    let superseded = false;
    Promise.all(missing.map(fetchPage)).then(answers => {
      if (superseded) return;
      // Failed pages aren't stored, so they still count as missing at the next run.
      const loaded = answers.filter(({ source }) => source !== 'error');
      // If no page came through, the map must stay the same object. A new one would change
      // sources, restart the effect and ask for the failing pages without end.
      if (loaded.length > 0)
        setCatalogPages(
          pages => new Map([...pages, ...loaded.map(({ page, pets }) => [page, pets] as const)]),
        );
      // Checked apart from the source: an answer can be usable and still carry an error, in which
      // case its page is kept and the message appears too.
      if (answers.some(answer => answer.error)) showError(t('pets.catalog.offline'));
    });
    return () => {
      superseded = true;
    };
  }, [isShown, catalogSearch.pets, sources, filter, sought, showError, t]);

  // Filter and text are cleared because a selected pet is found just among the entries that pass
  // them.
  const open = useCallback((petId: string) => {
    setFilter('all');
    setSearchText('');
    select(petId);
  }, []);

  async function goToPage(page: number, label: string): Promise<void> {
    // A page that is already loaded is shown at once, without a busy label or a request.
    if (catalogPages.has(page)) return setCurrentPage(page);
    await run(label, async () => {
      const answer = await controlCenterApi.getCatalogPage(page);
      // Thrown before any state is set, so the current page stays as it was.
      if (answer.source === 'error') throw new Error(t('pets.catalog.offline'));
      setCatalogState(answer);
      // The answer may name another page than the one asked for. The same number is used as the
      // key below, so the current page is present in the map.
      setCurrentPage(answer.page ?? page);
      setCatalogPages(pages => new Map([...pages, [answer.page ?? page, answer.pets]]));
      return undefined;
    });
  }

  return {
    ...said,
    entries: shown,
    defaultPetId: petsState?.preferences.defaultPetId,
    isLoaded: petsState !== undefined,
    // False for each pet until the first load, as the installed list is empty until then.
    isInstalled: petId => sources.installed.some(({ id }) => id === petId),
    filter,
    setFilter,
    searchText,
    setSearchText,
    scrolled,
    selected: entries.find(({ id }) => id === selectedPetId),
    select,
    open,
    welcome(petId) {
      // The installed filter may stay, since a pet that has just come in belongs to it. Another
      // filter could hide the pet.
      if (filter !== 'installed') setFilter('all');
      setSearchText('');
      showArrival(`pet-${petId}`);
    },
    // `run` in the body is the one from useAction, as a method's name isn't in scope inside it.
    // Places are held before the action can change the list, and `done` is asked after the reload.
    // If the action or the reload fails, `done` isn't called.
    async run(label, action, done) {
      hold();
      await run(label, async () => {
        const answer = await action();
        await reload();
        return done(answer);
      });
    },
    reload,
    catalogSearch,
    // The controller is told to retry before the fetch is started again. The reload fetches the
    // lists themselves anew.
    retryCatalogSearch() {
      search.retry();
      fetchSearch();
      reload().catch(showError);
    },
    catalogPages,
    currentPage,
    pageCount: catalogState?.pageCount ?? 0,
    isCatalogLoading: catalogState === undefined && error === '',
    goToPage,
  };
}

/**
 * Turns a failed request into an answer with source `error`, so that one bad page doesn't reject
 * the Promise.all that waits for several.
 */
async function fetchPage(page: number): Promise<CatalogUiState & { page: number }> {
  try {
    // The requested page is set first, so a page number within the answer replaces it.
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
  // Undefined for an empty page, and then firstCatalogPet is undefined as well. Picture addresses
  // pass through redactImageUrl before they are logged.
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
