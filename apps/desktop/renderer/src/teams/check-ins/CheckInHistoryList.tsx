/** What people have answered, for them to look back at. */
import { createElement } from 'react';
import { feelingDrawings } from '../../../../protocol/check-in-feelings';
import type { ManagerCheckInFeelingCode, ManagerCheckInSubmission } from '../../../../protocol/check-ins';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { CheckInIcon, RefreshArrowsIcon } from '../../kit/icons';
import { Pill, type PillTone } from '../../kit/Pill';
import { useTimestamp } from '../timestamp';
import { useRelativeDate } from './relative-date';
import type { History } from './use-check-ins';

/**
 * The Record type asks for a tone for every feeling code, so a code added to the protocol won't
 * compile until it has a colour here.
 */
const tones: Record<ManagerCheckInFeelingCode, PillTone> = {
  good: 'green',
  steady: 'blue',
  stretched: 'yellow',
  struggling: 'orange',
  need_support: 'red',
};

export function CheckInHistoryList({ history }: { history: History }) {
  const { t } = useI18n();
  // The answers arrive already merged from their pages and without duplicates, so each id can
  // serve as a key. loadOlder itself ignores a call while a page is on its way; the disabled
  // button makes that visible.
  const { answers, hasOlder, isLoadingOlder, loadOlder } = history;
  if (answers.length === 0)
    return (
      <div className="team-none check-in-none">
        <CheckInIcon size={24} />
        <b>{t('teams.checkIn.history.emptyTitle')}</b>
        <p>{t('teams.checkIn.history.emptyDescription')}</p>
      </div>
    );
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, by keyboard too.
    <div className="check-in-answers" tabIndex={0}>
      <ol>
        {answers.map(answer => (
          <CheckInSubmissionCard key={answer.id} answer={answer} />
        ))}
      </ol>
      {hasOlder && (
        <Button
          variant="secondary"
          size="compact"
          icon={<RefreshArrowsIcon />}
          disabled={isLoadingOlder}
          onClick={loadOlder}
        >
          {t(isLoadingOlder ? 'teams.checkIn.history.loadingOlder' : 'teams.checkIn.history.loadOlder')}
        </Button>
      )}
    </div>
  );
}

/**
 * One answer as it was given. Title, acknowledgement and labels are read from the schedule
 * snapshot kept with the answer, so each card shows the wording that belongs to it, together with
 * its revision.
 */
function CheckInSubmissionCard({ answer }: { answer: ManagerCheckInSubmission }) {
  const { t, locale } = useI18n();
  const formatTimestamp = useTimestamp(locale);
  // Gives undefined from the seventh day on and for times still to come. The filter below then
  // drops it along with its separator: an answer from three days ago shows both parts joined by a
  // dot, one from ten days ago only the timestamp.
  const formatRelativeDate = useRelativeDate();
  const { feelingCode, note, submittedAt, scheduleRevision, scheduleSnapshot } = answer;
  // A label may be blank. One of spaces alone trims to an empty string, and the pill then takes
  // the translated name of the feeling instead.
  const { title, acknowledgement, labels } = scheduleSnapshot;
  return (
    <li data-feeling={feelingCode}>
      <header>
        <Pill tone={tones[feelingCode]}>
          <FeelingIcon code={feelingCode} />
          {labels[feelingCode].trim() || t(`teams.checkIn.feeling.${feelingCode}`)}
        </Pill>
        <h4>{title}</h4>
        <small>
          {[formatRelativeDate(submittedAt), formatTimestamp(submittedAt)].filter(Boolean).join(' · ')}
        </small>
      </header>
      {note ? (
        <p className="check-in-note">{note}</p>
      ) : (
        <p className="hint">{t('teams.checkIn.history.noNote')}</p>
      )}
      <footer>
        <span title={acknowledgement}>✓ {acknowledgement}</span>
        <small>{t('teams.checkIn.history.revBadge', { revision: scheduleRevision })}</small>
      </footer>
    </li>
  );
}

/**
 * Builds the drawing from pairs of an element name and its attributes. The position serves as the
 * key, since the shapes carry no id. It is hidden from screen readers because the pill says the
 * feeling in words beside it.
 */
const FeelingIcon = ({ code }: { code: ManagerCheckInFeelingCode }) => (
  <svg viewBox="0 0 24 24" aria-hidden="true">
    {feelingDrawings[code].map(([shape, attributes], at) => createElement(shape, { key: at, ...attributes }))}
  </svg>
);
