/*
 * Describes the settings navigation as one constant table of groups and their sections, and
 * derives the union of section ids from that same table, so the two cannot drift apart.
 */
import type { MessageKey } from '../../../src/i18n';
import {
  GeneralNavIcon,
  type Icon,
  PluginPlatformNavIcon,
  ReactionsNavIcon,
  RemoteNavIcon,
  VisitsNavIcon,
} from '../kit/icons';

/**
 * as const keeps each id a literal type; satisfies checks the message keys and icons without
 * widening those ids to string.
 */
export const settingsNavGroups = [
  {
    labelKey: 'settings.nav.group.app',
    items: [
      { id: 'general', labelKey: 'settings.nav.general', icon: GeneralNavIcon },
      { id: 'reactions', labelKey: 'settings.nav.reactions', icon: ReactionsNavIcon },
    ],
  },
  {
    labelKey: 'settings.nav.group.platform',
    items: [{ id: 'plugins', labelKey: 'settings.nav.plugins', icon: PluginPlatformNavIcon }],
  },
  {
    labelKey: 'settings.nav.group.connectivity',
    items: [
      { id: 'lan', labelKey: 'settings.nav.lan', icon: VisitsNavIcon },
      { id: 'remote', labelKey: 'settings.nav.remote', icon: RemoteNavIcon },
    ],
  },
] as const satisfies readonly {
  labelKey: MessageKey;
  items: readonly { id: string; labelKey: MessageKey; icon: Icon }[];
}[];

/**
 * Comes to 'general' | 'reactions' | 'plugins' | 'lan' | 'remote'; another entry above widens it
 * by itself.
 */
export type SettingsSectionId = (typeof settingsNavGroups)[number]['items'][number]['id'];
