/** How the organization asks its people how they are: whether it can, whether the pet may, and what was answered. */
import type { LateAnswer, ManagerCheckInsSnapshot } from '../../../../protocol/check-ins';
import type { ControlCenterApi } from '../../../../protocol/control-center';
import { useI18n } from '../../app/i18n';
import { Banners } from '../../kit/Banners';
import { Button } from '../../kit/Button';
import { GlassCard } from '../../kit/GlassCard';
import { CheckInIcon, ClockIcon, PauseIcon, PlayIcon, RefreshArrowsIcon, WarningIcon } from '../../kit/icons';
import { CheckInHistoryList } from './CheckInHistoryList';
import { type CheckIns, type History, isCheckInSnapshotReady, useCheckIns } from './use-check-ins';
import './check-ins.css';

/**
 * Decides how much of the check-ins can be shown. One useCheckIns call feeds every part below, so
 * the buttons for syncing and pausing share isBusy and are disabled together.
 */
export function ManagerCheckInsPanel({ api }: { api: ControlCenterApi }) {
  const { t } = useI18n();
  const checkIns = useCheckIns(api);
  const { snapshot, history } = checkIns;
  // No snapshot has arrived yet: a waiting card stands here, or nothing at all once loading has
  // failed. The hooks have to stay above these early returns, as React needs them called in the
  // same order on each render.
  if (!snapshot)
    return checkIns.error ? null : <GlassCard className="waiting">{t('teams.checkIn.loading')}</GlassCard>;
  // Without an enrollment there is nothing to ask, so the panel leaves no trace. Being unavailable
  // is different: that is explained to the user.
  if (snapshot.availability === 'unenrolled') return null;
  if (snapshot.availability === 'unavailable') return <Unavailable reason={snapshot.unavailableReason} />;

  // Being available isn't enough: the visibility notice must have come too. Until then the place
  // of the pause switch is taken by a request to synchronize. The timeline still appears if there
  // are answers, since those in the snapshot can be shown before the history is fetched.
  const isReady = isCheckInSnapshotReady(snapshot);
  return (
    <GlassCard className="team-card">
      <Banners error={checkIns.error} success={checkIns.success} />
      <Head checkIns={checkIns} isReady={isReady} />
      <Trouble snapshot={snapshot} />
      {snapshot.lateAnswer && <CameTooLate answer={snapshot.lateAnswer} />}
      {isReady ? (
        <CheckInPauseCard checkIns={checkIns} paused={snapshot.devicePaused} />
      ) : (
        <Synchronizing checkIns={checkIns} />
      )}
      {(isReady || history.answers.length > 0) && <Timeline history={history} />}
    </GlassCard>
  );
}

/**
 * Two reasons have an explanation of their own. Any other, and a missing one too, gets the generic
 * text, so a new reason still shows something readable.
 */
function Unavailable({ reason }: { reason: ManagerCheckInsSnapshot['unavailableReason'] }) {
  const { t } = useI18n();
  const explanation =
    reason === 'secure_storage_unavailable'
      ? 'teams.checkIn.unavailable.secureStorage'
      : reason === 'employee_identity_required'
        ? 'teams.checkIn.unavailable.employeeIdentityRequired'
        : 'teams.checkIn.unavailable.generic';
  return (
    <section className="note note-orange team-issue">
      <WarningIcon size={20} />
      <div>
        <h2>{t('teams.checkIn.unavailable.title')}</h2>
        <p>{t(explanation)}</p>
      </div>
    </section>
  );
}

/** Why something hasn't arrived. */
function Trouble({ snapshot }: { snapshot: ManagerCheckInsSnapshot }) {
  const { t } = useI18n();
  // A kept answer goes before the last error and replaces it: the user then reads a calm status
  // and not a red alert.
  if (snapshot.isAnswerKept)
    return (
      <div className="note boundary" role="status">
        <ClockIcon size={16} />
        <p>{t('teams.checkIn.kept')}</p>
      </div>
    );
  // This is the one place for a failed sync. useCheckIns doesn't throw the failure again when the
  // snapshot carries lastError, and useHistory empties its own error then, so the same trouble
  // isn't told several times. An empty lastError draws nothing.
  return (
    snapshot.lastError && (
      <div className="note note-red boundary" role="alert">
        <WarningIcon size={20} />
        <p>
          <b>{t('teams.checkIn.error.syncTitle')}</b> {snapshot.lastError}
        </p>
      </div>
    )
  );
}

/**
 * Shows an answer that arrived too late. If it had a note, the note is repeated in full so that
 * its words can still be read; without one, both the sentence about it and the paragraph are left
 * out.
 */
function CameTooLate({ answer }: { answer: LateAnswer }) {
  const { t } = useI18n();
  return (
    <div className="note boundary" role="status">
      <ClockIcon size={16} />
      <div>
        <b>{t('teams.checkIn.late')}</b>
        <p>
          {t('teams.checkIn.lateWhy')} {answer.note && t('teams.checkIn.lateNote')}
        </p>
        {answer.note && <p className="check-in-note">{answer.note}</p>}
      </div>
    </div>
  );
}

/**
 * Readiness changes only the words on the button; the click runs the same sync either way.
 */
function Head({ checkIns, isReady }: { checkIns: CheckIns; isReady: boolean }) {
  const { t } = useI18n();
  return (
    <header className="team-head">
      <span className="emblem sign">
        <CheckInIcon size={24} />
      </span>
      <div>
        <h2>{t('teams.checkIn.title')}</h2>
        <p className="hint">{t('teams.checkIn.description')}</p>
      </div>
      <div className="team-actions quiet">
        <Button
          variant="secondary"
          size="compact"
          icon={<RefreshArrowsIcon />}
          title={t('teams.checkIn.action.syncTooltip')}
          disabled={checkIns.isBusy}
          onClick={checkIns.sync}
        >
          {t(isReady ? 'teams.checkIn.action.sync' : 'teams.checkIn.action.syncNow')}
        </Button>
      </div>
    </header>
  );
}

/**
 * Stands in for the pause card until the snapshot is ready. Its button runs the same sync as the
 * one in the head and is disabled along with it. A snapshot that comes back with the notice makes
 * the panel replace this part.
 */
function Synchronizing({ checkIns }: { checkIns: CheckIns }) {
  const { t } = useI18n();
  return (
    <div className="note team-issue">
      <div>
        <b>{t('teams.checkIn.syncing.title')}</b>
        <p>{t('teams.checkIn.syncing.body')}</p>
      </div>
      <Button size="compact" icon={<RefreshArrowsIcon />} disabled={checkIns.isBusy} onClick={checkIns.sync}>
        {t('teams.checkIn.action.retry')}
      </Button>
    </div>
  );
}

/**
 * paused comes from the snapshot, not from a state kept here. With paused false the button shows
 * the pause icon and a click asks for true; it turns to "resume" only when the returned snapshot
 * says so. If the call fails, the card goes on showing the old state.
 */
function CheckInPauseCard({ checkIns, paused }: { checkIns: CheckIns; paused: boolean }) {
  const { t } = useI18n();
  return (
    <div className="well status-row">
      <p>
        <b>{t('teams.checkIn.pause.title')}</b>
        <small>{t(paused ? 'teams.checkIn.paused' : 'teams.checkIn.pause.activeDescription')}</small>
      </p>
      <Button
        variant="secondary"
        size="compact"
        icon={paused ? <PlayIcon /> : <PauseIcon />}
        disabled={checkIns.isBusy}
        onClick={() => checkIns.setPaused(!paused)}
      >
        {t(paused ? 'teams.checkIn.pause.resume' : 'teams.checkIn.pause.pause')}
      </Button>
    </div>
  );
}

/**
 * Trouble with the history stays inside this section, apart from the panel's own error, and the
 * answers already there remain below it. Retrying clears the error and asks for the newest page,
 * even if it was an older page that failed.
 */
function Timeline({ history }: { history: History }) {
  const { t } = useI18n();
  return (
    <section className="check-in-timeline">
      <header>
        <h3>{t('teams.checkIn.timeline.title')}</h3>
        <small>{t('teams.checkIn.timeline.subtitle')}</small>
      </header>
      {history.error && (
        <div className="note note-red team-issue" role="alert">
          <div>
            <b>{t('teams.checkIn.timeline.errorTitle')}</b>
            <p>{history.error}</p>
          </div>
          <Button variant="secondary" size="compact" icon={<RefreshArrowsIcon />} onClick={history.retry}>
            {t('teams.checkIn.timeline.retryHistory')}
          </Button>
        </div>
      )}
      <CheckInHistoryList history={history} />
    </section>
  );
}
