/** Keys that work in every program. The desktop may refuse them, and then the earlier ones stay. */
import { useState } from 'react';
import { controlCenterApi, stripIpcErrorPrefix } from '../app/api';
import { useI18n } from '../app/i18n';
import type { StoredPreferences } from '../app/use-preferences';
import { ShortcutRecorder } from './ShortcutRecorder';
import './shortcuts.css';

export function ShortcutRow(props: {
  preferences: Pick<StoredPreferences, 'state' | 'setState' | 'isLocked' | 'run'>;
  name: 'petToggleShortcut' | 'chatShortcut' | 'voiceAssistantShortcut';
  title: string;
  description: string;
  saved: string;
  failed: string;
}) {
  const { name, title } = props;
  const { state, setState, isLocked, run } = props.preferences;
  const { t } = useI18n();
  const [error, setError] = useState('');
  const accelerator = state?.preferences[name] ?? '';
  const reason = state?.[`${name}Status`]?.reason;

  function save(requested: string): void {
    setError('');
    run(t('settings.busy.saving'), async () => {
      try {
        const answer = await controlCenterApi.updatePreferences({ [name]: requested });
        setState(answer);
        const status = answer[`${name}Status`];
        const isRegistered =
          status?.status === 'registered' && status.accelerator === requested && !status.reason;
        if (answer.preferences[name] === requested && (!requested || isRegistered)) return props.saved;
        throw new Error(status?.reason || props.failed);
      } catch (failure) {
        setError(stripIpcErrorPrefix(failure));
        throw failure;
      }
    });
  }

  return (
    <div className="setting">
      <div className="setting-words">
        <b>{title}</b>
        <small>{props.description}</small>
        {state?.shortcutsReachEverywhere === false && <small>{t('settings.shortcut.wayland')}</small>}
        {accelerator && reason && <small className="setting-warning">{reason}</small>}
        {error && <small className="setting-error">{error}</small>}
      </div>
      <ShortcutRecorder
        label={title}
        accelerator={accelerator}
        disabled={isLocked}
        clearable
        onCapture={save}
        onClear={() => save('')}
      />
    </div>
  );
}
