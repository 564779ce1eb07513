/** Pets that can be installed: those of the online catalog, and those that another tool keeps on this computer. */
import type { PetSpriteLayout } from './atlas';

/** Documents and pictures lie there. A placeholder: nobody can own a name below `.example`. */
export const petCatalogOrigin = 'https://catalog.burrowly.example';

/** Addresses are checked where the catalog is read, and again by whoever shows or fetches what lies behind them. */
export interface CatalogPet {
  id: string;
  displayName: string;
  description: string;
  /** A small still picture. */
  preview: string;
  zip: string;
  spritesheet?: string;
  category?: string;
  subcategory?: string;
  spriteVersionNumber?: number;
  /** The package with its outfits. */
  wardrobeZip?: string;
  minBurrowlyVersion?: string;
  /** Set where the running program is too old for this pet. */
  requiresBurrowlyVersion?: string;
  original?: boolean;
  featured?: boolean;
}

export interface CatalogV3Category {
  id: string;
  label: string;
  count: number;
}

/** One page of the catalog. */
export interface CatalogUiState {
  source: 'remote' | 'fixture' | 'error';
  pets: CatalogPet[];
  generatedAt?: string;
  version?: 2 | 3;
  total?: number;
  categories?: CatalogV3Category[];
  /** From 0. Absent, like `pageCount`, for a catalog without pages. */
  page?: number;
  pageCount?: number;
  supportsCategories?: boolean;
  originalsCount?: number;
  featuredCount?: number;
  /** Why the answer is a fallback or empty. */
  error?: string;
  fallbackReason?: 'v3_to_v2_remote';
}

/** The little that a search needs, and the page on which the whole entry stands. */
export interface CatalogV3SearchPet {
  catalogPage: number;
  id: string;
  displayName: string;
  searchText: string;
  category: string;
  spriteVersionNumber?: number;
  original?: boolean;
  featured?: boolean;
}

export interface CatalogSearchUiState {
  source: 'remote' | 'error';
  pets: CatalogV3SearchPet[];
  total?: number;
  error?: string;
}

export interface CodexPetEntry {
  id: string;
  displayName: string;
  description: string;
  /** A small picture as a `data:` address, or empty. */
  preview: string;
  spritesheet: string;
  spriteLayout: PetSpriteLayout;
}

export interface CodexPetsUiState {
  source: 'codex';
  pets: CodexPetEntry[];
  error?: string;
}
