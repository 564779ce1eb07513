import { useI18n } from '../../app/i18n';

const dayMs = 24 * 60 * 60_000;

/** How long ago something was, as long as people count the days. */
export function useRelativeDate(): (isoTime: string) => string {
  const { t, locale } = useI18n();
  return isoTime => {
    const time = new Date(isoTime);
    const days = Math.floor((Date.now() - time.getTime()) / dayMs);
    if (days === 0) return t('teams.checkIn.relativeDate.today');
    if (days === 1) return t('teams.checkIn.relativeDate.yesterday');
    if (days > 1 && days < 7) return t('teams.checkIn.relativeDate.daysAgo', { count: days });
    return time.toLocaleDateString(locale, { month: 'short', day: 'numeric', year: 'numeric' });
  };
}
