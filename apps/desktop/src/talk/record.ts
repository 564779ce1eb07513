/** What a session tells of itself: its snapshots, and the events between them, numbered without a gap. */
import { PET_ASSISTANT_CONVERSATION_ID } from '../../protocol/conversation';
import type { VoiceAssistantEvent, VoiceAssistantSnapshot } from '../../protocol/talk';
import type { Log } from '../log';
import { createEmitter, type Stop } from '../platform';

export interface SessionRecord {
  readonly snapshot: VoiceAssistantSnapshot;
  subscribe(listener: (event: VoiceAssistantEvent) => void): Stop;
  change(changes: Partial<VoiceAssistantSnapshot>): void;
  tell(event: VoiceAssistantNews): void;
}

type WithoutNumber<Event> = Event extends unknown ? Omit<Event, 'sequence'> : never;
export type VoiceAssistantNews = WithoutNumber<VoiceAssistantEvent>;

export const silence: VoiceAssistantSnapshot = Object.freeze({
  status: 'idle',
  activity: null,
  muted: false,
  conversationId: PET_ASSISTANT_CONVERSATION_ID,
  generation: 0,
  turnId: null,
  userTranscript: null,
  assistantTranscript: null,
  interruptionCount: 0,
  error: null,
});

export function openSessionRecord(log: Log): SessionRecord {
  const { on, emit } = createEmitter<{ event: [VoiceAssistantEvent] }>((what, error) =>
    log.error('voice', what, error),
  );
  let snapshot = silence;
  let events = 0;

  const tell = (event: VoiceAssistantNews) =>
    emit('event', Object.freeze({ sequence: ++events, ...event } as VoiceAssistantEvent));

  return {
    get snapshot() {
      return snapshot;
    },
    subscribe: listener => on('event', listener),
    change(changes) {
      snapshot = Object.freeze({ ...snapshot, ...changes });
      tell({ type: 'snapshot', snapshot });
    },
    tell,
  };
}
