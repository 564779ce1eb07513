/** Cursor, through its user-level MCP settings. It always starts the published server. */
import { join } from 'node:path';
import { createManagedBlock, instructionLines } from '@burrowly/agent-events/settings';
import type { CursorSetup } from '../../protocol/integrations';
import type { Integration, Outcome, SetupRequest } from './integration';
import {
  changeMcpEntry,
  checkMcpEntry,
  describeMcpEntry,
  type McpChange,
  type McpSettings,
} from './mcp-settings';
import { startMcpServer } from './programs';

const settings: McpSettings = {
  name: 'Cursor',
  servers: 'mcpServers',
  getPath: ({ home }) => join(home, '.cursor', 'mcp.json'),
  buildEntry: request => ({ type: 'stdio', ...startMcpServer({ ...request, commandMode: 'published' }) }),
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
      },
      cursorPreview: {
        global: true,
        configPath,
        mcpEntry: { burrowly: settings.buildEntry(request) },
        rulesPath: '.cursor/rules/burrowly.mdc',
        rulesContent: `${createManagedBlock('BURROWLY:CURSOR_RULES', instructionLines).text}\n`,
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
