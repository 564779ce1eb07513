/** What plugins may do in the user's name, whatever else they were allowed. */
import { useRef, useState } from 'react';
import type { ProviderGates, QuietHours } from '../../../protocol/providers';
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { useProviders } from '../assistant/providers/use-providers';
import { Banners } from '../kit/Banners';
import { GlassCard } from '../kit/GlassCard';
import { SettingRow, ToggleRow } from '../kit/rows';
import { readTime, TimeField } from '../kit/TimeField';

/**
 * Works on its own provider snapshot instead of the settings that other sections share, and
 * therefore shows its own banners. Switches and times all go through save, which shows a choice at
 * once and sends it to the host.
 */
export function PluginGates() {
  const { t } = useI18n();
  const { snapshot, change, error, success } = useProviders(controlCenterApi);
  /** What is being saved counts already: whoever leaves a time is at the next field, and typing or clicking there. */
  const [decided, setDecided] = useState<ProviderGates>();
  // Counts saves still under way. It is a ref because save reads it after an await, when a state
  // value from its render would be out of date.
  const saving = useRef(0);
  const gates = decided ?? snapshot?.gates;
  // Stands in until gates have loaded. It cannot be saved by accident, because save returns early
  // without gates.
  const quietHours = gates?.quietHours ?? { enabled: false, start: '22:00', end: '08:00' };
  // Locked only until the gates are known. A running save does not lock the fields, so the next
  // one can be edited meanwhile.
  const isLocked = !gates;
  // Kept for each end separately, so that correcting one time does not hide the problem with the
  // other. Both share the one message of the row.
  const [noTimes, setNoTimes] = useState({ start: false, end: false });
  const window = t('settings.plugins.quietWindow.title');

  // Sends only the patch, while the merged gates are shown in the meantime. The merge is shallow:
  // a nested object such as quietHours must be passed whole, or its other fields would be lost
  // from view.
  async function save(patch: Partial<ProviderGates>, saved: string): Promise<void> {
    if (!gates) return;
    // Set before the first await, so the controls show the choice immediately and a following save
    // builds on it.
    setDecided({ ...gates, ...patch });
    saving.current++;
    await change(t('settings.busy.saving'), controlCenterApi.updateProviderGates(patch), saved);
    // Only the last save to finish returns to the snapshot. With two under way the count goes from
    // 2 to 1 and the choices stay; at 0 they are dropped. Clearing earlier could make the second
    // choice jump back while it is still being saved.
    if (--saving.current === 0) setDecided(undefined);
  }
  // Fills the patch up to complete quiet hours. If the start goes from 22:00 to 21:00 and the end
  // is then set to 07:00 while the first save runs, the second one sends 21:00 and 07:00, because
  // quietHours already comes from decided.
  const saveQuietHours = (patch: Partial<QuietHours>) =>
    save({ quietHours: { ...quietHours, ...patch } }, t('settings.toast.quietHoursSaved'));

  return (
    <>
      <Banners error={error} success={success} />
      <GlassCard className="settings-card">
        <p className="eyebrow">{t('settings.plugins.eyebrow')}</p>
        <h2>{t('settings.plugins.title')}</h2>
        <p className="settings-intro">{t('settings.plugins.description')}</p>
        <ToggleRow
          title={t('settings.plugins.audio.title')}
          description={t('settings.plugins.audio.description')}
          checked={gates?.allowPluginAudio ?? true}
          disabled={isLocked}
          onChange={allowPluginAudio => save({ allowPluginAudio }, t('settings.toast.audioSaved'))}
        />
        <ToggleRow
          title={t('settings.plugins.voice.title')}
          description={t('settings.plugins.voice.description')}
          checked={gates?.allowPluginVoice ?? true}
          disabled={isLocked}
          onChange={allowPluginVoice => save({ allowPluginVoice }, t('settings.toast.voiceSaved'))}
        />
        <ToggleRow
          title={t('settings.plugins.dynamicSpeech.title')}
          description={t('settings.plugins.dynamicSpeech.description')}
          checked={gates?.allowDynamicSpeech ?? false}
          disabled={isLocked}
          onChange={allowDynamicSpeech =>
            save({ allowDynamicSpeech }, t('settings.toast.dynamicSpeechSaved'))
          }
        />
        <ToggleRow
          title={t('settings.plugins.microphone.title')}
          description={t('settings.plugins.microphone.description')}
          checked={gates?.allowMicrophone ?? false}
          disabled={isLocked}
          onChange={allowMicrophone => save({ allowMicrophone }, t('settings.toast.microphoneSaved'))}
        />
      </GlassCard>
      <GlassCard className="settings-card">
        <ToggleRow
          title={t('settings.plugins.quietHours.title')}
          description={t('settings.plugins.quietHours.description')}
          checked={quietHours.enabled}
          disabled={isLocked}
          onChange={enabled => saveQuietHours({ enabled })}
        />
        <SettingRow
          title={window}
          description={t('settings.plugins.quietWindow.description')}
          problem={noTimes.start || noTimes.end ? t('plugins.answer.noTime', { field: window }) : undefined}
        >
          <fieldset className="quiet-window" disabled={isLocked}>
            <SavedTime
              end={t('pets.wardrobe.from')}
              value={quietHours.start}
              onSave={start => saveQuietHours({ start })}
              onLeave={isTime => setNoTimes(known => ({ ...known, start: !isTime }))}
            />
            {t('common.to')}
            <SavedTime
              end={t('pets.wardrobe.to')}
              value={quietHours.end}
              onSave={end => saveQuietHours({ end })}
              onLeave={isTime => setNoTimes(known => ({ ...known, end: !isTime }))}
            />
          </fieldset>
        </SettingRow>
      </GlassCard>
    </>
  );
}

/** Saved when it is left: half a time is another one. What is no time stays there, marked. */
function SavedTime(props: {
  end: string;
  value: string;
  onSave(time: string): void;
  /**
   * Called on every leave, with true as well, since that is what takes the problem message away
   * again.
   */
  onLeave(isTime: boolean): void;
}) {
  const { end, value, onSave } = props;
  const { t } = useI18n();
  // The text being edited; undefined means the field follows the saved value.
  const [typed, setTyped] = useState<string>();
  return (
    <TimeField
      value={typed ?? value}
      label={`${t('settings.plugins.quietWindow.title')}: ${end}`}
      onChange={setTyped}
      onLeave={() => {
        // An untouched or emptied field counts as fine: nothing is saved, and the saved time shows
        // again.
        const isTime = !typed || readTime(typed) !== undefined;
        props.onLeave(isTime);
        if (!isTime) return;
        // With 22:00 saved, leaving the field at 21:30 saves it, while typing 22:00 again sends
        // nothing.
        if (typed && typed !== value) onSave(typed);
        // Safe to let go of right after onSave, because save has by then put the new time into
        // decided. The field goes straight to it without showing the old one in between.
        setTyped(undefined);
      }}
    />
  );
}
