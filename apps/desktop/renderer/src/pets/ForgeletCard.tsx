import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { SparklesIcon } from '../kit/icons';

/** Invites to have a pet drawn that isn't there yet. */
export function ForgeletCard({ isSearching, onOpen }: { isSearching: boolean; onOpen(): void }) {
  const { t } = useI18n();
  return (
    <li className="forgelet">
      <p className="eyebrow">
        <SparklesIcon size={14} />
        {t('pets.forgelet.eyebrow')}
      </p>
      <div>
        <h2>{t(isSearching ? 'pets.forgelet.titleNoResults' : 'pets.forgelet.title')}</h2>
        <p>{t('pets.forgelet.body')}</p>
      </div>
      <Button variant="accent" size="compact" icon={<SparklesIcon className="btn-icon" />} onClick={onOpen}>
        {t('pets.forgelet.action')}
      </Button>
    </li>
  );
}
