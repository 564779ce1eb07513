/** Which machines of the office share pets with this one, and how. It is set up in the environment; here it can be seen. */
import { type ReactNode, useEffect } from 'react';
import { oppositeEdge, type VisitStatusSnapshot, type VisitTopologyIssue } from '../../../protocol/visits';
import type { MessageKey, Translate } from '../../../src/i18n';
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { GlassCard } from '../kit/GlassCard';
import { RefreshArrowsIcon } from '../kit/icons';
import { Pill, type PillTone } from '../kit/Pill';
import { StatusRow } from '../kit/sections';
import type { Settings } from './use-settings';

/**
 * Only reads and shows the visit status. It comes from the shared settings and is renewed by a
 * timer and by the refresh button, both through setVisitStatus.
 */
export function VisitsPanel({ settings: { visitStatus: status, setVisitStatus, busyLabel, run } }: Props) {
  const { t } = useI18n();
  const none = t('settings.lan.none');
  // The defaults apply while there is no status, so the lists below can be counted and mapped
  // without further checks.
  const { topologyIssues: issues = [], clients = [] } = status ?? {};
  // A client leaves out the metrics on owner, clients and topology, and its empty host list points
  // to the server instead of saying that nobody is there.
  const isClient = status?.mode === 'client';
  // Whoever sets up an office looks here until it works.
  useEffect(() => {
    // Does not go through run, so polling leaves the busy label alone and does not make the
    // refresh button flicker. A failed request is ignored: the last status stays, and the next
    // tick asks again.
    const ask = () => controlCenterApi.getLanStatus().then(setVisitStatus, () => {});
    const timer = setInterval(ask, refreshMs);
    // Without this, each visit to the section would leave another timer running.
    return () => clearInterval(timer);
  }, [setVisitStatus]);
  // The same question as the timer's, but through run, which gets the busy label and sees a
  // failure instead of dropping it.
  const refresh = () =>
    run(t('settings.busy.checking'), async () => {
      setVisitStatus(await controlCenterApi.getLanStatus());
      return undefined;
    });

  return (
    <>
      <GlassCard className="settings-card">
        <p className="eyebrow">{t('settings.lan.eyebrow')}</p>
        <div className="settings-head">
          <h2>{t('settings.lan.title')}</h2>
          <Button
            variant="secondary"
            size="compact"
            icon={<RefreshArrowsIcon />}
            disabled={busyLabel !== ''}
            onClick={refresh}
          >
            {t('settings.lan.refresh')}
          </Button>
        </div>
        <p className="settings-intro">{t('settings.lan.description')}</p>
        {status && (
          <p className={`note visits-note${status.problem ? ' note-orange' : ''}`}>
            {t(visitNote(status), {
              host: status.localHost,
              server: status.serverUrl,
              port: status.port,
            })}
          </p>
        )}
        <dl className="visits-metrics">
          <Metric label="settings.lan.mode" value={status?.mode ?? 'off'} />
          <Metric label="settings.lan.host" value={status?.localHost ?? '-'} />
          <Metric label="settings.lan.server" value={status?.serverUrl ?? '-'} />
          <Metric
            label="settings.lan.auth"
            value={visitAuthLabel(status, t)}
            tone={status?.auth === 'token' ? 'green' : 'orange'}
          />
          <Metric
            label="settings.lan.tokenHint"
            value={status?.tokenHint ? t('settings.lan.tokenHintValue', { hint: status.tokenHint }) : none}
          />
          {!isClient && (
            <>
              <Metric label="settings.lan.currentOwner" value={status?.currentHost ?? none} />
              <Metric label="settings.lan.persistedOwner" value={status?.persistedCurrentHost ?? none} />
              <Metric label="settings.lan.clients" value={clients.length} />
              <Metric
                label="settings.lan.topology"
                value={
                  status?.topologyHosts
                    ? t('settings.lan.topologyConfigured', {
                        hosts: status.topologyHosts,
                        links: status.topologyLinks,
                      })
                    : t('settings.lan.topologyFallback')
                }
              />
              <Metric
                label="settings.lan.topologyWarnings"
                value={issues.length}
                tone={issues.length > 0 ? 'orange' : 'green'}
              />
            </>
          )}
        </dl>
      </GlassCard>
      {issues.length > 0 && (
        <Group title="settings.lan.topologyWarnings" description="settings.lan.topologyWarningsDescription">
          {issues.map(issue => (
            <StatusRow
              key={`${issue.host} ${issue.edge}`}
              title={`${issue.host} ${issue.edge} ${issue.neighbor}`}
              details={visitTopologyIssueText(issue, t)}
              status={t('settings.lan.warning')}
              tone="orange"
            />
          ))}
        </Group>
      )}
      <Group title="settings.lan.connectedHosts" description="settings.lan.connectedHostsDescription">
        {clients.map(({ host, position }) => {
          // The owner is found by comparing host names, so at a change of owner the green mark
          // moves with the next status.
          const isOwner = host === status?.currentHost;
          return (
            <StatusRow
              key={host}
              title={host}
              details={position ? `${position.x}, ${position.y}` : t('settings.lan.noPosition')}
              status={t(isOwner ? 'settings.lan.owner' : 'settings.lan.connected')}
              tone={isOwner ? 'green' : 'slate'}
            />
          );
        })}
        {clients.length === 0 && (
          <div className="well">
            <b>{t(isClient ? 'settings.lan.listElsewhere' : 'settings.lan.noClients')}</b>
            <p>
              {isClient
                ? t('settings.lan.listElsewhereDescription', { server: status.serverUrl })
                : t('settings.lan.noClientsDescription')}
            </p>
          </div>
        )}
      </Group>
    </>
  );
}

/**
 * Milliseconds between two polls. The first poll comes after one such interval, not at mounting.
 * The constant may stand below the component, since it is read only when the effect runs.
 */
const refreshMs = 2500;

/**
 * Picks the sentence under the heading. A problem goes before everything else; its code becomes
 * the end of the message key, so each code needs a message of its own.
 */
function visitNote({ mode, problem, hasJoined }: VisitStatusSnapshot): MessageKey {
  if (problem) return `settings.lan.problem.${problem}`;
  // A client that has not joined gets the joining text, one that has joined gets the text for
  // client. In other modes hasJoined plays no part.
  return mode === 'client' && !hasJoined ? 'settings.lan.now.joining' : `settings.lan.now.${mode}`;
}

interface Props {
  settings: Settings;
}

/**
 * The label is a message key and gets translated here, while the value is shown as it is. Callers
 * must translate values themselves.
 */
function Metric({ label, value, tone }: { label: MessageKey; value: string | number; tone?: PillTone }) {
  const { t } = useI18n();
  return (
    <div>
      <dt>{t(label)}</dt>
      <dd>
        <Pill tone={tone}>{value}</Pill>
      </dd>
    </div>
  );
}

/**
 * Takes keys for title and description, like Metric, but ready-made children.
 */
function Group(props: { title: MessageKey; description: MessageKey; children: ReactNode }) {
  const { t } = useI18n();
  return (
    <GlassCard className="settings-card visits-group">
      <h2>{t(props.title)}</h2>
      <p className="settings-intro">{t(props.description)}</p>
      {props.children}
    </GlassCard>
  );
}

/**
 * Declared as const so that the values keep their literal types and are accepted as message keys.
 */
const authLabels = {
  env: 'settings.lan.authEnv',
  stored: 'settings.lan.authStored',
  generated: 'settings.lan.authGenerated',
  none: 'settings.lan.authNone',
} as const;

/**
 * The insecure mark outranks the source: a generated token that is marked insecure is labelled
 * insecure. Without a status the source counts as none.
 */
const visitAuthLabel = (status: VisitStatusSnapshot | undefined, t: Translate): string =>
  t(status?.authInsecure ? 'settings.lan.authInsecure' : authLabels[status?.authSource ?? 'none']);

/**
 * A link is expected to be declared from both sides. If an edge of A leads to B and the way back
 * is missing, the message names B, the opposite edge and A. A host that is its own neighbour has
 * no such counterpart and gets a fixed text.
 */
const visitTopologyIssueText = ({ code, host, edge, neighbor }: VisitTopologyIssue, t: Translate): string =>
  code === 'self_reference'
    ? t('settings.lan.topologySelfReference')
    : t('settings.lan.topologyMissingReverse', { reverse: oppositeEdge[edge], neighbor, host });
