/** Cursor, through its user-level MCP settings. */
import {
  buildCursorRulesPreview,
  cursorMcpSettings,
  cursorRulesPath,
  getCursorGlobalMcpPath,
} from '@burrowly/cursor';
import type { CursorSetup } from '../../protocol/integrations';
import type { Integration, Outcome, SetupRequest } from './integration';
import {
  changeMcpEntry,
  checkMcpEntry,
  describeMcpEntry,
  type McpChange,
  type McpSettingsFile,
} from './mcp-settings';
import { startMcpServer } from './programs';

/** It always starts the published server. */
const startServer = (request: SetupRequest) => startMcpServer({ ...request, commandMode: 'published' });

const settings: McpSettingsFile = {
  ...cursorMcpSettings,
  getPath: ({ home }) => getCursorGlobalMcpPath(home),
  startServer,
};

export const cursor: Integration = {
  async getSetup(request): Promise<CursorSetup> {
    const configPath = request.formatUserPath(settings.getPath(request));
    const status = describeMcpEntry(checkMcpEntry(settings, request));
    return {
      cursorStatus: {
        ...status,
        configPath,
        ...(status.state === 'error' && { label: 'Config error' }),
        ...(status.state === 'needs_update' && { canInstall: true }),
      },
      cursorPreview: {
        global: true,
        configPath,
        mcpEntry: { burrowly: settings.buildEntry(startServer(request)) },
        rulesPath: cursorRulesPath,
        rulesContent: buildCursorRulesPreview(),
        commandMode: 'published',
      },
    };
  },
  actions: {
    'cursor-install': request => change(request, 'install', 'Installed Cursor Burrowly MCP config at'),
    'cursor-replace': request => change(request, 'replace', 'Replaced Cursor Burrowly MCP config at'),
    'cursor-remove': request => change(request, 'remove', 'Removed Cursor Burrowly MCP config at'),
  },
};

async function change(request: SetupRequest, step: McpChange, done: string): Promise<Outcome> {
  const path = request.formatUserPath(settings.getPath(request));
  const message = `${done} ${path}. Cursor may need to be restarted or reloaded.`;
  return changeMcpEntry(settings, step, request, message);
}
