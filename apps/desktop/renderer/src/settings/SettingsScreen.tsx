/** Everything about the program that its user may decide. */
import { useState } from 'react';
import type { AppearanceTheme } from '../../../protocol/preferences';
import { useI18n } from '../app/i18n';
import { Banners } from '../kit/Banners';
import { SideNav } from '../kit/SideNav';
import { GeneralSection } from './GeneralSection';
import { type SettingsSectionId, settingsNavGroups } from './navigation';
import { PluginGates } from './PluginGates';
import { ReactionsSection } from './ReactionsSection';
import { RemotePanel, type RemoteTokenHandoff } from './remote/RemotePanel';
import { useSettings } from './use-settings';
import { VisitsPanel } from './VisitsPanel';
import './settings.css';

/**
 * Mounts just the chosen section. Leaving one discards its local state, such as a half-typed time,
 * and ends its effects, such as the polling in the visits panel.
 */
export function SettingsScreen(props: {
  onAppearanceThemeChange(theme: AppearanceTheme): void;
  onTokenHandoff(handoff: RemoteTokenHandoff): void;
}) {
  const { t } = useI18n();
  // Called here, above the sections, so that loaded settings, the busy label and messages outlast
  // a change of section. The plugin and remote sections are not given these settings.
  const settings = useSettings(props.onAppearanceThemeChange);
  // Local to the screen: it opens at the general section whenever it is mounted anew.
  const [section, setSection] = useState<SettingsSectionId>('general');
  return (
    <>
      <Banners error={settings.error} success={settings.success} />
      <SideNav label={t('nav.settings')} groups={settingsNavGroups} chosen={section} onChoose={setSection}>
        {section === 'general' && <GeneralSection settings={settings} />}
        {section === 'reactions' && <ReactionsSection settings={settings} />}
        {section === 'plugins' && <PluginGates />}
        {section === 'lan' && <VisitsPanel settings={settings} />}
        {section === 'remote' && <RemotePanel onTokenHandoff={props.onTokenHandoff} />}
      </SideNav>
    </>
  );
}
