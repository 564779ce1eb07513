/** How people reach the pet to write to it, and to talk with it. */
import { useI18n } from '../app/i18n';
import type { StoredPreferences } from '../app/use-preferences';
import { GlassCard } from '../kit/GlassCard';
import { SelectRow, ToggleRow } from '../kit/rows';
import { ShortcutRow } from '../kit/ShortcutRow';

/**
 * There is no button to save: each control sends its own field alone as a patch, so the others
 * can't be overwritten with old values. What it shows comes from `state`, which changes only with
 * the host's answer, so after a failed save it still shows the earlier choice.
 */
export function ChatPanel({ preferences }: { preferences: StoredPreferences }) {
  const { t } = useI18n();
  // Until the host has answered, `state` is undefined and the rows show their fallbacks: off,
  // 'right' and 'medium'. `isLocked` is true for as long, so nobody can change a setting starting
  // from a value that was never stored.
  const { state, isLocked, save } = preferences;
  // Shared by the four controls of the first card. The shortcut rows bring texts of their own, for
  // failure as well.
  const saved = t('settings.toast.assistantButtonsSaved');
  return (
    <>
      <GlassCard className="settings-card">
        <p className="eyebrow">{t('settings.assistant.eyebrow')}</p>
        <h2>{t('settings.assistant.title')}</h2>
        <p className="settings-intro">{t('settings.assistant.intro')}</p>
        <ToggleRow
          title={t('settings.assistant.chatButton.title')}
          description={t('settings.assistant.chatButton.description')}
          checked={state?.preferences.showChatButton ?? false}
          disabled={isLocked}
          onChange={showChatButton => save({ showChatButton }, saved)}
        />
        <ToggleRow
          title={t('settings.assistant.talkButton.title')}
          description={t('settings.assistant.talkButton.description')}
          checked={state?.preferences.showTalkButton ?? false}
          disabled={isLocked}
          onChange={showTalkButton => save({ showTalkButton }, saved)}
        />
        <SelectRow
          title={t('settings.assistant.buttons.position.title')}
          description={t('settings.assistant.buttons.position.description')}
          value={state?.preferences.petButtonsPosition ?? 'right'}
          options={positions.map(value => ({
            value,
            label: t(`settings.assistant.buttons.position.${value}`),
          }))}
          disabled={isLocked}
          onChange={position => save({ petButtonsPosition: position as (typeof positions)[number] }, saved)}
        />
        <SelectRow
          title={t('settings.assistant.buttons.size.title')}
          description={t('settings.assistant.buttons.size.description')}
          value={state?.preferences.petButtonsSize ?? 'medium'}
          options={sizes.map(value => ({ value, label: t(`settings.assistant.buttons.size.${value}`) }))}
          disabled={isLocked}
          onChange={size => save({ petButtonsSize: size as (typeof sizes)[number] }, saved)}
        />
      </GlassCard>
      <GlassCard className="settings-card">
        <ShortcutRow
          preferences={preferences}
          name="voiceAssistantShortcut"
          title={t('settings.assistant.talkShortcut.title')}
          description={t('settings.assistant.talkShortcut.description')}
          saved={t('settings.toast.talkShortcutSaved')}
          failed={t('settings.assistant.talkShortcut.failed')}
        />
        <ShortcutRow
          preferences={preferences}
          name="chatShortcut"
          title={t('settings.assistant.chatShortcut.title')}
          description={t('settings.assistant.chatShortcut.description')}
          saved={t('settings.toast.chatShortcutSaved')}
          failed={t('settings.assistant.chatShortcut.failed')}
        />
      </GlassCard>
    </>
  );
}

/**
 * Read only while rendering, so it may stand below the component. Each value is also the end of a
 * message key, as in `settings.assistant.buttons.position.right`, so a new one needs its text. The
 * cast in `onChange` rests on the options being made from this list alone.
 */
const positions = ['right', 'left'] as const;
/**
 * The order here is the order of the options, and the same rules hold as for the positions.
 */
const sizes = ['small', 'medium', 'large'] as const;
