import { useState } from 'react';
import type { SettingsStateSnapshot } from '../../../protocol/control-center';
import type { PreferencePatch } from '../../../protocol/preferences';
import { controlCenterApi } from './api';
import { useI18n } from './i18n';
import { type ScreenAction, useAction } from './use-action';

/** What the user has decided, as the host last told it, and how a screen changes it. */
export interface StoredPreferences extends ScreenAction {
  state: SettingsStateSnapshot | undefined;
  setState(state: SettingsStateSnapshot): void;
  /** Nothing can be changed yet, or not now. */
  isLocked: boolean;
  save(patch: PreferencePatch, success: string): Promise<boolean>;
}

export function usePreferences(): StoredPreferences {
  const { t } = useI18n();
  const [state, setState] = useState<SettingsStateSnapshot>();
  const action = useAction();
  return {
    ...action,
    state,
    setState,
    isLocked: !state || action.busyLabel !== '',
    save: (patch, success) =>
      action.run(t('settings.busy.saving'), async () => {
        setState(await controlCenterApi.updatePreferences(patch));
        return success;
      }),
  };
}
