/**
 * The Brazilian Portuguese catalog. It says “você”; a pet is “o pet”, its outfit “o look”. What could not be done “não deu”.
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

export const ptBR = {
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
