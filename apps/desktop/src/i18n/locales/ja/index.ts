/**
 * The Japanese catalog. It speaks politely (です, ます) and plainly; the default pet is メインのペット, a companion 相棒. Latin words
 * stand between half-width spaces, but not in the texts of check-ins, providers and voice devices.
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

export const ja = {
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
