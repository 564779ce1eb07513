/** For tests of the chat in which nobody talks aloud. */
import type { VoiceAssistantSnapshot } from '../../protocol/talk';
import type { DefaultPetChatDeps } from './chat';

const unasked = async () => {};

export const silentTalk: DefaultPetChatDeps['talk'] = {
  getVoiceAssistantSnapshot: () =>
    ({ status: 'ended', activity: null, muted: false }) as VoiceAssistantSnapshot,
  onVoiceAssistantEvent: () => () => {},
  toggleVoiceAssistant: unasked,
  startVoiceAssistant: unasked,
  retryVoiceAssistant: unasked,
  muteVoiceAssistant: unasked,
  unmuteVoiceAssistant: unasked,
  interruptVoiceAssistant: unasked,
  endVoiceAssistant: unasked,
};
