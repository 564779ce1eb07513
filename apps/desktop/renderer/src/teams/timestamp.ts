import { writeTime } from '../app/dates';
import { useI18n } from '../app/i18n';

/** Says when something was or will be, in the system's own language unless told otherwise. */
export function useTimestamp(locale?: string): (isoTime: string | undefined) => string {
  const { t } = useI18n();
  return (isoTime = '') =>
    Number.isNaN(Date.parse(isoTime)) ? t('teams.summary.never') : writeTime(isoTime, locale, 'minute');
}
