/*
 * Shows the organization that this computer belongs to: its name, the revisions, a few facts and
 * the plugins that wait for approval. All of it is derived from the snapshot at each render, with
 * no state kept here. Syncing goes straight to teams, while leaving is only reported to the parent
 * through onLeave.
 */
import type { TeamsSnapshot } from '../../../protocol/teams';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { GlassCard } from '../kit/GlassCard';
import { BuildingIcon, LeaveIcon, RefreshArrowsIcon, WarningShieldIcon } from '../kit/icons';
import { Pill } from '../kit/Pill';
import { useTimestamp } from './timestamp';
import type { Teams } from './use-teams';

export function TeamOrganizationSummary(props: { snapshot: TeamsSnapshot; teams: Teams; onLeave(): void }) {
  const { t } = useI18n();
  const formatTimestamp = useTimestamp();
  const { snapshot, teams } = props;
  const { organizationName, organizationId, installationId, appliedRevision, pendingRevision } = snapshot;
  // The id stands in for a missing name, and the empty string keeps this a string if both are
  // missing.
  const name = organizationName || organizationId || '';
  const isBusy = teams.running !== '';
  // The value is what the card shows, the title what appears on hovering. An installation id is
  // cut to its first 16 characters, so "0123456789abcdef0123" shows as "0123456789abcdef...", with
  // the whole id in the title. The captions also serve as React keys and must therefore differ
  // from each other in every language.
  const facts = [
    { caption: t('teams.summary.organizationId'), value: organizationId ?? '—', title: organizationId },
    {
      caption: t('teams.summary.installationId'),
      value: installationId ? `${installationId.slice(0, 16)}...` : '—',
      title: installationId,
    },
    { caption: t('teams.summary.lastSync'), value: formatTimestamp(snapshot.lastSyncAt) },
    {
      caption: t('teams.summary.assets'),
      value: t('teams.summary.assetCounts', {
        pets: snapshot.teamPets.length,
        plugins: snapshot.teamPlugins.length,
      }),
    },
  ];
  // The orange pill appears only while the pending revision is ahead: with 4 applied and 5 pending
  // it names 5, and with 5 and 5 it is gone.
  return (
    <GlassCard className="team-card">
      <header className="team-head">
        <span className="emblem sign">
          <BuildingIcon size={24} />
        </span>
        <div>
          <h2 title={name}>{name}</h2>
          <div className="badges">
            <Pill tone="green">{t('teams.summary.enrolled')}</Pill>
            <Pill>{t('teams.summary.revision', { revision: appliedRevision })}</Pill>
            {pendingRevision > appliedRevision && (
              <Pill tone="orange">{t('teams.summary.pending', { revision: pendingRevision })}</Pill>
            )}
          </div>
        </div>
        <div className="team-actions quiet">
          {/* Syncing comes last: once trouble above is over, this moves up under the pointer that has retried. */}
          <Button
            variant="danger"
            size="compact"
            icon={<LeaveIcon />}
            disabled={isBusy}
            onClick={props.onLeave}
          >
            {t('teams.summary.leave')}
          </Button>
          <Button
            variant="secondary"
            size="compact"
            icon={<RefreshArrowsIcon />}
            disabled={isBusy}
            onClick={teams.sync}
          >
            {t(teams.running === 'sync' ? 'teams.summary.syncing' : 'teams.summary.sync')}
          </Button>
        </div>
      </header>
      <dl className="team-facts">
        {facts.map(({ caption, value, title }) => (
          <div key={caption}>
            <dt className="eyebrow">{caption}</dt>
            <dd title={title ?? undefined}>{value}</dd>
          </div>
        ))}
      </dl>
      <Approvals waiting={snapshot.teamPlugins.filter(plugin => plugin.permissionBlocked).length} />
    </GlassCard>
  );
}

/**
 * Gets the number of plugins whose permissions are blocked, not of all team plugins: with 2
 * blocked out of 5 it speaks of 2. A single one has a text of its own, without a number.
 */
function Approvals({ waiting }: { waiting: number }) {
  const { t } = useI18n();
  // The card can render this unconditionally, as zero shows nothing. The return has to stay below
  // useI18n, because React needs the same hooks at each render.
  if (waiting === 0) return null;
  return (
    <div className="note note-orange boundary">
      <WarningShieldIcon size={20} />
      <p>
        <b>{waiting === 1 ? t('teams.approvals.one') : t('teams.approvals.many', { count: waiting })}</b>{' '}
        {t('teams.approvals.text')}
      </p>
    </div>
  );
}
