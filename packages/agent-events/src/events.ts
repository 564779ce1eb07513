/** What a pet shows of an agent's work. */
import type { Reaction } from '@burrowly/client/protocol';
import { readNote } from './notes';

/** As Claude Code and Devin CLI pipe it to their hooks. */
export interface HookEvent {
  hook_event_name?: unknown;
  tool_name?: unknown;
  tool_input?: Record<string, unknown>;
  message?: unknown;
  notification_type?: unknown;
  reason?: unknown;
  /** Of the helper whose event it is; none for the agent itself. */
  agent_id?: unknown;
  /** What goes on beside the agent when its turn is over. */
  background_tasks?: { id?: unknown; type?: unknown; status?: unknown }[];
  source?: unknown;
  trigger?: unknown;
  transcript_path?: unknown;
  /** Devin Desktop has other names. */
  agent_action_name?: unknown;
  tool_info?: { command_line?: unknown };
}

const reactions: Record<string, Reaction | ((event: HookEvent) => Reaction | undefined)> = {
  // Also the end of a compaction, in the midst of work.
  SessionStart: ({ source }) => (source === 'compact' ? undefined : hasPrompt() ? 'thinking' : 'waving'),
  UserPromptSubmit: 'thinking',
  PreToolUse: reactionToTool,
  PermissionRequest: 'waiting',
  PostToolUse: 'thinking',
  PostToolUseFailure: 'thinking',
  Notification: ({ notification_type: type }) => (asksUser(type) ? 'waiting' : undefined),
  PreCompact: event => (hasBegun(event) ? 'thinking' : undefined),
  // Otherwise the agent goes on.
  PostCompact: ({ trigger }) => (trigger === 'manual' ? 'idle' : undefined),
  // Their end wakes it.
  Stop: event => (findHelpersAtWork(event).length > 0 ? 'working' : 'success'),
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

/** `claude -p` comes with one. */
const hasPrompt = (): boolean => process.env.CLAUDE_CODE_ENTRYPOINT === 'sdk-cli';

export const nameOf = (event: HookEvent): string => String(event.hook_event_name ?? event.agent_action_name);

export function reactionTo(event: HookEvent): Reaction | undefined {
  const name = nameOf(event);
  const reaction = Object.hasOwn(reactions, name) ? reactions[name] : undefined;
  return typeof reaction === 'function' ? reaction(event) : reaction;
}

/** It may also tell that somebody has signed in, or that the agent was done a minute ago. */
const asksUser = (notificationType: unknown): boolean =>
  notificationType === undefined || /(?<!idle)_prompt$|_dialog$|_needs_input$/.test(String(notificationType));

export const findHelpersAtWork = ({ background_tasks: tasks }: HookEvent): string[] =>
  Array.isArray(tasks)
    ? tasks
        .filter(({ type, status }) => type === 'subagent' && status === 'running')
        .map(({ id }) => String(id))
    : [];

/** Without a word of the agent's there is nothing to compact, and no event tells that it was left at that. */
function hasBegun({ transcript_path: path }: HookEvent): boolean {
  if (typeof path !== 'string') return true;
  return readNote(path)?.includes('"type":"assistant"') ?? false;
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
