/** What a pet shows of an agent's work. */
import type { Reaction } from '@burrowly/client/protocol';

/** As Claude Code pipes it to its hooks. */
export interface HookEvent {
  hook_event_name?: unknown;
  tool_name?: unknown;
  tool_input?: { command?: unknown };
  message?: unknown;
  reason?: unknown;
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
};

export function reactionTo(event: HookEvent): Reaction | undefined {
  const name = String(event.hook_event_name);
  const reaction = Object.hasOwn(reactions, name) ? reactions[name] : undefined;
  return typeof reaction === 'function' ? reaction(event) : reaction;
}

const testRun =
  /\b(?:(?:npm|pnpm|yarn|bun|cargo|go|dotnet|deno|mix|swift|make) (?:run )?test|pytest|vitest|jest|rspec|phpunit|ctest|mocha|node --test|playwright test)\b/;

function reactionToTool({ tool_name, tool_input }: HookEvent): Reaction {
  const tool = String(tool_name);
  if (/edit|write|patch/i.test(tool)) return 'editing';
  if (!/bash|shell|exec|terminal/i.test(tool)) return 'working';
  return testRun.test(String(tool_input?.command)) ? 'testing' : 'running';
}
