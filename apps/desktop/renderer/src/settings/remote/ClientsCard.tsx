/*
 * Lists the paired clients and offers to pair a new one, or to give one a new token or take its
 * access away. No request is made here: a click only sets which dialog is open, and the dialog's
 * confirmation calls onPair, onRotate or onRevoke of the parent. The confirm dialogs close before
 * their call goes out, while the pairing dialog stays until the parent calls back. The list itself
 * changes only when the parent hands in other clients.
 */
import type { RemoteScope } from '@burrowly/client/protocol';
import { useState } from 'react';
import type { RemoteClientSummary } from '../../../../protocol/remote-control';
import { writeTime } from '../../app/dates';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { ConfirmDialog } from '../../kit/ConfirmDialog';
import { GlassCard } from '../../kit/GlassCard';
import { PlusIcon } from '../../kit/icons';
import { Pill } from '../../kit/Pill';
import { PairDialog } from './PairDialog';

/**
 * One value for all three dialogs, so two can never be open together; undefined means none. The
 * client is kept as it was at the click, so a refresh of the list meanwhile does not change whom
 * the question is about.
 */
type Opened = 'pairing' | { rotating: RemoteClientSummary } | { revoking: RemoteClientSummary };

export function ClientsCard(props: {
  clients: readonly RemoteClientSummary[];
  isBusy: boolean;
  /**
   * Needed for pairing alone: rotating and revoking stay possible while nobody listens.
   */
  isListening: boolean;
  /** `paired` is called before anything else follows from it. */
  onPair(client: { name: string; scopes: RemoteScope[] }, paired: () => void): void;
  onRotate(client: RemoteClientSummary): void;
  onRevoke(client: RemoteClientSummary): void;
}) {
  const { clients, isBusy, isListening, onPair, onRotate, onRevoke } = props;
  const { t } = useI18n();
  const [opened, setOpened] = useState<Opened>();
  // Goes to onPair as its paired callback too, so a pairing that fails leaves the dialog standing
  // with the name still in its field.
  const close = () => setOpened(undefined);
  return (
    <GlassCard className="settings-card">
      <div className="settings-head">
        <h2>{t('settings.remote.clients.title')}</h2>
        <Button
          size="compact"
          icon={<PlusIcon />}
          disabled={isBusy || !isListening}
          onClick={() => setOpened('pairing')}
        >
          {t('settings.remote.clients.pairNew')}
        </Button>
      </div>
      <p className="settings-intro">{t('settings.remote.clients.description')}</p>
      {clients.length === 0 && <p className="well remote-nobody">{t('settings.remote.clients.none')}</p>}
      <ul className="remote-clients quiet">
        {clients.map(client => (
          <li key={client.id}>
            <Client client={client} />
            {!client.revoked && (
              <div className="remote-actions">
                <Button
                  variant="secondary"
                  size="compact"
                  disabled={isBusy}
                  ariaLabel={`${t('settings.remote.clients.rotate')}: ${client.name}`}
                  onClick={() => setOpened({ rotating: client })}
                >
                  {t('settings.remote.clients.rotate')}
                </Button>
                <Button
                  variant="danger"
                  size="compact"
                  disabled={isBusy}
                  ariaLabel={`${t('settings.remote.clients.revoke')}: ${client.name}`}
                  onClick={() => setOpened({ revoking: client })}
                >
                  {t('settings.remote.clients.revoke')}
                </Button>
              </div>
            )}
          </li>
        ))}
      </ul>
      {opened === 'pairing' && (
        <PairDialog isBusy={isBusy} onPair={client => onPair(client, close)} onClose={close} />
      )}
      {typeof opened === 'object' && 'rotating' in opened && (
        <ConfirmDialog
          question={t('settings.remote.clients.confirmRotateTitle')}
          text={t('settings.remote.clients.confirmRotateBody', { name: opened.rotating.name })}
          action={t('settings.remote.clients.rotate')}
          variant="primary"
          onConfirm={() => {
            // The handler still reads the client after this, because opened is the value of the
            // render that showed the dialog and does not change with the state.
            close();
            onRotate(opened.rotating);
          }}
          onClose={close}
        />
      )}
      {typeof opened === 'object' && 'revoking' in opened && (
        <ConfirmDialog
          question={t('settings.remote.clients.confirmRevokeTitle')}
          text={t('settings.remote.clients.confirmRevokeBody', { name: opened.revoking.name })}
          action={t('settings.remote.clients.revoke')}
          onConfirm={() => {
            // Closing first means that a failure is told outside the dialog, which is gone by
            // then.
            close();
            onRevoke(opened.revoking);
          }}
          onClose={close}
        />
      )}
    </GlassCard>
  );
}

/**
 * Words for one row, without buttons: a revoked client keeps its row and gets a red pill, and the
 * parent leaves out its actions. An id is cut to eight characters, so '0123456789ab' shows as
 * '01234567…'; the full one stays the list key.
 */
function Client({ client }: { client: RemoteClientSummary }) {
  const { t, locale } = useI18n();
  const { id, name, scopes, revoked, lastActivityAt } = client;
  // Without a recorded activity a phrase takes the place of the time, so the sentence below is
  // never left with a gap.
  const time = lastActivityAt
    ? writeTime(lastActivityAt, locale, 'short')
    : t('settings.remote.clients.neverActive');
  return (
    <div className="setting-words">
      <b>
        {name}
        <Pill tone={revoked ? 'red' : 'green'}>
          {t(revoked ? 'settings.remote.clients.revoked' : 'settings.remote.clients.active')}
        </Pill>
      </b>
      <small>
        {t('settings.remote.clients.idLabel', { id: `${id.slice(0, 8)}…` })} •{' '}
        {t('settings.remote.clients.lastActive', { time })}
      </small>
      <span className="badges">
        {scopes.map(scope => (
          <Pill key={scope} tone={scope === 'say' ? 'orange' : 'blue'}>
            {scope}
          </Pill>
        ))}
      </span>
    </div>
  );
}
