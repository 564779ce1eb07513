/** The frame around every screen: where the user is, where else to go, and what the pets screen remembers. */
import { useCallback, useEffect, useState } from 'react';
import type { ControlCenterRouteTarget, ControlCenterScreen } from '../../../protocol/control-center-route';
import type { AppearanceTheme } from '../../../protocol/preferences';
import { AssistantScreen } from '../assistant/AssistantScreen';
import type { PersonalityEdits } from '../assistant/PersonalityPanel';
import { DashboardScreen } from '../dashboard/DashboardScreen';
import { IntegrationsScreen } from '../integrations/IntegrationsScreen';
import { Banners } from '../kit/Banners';
import { PetsScreen } from '../pets/PetsScreen';
import { usePets } from '../pets/use-pets';
import { PluginsScreen } from '../plugins/PluginsScreen';
import type { RemoteTokenHandoff } from '../settings/remote/RemotePanel';
import { TokenDialog } from '../settings/remote/TokenDialog';
import { SettingsScreen } from '../settings/SettingsScreen';
import { TeamsScreen } from '../teams/TeamsScreen';
import { controlCenterApi } from './api';
import { Header } from './Header';
import { useI18n } from './i18n';
import { readInitialRouteTarget, screenOf } from './routes';
import './frame.css';

/**
 * One route decides which screen is mounted. `key={route}` on `main` makes React build everything
 * beneath it anew whenever the route changes, so a screen loses its own state when it is left.
 * Whatever must outlive it is held up here and handed down: the pets, the edits of the personality
 * and the token dialog, which stands outside `main`.
 */
export function ControlCenterApp({
  areChangesKept,
  onAppearanceThemeChange,
}: {
  /**
   * False puts a warning above whichever screen is open.
   */
  areChangesKept: boolean;
  onAppearanceThemeChange(theme: AppearanceTheme): void;
}) {
  const { t } = useI18n();
  // The function itself is passed, not its result, so React calls it for the first render only.
  // `start` then stays the same, however often the target changes.
  const [start] = useState(readInitialRouteTarget);
  const [target, setTarget] = useState<ControlCenterRouteTarget>(start);
  const route = screenOf(target);
  /** The program has led here, not its user. */
  const [isCalled, setCalled] = useState(true);
  const navigate = useCallback((to: ControlCenterScreen) => {
    // A fresh target with nothing but the route. The `petId` or `invitation` of an earlier call
    // goes with the old one, so a broken link is no longer announced to somebody who comes to the
    // teams by a tab.
    setTarget({ route: to });
    setCalled(false);
  }, []);
  const [handoff, setHandoff] = useState<RemoteTokenHandoff>();
  /** Kept here, so that a look at another screen costs nobody what they have typed. */
  const [personalityEdits, setPersonalityEdits] = useState<PersonalityEdits>({});
  // Called on every screen, since a hook may not depend on a condition; the first argument says
  // whether the pets are on show. Its error, success and busy label feed the banners of all
  // screens.
  const pets = usePets(route === 'pets', start.petId);

  // Runs after the first render and after each change of route. `void` keeps the promise from
  // being returned to React, which takes an effect's result for its cleanup, and a failed call
  // changes nothing on the page.
  useEffect(() => void controlCenterApi.showsScreen(route).catch(() => {}), [route]);

  // What `onRouteChange` returns goes to React as the cleanup, so the old listener is let go
  // before a new `pets.open` gets its own.
  useEffect(
    () =>
      controlCenterApi.onRouteChange(target => {
        setTarget(target);
        setCalled(true);
        // A pet named in the first target comes in through `usePets`; one named later has to be
        // opened here. Without an id nothing is opened.
        if (target.petId) pets.open(target.petId);
      }),
    [pets.open],
  );

  return (
    <>
      <Header route={route} onNavigate={navigate} />
      <main className="screen" key={route}>
        <Banners error={pets.error} success={pets.success} busy={pets.busyLabel} />
        {!areChangesKept && <p className="banner banner-warning">{t('settings.notKept')}</p>}
        {route === 'dashboard' && <DashboardScreen onNavigate={navigate} />}
        {route === 'pets' && <PetsScreen pets={pets} />}
        {route === 'assistant' && (
          <AssistantScreen
            target={target}
            personalityEdits={personalityEdits}
            onPersonalityEdit={setPersonalityEdits}
          />
        )}
        {route === 'plugins' && <PluginsScreen api={controlCenterApi} />}
        {route === 'integrations' && <IntegrationsScreen api={controlCenterApi} />}
        {route === 'teams' && (
          <TeamsScreen
            api={controlCenterApi}
            isCalled={isCalled}
            isLinkBroken={target.invitation === 'broken'}
          />
        )}
        {route === 'settings' && (
          <SettingsScreen onAppearanceThemeChange={onAppearanceThemeChange} onTokenHandoff={setHandoff} />
        )}
      </main>
      {/* Here, since the token is told once: it stays whatever screen comes next. */}
      {handoff && <TokenDialog handoff={handoff} onDismiss={() => setHandoff(undefined)} />}
    </>
  );
}
