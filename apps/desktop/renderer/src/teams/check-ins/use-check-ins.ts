/** What the organization asks of its people, and what they have answered, page by page. */
import { useCallback, useEffect, useState } from 'react';
import type {
  ManagerCheckInHistoryPage,
  ManagerCheckInSubmission,
  ManagerCheckInsSnapshot,
} from '../../../../protocol/check-ins';
import type { ControlCenterApi } from '../../../../protocol/control-center';
import { stripIpcErrorPrefix } from '../../app/api';
import { useI18n } from '../../app/i18n';
import { type ScreenAction, useAction } from '../../app/use-action';
import { useLatest } from '../../app/use-latest';

export interface CheckIns extends Pick<ScreenAction, 'error' | 'success'> {
  /** Unknown until the program has answered. */
  snapshot: ManagerCheckInsSnapshot | undefined;
  isBusy: boolean;
  sync(): void;
  setPaused(paused: boolean): void;
  history: History;
}

export interface History {
  /** The newest first. */
  answers: ManagerCheckInSubmission[];
  error: string;
  retry(): void;
  hasOlder: boolean;
  isLoadingOlder: boolean;
  loadOlder(): void;
}

const successShownMs = 4000;

/** Until the organization has told who reads the answers, nothing can be asked. */
export const isCheckInSnapshotReady = ({ availability, visibilityNotice }: ManagerCheckInsSnapshot) =>
  availability === 'available' && visibilityNotice !== null;

export function useCheckIns(api: ControlCenterApi): CheckIns {
  const { t } = useI18n();
  const { busyLabel, run, showError, error, success } = useAction(successShownMs);
  const [snapshot, setSnapshot] = useState<ManagerCheckInsSnapshot>();
  const latest = useLatest();
  const isReady = snapshot !== undefined && isCheckInSnapshotReady(snapshot);
  const history = useHistory(api, snapshot, isReady);

  const load = useCallback(
    () => latest(api.getManagerCheckInsSnapshot(), setSnapshot, showError),
    [api, latest, showError],
  );
  useEffect(() => {
    load();
    return api.onManagerCheckInsRefresh(load);
  }, [api, load]);

  return {
    snapshot,
    isBusy: busyLabel !== '',
    error,
    success,
    sync: () =>
      run('sync', async () => {
        const next = await api.syncManagerCheckIns().catch(async failure => {
          const known = await api.getManagerCheckInsSnapshot();
          // What the card tells of a failure needn't be said twice.
          if (!known.lastError) throw failure;
          return known;
        });
        setSnapshot(next);
        return undefined;
      }),
    setPaused: paused =>
      run('pause', async () => {
        setSnapshot(await api.setManagerCheckInDevicePaused(paused));
        return t(paused ? 'teams.checkIn.toast.paused' : 'teams.checkIn.toast.resumed');
      }),
    history,
  };
}

/** What is new comes with each snapshot, what is older when somebody wants to see it. */
function useHistory(
  api: ControlCenterApi,
  snapshot: ManagerCheckInsSnapshot | undefined,
  isReady: boolean,
): History {
  const [newest, setNewest] = useState<ManagerCheckInHistoryPage>();
  const [loaded, setLoaded] = useState<ManagerCheckInHistoryPage & { from: string }>();
  const [isLoadingOlder, setLoadingOlder] = useState(false);
  const [error, setError] = useState('');
  const latestNewest = useLatest();
  const latestOlder = useLatest();
  const failed = useCallback((failure: unknown) => setError(stripIpcErrorPrefix(failure)), []);

  const loadNewest = useCallback(() => {
    setError('');
    latestNewest(api.getManagerCheckInsHistory(), setNewest, failed);
  }, [api, latestNewest, failed]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each snapshot may tell of a new answer.
  useEffect(() => {
    if (isReady) loadNewest();
  }, [snapshot, isReady, loadNewest]);

  // A new answer moves the others on: then one would be missing between the two.
  const older = loaded?.from === newest?.nextCursor ? loaded : undefined;
  const cursor = (older ?? newest)?.nextCursor;
  return {
    answers: dedupeCheckInSubmissions([
      ...((newest ?? snapshot)?.submissions ?? []),
      ...(older?.submissions ?? []),
    ]),
    // Above it stands already why nothing arrives.
    error: snapshot?.lastError ? '' : error,
    retry: loadNewest,
    hasOlder: Boolean(cursor),
    isLoadingOlder,
    loadOlder() {
      if (!cursor || isLoadingOlder) return;
      setLoadingOlder(true);
      setError('');
      latestOlder(
        api.getManagerCheckInsHistory(cursor).finally(() => setLoadingOlder(false)),
        page =>
          setLoaded({
            ...page,
            from: older?.from ?? cursor,
            submissions: [...(older?.submissions ?? []), ...page.submissions],
          }),
        failed,
      );
    },
  };
}

/** Pages may overlap. */
const dedupeCheckInSubmissions = (answers: ManagerCheckInSubmission[]): ManagerCheckInSubmission[] => [
  ...new Map(answers.map(answer => [answer.id, answer])).values(),
];
