/** The extension runs in Pi's own process. It holds a pet for the session, and tells it what Pi is doing. */
import { type HookEvent, knowAgent, tellOfEvent } from '@burrowly/agent-events';
import { holdSessionPet, type SessionPet } from '@burrowly/mcp/session-pet';
import { type CommandContext, runCommand } from './command';

export interface PiApi {
  on<Name extends keyof PiEvents>(name: Name, handler: (event: PiEvents[Name]) => Promise<void>): void;
  registerCommand(
    name: string,
    command: { description: string; handler(line: string, context: CommandContext): Promise<void> },
  ): void;
}

interface PiEvents {
  session_start: unknown;
  session_shutdown: { reason?: string };
  agent_start: unknown;
  agent_end: { messages: { role: string; stopReason?: string }[] };
  tool_call: { toolName: string; input?: HookEvent['tool_input'] };
  session_before_compact: { signal: AbortSignal };
  session_compact: unknown;
}

/** Pi loads its extensions anew for each session in its process, which keeps its pet. */
const kept = globalThis as { burrowlyPet?: SessionPet | undefined };

export default function connectPi(pi: PiApi): void {
  /** As the hooks of other agents would tell it. Pi waits, so everything arrives in its order. */
  const tell = (event: HookEvent) => tellOfEvent(event, { agentPid: process.pid });
  const holdPet = (): SessionPet => {
    knowAgent(process.pid);
    kept.burrowlyPet ??= holdSessionPet(undefined);
    return kept.burrowlyPet;
  };

  pi.on('session_start', async () => {
    // Else the user's own pet would wave.
    await holdPet()
      .getLease()
      .catch(() => {});
    await tell({ hook_event_name: 'SessionStart' });
  });
  let isAtWork = false;
  pi.on('agent_start', () => {
    isAtWork = true;
    return tell({ hook_event_name: 'UserPromptSubmit' });
  });
  pi.on('tool_call', ({ toolName, input }) =>
    tell({ hook_event_name: 'PreToolUse', tool_name: toolName, tool_input: input ?? {} }),
  );
  const endCompaction = () => tell({ hook_event_name: 'PostCompact', trigger: isAtWork ? 'auto' : 'manual' });
  pi.on('session_before_compact', ({ signal }) => {
    // No event tells that its user has cancelled it.
    signal.addEventListener('abort', endCompaction, { once: true });
    return tell({ hook_event_name: 'PreCompact' });
  });
  pi.on('session_compact', endCompaction);
  pi.on('agent_end', ({ messages }) => {
    isAtWork = false;
    return tell({ hook_event_name: endOf(messages) });
  });
  pi.on('session_shutdown', async ({ reason }) => {
    if (reason !== 'quit') return;
    await tell({ hook_event_name: 'SessionEnd', reason: 'other' });
    await kept.burrowlyPet?.release();
    kept.burrowlyPet = undefined;
  });

  pi.registerCommand('burrowly', {
    description: 'Your Burrowly pet: status, test, react <reaction>, say <message>',
    handler: (line, context) => runCommand(line, holdPet(), context),
  });
}

function endOf(messages: PiEvents['agent_end']['messages']): string {
  const reason = messages.findLast(({ role }) => role === 'assistant')?.stopReason;
  if (reason === 'aborted') return 'Interrupt';
  return reason === 'error' ? 'StopFailure' : 'Stop';
}
