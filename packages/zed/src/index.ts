/** What Zed has to be told to get a pet, which it calls a context server. */
import { join } from 'node:path';
import type { McpSettings } from '@burrowly/agent-events/settings';

export const getZedGlobalSettingsPath = (
  environment: NodeJS.ProcessEnv,
  home: string,
  platform: string = process.platform,
): string =>
  platform === 'win32'
    ? join(environment.APPDATA || join(home, 'AppData', 'Roaming'), 'Zed', 'settings.json')
    : join(environment.XDG_CONFIG_HOME || join(home, '.config'), 'zed', 'settings.json');

export const zedMcpSettings: McpSettings = {
  name: 'Zed',
  servers: 'context_servers',
  buildEntry: server => ({ enabled: true, ...server, env: {} }),
};
