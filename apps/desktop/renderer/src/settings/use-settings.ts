/** What the settings screen last heard from the host, and the one way in which it changes something. */
import { useCallback, useEffect, useState } from 'react';
import type {
  LaunchAtLoginState,
  ReactionAnimationSettingsSnapshot,
  UpdateStatus,
} from '../../../protocol/control-center';
import type { AppearanceTheme, PreferencePatch } from '../../../protocol/preferences';
import type { VisitStatusSnapshot } from '../../../protocol/visits';
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { useLatest } from '../app/use-latest';
import { type StoredPreferences, usePreferences } from '../app/use-preferences';

/**
 * What usePreferences gives is passed on, except for three members: its two error functions stay
 * inside the hook, and its save gives way to the one declared here.
 */
export interface Settings extends Omit<StoredPreferences, 'showError' | 'forgetError' | 'save'> {
  /**
   * Undefined until the first load has succeeded, like the three states below. A later load that
   * fails leaves the old values standing.
   */
  reactions: ReactionAnimationSettingsSnapshot | undefined;
  setReactions(reactions: ReactionAnimationSettingsSnapshot): void;
  launchAtLogin: LaunchAtLoginState | undefined;
  setLaunchAtLogin(state: LaunchAtLoginState): void;
  updateStatus: UpdateStatus | undefined;
  setUpdateStatus(status: UpdateStatus): void;
  /**
   * Also undefined when the host could not tell, since load turns that one failure into a missing
   * answer.
   */
  visitStatus: VisitStatusSnapshot | undefined;
  setVisitStatus(status: VisitStatusSnapshot): void;

  /**
   * The patch names just what changes. The words in success are what the task hands back to run
   * once the host has stored it.
   */
  save(patch: PreferencePatch, success: string): void;
}

/**
 * The callback should keep its identity between renders. load depends on it and the effect depends
 * on load, so a new function each time would fetch everything and subscribe again.
 */
export function useSettings(onAppearanceThemeChange: (theme: AppearanceTheme) => void): Settings {
  const { t, locale } = useI18n();
  const [reactions, setReactions] = useState<ReactionAnimationSettingsSnapshot>();
  const [launchAtLogin, setLaunchAtLogin] = useState<LaunchAtLoginState>();
  const [updateStatus, setUpdateStatus] = useState<UpdateStatus>();
  const [visitStatus, setVisitStatus] = useState<VisitStatusSnapshot>();
  const { showError, forgetError, ...preferences } = usePreferences();
  const { setState, run } = preferences;
  const latest = useLatest();

  const load = useCallback(() => {
    forgetError();
    // These four start together. A failing LAN status costs only itself, whereas a failure of one
    // of the other three rejects the whole load, so that no state is set and showError gets the
    // reason.
    const others = Promise.all([
      controlCenterApi.getReactionAnimationSettings(),
      controlCenterApi.getLaunchAtLogin(),
      controlCenterApi.getUpdateStatus(),
      controlCenterApi.getLanStatus().catch(() => undefined),
    ]);
    latest(
      // What its user changes while the others take their time must not jump back.
      others.then(async answers => [await controlCenterApi.getSettingsState(), ...answers] as const),
      ([state, reactions, launchAtLogin, updateStatus, visitStatus]) => {
        setState(state);
        setReactions(reactions);
        setLaunchAtLogin(launchAtLogin);
        setUpdateStatus(updateStatus);
        setVisitStatus(visitStatus);
        // Told after every load, not only after a save, so that the theme follows a preference
        // that was changed elsewhere.
        onAppearanceThemeChange(state.preferences.appearanceTheme);
        // A check that already runs is joined.
        if (updateStatus.state === 'checking')
          latest(controlCenterApi.checkForUpdates(), setUpdateStatus, showError);
      },
      showError,
    );
  }, [latest, setState, onAppearanceThemeChange, showError, forgetError]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: some of what the host answers are words.
  useEffect(() => {
    // Runs again when the locale changes, because load itself does not depend on it. What the
    // subscription returns serves as the cleanup of the effect.
    load();
    return controlCenterApi.onDashboardRefresh(load);
  }, [load, locale]);

  // The patch decides which follow-up steps run, but the values come from what the host answers. A
  // patch with nothing but a waiting duration of 3000 stores the answer, skips the theme and the
  // overrides, and fetches the reactions again.
  const save = (patch: PreferencePatch, success: string) =>
    run(t('settings.busy.saving'), async () => {
      const saved = await controlCenterApi.updatePreferences(patch);
      const { appearanceTheme, reactionAnimationOverrides = {} } = saved.preferences;
      setState(saved);
      if (patch.appearanceTheme) onAppearanceThemeChange(appearanceTheme);
      // Overrides can only be laid over a snapshot that is there: before the first load, known is
      // undefined and stays so. If the answer holds no overrides, an empty object replaces the old
      // ones.
      if (patch.reactionAnimationOverrides)
        setReactions(known => known && { ...known, overrides: reactionAnimationOverrides });
      // The previews play at the new pace.
      if (patch.waitingAnimationDurationMs)
        setReactions(await controlCenterApi.getReactionAnimationSettings());
      return success;
    });

  return {
    ...preferences,
    reactions,
    setReactions,
    launchAtLogin,
    setLaunchAtLogin,
    updateStatus,
    setUpdateStatus,
    visitStatus,
    setVisitStatus,
    save,
  };
}
