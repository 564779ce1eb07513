/*
 * Draws a list item with a heading, a picture, a short text and a button. Whether a search is
 * going on changes only the heading. What a click leads to is left to the caller's `onOpen`, since
 * the card keeps no state of its own.
 */
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { SparklesIcon } from '../kit/icons';
import artUrl from './forgelet.svg';

/** Invites to have a pet drawn that isn't there yet. */
export function ForgeletCard({ isSearching, onOpen }: { isSearching: boolean; onOpen(): void }) {
  const { t } = useI18n();
  return (
    <li className="forgelet">
      <div>
        <p className="eyebrow">
          <SparklesIcon size={14} />
          {t('pets.forgelet.eyebrow')}
        </p>
        <h2>{t(isSearching ? 'pets.forgelet.titleNoResults' : 'pets.forgelet.title')}</h2>
      </div>
      <img src={artUrl} alt={t('pets.forgelet.artAlt')} draggable={false} />
      <p className="forgelet-text">{t('pets.forgelet.body')}</p>
      <Button variant="accent" size="compact" icon={<SparklesIcon className="btn-icon" />} onClick={onOpen}>
        {t('pets.forgelet.action')}
      </Button>
    </li>
  );
}
