/** The plugin runs in OpenClaw's own process and tells the pet what OpenClaw is doing, but nothing of what it is about. */
import { tellOfEvent } from '@burrowly/agent-events';

interface OpenClawApi {
  on(event: 'model_call_started' | 'before_tool_call', handler: () => void): void;
  agent: { events: { registerAgentEventSubscription(subscription: Subscription): void } };
}

interface Subscription {
  id: string;
  streams: ['lifecycle'];
  handle(event: { data: { phase?: string; aborted?: boolean } }): void;
}

export default {
  id: 'burrowly',
  name: 'Burrowly',
  register(api: OpenClawApi): void {
    /** As the hooks of other agents would tell it. OpenClaw doesn't wait. */
    const tell = (hook_event_name: string) =>
      void tellOfEvent({ hook_event_name }, { agentPid: process.pid });
    api.on('model_call_started', () => tell('UserPromptSubmit'));
    api.on('before_tool_call', () => tell('PreToolUse'));
    api.agent.events.registerAgentEventSubscription({
      id: 'burrowly-run-end',
      streams: ['lifecycle'],
      handle({ data: { phase, aborted } }) {
        if (phase !== 'end' && phase !== 'error') return;
        tell(aborted ? 'Interrupt' : phase === 'end' ? 'Stop' : 'StopFailure');
      },
    });
  },
};
