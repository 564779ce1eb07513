/** The plugin runs in OpenCode's own process and tells the session's pet what OpenCode is doing. */
import { type HookEvent, tellOfEvent } from '@burrowly/agent-events';

interface SessionEvent {
  type: string;
  properties?: { status?: { type?: string } };
}

/** The events of OpenCode as the hooks of other agents would tell them. */
const events: Record<string, string> = {
  'session.created': 'SessionStart',
  'session.idle': 'Stop',
  'session.error': 'StopFailure',
  'permission.asked': 'PermissionRequest',
  'permission.updated': 'PermissionRequest',
};

/** At once, whatever is still on its way: after "opencode run" there is hardly time for the last word. */
const tell = (event: HookEvent): Promise<void> => tellOfEvent(event, { agentPid: process.pid });

export default {
  id: 'burrowly-opencode',
  server: async () => {
    let isThinking = false;
    return {
      async event({ event: { type, properties } }: { event: SessionEvent }) {
        const isBusy = type === 'session.status' && properties?.status?.type === 'busy';
        // It says so several times, and the last one could overtake the end of its work.
        if (isBusy && isThinking) return;
        const name = isBusy ? 'UserPromptSubmit' : Object.hasOwn(events, type) && events[type];
        if (!name) return;
        isThinking = isBusy;
        await tell({ hook_event_name: name });
      },
      async 'tool.execute.before'({ tool }: { tool: string }, { args }: { args?: { command?: unknown } }) {
        isThinking = false;
        await tell({ hook_event_name: 'PreToolUse', tool_name: tool, tool_input: args ?? {} });
      },
    };
  },
};
