/** The start screen: the user's own pet, what agents did with the pets, and whether all is well. */
import { useCallback, useEffect, useState } from 'react';
import type { DashboardSnapshot } from '../../../protocol/control-center';
import { controlCenterApi, stripIpcErrorPrefix } from '../app/api';
import { useI18n } from '../app/i18n';
import { useLatest } from '../app/use-latest';
import { WaitingCard } from '../kit/WaitingCard';
import { ActivityCard } from './ActivityCard';
import { Counters } from './Counters';
import { Hero } from './Hero';
import { Letters } from './Letters';
import { SystemCard } from './SystemCard';
import './dashboard.css';

export function DashboardScreen({ onNavigate }: { onNavigate(route: 'pets'): void }) {
  const { t } = useI18n();
  const [snapshot, setSnapshot] = useState<DashboardSnapshot>();
  const [error, setError] = useState('');
  const latest = useLatest();

  // `load` can call itself: a snapshot whose update state is 'checking' makes it wait for that
  // check and then fetch once more, so that the system card doesn't stay on the checking text. If
  // the check itself fails, the empty handler leaves the snapshot and the banner alone.
  const load = useCallback(() => {
    return latest(
      controlCenterApi.getDashboardSnapshot(),
      answer => {
        setSnapshot(answer);
        // Clears the message of an earlier failure. The failure path doesn't touch the snapshot,
        // so the old figures stay in view below the banner.
        setError('');
        // A check that already runs is joined.
        if (answer.updateStatus.state === 'checking')
          latest(controlCenterApi.checkForUpdates(), load, () => {});
      },
      failure => setError(stripIpcErrorPrefix(failure)),
    );
  }, [latest]);

  // What `onDashboardRefresh` returns becomes the effect's cleanup, so it has to be the function
  // that ends the subscription.
  useEffect(() => {
    void load();
    return controlCenterApi.onDashboardRefresh(load);
  }, [load]);

  // Until the first snapshot is there, an error shows in the waiting card, with a retry;
  // afterwards it shows as the banner.
  if (!snapshot) return <WaitingCard text={t('dashboard.loading')} error={error} onRetry={load} />;

  return (
    <div className="dashboard">
      {error && (
        <p className="banner banner-error" role="alert">
          {error}
        </p>
      )}
      <div className="news" aria-live="polite">
        <Letters letters={snapshot.letters} />
      </div>
      <Hero pet={snapshot.defaultPet} onChangePet={() => onNavigate('pets')} />
      <Counters snapshot={snapshot} />
      <ActivityCard snapshot={snapshot} />
      <SystemCard snapshot={snapshot} />
    </div>
  );
}
