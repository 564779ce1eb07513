import { useI18n } from '../../app/i18n';

const dayMs = 24 * 60 * 60_000;

/** How long ago something was. Nothing where people no longer count the days. */
export function useRelativeDate(): (isoTime: string) => string | undefined {
  const { t } = useI18n();
  return isoTime => {
    const days = Math.floor((Date.now() - Date.parse(isoTime)) / dayMs);
    if (days === 0) return t('teams.checkIn.relativeDate.today');
    if (days === 1) return t('teams.checkIn.relativeDate.yesterday');
    return days > 1 && days < 7 ? t('teams.checkIn.relativeDate.daysAgo', { count: days }) : undefined;
  };
}
