/** What Cursor has to be told to get a pet: an MCP server for all projects, and rules that people may copy into one. */
import { join } from 'node:path';
import { createManagedBlock, instructionLines, type McpSettings } from '@burrowly/agent-events/settings';

export const getCursorGlobalMcpPath = (home: string): string => join(home, '.cursor', 'mcp.json');

export const cursorMcpSettings: McpSettings = {
  name: 'Cursor',
  servers: 'mcpServers',
  buildEntry: server => ({ type: 'stdio', ...server }),
};

/** Below a project's folder. */
export const cursorRulesPath = '.cursor/rules/burrowly.mdc';

export const buildCursorRulesPreview = (): string =>
  `${createManagedBlock('BURROWLY:CURSOR_RULES', instructionLines).text}\n`;
