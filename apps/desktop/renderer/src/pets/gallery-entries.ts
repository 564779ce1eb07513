/** The gallery's one list out of three sources: installed pets, the online catalog, and another tool's folder. */
import type { PetSpriteLayout } from '../../../protocol/atlas';
import type { CatalogPet, CatalogV3SearchPet, CodexPetEntry } from '../../../protocol/catalog';
import type { InstalledPetEntry } from '../../../protocol/control-center';
import { installedSpritesheetUrl, safeSpriteImageUrl } from '../kit/pet-images';
import { spriteLayoutForVersion } from '../kit/sprites';

/**
 * The order here is the order of the filter bar, and the type below is derived from the list.
 */
export const petGalleryFilters = ['all', 'installed', 'featured', 'originals', 'codex'] as const;
export type PetGalleryFilter = (typeof petGalleryFilters)[number];

/** Pages of the catalog, as far as they are loaded. */
export type CatalogPages = ReadonlyMap<number, readonly CatalogPet[]>;

export interface PetGalleryEntry
  extends Partial<Pick<InstalledPetEntry, 'builtIn' | 'protected' | 'source' | 'broken' | 'brokenReason'>>,
    Partial<
      Pick<
        CatalogPet,
        | 'description'
        | 'category'
        | 'original'
        | 'featured'
        | 'spriteVersionNumber'
        | 'wardrobeZip'
        | 'requiresBurrowlyVersion'
      >
    > {
  id: string;
  displayName: string;
  /**
   * Tells which list the entry was made from, not where the pet came from: one that was imported
   * from Codex is "installed" here and has "codex" as its source.kind.
   */
  sourceKind: 'installed' | 'catalog' | 'codex';
  installed: boolean;
  /** Both are addresses that the page may show. Without a preview, it is the default pet's thumbnail. */
  spritesheet?: string | undefined;
  preview?: string | undefined;
  spriteLayout?: PetSpriteLayout | undefined;
  /** What an installed pet shows when its pictures from elsewhere can't be loaded. */
  onDisk?: PetPictures | undefined;
  /** The package that an installed pet came from. */
  installedZip?: string | undefined;
  /** It has just left, and nothing can be done with it any more. */
  isGone?: boolean;
}

export type PetPictures = Pick<PetGalleryEntry, 'spritesheet' | 'preview' | 'spriteLayout'>;

export interface PetSources {
  installed: readonly InstalledPetEntry[];
  catalogPages: CatalogPages;
  codexPets: readonly CodexPetEntry[];
}

/**
 * Lists each pet under the first source that has it: installed, then catalog, then Codex. The
 * search list only lends words to entries and adds none, so a pet on a page that isn't loaded
 * can't be found until missingCatalogPages has named that page and it has been fetched.
 */
export function buildPetGalleryEntries(
  { installed, catalogPages, codexPets }: PetSources,
  filter: PetGalleryFilter,
  searchText: string,
  searchList: readonly CatalogV3SearchPet[] = [],
): PetGalleryEntry[] {
  // Should an id stand on two pages, the Map keeps the place of the first and the data of the
  // later one.
  const catalog = new Map(pagesInOrder(catalogPages).flatMap(pets => pets.map(pet => [pet.id, pet])));
  const codex = new Map(codexPets.map(pet => [pet.id, pet]));
  const installedIds = new Set(installed.map(({ id }) => id));
  const entries = [
    ...installed.map(pet => installedEntry(pet, catalog.get(pet.id), codex.get(pet.id))),
    ...[...catalog.values()].filter(({ id }) => !installedIds.has(id)).map(catalogEntry),
    ...codexPets.filter(({ id }) => !installedIds.has(id) && !catalog.has(id)).map(codexEntry),
  ];
  // An empty query is contained in every text, so without a search all entries pass.
  const query = normalizedQuery(searchText);
  const wordsOf = new Map(searchList.map(pet => [pet.id, pet.searchText]));
  return entries
    .filter(passes[filter])
    .filter(({ displayName, description, id }) =>
      holds(query, displayName, description, wordsOf.get(id), id),
    );
}

/**
 * A pet that is both featured and original is listed under "originals" alone. missingCatalogPages
 * repeats the rules for these two filters, so they have to change together.
 */
const passes: Record<PetGalleryFilter, (entry: PetGalleryEntry) => boolean> = {
  all: () => true,
  installed: ({ installed }) => installed,
  featured: ({ featured, original }) => featured === true && original !== true,
  originals: ({ original, builtIn }) => original === true || builtIn === true,
  codex: ({ sourceKind, source }) => sourceKind === 'codex' || source?.kind === 'codex',
};

/**
 * The Map remembers the order in which pages arrived, so they are sorted by number. The spread
 * makes a copy, because the Map itself is read-only and can't be sorted.
 */
const pagesInOrder = (pages: CatalogPages) => [...pages].sort(([a], [b]) => a - b).map(([, pets]) => pets);

const normalizedQuery = (text: string) => text.trim().toLowerCase();

/**
 * The parts are joined by spaces before the search, so a query may run from the end of a name into
 * the description. Expects a query that is already in lower case.
 */
const holds = (query: string, ...parts: (string | undefined)[]) =>
  parts
    .map(part => part ?? '')
    .join(' ')
    .toLowerCase()
    .includes(query);

/**
 * Takes the first address that the page accepts, so the order of the arguments is the order of
 * preference; undefined if none is left.
 */
const firstSafe = (...urls: (string | undefined)[]): string | undefined =>
  urls.map(safeSpriteImageUrl).find(Boolean);

function installedEntry(
  pet: InstalledPetEntry,
  inCatalog: CatalogPet | undefined,
  inCodex: CodexPetEntry | undefined,
): PetGalleryEntry {
  // A pet that Codex or the catalog also has takes its pictures from there, Codex first, and its
  // own atlas goes to onDisk as the fallback. Otherwise the atlas is the main picture and there is
  // no onDisk.
  const isElsewhere = Boolean(inCatalog || inCodex);
  const atlas = installedSpritesheetUrl(pet.id);
  const own = isElsewhere ? undefined : atlas;
  // The pet is spread first, so that the chosen pictures and layout replace its own fields.
  return {
    ...pet,
    sourceKind: 'installed',
    spritesheet: firstSafe(inCodex?.spritesheet, inCatalog?.spritesheet, own),
    // Not the one that its package names: that lies on the network, the atlas on the disk.
    preview: firstSafe(inCodex?.preview, inCatalog?.preview, pet.builtIn ? undefined : own),
    spriteLayout:
      inCodex?.spriteLayout ?? spriteLayoutForVersion(inCatalog?.spriteVersionNumber) ?? pet.spriteLayout,
    onDisk: isElsewhere ? { spritesheet: atlas, preview: atlas, spriteLayout: pet.spriteLayout } : undefined,
    ...(inCatalog && {
      category: inCatalog.category,
      original: inCatalog.original,
      featured: inCatalog.featured,
      wardrobeZip: inCatalog.wardrobeZip,
    }),
    spriteVersionNumber: inCatalog?.spriteVersionNumber ?? (pet.spriteLayout?.version === 2 ? 2 : undefined),
    installedZip: pet.source?.kind === 'catalog' ? pet.source.zip : undefined,
  };
}

/**
 * The pictures must come after the spread: a refused address then becomes undefined instead of
 * staying in the entry.
 */
const catalogEntry = (pet: CatalogPet): PetGalleryEntry => ({
  ...pet,
  sourceKind: 'catalog',
  installed: false,
  preview: firstSafe(pet.preview),
  spritesheet: firstSafe(pet.spritesheet),
  spriteLayout: spriteLayoutForVersion(pet.spriteVersionNumber),
});

const codexEntry = (pet: CodexPetEntry): PetGalleryEntry => ({
  ...pet,
  sourceKind: 'codex',
  installed: false,
  preview: firstSafe(pet.preview),
  spritesheet: firstSafe(pet.spritesheet),
});

// The catalog's other pages

const pagesPerBatch = 12;

/** Pages that hold an installed pet, or something that the filter or the search asks for, and aren't loaded. */
export function missingCatalogPages(
  { installed, catalogPages }: PetSources,
  searchList: readonly CatalogV3SearchPet[],
  filter: PetGalleryFilter,
  searchText: string,
): number[] {
  const query = normalizedQuery(searchText);
  // A Set, since many pets share a page. It also keeps the order in which pages were wanted.
  const missing = new Set<number>();
  const want = ({ catalogPage }: CatalogV3SearchPet) => {
    if (!catalogPages.has(catalogPage)) missing.add(catalogPage);
  };

  const installedIds = new Set(installed.map(({ id }) => id));
  // Installed pets go first and without a limit, because installedEntry fills their cards from the
  // catalog.
  for (const pet of searchList) if (installedIds.has(pet.id)) want(pet);
  // Without a search, "all", "installed" and "codex" are content with the pages that are there.
  if (!query && filter !== 'featured' && filter !== 'originals') return [...missing];

  for (const pet of searchList) {
    // The limit counts the installed pets' pages too. Loaded pages are never added, so a later
    // call goes on where this batch ended.
    if (missing.size >= pagesPerBatch) break;
    if (filter === 'originals' && !pet.original) continue;
    if (filter === 'featured' && (!pet.featured || pet.original)) continue;
    if (holds(query, pet.displayName, pet.searchText, pet.id)) want(pet);
  }
  return [...missing];
}
