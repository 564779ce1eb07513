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
import { explainMissingNode, startMcpServer } from './programs';

const settings: McpSettingsFile = {
  ...cursorMcpSettings,
  getPath: ({ home }) => getCursorGlobalMcpPath(home),
};

/** It starts the published server wherever there is one. */
const forCursor = (request: SetupRequest): SetupRequest =>
  request.packagesArePublished ? { ...request, commandMode: 'published' } : request;

export const cursor: Integration = {
  async getSetup(asked): Promise<CursorSetup> {
    const request = forCursor(asked);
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
        mcpEntry: { burrowly: settings.buildEntry(startMcpServer(request, request.petId ?? status.petId)) },
        rulesPath: cursorRulesPath,
        rulesContent: buildCursorRulesPreview(),
        commandMode: request.commandMode,
      },
    };
  },
  actions: {
    'cursor-install': request => change(request, 'install', 'Installed Cursor Burrowly MCP config at'),
    'cursor-replace': request => change(request, 'replace', 'Replaced Cursor Burrowly MCP config at'),
    'cursor-remove': request => change(request, 'remove', 'Removed Cursor Burrowly MCP config at'),
  },
};

async function change(asked: SetupRequest, step: McpChange, done: string): Promise<Outcome> {
  const request = forCursor(asked);
  const missingNode = step === 'remove' ? undefined : await explainMissingNode('Cursor', request);
  if (missingNode) return { ok: false, message: missingNode, changed: false };
  const path = request.formatUserPath(settings.getPath(request));
  const message = `${done} ${path}. Cursor may need to be restarted or reloaded.`;
  return changeMcpEntry(settings, step, request, message);
}
