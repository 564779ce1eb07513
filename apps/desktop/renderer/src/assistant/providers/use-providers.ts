/** What the host says of the user's models, and the one way in which the page changes something about them. */
import { useCallback, useEffect, useState } from 'react';
import type { ControlCenterApi } from '../../../../protocol/control-center';
import type { ProviderControlCenterSnapshot } from '../../../../protocol/providers';
import { type ScreenAction, useAction } from '../../app/use-action';
import { useLatest } from '../../app/use-latest';

/**
 * `run` is kept back: callers go through `change`, which also puts the new snapshot in place.
 */
export interface Providers extends Omit<ScreenAction, 'run'> {
  snapshot: ProviderControlCenterSnapshot | undefined;
  load(): Promise<void>;
  /** Answers whether it went well. */
  change(
    busyLabel: string,
    request: Promise<ProviderControlCenterSnapshot>,
    success: string,
  ): Promise<boolean>;
}

export function useProviders(api: ControlCenterApi): Providers {
  const [snapshot, setSnapshot] = useState<ProviderControlCenterSnapshot>();
  const { run, ...action } = useAction();
  const { showError, forgetError } = action;
  const latest = useLatest();

  // A new `api` gives a new `load`, and with it the effect below asks again. The old error goes
  // first, so it doesn't stand beside a fresh answer.
  const load = useCallback(() => {
    forgetError();
    return latest(api.getProviderProfiles(), setSnapshot, showError);
  }, [api, latest, showError, forgetError]);
  useEffect(() => void load(), [load]);

  return {
    ...action,
    snapshot,
    load,
    // The request is already under way when it arrives here. If it fails, the await throws into
    // `run` before `setSnapshot`, and the page keeps the snapshot it had.
    change: (label, request, success) =>
      run(label, async () => {
        setSnapshot(await request);
        return success;
      }),
  };
}
