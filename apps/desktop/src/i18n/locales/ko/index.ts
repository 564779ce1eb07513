/**
 * The Korean catalog. It speaks formally (-습니다, -세요), and softly (-요) in practice sessions. The default pet is 기본 펫, a companion
 * 단짝. A noun after each placeholder spares the particles that would depend on its value.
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

export const ko = {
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
