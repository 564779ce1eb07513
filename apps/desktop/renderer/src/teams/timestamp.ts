import { useI18n } from '../app/i18n';

/** Says when something was or will be, in the language of the page. */
export function useTimestamp(): (isoTime: string | undefined) => string {
  const { t, locale } = useI18n();
  return isoTime => {
    const time = new Date(isoTime ?? '');
    if (Number.isNaN(time.getTime())) return t('teams.summary.never');
    return time.toLocaleString(locale, {
      month: 'short',
      day: 'numeric',
      year: 'numeric',
      hour: '2-digit',
      minute: '2-digit',
    });
  };
}
