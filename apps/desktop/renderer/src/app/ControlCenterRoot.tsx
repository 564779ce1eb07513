/** The outermost layer: language and theme around the frame. */
import { useCallback, useEffect, useState } from 'react';
import type { I18nSnapshot } from '../../../protocol/control-center';
import type { AppearanceTheme } from '../../../protocol/preferences';
import { WhatsNewHost } from '../whats-new/WhatsNewHost';
import { controlCenterApi } from './api';
import { ControlCenterApp } from './ControlCenterApp';
import { I18nProvider } from './i18n';
import { applyAppearanceTheme, useAppearanceTheme } from './theme';

export function ControlCenterRoot() {
  const [texts, setTexts] = useState<I18nSnapshot>();
  const [theme, setTheme] = useState<AppearanceTheme>('system');
  const [areChangesKept, setChangesKept] = useState(true);
  const [isReady, setReady] = useState(false);

  const loadTexts = useCallback(async () => {
    const snapshot = await controlCenterApi.getI18n();
    setTexts(snapshot);
    document.documentElement.lang = snapshot.locale;
    // Screen readers say it when the window gets the keyboard.
    document.title = `Burrowly ${snapshot.messages['app.controlCenter']}`;
  }, []);
  // What was there stays when the host can't answer.
  const reloadTexts = useCallback(() => void loadTexts().catch(() => {}), [loadTexts]);

  const onAppearanceThemeChange = useCallback((chosen: AppearanceTheme) => {
    setTheme(chosen);
    applyAppearanceTheme(chosen);
  }, []);

  useAppearanceTheme(theme);
  useEffect(() => {
    const settingsKnown = controlCenterApi.getSettingsState().then(({ preferences, areKept }) => {
      onAppearanceThemeChange(preferences.appearanceTheme);
      setChangesKept(areKept);
    });
    Promise.allSettled([loadTexts(), settingsKnown]).then(() => setReady(true));
  }, [loadTexts, onAppearanceThemeChange]);

  return (
    <I18nProvider snapshot={texts} onReload={reloadTexts}>
      {/* The screens load at once, but nobody shall see message keys, or the wrong theme flash up. */}
      <div className="root" data-ready={isReady}>
        <ControlCenterApp areChangesKept={areChangesKept} onAppearanceThemeChange={onAppearanceThemeChange} />
      </div>
      {/* Dialogs stand beside the root, which hides nothing of theirs. */}
      {isReady && <WhatsNewHost api={controlCenterApi} />}
    </I18nProvider>
  );
}
