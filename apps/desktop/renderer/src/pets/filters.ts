/*
 * Gives every gallery filter its label key and its icon, in two tables that PetsScreen reads while
 * it builds the filter bar.
 */
import type { MessageKey } from '../../../src/i18n';
import {
  AllFilterIcon,
  CodexFilterIcon,
  FeaturedFilterIcon,
  type Icon,
  InstalledFilterIcon,
  OriginalsFilterIcon,
} from '../kit/icons';
import type { PetGalleryFilter } from './gallery-entries';

/**
 * A Record over PetGalleryFilter must be complete, so a new filter doesn't compile until it is
 * named here.
 */
export const petFilterLabelKeys: Record<PetGalleryFilter, MessageKey> = {
  all: 'pets.filter.all',
  installed: 'pets.filter.installed',
  featured: 'pets.filter.featured',
  originals: 'pets.filter.originals',
  codex: 'pets.filter.codex',
};

export const petFilterIcons: Record<PetGalleryFilter, Icon> = {
  all: AllFilterIcon,
  installed: InstalledFilterIcon,
  featured: FeaturedFilterIcon,
  originals: OriginalsFilterIcon,
  codex: CodexFilterIcon,
};
