/** Every pet that there is to have: installed, in the catalog, or in another tool's folder. */
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { useScrollKept } from '../app/use-scroll-kept';
import { Banners } from '../kit/Banners';
import { Button } from '../kit/Button';
import { Filters } from '../kit/Filters';
import { GlassCard } from '../kit/GlassCard';
import { HeartIcon, LoadFolderIcon, RefreshArrowsIcon } from '../kit/icons';
import { NothingYet } from '../kit/NothingYet';
import { CatalogPager } from './CatalogPager';
import { ForgeletCard } from './ForgeletCard';
import { petFilterIcons, petFilterLabelKeys } from './filters';
import { petGalleryFilters } from './gallery-entries';
import { PetCard } from './PetCard';
import { PetDetailDialog } from './PetDetailDialog';
import { PetSearchInput } from './PetSearchInput';
import type { Pets } from './use-pets';
import './pets.css';

/**
 * Keeps no state of its own: filter, search text, selection and loading flags arrive in pets, and
 * changes go back through its setters and run. What is computed here only decides what to show.
 */
export function PetsScreen({ pets }: { pets: Pets }) {
  const { t } = useI18n();
  const { entries, filter, searchText, busyLabel, catalogSearch } = pets;
  // An empty label means that nothing is running. While it is set, importing and retrying are
  // disabled and the grid is marked as busy.
  const isBusy = busyLabel !== '';
  // The key takes the search text untrimmed, so the same words under another filter count as
  // another list.
  useScrollKept(`${filter} ${searchText}`, pets.scrolled);
  const isSearching = searchText.trim() !== '';
  // With a search, the card appears only when nothing was found, under whichever filter. Without
  // one, it belongs to "all" and "installed", so an empty "featured" gets the NothingYet note
  // instead.
  const offersForgelet = isSearching ? entries.length === 0 : filter === 'all' || filter === 'installed';
  const importLocal = () =>
    pets.run(t('pets.busy.importing'), controlCenterApi.installLocalPet, ({ pets: { installed } }) => {
      // The new pet is found by comparison: its id is in the answer but not yet known to pets.
      // isInstalled must still speak for the time before the import here, or no pet would look
      // new.
      const arrived = installed.find(({ id }) => !pets.isInstalled(id));
      // An answer without a new id, for example when that pet was installed already, ends without
      // a welcome and without a message.
      if (!arrived) return undefined;
      pets.welcome(arrived.id);
      return t('pets.done.installed', { name: arrived.displayName });
    });
  // Returns a handler instead of opening at once. void drops the promise, so the catch is what
  // brings a failed opening to the user.
  const openInBrowser = (open: () => Promise<void>) => () => void open().catch(pets.showError);

  // Until pets.isLoaded, the Forgelet card, the empty note and the pager wait, so that a list
  // still on its way isn't taken for an empty one. The dialog is keyed by the pet's id, so another
  // pet gets a fresh dialog without the last one's state.
  return (
    <>
      {catalogSearch.error && (
        <Banners
          error={t('pets.catalog.offline')}
          action={
            <Button
              variant="secondary"
              size="compact"
              icon={<RefreshArrowsIcon />}
              disabled={isBusy}
              onClick={pets.retryCatalogSearch}
            >
              {t('common.retry')}
            </Button>
          }
        />
      )}
      <GlassCard className="gallery">
        <div className="gallery-tools">
          <PetSearchInput value={searchText} onChange={event => pets.setSearchText(event.target.value)} />
          <div className="gallery-choices">
            <Filters
              filters={petGalleryFilters.map(id => {
                // JSX takes a lower-case tag for an HTML element, so the looked-up component needs
                // a capitalised name.
                const FilterIcon = petFilterIcons[id];
                return { id, label: t(petFilterLabelKeys[id]), icon: <FilterIcon /> };
              })}
              chosen={filter}
              onChoose={pets.setFilter}
            />
            <div className="gallery-actions">
              <Button
                variant="secondary"
                size="compact"
                icon={<LoadFolderIcon />}
                disabled={isBusy}
                onClick={importLocal}
              >
                {t('pets.import')}
              </Button>
              <Button
                variant="accent"
                size="compact"
                icon={<HeartIcon className="btn-icon" />}
                onClick={openInBrowser(controlCenterApi.openGallery)}
              >
                {t('pets.gallery')}
              </Button>
            </div>
          </div>
        </div>
        <ul className="card-grid" aria-busy={isBusy || !pets.isLoaded}>
          {pets.isLoaded && offersForgelet && (
            <ForgeletCard isSearching={isSearching} onOpen={openInBrowser(controlCenterApi.openDavovi)} />
          )}
          {entries.map(entry => (
            <PetCard key={entry.id} entry={entry} pets={pets} />
          ))}
        </ul>
        {pets.isLoaded && entries.length === 0 && !offersForgelet && (
          <NothingYet title={t('pets.none.title')} text={t('pets.none.description')}>
            <Button variant="secondary" onClick={() => pets.setFilter('all')}>
              {t('pets.none.showAll')}
            </Button>
          </NothingYet>
        )}
        {pets.isLoaded && <CatalogPager pets={pets} />}
      </GlassCard>
      {pets.selected && <PetDetailDialog key={pets.selected.id} entry={pets.selected} pets={pets} />}
    </>
  );
}
