/*
 * Lists letters with their choices as buttons, and reports a click to the host by letter number
 * and choice id. It keeps no state: a letter stays in the list until the parent passes a list
 * without it.
 */
import type { LetterChoice, LetterEntry } from '../../../protocol/control-center';
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';

/** What waits on the desktop, where only a pointer reaches it. */
export function Letters({ letters }: { letters: readonly LetterEntry[] }) {
  const { t } = useI18n();
  // Without letters there is no list at all, so no empty, labelled list is announced.
  if (letters.length === 0) return null;
  return (
    <ul className="letters" aria-label={t('letter.all')}>
      {letters.map(({ number, title, detail, from, isSealed, choices }) => {
        // A letter without choices still gets one button: read while it is sealed, put away after
        // that. That button has no id, hence the `Partial`, the empty key and the undefined id
        // that `takeLetter` receives.
        const buttons: readonly Partial<LetterChoice>[] =
          choices.length > 0 ? choices : [{ label: t(isSealed ? 'letter.read' : 'letter.putAway') }];
        return (
          <li key={number}>
            <p dir="auto">
              <b>{title}</b>
              {!isSealed && detail}
              {from && <small>{from}</small>}
            </p>
            <div className="letter-choices">
              {buttons.map(({ id, label }) => (
                <Button
                  key={id ?? ''}
                  variant="secondary"
                  size="compact"
                  ariaLabel={`${label}: ${title}`}
                  onClick={() => controlCenterApi.takeLetter(number, id)}
                >
                  {label}
                </Button>
              ))}
            </div>
          </li>
        );
      })}
    </ul>
  );
}
