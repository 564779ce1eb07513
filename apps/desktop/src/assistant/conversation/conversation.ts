/** The one conversation: its way in for whoever types, and what everybody sees of it. */
import {
  findUnansweredQuestion,
  PET_ASSISTANT_CONVERSATION_ID,
  type PetAssistantConversationSnapshot,
} from '../../../protocol/conversation';
import type { Log } from '../../log';
import { createEmitter, type Stop } from '../../platform';
import type { PetAssistantMemory } from '../history';
import type { PetAssistantService, PetAssistantTurnResult } from '../turns';
import type { PetAssistantModalityCoordinator } from './modality';
import {
  emptyConversation,
  projectAssistantEvent,
  projectVoiceTranscript,
  turnFailed,
  type VoiceTranscript,
  withUnanswered,
} from './projection';

export interface PetAssistantConversation {
  getSnapshot(): PetAssistantConversationSnapshot;
  /** Hears of every change. */
  subscribe(listener: () => void): Stop;
  /** Answers when the turn has ended. What can't be sent is refused at once. */
  sendTypedMessage(text: string): Promise<TypedTurnResult>;
  cancelTypedTurn(): void;
  /** A question that has no answer when the program ends comes back when it starts, however it has ended. */
  start(): void;
  stop(): void;
  /** Whoever talks shows here what is said. */
  applyVoiceTranscript(transcript: VoiceTranscript): void;
}

/** What was said reaches people through the snapshot. */
export type TypedTurnResult = Pick<PetAssistantTurnResult, 'conversationId' | 'turnId' | 'status' | 'error'>;

export interface ConversationDeps {
  log: Log;
  service: PetAssistantService;
  modalities: PetAssistantModalityCoordinator;
  memory: Pick<PetAssistantMemory, 'keepUnanswered' | 'getUnanswered'>;
}

const longestMessage = 64 * 1024;

export function createConversation(deps: ConversationDeps): PetAssistantConversation {
  const { log, service, modalities, memory } = deps;
  const { on, emit } = createEmitter<{ change: [] }>((what, error) => log.error('app', what, error));
  let snapshot = emptyConversation;
  let typedTurn: AbortController | undefined;

  let isStopped = false;

  service.subscribe(event => {
    snapshot = projectAssistantEvent(snapshot, event);
    if (!isStopped && ['transcript', 'terminal'].includes(event.type))
      memory.keepUnanswered(findUnansweredQuestion(snapshot));
    emit('change');
  });

  return {
    getSnapshot: () => snapshot,
    subscribe: listener => on('change', listener),
    async sendTypedMessage(text) {
      validateConversationMessageInput(text);
      if (typedTurn) throw new Error('A typed conversation turn is already active.');
      const release = modalities.acquire('typed');
      typedTurn = new AbortController();
      try {
        const { turnId, status } = await service.startTurn(text, typedTurn.signal);
        const ended = { conversationId: PET_ASSISTANT_CONVERSATION_ID, turnId, status };
        return status === 'failed' ? { ...ended, error: turnFailed } : ended;
      } finally {
        release();
        typedTurn = undefined;
      }
    },
    cancelTypedTurn: () => typedTurn?.abort(),
    start() {
      const question = memory.getUnanswered();
      if (question === undefined) return;
      snapshot = withUnanswered(snapshot, question);
      emit('change');
    },
    stop() {
      isStopped = true;
      typedTurn?.abort();
    },
    applyVoiceTranscript(transcript) {
      snapshot = projectVoiceTranscript(snapshot, transcript);
      emit('change');
    },
  };
}

function validateConversationMessageInput(text: string): void {
  if (!text.trim()) throw new Error('Conversation message must not be empty.');
  if (Buffer.byteLength(text) > longestMessage) throw new Error('Conversation message is too large.');
}
