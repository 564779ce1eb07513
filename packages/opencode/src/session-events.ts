/** The events of OpenCode, as the hooks of other agents would tell them. */
import type { HookEvent } from '@burrowly/agent-events';

export interface OpenCodeEvent {
  type: string;
  properties?: {
    sessionID?: string;
    status?: { type?: string };
    info?: { parentID?: string };
    reply?: string;
    error?: { name?: string };
  };
}

export interface SessionEvents {
  /** Both answer nothing for what is no news. */
  translate(event: OpenCodeEvent): HookEvent | undefined;
  translateTool(tool: string, input: HookEvent['tool_input']): HookEvent;
}

export function createSessionEvents(): SessionEvents {
  /** An end may be told several times, a failure also as an end, and being busy once more right before it. */
  let phase: 'resting' | 'thinking' | 'acting' = 'resting';
  let lastTool: HookEvent | undefined;
  /** Agents that work for another one: it goes on when they are done. */
  const helpers = new Set<string | undefined>();

  function end(name: string): HookEvent | undefined {
    if (phase === 'resting') return undefined;
    phase = 'resting';
    return { hook_event_name: name };
  }

  return {
    translate({ type, properties: { sessionID, status, info, reply, error } = {} }) {
      // Messages have parents too.
      if (type === 'session.created' && info?.parentID) helpers.add(sessionID);
      if (helpers.has(sessionID) && /^session\.(?:created|idle|error)$/.test(type)) return undefined;
      switch (type) {
        case 'session.created':
          return { hook_event_name: 'SessionStart' };
        case 'session.status':
          if (status?.type !== 'busy' || phase === 'thinking') return undefined;
          phase = 'thinking';
          return { hook_event_name: 'UserPromptSubmit' };
        case 'permission.asked':
        case 'permission.updated':
          phase = 'acting';
          return { hook_event_name: 'PermissionRequest' };
        case 'permission.replied':
          return reply === 'reject' ? end('Interrupt') : lastTool;
        case 'session.error':
          return end(error?.name === 'MessageAbortedError' ? 'Interrupt' : 'StopFailure');
        case 'session.idle':
          return end('Stop');
        default:
          return undefined;
      }
    },
    translateTool(tool, input) {
      phase = 'acting';
      lastTool = { hook_event_name: 'PreToolUse', tool_name: tool, tool_input: input ?? {} };
      return lastTool;
    },
  };
}
