/** Agents on other machines: where they find the user's pet, and who of them may. */
import { useCallback, useEffect, useState } from 'react';
import type { RemoteClientCredentials, RemoteSnapshot } from '../../../../protocol/remote-control';
import { controlCenterApi } from '../../app/api';
import { useI18n } from '../../app/i18n';
import { useAction } from '../../app/use-action';
import { Banners } from '../../kit/Banners';
import { Boundary } from '../../kit/Boundary';
import { Button } from '../../kit/Button';
import { GlassCard } from '../../kit/GlassCard';
import { RefreshArrowsIcon } from '../../kit/icons';
import { ClientsCard } from './ClientsCard';
import { ListenerCard, type Place, whyNoPlace } from './ListenerCard';
import './remote.css';

/**
 * Pause between two quiet looks at the host while the panel is open.
 */
const refreshMs = 2500;

/** What a machine is told once, when it was paired or got a new token. */
export interface RemoteTokenHandoff {
  result: RemoteClientCredentials;
  /** None while nobody listens. */
  endpoint: string | undefined;
  /** From which it gets the `burrowly` command. */
  commandPackage: string;
}

/**
 * Keeps the host's snapshot apart from the typed place, because the two are refreshed differently:
 * load replaces both, look replaces the snapshot alone and so never overwrites typing. Changes go
 * through run, and the cards below get their data and callbacks from here.
 */
export function RemotePanel({ onTokenHandoff }: { onTokenHandoff(handoff: RemoteTokenHandoff): void }) {
  const { t } = useI18n();
  const { busyLabel, error, success, run, showError } = useAction();
  const [snapshot, setSnapshot] = useState<RemoteSnapshot>();
  const [typed, setTyped] = useState<Place>({ address: '', port: '' });
  // An empty label means that no action is running.
  const isBusy = busyLabel !== '';
  const config = snapshot?.config;
  const endpoint = config?.enabled && config.listening ? `tcp://${config.address}:${config.port}` : undefined;

  // Reads the host's state and refills the fields from it, dropping unsaved typing. It runs at the
  // start, on the refresh button and after a change to the clients. A failure is shown and not
  // thrown on.
  const load = useCallback(async () => {
    try {
      const snapshot = await controlCenterApi.getRemoteSnapshot();
      const { address, port } = snapshot.config;
      setSnapshot(snapshot);
      // A port of null has to become '' by hand, since String(null) would put the word 'null' into
      // the field.
      setTyped({ address: address ?? '', port: port === null ? '' : String(port) });
    } catch (failure) {
      showError(failure);
    }
  }, [showError]);
  // load changes only with showError; a new identity would run this again and reset the fields.
  useEffect(() => void load(), [load]);
  /** What is typed here stays. */
  const look = useCallback(() => void controlCenterApi.getRemoteSnapshot().then(setSnapshot, () => {}), []);
  useEffect(() => {
    // Whoever comes back from the server's terminal sees that it was heard.
    addEventListener('focus', look);
    // Must be given the same function that was added, or the listener would stay after the panel
    // is gone.
    return () => removeEventListener('focus', look);
  }, [look]);
  useEffect(() => {
    // Whoever connects a server watches for its first word, and the host may only find its address later.
    const timer = setInterval(look, refreshMs);
    // Otherwise the host would still be asked after the panel has closed.
    return () => clearInterval(timer);
  }, [look]);

  // The place is sent only when enabling. Spreading false adds no keys, so switching off sends
  // just { enabled: false } and half-typed fields do no harm.
  const configure = (enabled: boolean) =>
    run(t('settings.busy.saving'), async () => {
      const place = { address: typed.address.trim(), port: Number(typed.port) };
      // The answer is itself a snapshot, so no second request is needed, and the fields keep what
      // was typed.
      setSnapshot(await controlCenterApi.configureRemote({ enabled, ...(enabled && place) }));
      return t('settings.toast.remoteConfigSaved');
    });

  /** What goes wrong there has one sentence, whatever it is. */
  const change = (
    action: () => Promise<RemoteClientCredentials | undefined>,
    done: 'remoteClientPaired' | 'remoteClientRotated' | 'remoteClientRevoked',
    failed: 'pairFailed' | 'rotateFailed' | 'revokeFailed',
  ) =>
    run(t('settings.busy.saving'), async () => {
      // Replaces the message with the translated sentence for this action and keeps the first
      // error as its cause.
      const result = await action().catch(cause => {
        throw new Error(t(`settings.remote.error.${failed}`), { cause });
      });
      // Revoking yields undefined and so hands nothing over. The token goes out before the reload,
      // so it does not wait for another request. endpoint is the one of the render in which the
      // action began.
      if (result) onTokenHandoff({ result, endpoint, commandPackage: snapshot?.commandPackage ?? '' });
      // Cannot reject, as load catches its own failure; a change that worked is therefore not
      // reported as failed because of the refresh.
      await load();
      return t(`settings.toast.${done}`);
    });

  return (
    <>
      <Banners error={error} success={success} />
      <GlassCard className="settings-card">
        <p className="eyebrow">{t('settings.remote.eyebrow')}</p>
        <div className="settings-head">
          <h2>{t('settings.remote.title')}</h2>
          <Button
            variant="secondary"
            size="compact"
            icon={<RefreshArrowsIcon />}
            disabled={isBusy}
            onClick={load}
          >
            {t('settings.lan.refresh')}
          </Button>
        </div>
        <p className="settings-intro">{t('settings.remote.description')}</p>
        <Boundary title={t('settings.remote.notice.eyebrow')} text={t('settings.remote.notice.body')} />
        {snapshot?.clients.every(({ revoked }) => revoked) && (
          <ol className="remote-steps">
            <li data-done={!whyNoPlace(typed, snapshot)}>{t('remote.steps.place')}</li>
            <li data-done={endpoint !== undefined}>{t('remote.steps.listen')}</li>
            <li>{t('remote.steps.pair')}</li>
          </ol>
        )}
      </GlassCard>
      <ListenerCard
        snapshot={snapshot}
        isBusy={isBusy}
        typed={typed}
        onType={setTyped}
        onConfigure={configure}
      />
      <ClientsCard
        clients={snapshot?.clients ?? []}
        isBusy={isBusy}
        isListening={endpoint !== undefined}
        onPair={(client, paired) =>
          change(
            async () => {
              const credentials = await controlCenterApi.pairRemoteClient(client);
              // Reached only when the host has answered with credentials; a rejection skips it and
              // the dialog stays open.
              paired();
              return credentials;
            },
            'remoteClientPaired',
            'pairFailed',
          )
        }
        onRotate={({ id }) =>
          change(() => controlCenterApi.rotateRemoteClient(id), 'remoteClientRotated', 'rotateFailed')
        }
        onRevoke={({ id }) =>
          change(
            async () => void (await controlCenterApi.revokeRemoteClient(id)),
            'remoteClientRevoked',
            'revokeFailed',
          )
        }
      />
    </>
  );
}
