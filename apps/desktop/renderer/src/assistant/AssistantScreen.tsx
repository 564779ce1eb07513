/** The pet as an assistant: how it is reached, how it speaks, what it remembers, and who thinks for it. */
import { useEffect, useState } from 'react';
import type { ControlCenterRouteTarget } from '../../../protocol/control-center-route';
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { useLatest } from '../app/use-latest';
import { usePreferences } from '../app/use-preferences';
import { Banners } from '../kit/Banners';
import { ArchiveNavIcon, ChatNavIcon, PersonalityNavIcon, ProvidersNavIcon } from '../kit/icons';
import { SideNav } from '../kit/SideNav';
import { ArchivePanel } from './ArchivePanel';
import { ChatPanel } from './ChatPanel';
import { type PersonalityEdits, PersonalityPanel } from './PersonalityPanel';
import { ProvidersPanel } from './providers/ProvidersPanel';
import './assistant.css';

const tabs = [
  {
    labelKey: 'settings.nav.group.assistant',
    items: [
      { id: 'chat', labelKey: 'settings.nav.assistant', icon: ChatNavIcon },
      { id: 'personality', labelKey: 'settings.nav.personality', icon: PersonalityNavIcon },
      { id: 'history', labelKey: 'settings.nav.history', icon: ArchiveNavIcon },
      { id: 'providers', labelKey: 'settings.nav.providers', icon: ProvidersNavIcon },
    ],
  },
] as const;

/**
 * Derived from the list, so a new item there is a valid tab at once. It stays blank until the
 * screen below also draws a panel for its id.
 */
type AssistantTab = (typeof tabs)[number]['items'][number]['id'];

/**
 * Only the chosen tab's panel is mounted, and its own state goes with it, such as the search in
 * the archive. The edits of the personality come from the caller, so they outlast a change of
 * tabs.
 */
export function AssistantScreen(props: {
  target: ControlCenterRouteTarget;
  personalityEdits: PersonalityEdits;
  onPersonalityEdit(edits: PersonalityEdits): void;
}) {
  const { target, personalityEdits, onPersonalityEdit } = props;
  const { t } = useI18n();
  const [tab, setTab] = useState<AssistantTab>(target.assistantTab ?? 'chat');
  const preferences = usePreferences();
  const { setState, showError } = preferences;
  const latest = useLatest();

  // The state above covers the first render, this the later targets. It goes by the object and not
  // by its tab: a new target without a tab leads back to the chat, even if the user has chosen
  // another meanwhile.
  useEffect(() => {
    setTab(target.assistantTab ?? 'chat');
  }, [target]);
  // Which models there are decides what the shortcuts do.
  const canModelsChange = tab === 'providers';
  // Asks on opening and on leaving the providers. Going from chat to history leaves
  // `canModelsChange` false, and nothing is fetched again. `setState` and `showError` have to keep
  // their identity, or each answer would start the next request.
  useEffect(() => {
    if (!canModelsChange) latest(controlCenterApi.getSettingsState(), setState, showError);
  }, [canModelsChange, latest, setState, showError]);

  return (
    <>
      <Banners error={preferences.error} success={preferences.success} />
      <SideNav label={t('nav.assistant')} groups={tabs} chosen={tab} onChoose={setTab}>
        {tab === 'chat' && <ChatPanel preferences={preferences} />}
        {tab === 'personality' && (
          <PersonalityPanel preferences={preferences} edits={personalityEdits} onEdit={onPersonalityEdit} />
        )}
        {tab === 'history' && <ArchivePanel />}
        {tab === 'providers' && <ProvidersPanel api={controlCenterApi} />}
      </SideNav>
    </>
  );
}
