/** The plugin runs in OpenCode's own process and tells the session's pet what OpenCode is doing. */
import { type HookEvent, tellOfEvent } from '@burrowly/agent-events';
import { createSessionEvents, type OpenCodeEvent, type OpenCodeTool } from './session-events';

/** At once, whatever is still on its way: after "opencode run" there is hardly time for the last word. */
const tell = async (event: HookEvent | undefined): Promise<void> =>
  event && tellOfEvent(event, { agentPid: process.pid });

export default {
  id: 'burrowly-opencode',
  server: async () => {
    const events = createSessionEvents();
    // It comes with its prompt, and seconds may pass before the first event.
    if (process.argv[2] === 'run') void tell({ hook_event_name: 'UserPromptSubmit' });
    return {
      event: ({ event }: { event: OpenCodeEvent }) => tell(events.translate(event)),
      'tool.execute.before': (tool: OpenCodeTool, { args }: { args?: Record<string, unknown> }) =>
        tell(events.translateTool(tool, args)),
    };
  },
};
