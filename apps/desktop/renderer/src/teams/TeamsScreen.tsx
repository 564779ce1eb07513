/** A company's pets and plugins: joining its team, what came with it, and leaving. */
import { useState } from 'react';
import type { ControlCenterApi } from '../../../protocol/control-center';
import { useI18n } from '../app/i18n';
import { Banners } from '../kit/Banners';
import { Boundary } from '../kit/Boundary';
import { Button } from '../kit/Button';
import { RefreshArrowsIcon, WarningIcon } from '../kit/icons';
import { WaitingCard } from '../kit/WaitingCard';
import { ManagerCheckInsPanel } from './check-ins/ManagerCheckInsPanel';
import { Invitation } from './Invitation';
import { JoinGuide } from './JoinGuide';
import { LeaveOrganizationDialog } from './LeaveOrganizationDialog';
import { describeTeamSyncIssue } from './sync-issue';
import { TeamOrganizationSummary } from './TeamOrganizationSummary';
import { TeamPetsGrid } from './TeamPetsGrid';
import { TeamPluginList } from './TeamPluginList';
import { type Teams, useTeams } from './use-teams';
import './teams.css';

/**
 * Chooses what a person sees of their team. The state and the actions come from one useTeams call,
 * and the same object goes to the children, so an action started in one of them disables the
 * buttons that look at running in the others.
 */
export function TeamsScreen(props: {
  api: ControlCenterApi;
  isCalled: boolean;
  /** The one that has led here. */
  isLinkBroken?: boolean;
}) {
  const { api, isCalled, isLinkBroken } = props;
  const { t } = useI18n();
  const teams = useTeams(api, isCalled);
  const { known, error } = teams;
  // Until something is known there is no snapshot to draw from, so the waiting card stands in for
  // the whole screen and offers the error and another try. The lines below rely on known being
  // set.
  if (!known) return <WaitingCard text={t('teams.loading')} error={error} onRetry={teams.load} />;

  // Being enrolled is asked before a pending enrollment: whoever has both sees the organization,
  // and the invitation shows only to those not enrolled. With neither, the guide to joining
  // appears. An error of the screen's own likewise goes before the message about a broken link.
  const { enrolled, pendingEnrollment, lastError } = known.snapshot;
  return (
    <div className="teams">
      <Banners
        error={error || (isLinkBroken ? t('teams.invitation.broken') : '')}
        success={teams.success}
        busy={teams.running === 'refresh' ? t('plugins.busy.refreshing') : ''}
      />
      <SyncIssue error={lastError} teams={teams} />
      {enrolled ? (
        <Organization api={api} teams={teams} known={known} />
      ) : pendingEnrollment ? (
        <Invitation snapshot={known.snapshot} teams={teams} />
      ) : (
        <JoinGuide teams={teams} />
      )}
    </div>
  );
}

/**
 * Shown only while enrolled. The pets and plugins come from the snapshot, while the sprite layouts
 * and plugin records stand beside it in known, and the two grids join them by id.
 */
function Organization(props: { api: ControlCenterApi; teams: Teams; known: NonNullable<Teams['known']> }) {
  const { t } = useI18n();
  // The summary opens the dialog and the dialog closes itself through this flag. It lives here, so
  // it goes with the organization once the person is no longer enrolled.
  const [isLeaving, setLeaving] = useState(false);
  const { api, teams, known } = props;
  const { snapshot } = known;
  return (
    <>
      <TeamOrganizationSummary snapshot={snapshot} teams={teams} onLeave={() => setLeaving(true)} />
      <ManagerCheckInsPanel api={api} />
      <TeamPetsGrid pets={snapshot.teamPets} layouts={known.layouts} />
      <TeamPluginList plugins={snapshot.teamPlugins} records={known.plugins} teams={teams} />
      <Boundary title={t('teams.isolation.title')} text={t('teams.isolation.text')} />
      {isLeaving && (
        <LeaveOrganizationDialog snapshot={snapshot} teams={teams} onClose={() => setLeaving(false)} />
      )}
    </>
  );
}

function SyncIssue({ error, teams }: { error: string | undefined; teams: Teams }) {
  const { t } = useI18n();
  // An empty error gives no issue, and then nothing is drawn. Otherwise the issue decides on the
  // button as well: "leave_failed" can't be retried and shows its text alone, while "stage_failed"
  // offers a sync.
  const issue = describeTeamSyncIssue(error);
  if (!issue) return null;
  // The description is either a key to translate or a text to show as it is, which is why it is
  // asked for its "key" below.
  const { titleKey, description, isPermissionBlock, canRetry } = issue;
  return (
    <section className={`note team-issue ${isPermissionBlock ? 'note-orange' : 'note-red'}`}>
      <WarningIcon size={20} />
      <div>
        <h2>{t(titleKey)}</h2>
        <p>{'key' in description ? t(description.key) : description.text}</p>
      </div>
      {canRetry && (
        <Button
          size="compact"
          icon={<RefreshArrowsIcon />}
          disabled={teams.running !== ''}
          onClick={teams.sync}
        >
          {t('teams.issue.retry')}
        </Button>
      )}
    </section>
  );
}
