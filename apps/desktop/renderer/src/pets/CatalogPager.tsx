/*
 * Shows how many pets there are and, when there is more than one page, buttons to turn them. A
 * click notes the page it asks for and has `pets` load it. Once that page is the current one, the
 * layout effect scrolls to its first pet that isn't installed.
 */
import { useLayoutEffect, useRef } from 'react';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { NextPageIcon, PreviousPageIcon } from '../kit/icons';
import type { Pets } from './use-pets';

export function CatalogPager({ pets }: { pets: Pets }) {
  const { t } = useI18n();
  const { catalogPages, currentPage, pageCount, busyLabel, isInstalled } = pets;
  const hasPages = pageCount > 1;
  // Undefined unless a click here awaits its page, so page changes from elsewhere don't scroll. As
  // a ref, it can change without another render.
  const turnedTo = useRef<number>(undefined);
  const goTo = (page: number) => () => {
    turnedTo.current = page;
    pets.goToPage(page, t('pets.busy.loadingPage'));
  };
  // The gallery keeps every page, and may have had this one before. So its pets come into view.
  useLayoutEffect(() => {
    if (turnedTo.current !== currentPage) return;
    // The effect also runs when the pages or the installed pets change. Without this, each such
    // change would scroll the gallery again.
    turnedTo.current = undefined;
    // Pages count from 0 and are shown from 1. An empty or unknown page leaves `first` undefined,
    // and nothing scrolls.
    const page = catalogPages.get(currentPage) ?? [];
    // Installed ones stand at the top.
    const first = page.find(({ id }) => !isInstalled(id)) ?? page[0];
    // The id is the one that `PetCard` gives its list item.
    if (first) document.getElementById(`pet-${first.id}`)?.scrollIntoView();
  }, [catalogPages, currentPage, isInstalled]);
  return (
    <div className="pager">
      {hasPages && (
        <Button
          variant="secondary"
          size="compact"
          icon={<PreviousPageIcon />}
          disabled={busyLabel !== '' || currentPage === 0}
          onClick={goTo(currentPage - 1)}
        >
          {t('pets.pager.prev')}
        </Button>
      )}
      <p role="status" data-loading={pets.isCatalogLoading}>
        {pets.isCatalogLoading && t('pets.catalog.loading')}
        {!pets.isCatalogLoading && t('pets.pager.count', { count: pets.entries.length })}
        {hasPages && t('pets.pager.page', { page: currentPage + 1, pageCount })}
      </p>
      {hasPages && (
        <Button
          variant="secondary"
          size="compact"
          icon={<NextPageIcon />}
          iconPosition="right"
          disabled={busyLabel !== '' || currentPage >= pageCount - 1}
          onClick={goTo(currentPage + 1)}
        >
          {t('pets.pager.next')}
        </Button>
      )}
    </div>
  );
}
