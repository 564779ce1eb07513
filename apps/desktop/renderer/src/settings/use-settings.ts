/** What the settings screen last heard from the host, and the one way in which it changes something. */
import { useCallback, useEffect, useState } from 'react';
import type {
  LaunchAtLoginState,
  ReactionAnimationSettingsSnapshot,
  SettingsStateSnapshot,
  UpdateStatus,
} from '../../../protocol/control-center';
import type { AppearanceTheme, PreferencePatch } from '../../../protocol/preferences';
import { controlCenterApi, stripIpcErrorPrefix } from '../app/api';
import { useI18n } from '../app/i18n';
import { useFocusKept } from '../app/use-focus-kept';
import { useLatest } from '../app/use-latest';
import { usePassingText } from '../app/use-passing-text';

export interface Settings {
  state: SettingsStateSnapshot | undefined;
  setState(state: SettingsStateSnapshot): void;
  reactions: ReactionAnimationSettingsSnapshot | undefined;
  setReactions(reactions: ReactionAnimationSettingsSnapshot): void;
  launchAtLogin: LaunchAtLoginState | undefined;
  setLaunchAtLogin(state: LaunchAtLoginState): void;
  updateStatus: UpdateStatus | undefined;
  setUpdateStatus(status: UpdateStatus): void;

  /** Not empty while an action runs. */
  busyLabel: string;
  /** Nothing can be changed yet, or not now. */
  isLocked: boolean;
  /** The action's answer is the text that tells of its success, or nothing. */
  run(busyLabel: string, action: () => Promise<string | undefined>): Promise<void>;
  save(patch: PreferencePatch, success: string): Promise<void>;
  error: string;
  success: string;
}

export function useSettings(onAppearanceThemeChange: (theme: AppearanceTheme) => void): Settings {
  const { t } = useI18n();
  const [state, setState] = useState<SettingsStateSnapshot>();
  const [reactions, setReactions] = useState<ReactionAnimationSettingsSnapshot>();
  const [launchAtLogin, setLaunchAtLogin] = useState<LaunchAtLoginState>();
  const [updateStatus, setUpdateStatus] = useState<UpdateStatus>();
  const [busyLabel, setBusyLabel] = useState('');
  const [error, setError] = useState('');
  const [success, tellSuccess] = usePassingText();
  const latest = useLatest();
  useFocusKept(busyLabel !== '');

  const load = useCallback(() => {
    setError('');
    const showError = (failure: unknown) => setError(stripIpcErrorPrefix(failure));
    const answers = Promise.all([
      controlCenterApi.getSettingsState(),
      controlCenterApi.getReactionAnimationSettings(),
      controlCenterApi.getLaunchAtLogin(),
      controlCenterApi.getUpdateStatus(),
    ]);
    latest(
      answers,
      ([state, reactions, launchAtLogin, updateStatus]) => {
        setState(state);
        setReactions(reactions);
        setLaunchAtLogin(launchAtLogin);
        setUpdateStatus(updateStatus);
        onAppearanceThemeChange(state.preferences.appearanceTheme);
        // A check that already runs is joined.
        if (updateStatus.state === 'checking')
          latest(controlCenterApi.checkForUpdates(), setUpdateStatus, showError);
      },
      showError,
    );
  }, [latest, onAppearanceThemeChange]);

  useEffect(() => {
    load();
    return controlCenterApi.onDashboardRefresh(load);
  }, [load]);

  async function run(label: string, action: () => Promise<string | undefined>): Promise<void> {
    setBusyLabel(label);
    setError('');
    tellSuccess('');
    try {
      tellSuccess((await action()) ?? '');
    } catch (failure) {
      setError(stripIpcErrorPrefix(failure));
    } finally {
      setBusyLabel('');
    }
  }

  const save = (patch: PreferencePatch, success: string) =>
    run(t('settings.busy.saving'), async () => {
      const saved = await controlCenterApi.updatePreferences(patch);
      const { appearanceTheme, reactionAnimationOverrides = {} } = saved.preferences;
      setState(saved);
      if (patch.appearanceTheme) onAppearanceThemeChange(appearanceTheme);
      if (patch.reactionAnimationOverrides)
        setReactions(known => known && { ...known, overrides: reactionAnimationOverrides });
      // The previews play at the new pace.
      if (patch.waitingAnimationDurationMs)
        setReactions(await controlCenterApi.getReactionAnimationSettings());
      return success;
    });

  return {
    state,
    setState,
    reactions,
    setReactions,
    launchAtLogin,
    setLaunchAtLogin,
    updateStatus,
    setUpdateStatus,
    busyLabel,
    isLocked: !state || busyLabel !== '',
    run,
    save,
    error,
    success,
  };
}
