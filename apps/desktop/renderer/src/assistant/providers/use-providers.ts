/** What the host says of the user's models, and the one way in which the page changes something about them. */
import { useCallback, useEffect, useState } from 'react';
import type { ControlCenterApi } from '../../../../protocol/control-center';
import type { ProviderControlCenterSnapshot } from '../../../../protocol/providers';
import { stripIpcErrorPrefix } from '../../app/api';
import { useFocusKept } from '../../app/use-focus-kept';
import { useLatest } from '../../app/use-latest';
import { usePassingText } from '../../app/use-passing-text';

export interface Providers {
  snapshot: ProviderControlCenterSnapshot | undefined;
  load(): void;
  /** Answers whether it went well. */
  change(
    busyLabel: string,
    request: Promise<ProviderControlCenterSnapshot>,
    success: string,
  ): Promise<boolean>;
  /** Not empty while something runs: nothing else may start then. */
  busyLabel: string;
  error: string;
  /** Once it is about something else than what the user does now. */
  forgetError(): void;
  success: string;
}

export function useProviders(api: ControlCenterApi): Providers {
  const [snapshot, setSnapshot] = useState<ProviderControlCenterSnapshot>();
  const [busyLabel, setBusyLabel] = useState('');
  const [error, setError] = useState('');
  const [success, tellSuccess] = usePassingText();
  const latest = useLatest();
  useFocusKept(busyLabel !== '');

  const load = useCallback(() => {
    setError('');
    latest(api.getProviderProfiles(), setSnapshot, failure => setError(stripIpcErrorPrefix(failure)));
  }, [api, latest]);
  useEffect(load, [load]);

  return {
    snapshot,
    load,
    async change(label, request, success) {
      setBusyLabel(label);
      setError('');
      tellSuccess('');
      try {
        setSnapshot(await request);
        tellSuccess(success);
        return true;
      } catch (failure) {
        setError(stripIpcErrorPrefix(failure));
        return false;
      } finally {
        setBusyLabel('');
      }
    },
    busyLabel,
    error,
    forgetError: () => setError(''),
    success,
  };
}
