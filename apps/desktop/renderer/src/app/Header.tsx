/*
 * Draws the top of the frame: logo, title, descriptions and one tab for each entry of
 * `navigationEntries`. It keeps no state: the route comes from the parent, and a click only hands
 * an id back, after which the parent passes the new route down. The descriptions of all entries
 * are rendered at once, with `aria-hidden` on those of the other screens.
 */
import logoImageUrl from '../../../assets/logo.webp';
import type { ControlCenterScreen } from '../../../protocol/control-center-route';
import { ToldChange } from '../kit/ToldChange';
import { useI18n } from './i18n';
import { navigationEntries, routeTitles } from './routes';

export function Header({
  route,
  onNavigate,
}: {
  route: ControlCenterScreen;
  /**
   * Called for the current screen's tab as well, which is marked but not disabled.
   */
  onNavigate(route: ControlCenterScreen): void;
}) {
  const { t } = useI18n();
  return (
    <header className="header">
      <img className="logo" src={logoImageUrl} alt={t('app.logo.alt')} draggable={false} />
      <div className="heading">
        <p className="eyebrow">{t('app.controlCenter')}</p>
        <h1>{t(routeTitles[route].titleKey)}</h1>
        <div className="heading-descriptions">
          {navigationEntries.map(({ id }) => (
            <p key={id} aria-hidden={id !== route}>
              {t(routeTitles[id].descKey)}
            </p>
          ))}
        </div>
      </div>
      <ToldChange words={t(routeTitles[route].titleKey)} />
      <nav className="tabs" aria-label={t('app.controlCenter')}>
        {navigationEntries.map(({ id, labelKey, icon: Icon }) => (
          <button
            key={id}
            type="button"
            className="tab"
            aria-current={id === route ? 'page' : undefined}
            onClick={() => onNavigate(id)}
          >
            <Icon />
            {t(labelKey)}
          </button>
        ))}
      </nav>
    </header>
  );
}
