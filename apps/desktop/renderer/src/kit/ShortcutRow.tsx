/** Keys that work in every program. The desktop may refuse them, and then the earlier ones stay. */
import { useEffect, useState } from 'react';
import type { ShortcutName } from '../../../protocol/control-center';
import type { MessageKey } from '../../../src/i18n';
import { controlCenterApi, stripIpcErrorPrefix } from '../app/api';
import { useI18n } from '../app/i18n';
import type { StoredPreferences } from '../app/use-preferences';
import { ShortcutRecorder } from './ShortcutRecorder';
import './shortcuts.css';

/** What was refused is over, and the keys that stand there work. */
const longestErrorMs = 12_000;

/**
 * Names the shortcut whose keys were pressed during a recording. A `ShortcutName` without a title
 * here doesn't compile.
 */
const titleKeys = {
  petToggleShortcut: 'settings.general.petToggleShortcut.title',
  chatShortcut: 'settings.assistant.chatShortcut.title',
  voiceAssistantShortcut: 'settings.assistant.talkShortcut.title',
} as const satisfies Record<ShortcutName, MessageKey>;

/**
 * Joins the recorder to the stored preferences: it shows the keys and their status, tells the host
 * when a recording runs, and saves what was captured or cleared. `isArmed` mirrors the recorder's
 * own state through `onArmed`.
 */
export function ShortcutRow(props: {
  preferences: Pick<StoredPreferences, 'state' | 'setState' | 'isLocked' | 'run'>;
  name: ShortcutName;
  title: string;
  description: string;
  saved: string;
  failed: string;
}) {
  const { name, title } = props;
  const { state, setState, isLocked, run } = props.preferences;
  const { t } = useI18n();
  const [error, setError] = useState('');
  const [isArmed, setArmed] = useState(false);
  // Empty both when no keys are stored and while the preferences are still missing.
  const accelerator = state?.preferences[name] ?? '';
  // The status lies beside the preferences under a derived name: `chatShortcut` has
  // `chatShortcutStatus`.
  const status = state?.[`${name}Status`];
  /** Keys that work need no warning, whatever became of others. */
  const reason = status?.status === 'registered' ? undefined : status?.reason;

  const signs = useKeySigns();

  // The desktop hands our own keys to the host alone.
  useEffect(() => {
    if (!isArmed) return;
    void controlCenterApi.recordsShortcut(true);
    const stop = controlCenterApi.onShortcutTaken(other =>
      setError(t('settings.shortcut.ours', { title: t(titleKeys[other]) })),
    );
    // Runs on disarming and also when the row goes away while armed, so the host isn't left in
    // recording. A change of language ends the recording and begins it anew.
    return () => {
      stop();
      void controlCenterApi.recordsShortcut(false);
    };
  }, [isArmed, t]);

  useEffect(() => {
    // The time starts only once the recorder is disarmed, so a refusal stays readable while other
    // keys are tried.
    if (!error || isArmed) return;
    const timer = setTimeout(() => setError(''), longestErrorMs);
    return () => clearTimeout(timer);
  }, [error, isArmed]);

  function save(requested: string): void {
    setError('');
    run(t('settings.busy.saving'), async () => {
      try {
        const answer = await controlCenterApi.updatePreferences({ [name]: requested });
        // Taken over before it is checked: even after a refusal the row shows what is really
        // stored.
        setState(answer);
        const status = answer[`${name}Status`];
        const isRegistered =
          status?.status === 'registered' && status.accelerator === requested && !status.reason;
        // Being stored isn't enough: keys must also be registered, as exactly those requested and
        // without a reason against them. Clearing requests an empty string, which has nothing to
        // register, so being stored is enough there.
        if (answer.preferences[name] === requested && (!requested || isRegistered)) return props.saved;
        throw new Error(status?.reason || props.failed);
      } catch (failure) {
        setError(stripIpcErrorPrefix(failure));
        // The row shows the message itself, and `run` still has to see the failure.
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
        {accelerator && status?.rests && <small>{t('settings.assistant.talkShortcut.rests')}</small>}
        {accelerator && reason && <small className="setting-warning">{reason}</small>}
        <div role="status">{isArmed && <p className="hint">{t('settings.shortcut.leave')}</p>}</div>
        <div role="alert">{error && <p className="hint setting-error">{error}</p>}</div>
      </div>
      <ShortcutRecorder
        label={title}
        accelerator={accelerator}
        signs={signs}
        disabled={isLocked}
        clearable
        onArmed={armed => {
          setArmed(armed);
          // A new attempt begins without the message of the last one.
          if (armed) setError('');
        }}
        onCapture={save}
        onRefuse={() => setError(t('settings.shortcut.needed'))}
        onClear={() => save('')}
      />
    </div>
  );
}

/** People may change their keyboard while they are elsewhere. */
function useKeySigns(): Record<string, string> {
  // Empty until the first answer. A failed read keeps the signs read before.
  const [signs, setSigns] = useState<Record<string, string>>({});
  useEffect(() => {
    const read = () =>
      controlCenterApi.getKeySigns().then(setSigns, () => {
        // The keys keep their names.
      });
    // Read once at the start, then whenever the window gets the focus back.
    void read();
    addEventListener('focus', read);
    return () => removeEventListener('focus', read);
  }, []);
  return signs;
}
