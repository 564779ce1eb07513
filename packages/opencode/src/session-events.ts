/** The events of OpenCode, as the hooks of other agents would tell them. */
import type { HookEvent } from '@burrowly/agent-events';

export interface OpenCodeEvent {
  type: string;
  properties?: {
    sessionID?: string;
    status?: { type?: string };
    info?: { parentID?: string };
    error?: { name?: string };
    /** Of a question to the user, which the reply repeats. */
    id?: string;
    requestID?: string;
    reply?: string;
    /** What it is asked for. */
    tool?: { callID?: string };
  };
}

/** A tool that is about to begin. */
export interface OpenCodeTool {
  tool: string;
  sessionID?: string;
  callID?: string;
}

export interface SessionEvents {
  /** Both answer nothing for what is no news. */
  translate(event: OpenCodeEvent): HookEvent | undefined;
  translateTool(tool: OpenCodeTool, input: HookEvent['tool_input']): HookEvent;
}

export function createSessionEvents(): SessionEvents {
  /** An end may be told several times, a failure also as an end, and being busy once more right before it. */
  const phases = new Map<string | undefined, 'thinking' | 'acting'>();
  /** Agents that work for another one: it goes on when they are done. */
  const helpers = new Set<string | undefined>();
  /** By the id of the call, and of the question whether it may begin. */
  const tools = new Map<string | undefined, HookEvent>();

  const tell = (hook_event_name: string, sessionID: string | undefined): HookEvent => ({
    hook_event_name,
    ...(helpers.has(sessionID) && { agent_id: sessionID }),
  });

  function end(name: string, sessionID: string | undefined): HookEvent | undefined {
    if (!phases.delete(sessionID)) return undefined;
    if (helpers.has(sessionID)) return tell('SubagentStop', sessionID);
    tools.clear();
    return tell(name, sessionID);
  }

  return {
    translate({ type, properties: { sessionID, status, info, error, id, requestID, reply, tool } = {} }) {
      switch (type) {
        case 'session.created':
          if (!info?.parentID) return tell('SessionStart', sessionID);
          helpers.add(sessionID);
          return undefined;
        case 'session.status':
          if (status?.type !== 'busy' || phases.get(sessionID) === 'thinking') return undefined;
          phases.set(sessionID, 'thinking');
          return tell('UserPromptSubmit', sessionID);
        case 'permission.asked':
        case 'permission.updated':
        case 'question.asked': {
          phases.set(sessionID, 'acting');
          const asked = tools.get(tool?.callID) ?? tell('PreToolUse', sessionID);
          tools.set(id, asked);
          return { ...asked, hook_event_name: 'PermissionRequest' };
        }
        case 'permission.replied':
        case 'question.replied':
          return reply === 'reject' ? end('Interrupt', sessionID) : tools.get(requestID);
        case 'question.rejected':
          return end('Interrupt', sessionID);
        case 'session.error':
          return end(error?.name === 'MessageAbortedError' ? 'Interrupt' : 'StopFailure', sessionID);
        case 'session.idle':
          return end('Stop', sessionID);
        default:
          return undefined;
      }
    },
    translateTool({ tool, sessionID, callID }, input = {}) {
      phases.set(sessionID, 'acting');
      const event = { ...tell('PreToolUse', sessionID), tool_name: tool, tool_input: input };
      tools.set(callID, event);
      return event;
    },
  };
}
