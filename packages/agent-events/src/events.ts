/** What a pet shows of an agent's work. */
import type { Reaction } from '@burrowly/client/protocol';

/** As Claude Code and Devin CLI pipe it to their hooks. */
export interface HookEvent {
  hook_event_name?: unknown;
  tool_name?: unknown;
  tool_input?: { command?: unknown };
  message?: unknown;
  notification_type?: unknown;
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
  PostToolUse: 'thinking',
  PostToolUseFailure: 'thinking',
  Notification: ({ notification_type: type }) => (asksUser(type) ? 'waiting' : undefined),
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

/** It may also tell that somebody has signed in, or that an agent in the background is done. */
const asksUser = (notificationType: unknown): boolean =>
  notificationType === undefined || /_prompt$|_dialog$|_needs_input$/.test(String(notificationType));

/** Nothing tells that a user lets an agent go on. The end of what it has asked for does, and is no news otherwise. */
export const endsWait = ({ hook_event_name: name }: HookEvent): boolean => /^PostToolUse/.test(String(name));

/** An agent that was done a minute ago only reminds its user of it. */
export const isUnderWay = ({ notification_type: type }: HookEvent): boolean => type !== 'idle_prompt';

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
