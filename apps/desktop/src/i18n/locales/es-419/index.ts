/**
 * The Latin American Spanish catalog. It says “tú”; a pet is “la mascota”, a plugin “el complemento” except on the Teams
 * screen and for the HUD.
 */
import { reactionMessages } from '../../reaction-texts';
import { assistant } from './assistant';
import { checkIns } from './check-ins';
import { controlCenter } from './control-center';
import { dashboard } from './dashboard';
import { host } from './host';
import { integrations } from './integrations';
import { network } from './network';
import { pets } from './pets';
import { plugins } from './plugins';
import { practice } from './practice';
import { problems } from './problems';
import { providers } from './providers';
import { reactions } from './reactions';
import { settings } from './settings';
import { teams } from './teams';
import { told } from './told';
import { voiceDevices } from './voice-devices';
import { whatsNew } from './whats-new';

export const es419 = {
  ...assistant,
  ...checkIns,
  ...controlCenter,
  ...dashboard,
  ...host,
  ...integrations,
  ...network,
  ...pets,
  ...plugins,
  ...practice,
  ...problems,
  ...providers,
  ...reactionMessages(reactions),
  ...settings,
  ...teams,
  ...told,
  ...voiceDevices,
  ...whatsNew,
};
