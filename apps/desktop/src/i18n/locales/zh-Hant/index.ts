/**
 * The Traditional Chinese catalog, as people write it in Taiwan: worded on its own, not turned from the Simplified one. It says 你
 * (您 only for Teams); a companion is 夥伴, an outfit 造型. Latin words, digits and placeholders stand between half-width spaces.
 */
import type { WholeCatalog } from '../translation';
import { assistant } from './assistant';
import { checkIns } from './check-ins';
import { controlCenter } from './control-center';
import { dashboard } from './dashboard';
import { host } from './host';
import { integrations } from './integrations';
import { network } from './network';
import { notices } from './notices';
import { pets } from './pets';
import { plugins } from './plugins';
import { practice } from './practice';
import { providers } from './providers';
import { settings } from './settings';
import { teams } from './teams';
import { voiceDevices } from './voice-devices';
import { whatsNew } from './whats-new';

export const zhHant = {
  ...host,
  ...practice,
  ...controlCenter,
  ...dashboard,
  ...pets,
  ...settings,
  ...assistant,
  ...network,
  ...plugins,
  ...integrations,
  ...teams,
  ...checkIns,
  ...providers,
  ...voiceDevices,
  ...whatsNew,
  ...notices,
} satisfies WholeCatalog;
