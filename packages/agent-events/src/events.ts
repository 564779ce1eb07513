/** What a pet shows of an agent's work. */
import type { Reaction } from '@burrowly/client/protocol';

/** As Claude Code and Devin CLI pipe it to their hooks. */
export interface HookEvent {
  hook_event_name?: unknown;
  tool_name?: unknown;
  tool_input?: { command?: unknown };
  message?: unknown;
  reason?: unknown;
  /** Devin Desktop has other names. */
  agent_action_name?: unknown;
  tool_info?: { command_line?: unknown };
}

const reactions: Record<string, Reaction | ((event: HookEvent) => Reaction | undefined)> = {
  SessionStart: 'waving',
  UserPromptSubmit: 'thinking',
  PreToolUse: reactionToTool,
  PermissionRequest: 'waiting',
  Notification: 'waiting',
  PreCompact: 'thinking',
  Stop: 'success',
  StopFailure: 'error',
  // No "Stop" follows it.
  Interrupt: 'idle',
  // "other" ends a single prompt, whose cheer shall be seen, and every look at the list of MCP servers.
  SessionEnd: ({ reason }) => (reason === 'other' ? undefined : 'idle'),

  pre_user_prompt: 'thinking',
  pre_read_code: 'working',
  pre_write_code: 'editing',
  pre_run_command: ({ tool_info }) => reactionToCommand(tool_info?.command_line),
  pre_mcp_tool_use: 'working',
  post_cascade_response: 'success',
};

export function reactionTo(event: HookEvent): Reaction | undefined {
  const name = String(event.hook_event_name ?? event.agent_action_name);
  const reaction = Object.hasOwn(reactions, name) ? reactions[name] : undefined;
  return typeof reaction === 'function' ? reaction(event) : reaction;
}

const testRun =
  /\b(?:(?:npm|pnpm|yarn|bun|cargo|go|dotnet|deno|mix|swift|make) (?:run )?test|pytest|vitest|jest|rspec|phpunit|ctest|mocha|node --test|playwright test)\b/;

function reactionToTool({ tool_name, tool_input }: HookEvent): Reaction {
  const tool = String(tool_name);
  if (/edit|write|patch/i.test(tool)) return 'editing';
  if (!/bash|shell|exec|terminal/i.test(tool)) return 'working';
  return reactionToCommand(tool_input?.command);
}

const reactionToCommand = (command: unknown): Reaction =>
  testRun.test(String(command)) ? 'testing' : 'running';
