/** Zed, through the context servers of its user settings. */
import { getZedGlobalSettingsPath, zedMcpSettings } from '@burrowly/zed';
import type { ZedSetup } from '../../protocol/integrations';
import type { Integration, Outcome, SetupRequest } from './integration';
import {
  changeOwnMcpEntry,
  checkMcpEntry,
  describeMcpEntry,
  type McpChange,
  type McpSettingsFile,
  previewMcpEntry,
} from './mcp-settings';

const settings: McpSettingsFile = {
  ...zedMcpSettings,
  getPath: ({ environment, home }) => getZedGlobalSettingsPath(environment, home),
};

export const zed: Integration = {
  async getSetup(request): Promise<ZedSetup> {
    const settingsPath = request.formatUserPath(settings.getPath(request));
    const check = checkMcpEntry(settings, request);
    return {
      zedStatus: { ...describeMcpEntry(check), settingsPath },
      zedPreview: {
        global: true,
        settingsPath,
        mcpEntry: previewMcpEntry(settings, check, request),
        commandMode: request.commandMode,
      },
    };
  },
  actions: {
    'zed-install': request => change(request, 'install', path => `Installed Burrowly MCP in Zed at ${path}.`),
    'zed-replace': request => change(request, 'replace', path => `Replaced Burrowly MCP in Zed at ${path}.`),
    'zed-remove': request => change(request, 'remove', path => `Removed Burrowly MCP from Zed at ${path}.`),
  },
};

function change(
  request: SetupRequest,
  step: McpChange,
  describe: (path: string) => string,
): Promise<Outcome> {
  const done = describe(request.formatUserPath(settings.getPath(request)));
  const purpose = step === 'remove' ? 'apply the change' : 'load Burrowly';
  return changeOwnMcpEntry(settings, step, request, `${done} Restart or reload Zed to ${purpose}.`);
}
