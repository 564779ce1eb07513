/**
 * The Korean catalog. It speaks formally (-습니다, -세요), and softly (-요) in practice sessions. The default pet is 기본 펫, a companion
 * 단짝. A noun after each placeholder spares the particles that would depend on its value.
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

export const ko = {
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
