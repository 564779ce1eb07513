/**
 * The Latin American Spanish catalog. It says “tú”; a pet is “la mascota”, a plugin “el complemento” except on the Teams
 * screen and for the HUD.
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

export const es419 = {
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
