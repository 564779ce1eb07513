/**
 * The English catalog. It defines which messages exist: a key that isn't here fails the build.
 *
 * Texts are plain: no markup, no line breaks, and `{name}` where the caller fills something in.
 */
import { archiveSettings, personalitySettings } from './assistant';
import { checkIns } from './check-ins';
import {
  appShell,
  controlCenterWords,
  navigationTabs,
  placeholderPage,
  routeHeaders,
} from './control-center';
import { dashboard } from './dashboard';
import { hostWords, petWindow, screenRecordingNotice, trayMenu } from './host';
import { integrationsScreen } from './integrations';
import { lanSettings, remoteSettings } from './network';
import { notices } from './notices';
import { petCards, petDetail, petGallery, petPager, petPictures, petStatus, petWardrobe } from './pets';
import { pluginPermissions, pluginPlatformSettings, pluginsScreen } from './plugins';
import { practiceChrome } from './practice';
import { providerSettings } from './providers';
import {
  companionSettings,
  generalSettings,
  languageSettings,
  reactionSettings,
  updateStatus,
} from './settings';
import { teamPermissions, teamsScreen } from './teams';
import { voiceDeviceSettings } from './voice-devices';
import { whatsNew } from './whats-new';

/**
 * All groups are spread into one flat object, so the dotted prefix is the only thing that keeps
 * messages apart. Where two groups hold the same key, the later spread wins, and the type checker
 * doesn't report it. For example, `petCards` and `petWardrobe` both have `pets.badge.` keys:
 * `pets.badge.ready` and `pets.badge.needsUpdate` differ, so both survive, but a shared key would
 * take the wardrobe's text. A new group has to be spread here as well as imported, or its keys
 * don't exist for callers. `as const` keeps each key's text as a literal type.
 */
export const en = {
  ...trayMenu,
  ...hostWords,
  ...petWindow,
  ...practiceChrome,
  ...screenRecordingNotice,
  ...controlCenterWords,
  ...navigationTabs,
  ...routeHeaders,
  ...appShell,
  ...dashboard,
  ...placeholderPage,
  ...petGallery,
  ...petCards,
  ...petPager,
  ...petDetail,
  ...petWardrobe,
  ...petStatus,
  ...petPictures,
  ...generalSettings,
  ...companionSettings,
  ...personalitySettings,
  ...archiveSettings,
  ...lanSettings,
  ...remoteSettings,
  ...updateStatus,
  ...reactionSettings,
  ...pluginPlatformSettings,
  ...pluginsScreen,
  ...pluginPermissions,
  ...integrationsScreen,
  ...languageSettings,
  ...teamsScreen,
  ...teamPermissions,
  ...checkIns,
  ...providerSettings,
  ...voiceDeviceSettings,
  ...whatsNew,
  ...notices,
} as const;
