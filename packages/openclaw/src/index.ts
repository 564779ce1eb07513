/** The plugin runs in OpenClaw's own process and tells the pet what OpenClaw is doing, but nothing of what it is about. */
import { tellOfEvent } from '@burrowly/agent-events';

interface OpenClawApi {
  on(event: string, handler: (event: { outcome?: string }) => void): void;
}

/** No event tells that a run is over. The tool that a model has asked for starts sooner. */
const quietMs = 400;

export default {
  id: 'burrowly',
  name: 'Burrowly',
  register(api: OpenClawApi): void {
    let end: NodeJS.Timeout | undefined;
    /** As the hooks of other agents would tell it. OpenClaw doesn't wait. */
    const tell = (hook_event_name: string) => {
      clearTimeout(end);
      void tellOfEvent({ hook_event_name }, { agentPid: process.pid });
    };
    api.on('model_call_started', () => tell('UserPromptSubmit'));
    api.on('before_tool_call', () => tell('PreToolUse'));
    api.on('model_call_ended', ({ outcome }) => {
      clearTimeout(end);
      end = setTimeout(tell, quietMs, outcome === 'error' ? 'StopFailure' : 'Stop');
    });
  },
};
