/**
 * What Devin has to be told to get a pet. Devin Desktop and Devin CLI read the same list of MCP servers, but each has hooks
 * of its own, in a file and a form of its own.
 */
import { join } from 'node:path';
import type { HookSettings, McpSettings } from '@burrowly/agent-events/settings';

export interface DevinPaths {
  mcp: string;
  hooks: Record<DevinProgram, string>;
}

export type DevinProgram = 'cli' | 'desktop';

export function getDevinPaths(
  environment: NodeJS.ProcessEnv,
  home: string,
  platform: string = process.platform,
): DevinPaths {
  const folder =
    platform === 'win32'
      ? join(environment.APPDATA || join(home, 'AppData', 'Roaming'), 'devin')
      : join(environment.XDG_CONFIG_HOME || join(home, '.config'), 'devin');
  return {
    mcp: join(folder, 'mcp_config.json'),
    hooks: {
      cli: join(folder, 'config.json'),
      // It has kept the folder of its earlier name.
      desktop: join(home, '.codeium', 'windsurf', 'hooks.json'),
    },
  };
}

export const devinMcpSettings: McpSettings = {
  name: 'Devin',
  servers: 'mcpServers',
  buildEntry: server => ({ ...server }),
};

const events: Record<DevinProgram, readonly string[]> = {
  cli: ['SessionStart', 'UserPromptSubmit', 'PreToolUse', 'PermissionRequest', 'Stop', 'SessionEnd'],
  desktop: [
    'pre_user_prompt',
    'pre_read_code',
    'pre_write_code',
    'pre_run_command',
    'pre_mcp_tool_use',
    'post_cascade_response',
  ],
};

/** Devin waits for its hooks. */
const timeoutSeconds = 5;

/** `command` is a line for the shell. */
export function buildDevinHooks(program: DevinProgram, command: string): HookSettings {
  const hook =
    program === 'cli'
      ? { hooks: [{ type: 'command', command, timeout: timeoutSeconds }] }
      : { command, show_output: false };
  return Object.fromEntries(events[program].map(event => [event, [hook]]));
}
