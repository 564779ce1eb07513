/*
 * Shows a single message in a card, either the waiting text or the error, and offers to try again
 * only with the latter.
 */
import { useI18n } from '../app/i18n';
import { Button } from './Button';
import { GlassCard } from './GlassCard';
import { RefreshArrowsIcon } from './icons';

/** Stands in for a screen until the host has answered. */
export function WaitingCard({ text, error, onRetry }: { text: string; error: string; onRetry(): unknown }) {
  const { t } = useI18n();
  // An empty `error` means still waiting: `||` falls through to `text`, and React draws nothing
  // for the empty string before `&&`.
  return (
    <GlassCard className="waiting">
      <p role={error ? 'alert' : 'status'}>{error || text}</p>
      {error && (
        <Button variant="secondary" size="compact" icon={<RefreshArrowsIcon />} onClick={onRetry}>
          {t('common.retry')}
        </Button>
      )}
    </GlassCard>
  );
}
