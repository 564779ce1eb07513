import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { NextPageIcon, PreviousPageIcon } from '../kit/icons';
import type { Pets } from './use-pets';

export function CatalogPager({ pets }: { pets: Pets }) {
  const { t } = useI18n();
  const { currentPage, pageCount, busyLabel } = pets;
  const hasPages = pageCount > 1;
  const goTo = (page: number) => () => pets.goToPage(page, t('pets.busy.loadingPage'));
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
