/** The screens that there are, in the order of their tabs. */
import {
  type ControlCenterRouteTarget,
  type ControlCenterScreen,
  hasScreen,
  normalizeControlCenterRouteTarget,
} from '../../../protocol/control-center-route';
import type { MessageKey } from '../../../src/i18n';
import {
  AssistantNavIcon,
  DashboardNavIcon,
  GeneralNavIcon,
  type Icon,
  IntegrationsNavIcon,
  PetsNavIcon,
  PluginsNavIcon,
  TeamsNavIcon,
} from '../kit/icons';

/**
 * `satisfies` refuses an id that isn't a screen and a key that isn't a text, yet keeps the literal
 * types. It doesn't notice a screen that is left out here, which would then have no entry.
 */
export const navigationEntries = [
  { id: 'dashboard', labelKey: 'nav.dashboard', icon: DashboardNavIcon },
  { id: 'pets', labelKey: 'nav.pets', icon: PetsNavIcon },
  { id: 'assistant', labelKey: 'nav.assistant', icon: AssistantNavIcon },
  { id: 'plugins', labelKey: 'nav.plugins', icon: PluginsNavIcon },
  { id: 'integrations', labelKey: 'nav.integrations', icon: IntegrationsNavIcon },
  { id: 'teams', labelKey: 'nav.teams', icon: TeamsNavIcon },
  { id: 'settings', labelKey: 'nav.settings', icon: GeneralNavIcon },
] as const satisfies readonly { id: ControlCenterScreen; labelKey: MessageKey; icon: Icon }[];

/**
 * Unlike the list above, the `Record` asks for every screen, so a new one doesn't compile until it
 * has its title and description here.
 */
export const routeTitles = {
  dashboard: { titleKey: 'route.dashboard.title', descKey: 'route.dashboard.description' },
  pets: { titleKey: 'route.pets.title', descKey: 'route.pets.description' },
  assistant: { titleKey: 'route.assistant.title', descKey: 'route.assistant.description' },
  plugins: { titleKey: 'route.plugins.title', descKey: 'route.plugins.description' },
  integrations: { titleKey: 'route.integrations.title', descKey: 'route.integrations.description' },
  teams: { titleKey: 'route.teams.title', descKey: 'route.teams.description' },
  settings: { titleKey: 'route.settings.title', descKey: 'route.settings.description' },
} as const satisfies Record<ControlCenterScreen, { titleKey: MessageKey; descKey: MessageKey }>;

/** A place without a screen of its own leads to the dashboard. */
export const screenOf = ({ route }: ControlCenterRouteTarget): ControlCenterScreen =>
  hasScreen(route) ? route : 'dashboard';

/** Where the host opened the page. */
export function readInitialRouteTarget(query = location.search): ControlCenterRouteTarget {
  // The query becomes a plain object of strings, in which the last of several equal names wins.
  // The normalizing then keeps what fits: '?route=pets&petId=Bad' leaves { route: 'pets' }, and an
  // empty query leaves { route: 'dashboard' }.
  return normalizeControlCenterRouteTarget(Object.fromEntries(new URLSearchParams(query)));
}
