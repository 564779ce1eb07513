/** Zed, through the context servers of its user settings. */
import { join } from 'node:path';
import type { ZedSetup } from '../../protocol/integrations';
import type { Integration, Outcome, SetupRequest } from './integration';
import {
  changeMcpEntry,
  checkMcpEntry,
  describeMcpEntry,
  type McpChange,
  type McpSettings,
} from './mcp-settings';
import { checkNode, startMcpServer } from './programs';

const settings: McpSettings = {
  name: 'Zed',
  servers: 'context_servers',
  getPath: ({ home, environment }) =>
    process.platform === 'win32'
      ? join(environment.APPDATA || join(home, 'AppData', 'Roaming'), 'Zed', 'settings.json')
      : join(environment.XDG_CONFIG_HOME || join(home, '.config'), 'zed', 'settings.json'),
  buildEntry: request => ({ enabled: true, ...startMcpServer(request), env: {} }),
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
        mcpEntry: check.entry ?? settings.buildEntry(request),
        commandMode: request.commandMode,
      },
    };
  },
  actions: {
    'zed-install': request =>
      change(request, 'install', path => `Installed Burrowly MCP in Zed at ${path}. ${restartToLoad}`),
    'zed-replace': request =>
      change(request, 'replace', path => `Replaced Burrowly MCP in Zed at ${path}. ${restartToLoad}`),
    'zed-remove': request =>
      change(
        request,
        'remove',
        path => `Removed Burrowly MCP from Zed at ${path}. Restart or reload Zed to apply the change.`,
      ),
  },
};

const restartToLoad = 'Restart or reload Zed to load Burrowly.';

async function change(
  request: SetupRequest,
  step: McpChange,
  done: (path: string) => string,
): Promise<Outcome> {
  const { petId, formatUserPath, writeActionJournal } = request;
  const { status } = checkMcpEntry(settings, request);
  const missingNode = step === 'remove' ? undefined : await checkNode(request);
  const outcome = missingNode
    ? {
        ok: false,
        message: `Node.js is required for local Burrowly commands. Open Zed configuration, set the Node.js command path, then try again. ${missingNode}`,
        changed: false,
      }
    : changeMcpEntry(settings, step, request, done(formatUserPath(settings.getPath(request))));
  writeActionJournal({
    action: step === 'install' ? 'configure' : step,
    selectedPetId: petId,
    command: ['zed', step, ...(petId ? ['--pet', petId] : [])],
    previousStatus: status,
    success: outcome.ok,
    message: outcome.message,
  });
  return outcome;
}
