/**
 * The Simplified Chinese catalog. It speaks to people as a friend does (你; 您 only for Teams); a companion is 伙伴, an outfit 装扮.
 * Latin words, digits and placeholders stand between half-width spaces.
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

export const zhHans = {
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
