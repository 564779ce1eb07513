import { useCallback, useState } from 'react';
import { useFocusKept } from '../kit/focus-kept';
import { stripIpcErrorPrefix } from './api';
import { usePassingText } from './use-passing-text';

/** What runs on a screen for its user, one thing at a time, and how the last one went. */
export interface ScreenAction {
  /** Not empty while something runs: nothing else may start then. */
  busyLabel: string;
  error: string;
  success: string;
  /** `action` answers with what there is to say of its success, if anything. Answers whether it went well. */
  run(busyLabel: string, action: () => Promise<string | undefined>): Promise<boolean>;
  showError(failure: unknown): void;
  /** Once it is about something else than what the user does now. */
  forgetError(): void;
}

export function useAction(successShownMs?: number): ScreenAction {
  const [busyLabel, setBusyLabel] = useState('');
  const [error, setError] = useState('');
  const [success, tellSuccess] = usePassingText(successShownMs);
  useFocusKept(busyLabel !== '');

  const showError = useCallback((failure: unknown) => setError(stripIpcErrorPrefix(failure)), []);
  const forgetError = useCallback(() => setError(''), []);
  const run = useCallback(
    async (label: string, action: () => Promise<string | undefined>) => {
      setBusyLabel(label);
      setError('');
      tellSuccess('');
      try {
        tellSuccess((await action()) ?? '');
        return true;
      } catch (failure) {
        showError(failure);
        return false;
      } finally {
        setBusyLabel('');
      }
    },
    [showError, tellSuccess],
  );
  return { busyLabel, error, success, run, showError, forgetError };
}
