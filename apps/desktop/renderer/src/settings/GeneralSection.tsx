/*
 * Lays out the general settings as a column of cards and handles startup, language and appearance
 * itself. One `settings` object is handed to each card, so they share the same state and the same
 * busy label. Simple preferences go through its `save`, while the language and launch at login
 * need calls of their own and go through its `run`, whose action returns the text to report.
 */
import type { LocalePreference } from '../../../protocol/locales';
import type { AppearanceTheme } from '../../../protocol/preferences';
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { GlassCard } from '../kit/GlassCard';
import { SelectRow, ToggleRow } from '../kit/rows';
import { PetBehavior } from './PetBehavior';
import { PetPool } from './PetPool';
import { PinnedPets } from './PinnedPets';
import { SystemFooter } from './SystemFooter';
import type { Settings } from './use-settings';
import { VoiceDevices } from './VoiceDevices';

export function GeneralSection({ settings }: { settings: Settings }) {
  const { t } = useI18n();
  return (
    <>
      <GlassCard className="settings-card">
        <p className="eyebrow">{t('settings.general.eyebrow')}</p>
        <h2>{t('settings.general.title')}</h2>
        <Environment settings={settings} />
      </GlassCard>
      <GlassCard className="settings-card">
        <VoiceDevices settings={settings} />
      </GlassCard>
      <GlassCard className="settings-card">
        <h2>{t('settings.petBehavior.title')}</h2>
        <PetBehavior settings={settings} />
      </GlassCard>
      <GlassCard className="settings-card">
        <PetPool settings={settings} />
      </GlassCard>
      <GlassCard className="settings-card">
        <PinnedPets settings={settings} />
      </GlassCard>
      <SystemFooter settings={settings} />
    </>
  );
}

/**
 * Until the state has arrived, the rows show fallbacks: off for the switches and 'system' for the
 * appearance. An unknown `launchAtLogin` reads as unsupported and keeps its switch disabled.
 */
function Environment({ settings }: { settings: Settings }) {
  const { t, localePreference, availableLocales, reload } = useI18n();
  const { state, launchAtLogin, busyLabel, isLocked, save } = settings;
  // For the two rows that don't go through `save`; the others follow `isLocked`.
  const isBusy = busyLabel !== '';

  const saveLocale = (locale: LocalePreference) =>
    settings.run(t('settings.busy.saving'), async () => {
      // Must be finished before the next two steps, since both fetch texts that depend on the
      // stored language.
      await controlCenterApi.updatePreferences({ locale });
      reload();
      // In the language that was chosen.
      const { messages } = await controlCenterApi.getI18n();
      // `t` still belongs to the render in which the choice was made and would answer in the
      // former language, so the text is taken from the messages just fetched.
      return messages['settings.language.title'];
    });
  const saveLaunchAtLogin = (enabled: boolean) =>
    settings.run(t('settings.busy.saving'), async () => {
      // The switch takes over the program's answer, not the wish in `enabled`. If the call fails,
      // this is never set and the switch stays as it was.
      settings.setLaunchAtLogin(await controlCenterApi.setLaunchAtLogin(enabled));
      return t('settings.toast.loginStartupSaved');
    });

  return (
    <>
      <ToggleRow
        title={t('settings.general.showOnLaunch.title')}
        description={t('settings.showOnLaunch')}
        checked={state?.preferences.openDefaultPetOnLaunch ?? false}
        disabled={isLocked}
        onChange={openDefaultPetOnLaunch =>
          save({ openDefaultPetOnLaunch }, t('settings.toast.startupSaved'))
        }
      />
      <ToggleRow
        title={t('settings.general.launchAtLogin.title')}
        description={t(
          launchAtLogin?.supported
            ? 'settings.general.launchAtLogin.supported'
            : 'settings.general.launchAtLogin.unsupported',
        )}
        checked={launchAtLogin?.enabled ?? false}
        disabled={!launchAtLogin?.supported || isBusy}
        onChange={saveLaunchAtLogin}
      />
      <SelectRow
        title={t('settings.language.title')}
        description={t('settings.language.description')}
        value={localePreference}
        options={[{ value: 'system', label: t('settings.language.system') }, ...availableLocales]}
        disabled={isBusy}
        onChange={locale => saveLocale(locale as LocalePreference)}
      />
      <SelectRow
        title={t('settings.appearance.title')}
        description={t('settings.appearance.description')}
        value={state?.preferences.appearanceTheme ?? 'system'}
        options={[
          { value: 'system', label: t('settings.appearance.system') },
          { value: 'light', label: t('settings.appearance.light') },
          { value: 'dark', label: t('settings.appearance.dark') },
        ]}
        disabled={isLocked}
        onChange={theme =>
          save({ appearanceTheme: theme as AppearanceTheme }, t('settings.toast.appearanceSaved'))
        }
      />
    </>
  );
}
