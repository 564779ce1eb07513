/** The outermost layer: language and theme around the frame. */
import { useCallback, useEffect, useState } from 'react';
import type { I18nSnapshot } from '../../../protocol/control-center';
import type { AppearanceTheme } from '../../../protocol/state';
import { controlCenterApi } from './api';
import { ControlCenterApp } from './ControlCenterApp';
import { I18nProvider } from './i18n';
import { applyAppearanceTheme, useAppearanceTheme } from './theme';

export function ControlCenterRoot() {
  const [texts, setTexts] = useState<I18nSnapshot>();
  const [textsAsked, setTextsAsked] = useState(false);
  const [theme, setTheme] = useState<AppearanceTheme>('system');

  const loadTexts = useCallback(() => {
    controlCenterApi
      .getI18n()
      .then(snapshot => {
        setTexts(snapshot);
        document.documentElement.lang = snapshot.locale;
      })
      // What was there stays.
      .catch(() => {})
      .finally(() => setTextsAsked(true));
  }, []);

  const onAppearanceThemeChange = useCallback((chosen: AppearanceTheme) => {
    setTheme(chosen);
    applyAppearanceTheme(chosen);
  }, []);

  useAppearanceTheme(theme);
  useEffect(() => {
    loadTexts();
    controlCenterApi.getSettingsState().then(
      ({ preferences }) => setTheme(preferences.appearanceTheme),
      () => {},
    );
  }, [loadTexts]);

  return (
    <I18nProvider snapshot={texts} onReload={loadTexts}>
      {/* The screens load at once, but nobody shall see a frame full of message keys. */}
      <div className="root" data-ready={textsAsked}>
        <ControlCenterApp onAppearanceThemeChange={onAppearanceThemeChange} />
      </div>
    </I18nProvider>
  );
}
